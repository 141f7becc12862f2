#pragma once

#include "editor/document/DrawDoc.h"
#include "editor/document/Undo.h"
#include "platform/Result.h"

#include <functional>

class CProfileInfo;
class CSoundMng;
class CUnitMap;
struct EQUIPPLANINFO;

// Told now and then during long work; false cancels it.
using BoardProgress = std::function<bool(int done, int total)>;

// What opening a board found.
struct OpenReport
{
    QString warning; // not empty: the file is damaged; shown once. The board then has no name and counts as modified
};

enum class ReadDepth {
    Head, // settings, preview and plan information
    FirstPage,
    All,
};

// The pages that the slide show runs through; -1 = all.
struct CSlideSettingInfo
{
    int startPage = -1, endPage = -1; // counted from 1 without the master pages
    bool operator==(const CSlideSettingInfo &) const = default;
};

// A board: its pages in the order master pages, cover pages, normal pages, and what they share.
// Which page is in view is the window's affair. Indexes count from 0 over all pages.
class CMultiDoc : public QObject
{
    Q_OBJECT
public:
    CMultiDoc();
    ~CMultiDoc() override;

    // A master page, perhaps a cover page, and the first page.
    void OnNewDocument(const BACKINFO &paper = {}, bool withCover = false);

    // Files. The kind follows the extension: .dmt board, .tmt template, .tmd design (master and cover pages only),
    // .dms slides (with pictures of the pages). A failed save leaves the old file and the board as they were.
    Result<OpenReport> OnOpenDocument(const QString &path, ReadDepth depth = ReadDepth::All,
                                      const BoardProgress &progress = {});
    Result<> OnSaveDocument(const QString &path, const BoardProgress &progress = {});
    // Writes the same file without taking its name: recovery copies, exports.
    Result<> SaveCopy(const QString &path, const BoardProgress &progress = {}) const;
    const QString &GetPathName() const { return m_path; } // "" until the board was saved
    void SetDocumentPath(const QString &path);
    QString GetTitle() const { return m_title; }
    void SetTitle(const QString &title);

    // Pages.
    int GetPageCount() const { return int(m_pages.size()); }
    CDrawDoc *GetPage(int index) const; // null when out of range
    int GetPageIndex(const CDrawDoc *page) const;
    int GetPageIndexOf(const CDrawObj *object) const;
    int GetMasterPageCount() const;
    int GetCoverPageCount() const;
    int GetNormalPageCount() const;
    CDrawDoc *GetMasterPage(int n) const;
    CDrawDoc *GetCoverPage(int n) const;
    int FindNormalPage(int from) const;                         // the first slide from there that is no master page
    CDrawDoc *GetAppliedMasterPage(const CDrawDoc *page) const; // the one behind a page, or null
    BACKINFO GetTemplateBackInfo() const;                       // what a new page takes over

    CDrawDoc *AddPage(const QString &name, const BACKINFO *info = nullptr);
    CDrawDoc *InsertPage(int index, const QString &name, const BACKINFO *info = nullptr);
    CDrawDoc *InsertPageObject(int index, std::shared_ptr<CDrawDoc> page);
    bool DeletePage(CDrawDoc *page); // links to it lead nowhere afterwards
    // To another place within its kind; links follow.
    bool MovePage(CDrawDoc *page, int index);
    // A page with copies of all settings and objects, not yet in any board.
    static std::shared_ptr<CDrawDoc> CopyPage(const CDrawDoc &source, CMultiDoc *board);
    void MakeMasterPage(CDrawDoc *page);
    void MakeCoverPage(CDrawDoc *page);
    QString GetNewPageName() const;

    // The slide show.
    CSlideSettingInfo slideSettings;
    int GetFirstSlidePage() const;
    int GetLastSlidePage() const;
    bool HasSlidePage() const { return GetFirstSlidePage() >= 0; }

    // What the whole board shares.
    CProfileInfo &DefaultAttributes() { return *m_profile; } // of new objects
    const CProfileInfo &DefaultAttributes() const { return *m_profile; }
    CUnitMap &UnitMap() const { return *m_unitMap; } // how stored paths become paths here
    CSoundMng &Sounds() const { return *m_sounds; }
    EQUIPPLANINFO &PlanInfo() const { return *m_planInfo; }
    CUndoDataPool &Undo() { return m_undo; }
    void SetLinkBasePath(const QString &folder) { m_linkBase = folder; }
    const QString &GetLinkBasePath() const { return m_linkBase; }

    void SetModifiedFlag(bool modified = true);
    bool IsModified() const { return m_modified; }

signals:
    void pagesChanged(); // added, removed, reordered, renamed or of another kind
    void pageAboutToBeRemoved(CDrawDoc *page);
    void modifiedChanged(bool modified);
    void titleChanged();
    void undoChanged();

private:
    friend class CUndoData;
    void SetPages(std::vector<std::shared_ptr<CDrawDoc>> pages);

    std::vector<std::shared_ptr<CDrawDoc>> m_pages; // shared with the undo steps, which keep deleted pages
    std::unique_ptr<CProfileInfo> m_profile;
    std::unique_ptr<CUnitMap> m_unitMap;
    std::unique_ptr<CSoundMng> m_sounds;
    std::unique_ptr<EQUIPPLANINFO> m_planInfo;
    CUndoDataPool m_undo{*this};
    QString m_path, m_title, m_linkBase;
    bool m_modified = false;
};
