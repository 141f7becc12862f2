#pragma once

#include <QString>

#include <optional>

namespace album {

// What a cabinet takes. Other files cannot be registered. Of unreadable ones nothing but an icon can be shown.
enum class FileKind { Picture, Metafile, Drawing, Movie, Sound, Text, Board, ObjectFile, Unreadable };

std::optional<FileKind> KindOf(const QString &path);
QString KindIcon(const QString &path); // for files without a picture of their own
const QString cabinetFilter = QStringLiteral("キャビネット(*.mms)|*.mms||");
QString FileFilters(); // for file dialogs: all of them, then each kind

} // namespace album
