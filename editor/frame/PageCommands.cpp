/*
 * Ties the page commands to their actions, and many of them to a condition that tells when they
 * are available or ticked. Actions run on a Pages object made from the frame in front and change
 * settings through Change or hand the work to the frame. Those that ask the user do so before any
 * transaction opens, so a refusal leaves board and undo history as they were. What kind of page a
 * command needs is kept in its condition and not checked again in the action.
 */
#include "editor/frame/PageCommands.h"

#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/page/BackgroundSettings.h"
#include "editor/dialogs/page/NewDlg.h"
#include "editor/dialogs/page/PageDialogs.h"
#include "editor/dialogs/page/PaperSettings.h"
#include "editor/document/MultiDoc.h"
#include "editor/frame/BackgroundSession.h"
#include "editor/frame/MultiSplitFrm.h"

#include <QColorDialog>

using namespace Qt::StringLiterals;

namespace {

// The pages of one board window and what its commands do to them. Each is one undo step.
class Pages
{
public:
    Pages(CMultiSplitFrm &frame) : m_frame(frame), m_board(frame.GetBoard()), m_view(frame.GetView()) {}

    const CDrawDoc *Current() const { return m_view.GetDocument(); }
    const CMultiSplitFrm &Frame() const { return m_frame; }
    int CountOf(PageKind kind) const { return m_board.CountPages(kind); }

    // A new page starts out ordinary and is then turned into its kind. All of it, the renumbered
    // names included, lies in one transaction of the board. The page is looked up by pointer at
    // the end, so it does not matter where these steps have left it.
    void Add(PageKind kind, bool beforeCurrent)
    {
        m_view.EndEditing();
        Transaction change(m_view, UndoScope::Board);
        // Covers and masters count only their own kind: with one master there, the next is ページ 2.
        const QString name = kind == PageKind::Normal ? m_board.GetNewPageName()
                                                      : u"ページ %1"_s.arg(CountOf(kind) + 1);
        CDrawDoc *page = m_board.InsertPage(beforeCurrent ? m_frame.GetCurrentPage() : m_board.GetEndOf(kind), name);
        if (kind == PageKind::Master)
            m_board.MakeMasterPage(page);
        if (kind == PageKind::Cover)
            m_board.MakeCoverPage(page);
        m_board.RenumberPageNames();
        m_frame.SwitchToPage(m_board.GetPageIndex(page));
        change.commit();
    }

    void Delete()
    {
        CDrawDoc *page = m_view.GetDocument();
        if (!AskOkCancel(&m_frame, u"「%1」を削除します。よろしいですか？"_s.arg(page->GetName())))
            return;
        m_frame.DeletePage(m_frame.GetCurrentPage());
    }

    void Rename()
    {
        const CDrawDoc &page = *Current();
        // The page's own name is left out of the taken ones, so keeping it is no clash.
        CPageRenameDlg dialog(page.GetName(), m_frame.PageNames(page.GetKind(), &page), &m_frame);
        if (dialog.exec() == QDialog::Accepted)
            m_frame.RenamePage(m_frame.GetCurrentPage(), dialog.GetName());
    }

    void MoveOrCopy(const QList<CMultiDoc *> &boards)
    {
        CPageCopyDlg dialog(boards, &m_board, *Current(), &m_frame);
        if (dialog.exec() != QDialog::Accepted || !dialog.GetTarget())
            return;
        CMultiSplitFrm *target = m_frame.FrameOf(*dialog.GetTarget());
        if (!target)
            return;
        if (dialog.IsCopy())
            m_frame.CopyPageTo(m_frame.GetCurrentPage(), dialog.GetInsertIndex(), *target);
        else
            m_frame.MovePageTo(m_frame.GetCurrentPage(), dialog.GetInsertIndex(), *target);
    }

    void ApplyMaster()
    {
        QStringList names;
        for (int i = 0; i < m_board.GetMasterPageCount(); ++i)
            names += m_board.GetMasterPage(i)->GetName();
        // A page index serves as index among the masters, because masters stand first on the
        // board.
        CMasterPageDlg dialog(names, m_board.GetPageIndex(m_board.GetAppliedMasterPage(Current())), &m_frame);
        if (dialog.exec() != QDialog::Accepted)
            return;
        // Null stands for no master, and then the page's master is taken off.
        const CDrawDoc *master = m_board.GetMasterPage(dialog.GetMasterIndex());
        // Covers other than the one in view are passed over even when this goes to all.
        Change(dialog.ApplyToAll(), PageKind::Normal, [&](PageSettings &settings) {
            settings.masterPage = master ? master->GetId() : PageId::None;
            // Only ever turned on: rulers or guides that the page already shows stay when the new
            // master has none.
            settings.rulersShown |= master && master->Settings().rulersShown;
            settings.guidesShown |= master && master->Settings().guidesShown;
        });
    }

    void TogglePrinted()
    {
        Change(false, Current()->GetKind(), [](PageSettings &settings) { settings.printed = !settings.printed; });
    }

    void SetInShow(bool on)
    {
        Change(false, Current()->GetKind(), [on](PageSettings &settings) { settings.slide.slidePage = on; });
    }

    // False: the user leaves the master page's background there.
    bool MayShowOwnBackground() const { return !IsUnderMasterBackground(m_view) || AskToLeaveMaster(&m_frame); }

    void ChoosePaperColor()
    {
        const BACKINFO before = Current()->GetBackInfo();
        if (!MayShowOwnBackground())
            return;
        const QColor color = QColorDialog::getColor(before.color, &m_frame, u"用紙色"_s,
                                                    QColorDialog::DontUseNativeDialog);
        if (!color.isValid())
            return;
        Change(false, Current()->GetKind(), [&](PageSettings &settings) {
            ReleaseMaster(settings);
            settings.back.color = color;
            // Without the kind, a background of another sort would remain in place of the colour.
            settings.back.back.kind = PageBackground::Colour;
        });
    }

    // The paper of all pages of this kind.
    void SetUpPaper()
    {
        CPageSetupDlg dialog(Current()->GetBackInfo(), &m_frame);
        if (dialog.exec() != QDialog::Accepted)
            return;
        const auto change = [&](PageSettings &settings) { dialog.Paper().ApplyChanges(settings.back); };
        const BACKINFO paper = Preview(*Current(), change).back;
        const QList<CDrawDoc *> pages = PagesFor(true, Current()->GetKind());
        // Looks at all pages of the kind and not just the one in view, as their paper may differ
        // so far.
        const bool resized = std::ranges::any_of(pages, [&](const CDrawDoc *page) {
            return Preview(*page, change).back.paper != page->GetBackInfo().paper;
        });
        // For paper named A4 and orientation 1 the question begins 全ページがA4・横になりますが; a single page
        // or unchanged paper needs none.
        if (resized && pages.size() > 1 && !AskToChangeAll(paper.paperName + u"・"_s, paper.orientation))
            return;
        Change(true, Current()->GetKind(), change);
        if (resized)
            m_view.FitPage();
    }

    void SetUpBackground()
    {
        if (!MayShowOwnBackground())
            return;
        CBackgroundDlg dialog(Current()->GetBackInfo(), Current()->GetKind(), &m_frame);
        if (dialog.exec() != QDialog::Accepted)
            return;
        Change(dialog.GetApplyToAll(), Current()->GetKind(), [&](PageSettings &settings) {
            ReleaseMaster(settings);
            dialog.Background().Apply(settings.back);
        });
    }

    // All pages upright or lying on their side.
    void Orient(int orientation)
    {
        // A page counts as done only if the stored orientation and the actual shape both agree.
        // One marked 1 whose paper is upright is still turned by Orient(1).
        const auto lies = [orientation](const BACKINFO &back) {
            return back.orientation == orientation && back.IsLandscape() == (orientation == 1);
        };
        bool turns = false;
        for (CDrawDoc *page : m_board.GetPages())
            turns |= !lies(page->GetBackInfo());
        if (!turns)
            return;
        // Masters do not count: one page and two masters make 3 - 2 = 1, so no question comes up,
        // though the masters are turned as well.
        const bool others = m_board.GetPageCount() - m_board.GetMasterPageCount() > 1;
        if (others && !AskToChangeAll({}, orientation)) // each keeps its paper
            return;
        Transaction change(m_view, UndoScope::Board);
        for (CDrawDoc *page : m_board.GetPages())
            page->ChangeSettings([&](PageSettings &settings) { settings.back.Turn(orientation == 1); });
        change.commit();
        m_view.FitPage();
    }

private:
    bool AskToChangeAll(const QString &paper, int orientation)
    {
        // Both texts go in with one call; one after the other, a paper name holding %2 would be
        // filled in too.
        return AskOkCancel(&m_frame, u"全ページが%1%2になりますが、よろしいですか？"_s.arg(
                                         paper, orientation == 1 ? u"横"_s : u"縦"_s));
    }

    // A page gives up its master only where that master has a background of its own. A master
    // without one stays applied, and the settings of a master page are left alone.
    void ReleaseMaster(PageSettings &settings) const
    {
        const CDrawDoc *master = m_board.FindPage(settings.masterPage);
        if (settings.kind != PageKind::Master && master && master->Settings().back.back.kind != PageBackground::None)
            settings.masterPage = PageId::None;
    }

    using SettingsChange = std::function<void(PageSettings &)>;

    // Works on a copy, so asking what a change would do leaves page and undo history untouched.
    static PageSettings Preview(const CDrawDoc &page, const SettingsChange &change)
    {
        PageSettings settings = page.Settings();
        change(settings);
        return settings;
    }

    // The page in view, or every page of a kind.
    QList<CDrawDoc *> PagesFor(bool all, PageKind kind) const
    {
        QList<CDrawDoc *> pages;
        // The page in view goes in even if it is of another kind. With a cover in view and three
        // ordinary pages, asking for all of Normal gives four pages.
        for (CDrawDoc *page : m_board.GetPages())
            if (page == Current() || (all && page->GetKind() == kind))
                pages += page;
        return pages;
    }

    // The undo step spans the board only when several pages may change; for the page in view its
    // own scope is enough.
    void Change(bool all, PageKind kind, const SettingsChange &change)
    {
        Transaction step(m_view, all ? UndoScope::Board : UndoScope::Page);
        for (CDrawDoc *page : PagesFor(all, kind))
            page->ChangeSettings(change);
        step.commit();
    }

    CMultiSplitFrm &m_frame;
    CMultiDoc &m_board;
    CDrawView &m_view;
};

// The pictures of the pages beside the view or in its place.
void BindPageViews(const BoardBinder &binder)
{
    using Frame = CMultiSplitFrm;
    using Mode = Frame::ViewMode;
    // The first value says whether the command is available, the second whether it is ticked. In
    // the page list it is neither.
    binder.Bind(
        Cmd::ShowThumbnails, [](Frame &f) { f.ShowPageBar(!f.IsPageBarShown()); },
        [](const Frame &f) {
            const bool beside = f.GetViewMode() == Mode::Standard;
            return CommandState{beside, beside && f.IsPageBarShown()};
        });
    binder.Bind(
        Cmd::ShowPageTabs, [](Frame &f) { f.ShowPageBar(false); },
        [](const Frame &f) {
            return CommandState{f.GetViewMode() == Mode::Standard, !f.IsPageBarShown()};
        });
    for (const auto &[command, mode] :
         {std::pair{Cmd::ShowPageList, Mode::PageList}, {Cmd::LeavePageList, Mode::Standard}})
        binder.Bind(
            command, [mode = mode](Frame &f) { f.SetViewMode(mode); },
            [mode = mode](const Frame &f) {
                return CommandState{true, f.GetViewMode() == mode};
            });
}

void BindPageSteps(const BoardBinder &binder)
{
    using Step = std::pair<int, int (*)(int current, int count)>;
    // These may point outside the board, which the condition below catches. On the first page
    // PreviousPage gives -1.
    for (const auto &[command, to] : {Step{Cmd::FirstPage, [](int, int) { return 0; }},
                                      {Cmd::PreviousPage, [](int now, int) { return now - 1; }},
                                      {Cmd::NextPage, [](int now, int) { return now + 1; }},
                                      {Cmd::LastPage, [](int, int count) { return count - 1; }}}) {
        const auto target = [to = to](const CMultiSplitFrm &frame) {
            return to(frame.GetCurrentPage(), frame.GetBoard().GetPageCount());
        };
        binder.Bind(
            command, [target](CMultiSplitFrm &frame) { frame.SwitchToPage(target(frame)); },
            [target](const CMultiSplitFrm &frame) {
                // GetPage gives null outside the board, so NextPage on the last of 5 pages, which
                // asks for index 5, is not available. A step that stays on the same page is not
                // offered either.
                return target(frame) != frame.GetCurrentPage() && frame.GetBoard().GetPage(target(frame));
            });
    }
}

} // namespace

void BindPageCommands(CommandRegistry &commands, const ActiveBoard &board, const OpenBoards &boards)
{
    // A frame whose view has no document counts as no board at all, which is what lets actions and
    // conditions use Current() without a check.
    const BoardBinder binder(commands, [board] {
        CMultiSplitFrm *frame = board();
        return frame && frame->GetView().GetDocument() ? frame : nullptr;
    });
    const auto on = [](PageKind kind) { return [kind](const Pages &p) { return p.Current()->GetKind() == kind; }; };
    const auto notMaster = [](const Pages &p) { return !p.Current()->IsMasterPage(); };

    binder.Bind(
        Cmd::AddPage, [](Pages p) { p.Add(PageKind::Normal, false); },
        [](const Pages &p) { return !p.Frame().IsDesign(); });
    // The first cover can be added from any page, further ones only from a cover.
    binder.Bind(
        Cmd::AddCoverPage, [](Pages p) { p.Add(PageKind::Cover, false); },
        [](const Pages &p) { return p.Current()->IsCoverPage() || p.CountOf(PageKind::Cover) == 0; });
    binder.Bind(Cmd::AddMasterPage, [](Pages p) { p.Add(PageKind::Master, false); });
    struct Kind
    {
        PageKind kind;
        int insert, rename, remove, least; // so many stay
    };
    // The last page of a kind with least 1 cannot go: with one master, 1 > 1 fails. Covers can all
    // be deleted.
    for (const auto &[kind, insert, rename, remove, least] :
         {Kind{PageKind::Normal, Cmd::InsertPage, Cmd::RenamePage, Cmd::DeletePage, 1},
          {PageKind::Cover, Cmd::InsertCoverPage, Cmd::RenameCoverPage, Cmd::DeleteCoverPage, 0},
          {PageKind::Master, Cmd::InsertMasterPage, Cmd::RenameMasterPage, Cmd::DeleteMasterPage, 1}}) {
        binder.Bind(
            insert, [kind = kind](Pages p) { p.Add(kind, true); },
            [kind = kind](const Pages &p) { return !p.Frame().IsDesign() && p.Current()->GetKind() == kind; });
        binder.Bind(
            rename, [](Pages p) { p.Rename(); }, on(kind));
        binder.Bind(
            remove, [](Pages p) { p.Delete(); },
            [=](const Pages &p) { return p.Current()->GetKind() == kind && p.CountOf(kind) > least; });
    }
    // The list of boards is fetched when the command runs, so it holds those open at that moment.
    const auto move = [boards](Pages p) { p.MoveOrCopy(boards()); };
    binder.Bind(Cmd::MovePage, move, notMaster);
    binder.Bind(Cmd::MoveMasterPage, move, on(PageKind::Master));
    binder.Bind(Cmd::MoveCoverPage, move, on(PageKind::Cover));
    binder.Bind(
        Cmd::ApplyMasterPage, [](Pages p) { p.ApplyMaster(); }, notMaster);
    binder.Bind(
        Cmd::TogglePagePrinted, [](Pages p) { p.TogglePrinted(); },
        [](const Pages &p) {
            return CommandState{true, p.Current()->Settings().printed};
        });
    binder.Bind(Cmd::PaperColor, [](Pages p) { p.ChoosePaperColor(); });
    binder.Bind(
        Cmd::ExcludePageFromShow, [](Pages p) { p.SetInShow(false); },
        [](const Pages &p) { return !p.Current()->IsMasterPage() && p.Current()->Settings().slide.slidePage; });
    // Narrower than leaving the show: an unprinted page can be taken out but not put back until it
    // is printed.
    binder.Bind(
        Cmd::IncludePageInShow, [](Pages p) { p.SetInShow(true); },
        [](const Pages &p) {
            const PageSettings &page = p.Current()->Settings();
            return !p.Current()->IsMasterPage() && !page.slide.slidePage && page.printed;
        });
    // Ticked by the page in view alone, yet available all the same, since other pages may lie
    // differently and Orient turns them all.
    for (const auto &[command, orientation] : {std::pair{Cmd::Portrait, 0}, {Cmd::Landscape, 1}})
        binder.Bind(
            command, [orientation = orientation](Pages p) { p.Orient(orientation); },
            [orientation = orientation](const Pages &p) {
                return CommandState{true, p.Current()->GetBackInfo().orientation == orientation};
            });
    binder.Bind(Cmd::PageSetup, [](Pages p) { p.SetUpPaper(); });
    binder.Bind(Cmd::PageBackground, [](Pages p) { p.SetUpBackground(); });
    BindPageViews(binder);
    BindPageSteps(binder);
}
