#pragma once

#include "platform/Result.h"

#include <QString>

class CDropInfo;
class EditHost;

// The file behind an object: a picture, text, film or sound, linked or held by the board.
class FileContent
{
public:
    virtual ~FileContent() = default;

    // The path of the file. Empty for objects without one, and for fields of templates that wait for theirs.
    const QString &GetTagText() const { return m_tagText; }
    void SetTagText(const QString &text) { m_tagText = text; }
    virtual QString GetWorkingFilePath() const = 0; // under which it can be read here

    virtual bool IsLinked() const { return false; } // the file is used, not a copy in the board
    virtual void SetLinked(bool) {}
    virtual void MoveLink(const QString &path) { SetTagText(path); } // the same file lies there now
    virtual bool CheckLinkUpdate() { return false; } // shows a file that changed or came back; false: nothing new
    virtual bool EmbedFile() { return true; } // the board takes the file in; false: it is missing, and the link stays
    virtual bool IsAcceptedFile(const QString & /*path*/) const { return false; }
    virtual bool AcceptDrop(const CDropInfo &, EditHost *) { return false; }
    virtual Result<> LinkTextFile(const QString & /*path*/) { return ErrorCode::NotSupported; }
    virtual bool CanCollectFile() const { return false; }
    virtual Result<> CopyFileToFolder(const QString & /*folder*/) { return ErrorCode::NotSupported; }
    virtual QString GetAlbumItemText() const { return {}; }
    virtual void SetAlbumItemText(const QString &) {}

protected:
    QString m_tagText;
};
