#pragma once

#include <QString>

#include <optional>

namespace album {

// What a cabinet takes. Other files cannot be registered.
enum class FileKind { Picture, Metafile, Drawing, Movie, Sound, Text, Archive, Board, ObjectFile };

std::optional<FileKind> KindOf(const QString &path);
QString KindIcon(const QString &path); // for files without a picture of their own
const QString cabinetFilter = QStringLiteral("キャビネット(*.mms)|*.mms||");
QString FileFilters(); // for file dialogs: all of them, then each kind

} // namespace album
