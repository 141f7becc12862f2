#pragma once

#include "platform/Result.h"

#include <QImage>
#include <QList>
#include <QString>

#include <optional>

// The pictures that effects work with: surfaces, brush strokes, frames, plants. Each library is a folder, such as
// "アンダーレイ" or "photo/design", whatever the case of its name. The installed pictures lie below the program's data;
// what users add lies in their own folder, follows the installed ones, and only that can be deleted.
namespace library {

struct Entry
{
    QString path;
    QString title; // the file's name without the number that orders it
    bool own = false;
};

QString shownName(const QString &name);       // of an installed picture or group, in the user's language
QString titleOf(const QString &path);         // as lists show it
QList<Entry> pictures(const QString &folder); // sorted as people count
QStringList groups(const QString &folder);    // the folders inside it
QStringList cutOuts();                        // with what stands in photographs: for gardens, for rooms
QString installed(const QString &folder);     // where its pictures lie on disk
bool isInstalled(const QString &path);        // other computers have it, too

// A stored path that exists is used as it is. Else the same picture is looked for below the library folder that the
// path names, and then in the given one.
QString find(const QString &path, const QString &folder);
// Filling `shown` does not take all pixels of a large picture: it may come smaller, but never smaller than that.
// Pictures without opacity of their own are seen through where they have the key colour.
Result<QImage> load(const QString &path, const QString &folder, QSize shown = {}, std::optional<QRgb> key = {});

enum class Keep { Colors, Grays }; // greys get a mean of 128, so that a picture keeps its brightness
// Copies a picture into the user's part of a library, under a name that is free there. Answers the copy's path.
Result<QString> add(const QString &path, const QString &folder, Keep keep);
bool remove(const QString &path); // only what a user has added
// Where a picture lies here that came along from somebody else, who has it at that path: in the library if that has the
// same one, else among the files of this run.
QString unpack(const QString &path, const QString &folder, const QByteArray &content);

} // namespace library
