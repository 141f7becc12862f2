#pragma once

#include "editor/document/DrawDoc.h"
#include "editor/document/PlanInfo.h"
#include "editor/document/Undo.h"
#include "editor/show/SlideLog.h"
#include "platform/FileStamp.h"
#include "platform/Progress.h"
#include "platform/Result.h"
#include "platform/UnitMap.h"

#include <functional>

class CProfileInfo;
class CSoundMng;

// Told now and then during long work; false cancels it.

// What opening a board found.
struct OpenReport
{
    QString warning; // not empty: the file is damaged. Show it once; the board has no name then and counts as modified
};

enum class ReadDepth {
    Head,      // settings, default attributes and plan information
    FirstPage, // and the first page
    All,
};

// What of the slide show belongs to no page.
struct CSlideSettingInfo
{
    SlideRange range;
    std::vector<std::shared_ptr<CDrawObj>> sounds;
    CSlideLogMng log; // not stored
};

// A board: its pages in the order master pages, cover pages, normal pages, and what they share.
// Which page is in view is the window's affair. Indexes count from 0 over all pages.
class CMultiDoc : public QObject
{
    Q_OBJECT
public:
    CMultiDoc();
    explicit CMultiDoc(const CProfileInfo &defaults); // of the program, for new objects
    ~CMultiDoc() override;

    // A master page, perhaps a cover page, and the first page.
    void OnNewDocument(const BACKINFO &paper = {}, bool withCover = false);

    // ---- Files. The kind follows the extension: .dmt board, .tmt template, .tmd template design (master and cover
    // pages only, always a copy), .dms slides (with pictures of the pages). A save that fails or is cancelled leaves
    // the old file and the board as they were.
    Result<OpenReport> OnOpenDocument(const QString &path, ReadDepth depth = ReadDepth::All,
                                      const Progress &progress = {});
    // Where the board shall hold everything, linked files are taken in; missing gets those that are not there.
    Result<> OnSaveDocument(const QString &path, const Progress &progress = {}, QStringList *missing = nullptr);
    // Writes the same file without taking its name: recovery copies, exports.
    Result<> SaveCopy(const QString &path, const Progress &progress = {}) const;
    const QString &GetPathName() const { return m_path; } // "" until the board was saved
    void SetDocumentPath(const QString &path);            // and the title that follows from it
    // That file as it was when it was opened or last saved.
    const FileStamp &GetFileStamp() const { return m_stamp; }
    void SetFileStamp(const FileStamp &stamp) { m_stamp = stamp; }
    const QString &GetTitle() const { return m_title; }
    void SetTitle(const QString &title);

    // ---- Pages
    int GetPageCount() const { return int(m_pages.size()); }
    CDrawDoc *GetPage(int index) const; // null when out of range
    QList<CDrawDoc *> GetPages() const; // of all kinds
    int GetPageIndex(const CDrawDoc *page) const;
    CDrawDoc *FindPage(PageId id) const; // null for None and for pages of other boards
    QList<PageId> GetPageIds() const;
    // As people count pages: master pages come first and have no number.
    int GetPageNumber(int index) const { return index - GetMasterPageCount() + 1; }
    int CountPages(PageKind kind) const;
    int GetEndOf(PageKind kind) const; // where the next page of a kind would be added
    int GetMasterPageCount() const { return CountPages(PageKind::Master); }
    int GetCoverPageCount() const { return CountPages(PageKind::Cover); }
    int GetNormalPageCount() const { return CountPages(PageKind::Normal); }
    CDrawDoc *GetMasterPage(int n) const { return FindPageOfKind(PageKind::Master, n); }
    CDrawDoc *GetCoverPage(int n) const { return FindPageOfKind(PageKind::Cover, n); }
    int FindNormalPage(int from) const;  // the first slide from there on that is no master page
    CDrawDoc *GetFirstShownPage() const; // what stands for the board: the first one that is not hidden
    CDrawDoc *GetAppliedMasterPage(const CDrawDoc *page) const; // the one behind a page, or null
    // A page from elsewhere looks as it did there: behind it lies a master page that shows the same as that one. False:
    // there is none, and that one has to come along.
    bool KeepsMasterPage(CDrawDoc &page, const CDrawDoc &master) const;
    BACKINFO GetTemplateBackInfo() const; // what a new page takes over

    // Commands on pages take an undo step of UndoScope::Board before.
    CDrawDoc *AddPage(const QString &name, const BACKINFO *info = nullptr);
    CDrawDoc *InsertPage(int index, const QString &name, const BACKINFO *info = nullptr);
    CDrawDoc *InsertPageObject(int index, std::shared_ptr<CDrawDoc> page);
    bool DeletePage(CDrawDoc *page);
    bool HasLostLinks() const;                // to pages that were deleted, or stayed on another board
    bool MovePage(CDrawDoc *page, int index); // as far as its kind reaches
    void RenumberPageNames();                 // "3ページ" is always the third; names that users gave stay
    void MakeMasterPage(CDrawDoc *page) { SetPageKind(page, PageKind::Master); }
    void MakeCoverPage(CDrawDoc *page) { SetPageKind(page, PageKind::Cover); }
    void SetPageKind(CDrawDoc *page, PageKind kind); // moves it to the pages of that kind
    // A page with copies of all settings and objects, for this or another board. There, links and master pages that
    // did not come along lead nowhere until they do.
    static std::shared_ptr<CDrawDoc> CopyPage(const CDrawDoc &source, PageId id = NewPageId());
    // A board with copies of one page and of the master pages: objects belong to one thread, copies may go to others.
    // The page is its last one.
    std::unique_ptr<CMultiDoc> CopyForDrawing(const CDrawDoc &page) const;
    // The whole board as its file would hold it, for a thread that writes it.
    std::unique_ptr<CMultiDoc> CopyForSaving() const;
    QString GetNewPageName() const;

    // ---- Slide show
    CSlideSettingInfo &SlideSettings() { return m_slides; }
    const CSlideSettingInfo &SlideSettings() const { return m_slides; }
    int GetFirstSlidePage() const { return FindNormalPage(GetPageIndex(FindPage(m_slides.range.first))); }
    int GetLastSlidePage() const;
    bool HasSlidePage() const;
    // The switches that are on. Those of one group go off before another goes on.
    const CSlideLogMng &SlideLog() const { return m_slides.log; }
    void AddLogEntry(const CDrawObj &button) { m_slides.log.AddButtonEntry(button); }
    bool RemoveLogEntry(const CDrawObj &button) { return m_slides.log.RemoveButtonEntry(button); }
    // Answers the others that were on.
    CDrawObjList ReleaseExclusiveGroup(const CDrawObj &button);
    // The ink on all pages.
    bool HasInk() const;
    bool ConvertInkToObjects(); // false: some could not, and stay
    void ClearAllInk();

    // The frames that stand for a product, in the order of the pages; those of one group follow one another.
    CDrawObjList CollectProductObjects() const;

    // ---- What the whole board shares
    CProfileInfo &DefaultAttributes() const { return *m_profile; } // of new objects
    CSoundMng &Sounds() const { return *m_sounds; }
    EQUIPPLANINFO &PlanInfo() { return m_plan; }
    const EQUIPPLANINFO &PlanInfo() const { return m_plan; }
    CUndoDataPool &Undo() { return m_undo; }
    FilesBeside &Files() { return m_files; }
    const FilesBeside &Files() const { return m_files; }

    // Where linked files lie here, by the table of the board and that of the program.
    CUnitMap &UnitMap() { return m_unitMap; }
    void SetProgramMap(const CUnitMap *map) { m_programMap = map; } // holds for every board; outlives them
    const CUnitMap *GetProgramMap() const { return m_programMap; }
    QString ResolvePath(const QString &path) const;

    void SetModifiedFlag(bool modified = true); // for good: what undo does not bring back
    void NoteChange();                          // of pages: undo brings back that the board is as it was saved
    bool IsModified() const { return m_modified; }
    quint64 GetChangeCount() const { return m_changes; } // grows with every change
    void ForgetPreview() const { m_preview = {}; }       // the next save makes new small pictures

signals:
    void pagesChanged(); // added, removed, reordered or of another kind
    void pageAboutToBeRemoved(CDrawDoc *page);
    void modifiedChanged(bool modified);
    void titleChanged();
    void undoChanged();
    void linksRenewed() const; // plans may be larger now

private:
    friend class CUndoData;
    friend class BoardReader;
    friend class BoardWriter;
    using Pages = std::vector<std::shared_ptr<CDrawDoc>>;

    std::unique_ptr<CMultiDoc> CopyWithoutPages() const;
    void AddCopyOf(const CDrawDoc &page);
    CDrawDoc *FindPageOfKind(PageKind kind, int n) const;
    void SetPages(Pages pages);                            // as an undo step kept them
    void ChangePages(const std::function<void()> &change); // and puts them into the order of their kinds
    void LeaveSlideRange(const CDrawDoc &page);            // which goes: the next one begins, or the one before ends

    Pages m_pages; // shared with the undo steps, which keep deleted pages
    std::unique_ptr<CProfileInfo> m_profile;
    std::unique_ptr<CSoundMng> m_sounds;
    CSlideSettingInfo m_slides;
    EQUIPPLANINFO m_plan;
    CUnitMap m_unitMap;
    const CUnitMap *m_programMap = nullptr;
    CUnitMap m_programMapThen; // of copies: the user may edit that of the program meanwhile
    CUndoDataPool m_undo{*this};
    FilesBeside m_files;
    QString m_path, m_title;
    FileStamp m_stamp;
    bool m_modified = false;
    quint64 m_changes = 0;
    // The small pictures in a file of the board, and the change that they show: saved again, it has the same bytes.
    struct Preview
    {
        QString path;
        QByteArray bytes;
        quint64 change = 0;
    };
    mutable Preview m_preview;
};
