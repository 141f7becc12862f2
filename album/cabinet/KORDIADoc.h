#pragma once

#include "albumdb/Convert.h"
#include "albumdb/WorkCabinet.h"
#include "platform/FileStamp.h"
#include "platform/FollowingCopy.h"

#include <QLockFile>

#include <future>

namespace album {

class InfoBases;
class PictureFiller;

extern const QString damagedText;

// One open cabinet. Everything happens in a copy of the user's file; saving puts the copy in its place. The copy goes
// when the cabinet is closed, so one that is left over is unsaved work of a run that was cut off.
class CKORDIADoc : public QObject
{
    Q_OBJECT
public:
    explicit CKORDIADoc(InfoBases &bases, QObject *parent = nullptr);
    ~CKORDIADoc() override;

    Result<> OnNewDocument(const QString &title, const QString &pattern);
    // What the user is to know, such as that the file is write-protected, comes back as text. askPrice: about the
    // prices of a former version.
    Result<QString> OnOpenDocument(const QString &path, const Progress &progress = {},
                                   const std::function<PriceKind()> &askPrice = {});
    // A cabinet of found items, to look at and to copy from. Saving under a name makes it one like the others.
    Result<> OnSearchResult(CKORDIADoc &source, const ItemIds &items, const QString &title,
                            const Progress &progress = {});
    // Writes the cabinet, which then has that path. On failure file and cabinet stay as they were.
    Result<> DoSave(const QString &path, bool emptyDustbin, const Progress &progress = {});
    Result<> MatchDictionary(); // after information items have come in from outside
    // Changes the cabinet, and in the same way the user's file, for what happens on disk at once: also a cabinet that
    // is closed without saving has to find its files. All of it happens, or nothing.
    Result<> ChangeWithFile(const std::function<void(CKdDatabase &)> &change, const std::function<Result<>()> &onDisk);
    // Before closing: pictures that were made after the last save go into the user's file, which else would not have
    // them when its originals are away. Nothing is lost when that fails; they are made again.
    void CompleteFile(const Progress &progress = {});

    WorkCabinet &Work() { return m_work; }
    CKdDatabase &Db() { return m_work.db; }
    InfoBases &Bases() const { return m_bases; }
    PictureFiller &Pictures();                            // those of new files
    const QString &GetPathName() const { return m_path; } // "" for a cabinet that was never saved
    const QString &GetTitle() const { return m_title; }
    QString GetShownTitle(); // with its folder while another one of that title is open, such as a copy for a customer
    const FileStamp &GetFileStamp() const { return m_stamp; }
    QString GetFileName() const { return m_path.isEmpty() ? m_workPath : m_path; } // by which this program knows it
    // Where other programs find its items, also when it is closed: for found items the cabinet that was searched.
    // "" for what was never saved.
    const QString &GetLastingPath() const { return m_path.isEmpty() ? m_searched : m_path; }
    bool IsReadOnly() const { return m_readOnly; }
    bool IsModified() const { return m_modified; }
    void SetModifiedFlag(bool modified = true);
    bool HasDustbin() const { return m_dustbinHasItems; }
    // Whether emptying the dustbin is worth a question: not again about what the user has kept once.
    bool AsksForDustbin() const { return m_dustbinHasItems && !m_dustbinKept; }
    void KeepDustbin() { m_dustbinKept = true; }
    // Where the files' new names stand until disk and cabinet agree, for a run that is cut off in between.
    QString GetRenamingNote() const;

    // Unsaved work that a run left behind.
    struct LeftBehind
    {
        QString workPath, path, title;
        QString stamp = {};  // of the file as it was then
        QString source = {}; // the file that the copy still lacks a part of
    };
    static std::vector<LeftBehind> FindLeftBehind();
    static void Remove(const LeftBehind &copy);
    // True: a part was damaged, and the cabinet needs another name.
    Result<bool> Recover(const LeftBehind &copy, const Progress &progress = {});
    LeftBehind Release(); // what is shown, for another cabinet to recover; nothing is left here

signals:
    void changed(const CabinetChange &change);              // of the content
    void titleChanged();                                    // or whether it is modified
    void othersWanted(std::vector<CKORDIADoc *> &cabinets); // whoever has more of them open adds these
    // A large file is shown before all of it was read:
    void unreadable(const Error &error); // the rest cannot be had; saving tries it once more
    void damaged();                      // Recover() what Release() gives

private:
    Result<> OpenWork(const QString &workPath);
    Result<> OpenBeforeCopied(const QString &path, const QString &workPath);
    void CopyRest(bool tellFailure);
    void LeaveSource();
    Result<> WaitForCopy(const Progress &progress = {});
    void Remember(); // for a start after a crash
    void Note(const CabinetChange &change);
    void NoteLackingPictures();
    bool MayChangeFile() const;
    Result<> ChangeFile(const std::function<Result<>(CKdDatabase &)> &change);

    InfoBases &m_bases;
    WorkCabinet m_work;
    std::unique_ptr<PictureFiller> m_pictures;
    std::unique_ptr<QLockFile> m_lock; // of the user's file
    QString m_workPath, m_path, m_title;
    QString m_searched; // of found items: the cabinet that they come from
    FileStamp m_stamp;  // of the user's file as this cabinet knows it
    bool m_readOnly = false, m_modified = false, m_dustbinHasItems = false, m_dustbinKept = false;
    bool m_lacksPictures = false, m_isRenamed = false; // the user's file
    std::shared_ptr<FollowingCopy> m_copy;
    std::future<Result<>> m_copying;
    QString m_source; // the user's file, as long as it is needed for the copy
};

} // namespace album
