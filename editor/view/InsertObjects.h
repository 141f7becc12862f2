#pragma once

#include "platform/Rect.h"
#include "platform/Result.h"

#include <QImage>
#include <QPoint>
#include <QStringList>

#include <vector>

class CDrawDoc;
class CDrawObj;
class CDropInfo;
class CDrawView;
class Metafile;
class QMimeData;

// What the user is told about a file: why it failed, and its name. Some failures have no more than the text of their
// number.
QString FaultOf(const Error &error, const QString &path);

// The point becomes the middle, as far as the page reaches. What is larger than the page leaves room for more: it gets
// two thirds of what can be printed.
Rect PlaceOnPage(QSize size, const CDrawDoc &page, QPoint at, bool keepsSize = false);

// Places side by side around a point, in rows of as many as fit or of a given number. None: the page has no room.
inline constexpr int gapInRows = 50;
QList<Rect> PlaceInRows(const QList<QSize> &sizes, const CDrawDoc &page, QPoint at, int inRow = 0);

// Things from outside that become objects of the page: each call is one undo step, what was made is selected.

// Pictures, drawings, object files, media and texts by their kind; each next one a little further right and down.
// Files that cannot be read are named in one message; the others stay. With a scale, of which only the denominator is
// given, pictures become plans.
void InsertFiles(CDrawView &view, const QStringList &paths, QPoint at, double planScale = 0);
// Products of an album or a list: frames with their data and captions.
void InsertProducts(CDrawView &view, const std::vector<CDropInfo> &products, QPoint at);
CDrawObj *InsertObject(CDrawView &view, std::unique_ptr<CDrawObj> object, QPoint centre); // as far as the page reaches
CDrawObj *InsertPicture(CDrawView &view, const QImage &picture, QPoint centre, const QString &name = {});
Metafile DrawingOf(const QMimeData &data); // that another program gives; null for none
CDrawObj *InsertDrawing(CDrawView &view, const Metafile &drawing, QPoint centre);
CDrawObj *InsertText(CDrawView &view, const QString &text, QPoint at);
