#pragma once

#include <QList>
#include <QPoint>
#include <QString>

#include <functional>

class CDrawImage;
class CDrawObj;
class CDrawView;

enum class PictureFiles { Pictures, Plans, Texts, Drawings };

// Where the next question for a kind of file starts, and who is told where it ended.
struct PictureFolder
{
    std::function<QString(PictureFiles)> start;
    std::function<void(PictureFiles, const QString &)> remember;
};
void SetPictureFolder(PictureFolder folder);

QStringList AskForPictures(CDrawView &view, const QString &title, bool several,
                           PictureFiles kind = PictureFiles::Pictures, const QString &folder = {}); // that it starts in
// The selected pictures that can be changed, as they stand on the page: some in a frame.
QList<CDrawImage *> SelectedPictures(const CDrawView &view);
QList<CDrawImage *> SelectedPlans(const CDrawView &view);             // whose scale means something
bool GoesWithSelected(const CDrawView &view, const CDrawObj &object); // on a plan that gets another size, too
// The file dialog of a kind of object, and what was chosen put onto the page.
void AskAndInsertFiles(CDrawView &view, QPoint at);
