#include "editor/frame/PageCommands.h"

#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/page/BackgroundSettings.h"
#include "editor/dialogs/page/NewDlg.h"
#include "editor/dialogs/page/PageDialogs.h"
#include "editor/dialogs/page/PaperSettings.h"
#include "editor/document/MultiDoc.h"
#include "editor/frame/BackgroundSession.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/view/DrawView.h"

#include <QColorDialog>

using namespace Qt::StringLiterals;

namespace {

// The pages of one board window and what its commands do to them. Each is one undo step.
class Pages
{
public:
    explicit Pages(CMultiSplitFrm &frame) : m_frame(frame), m_board(frame.GetBoard()), m_view(frame.GetView()) {}

    const CDrawDoc *Current() const { return m_view.GetDocument(); }
    const CMultiSplitFrm &Frame() const { return m_frame; }
    int CountOf(PageKind kind) const { return m_frame.CountPages(kind); }

    void Add(PageKind kind, bool beforeCurrent)
    {
        m_view.EndEditing();
        Transaction change(m_view, UndoScope::Board);
        const int end = kind == PageKind::Master  ? m_board.GetMasterPageCount()
                        : kind == PageKind::Cover ? m_board.GetMasterPageCount() + m_board.GetCoverPageCount()
                                                  : m_board.GetPageCount();
        const QString name = kind == PageKind::Normal ? m_board.GetNewPageName()
                                                      : u"ページ %1"_s.arg(CountOf(kind) + 1);
        CDrawDoc *page = m_board.InsertPage(beforeCurrent ? m_frame.GetCurrentPage() : end, name);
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
        CMasterPageDlg dialog(names, m_board.GetPageIndex(m_board.GetAppliedMasterPage(Current())), &m_frame);
        if (dialog.exec() != QDialog::Accepted)
            return;
        const CDrawDoc *master = m_board.GetMasterPage(dialog.GetMasterIndex());
        Change(dialog.ApplyToAll(), PageKind::Normal, [&](PageSettings &settings) {
            settings.masterPage = master ? master->GetId() : PageId::None;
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
        const bool resized = std::ranges::any_of(pages, [&](const CDrawDoc *page) {
            return Preview(*page, change).back.paper != page->GetBackInfo().paper;
        });
        if (resized && pages.size() > 1 && !AskToChangeAll(paper.paperName, paper.orientation))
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
        const auto lies = [orientation](const BACKINFO &back) {
            return back.orientation == orientation && back.IsLandscape() == (orientation == 1);
        };
        bool turns = false;
        for (CDrawDoc *page : m_board.GetPages())
            turns |= !lies(page->GetBackInfo());
        if (!turns)
            return;
        const bool others = m_board.GetPageCount() - m_board.GetMasterPageCount() > 1;
        if (others && !AskToChangeAll(Current()->GetBackInfo().paperName, orientation))
            return;
        Transaction change(m_view, UndoScope::Board);
        for (CDrawDoc *page : m_board.GetPages())
            page->ChangeSettings([&](PageSettings &settings) { settings.back.Turn(orientation == 1); });
        change.commit();
        m_view.FitPage();
    }

private:
    bool AskToChangeAll(const QString &paperName, int orientation)
    {
        return AskOkCancel(&m_frame, u"全ページが%1・%2になりますが、よろしいですか？"_s.arg(
                                         paperName, orientation == 1 ? u"横"_s : u"縦"_s));
    }

    void ReleaseMaster(PageSettings &settings) const
    {
        const CDrawDoc *master = m_board.FindPage(settings.masterPage);
        if (settings.kind != PageKind::Master && master && master->Settings().back.back.kind != PageBackground::None)
            settings.masterPage = PageId::None;
    }

    using SettingsChange = std::function<void(PageSettings &)>;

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
        for (CDrawDoc *page : m_board.GetPages())
            if (page == Current() || (all && page->GetKind() == kind))
                pages += page;
        return pages;
    }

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
void BindPageViews(CommandRegistry &commands, const ActiveBoard &board)
{
    using Mode = CMultiSplitFrm::ViewMode;
    struct Show
    {
        int id;
        std::function<void(CMultiSplitFrm &)> change;
        std::function<CommandState(const CMultiSplitFrm &)> state;
    };
    for (const Show &row : {Show{Cmd::ShowThumbnails, [](CMultiSplitFrm &f) { f.ShowPageBar(!f.IsPageBarShown()); },
                                 [](const CMultiSplitFrm &f) {
                                     return CommandState{f.GetViewMode() == Mode::Standard,
                                                         f.IsPageBarShown() && f.GetViewMode() == Mode::Standard};
                                 }},
                            Show{Cmd::ShowPageTabs, [](CMultiSplitFrm &f) { f.ShowPageBar(false); },
                                 [](const CMultiSplitFrm &f) {
                                     return CommandState{f.GetViewMode() == Mode::Standard, !f.IsPageBarShown()};
                                 }},
                            Show{Cmd::ShowPageList, [](CMultiSplitFrm &f) { f.SetViewMode(Mode::PageList); },
                                 [](const CMultiSplitFrm &f) {
                                     return CommandState{true, f.GetViewMode() == Mode::PageList};
                                 }},
                            Show{Cmd::LeavePageList, [](CMultiSplitFrm &f) { f.SetViewMode(Mode::Standard); },
                                 [](const CMultiSplitFrm &f) {
                                     return CommandState{true, f.GetViewMode() == Mode::Standard};
                                 }}}) {
        commands.bind(
            row.id, [board, row] { row.change(*board()); },
            [board, row] { return board() ? row.state(*board()) : CommandState{false}; });
    }
}

// To the first page, one back, one on, to the last page.
void BindPageSteps(CommandRegistry &commands, const ActiveBoard &board)
{
    struct Step
    {
        int id;
        std::function<int(int current, int count)> to;
    };
    for (const Step &step : {Step{Cmd::FirstPage, [](int, int) { return 0; }},
                             Step{Cmd::PreviousPage, [](int now, int) { return now - 1; }},
                             Step{Cmd::NextPage, [](int now, int) { return now + 1; }},
                             Step{Cmd::LastPage, [](int, int count) { return count - 1; }}}) {
        commands.bind(
            step.id,
            [board, to = step.to] {
                CMultiSplitFrm *frame = board();
                frame->SwitchToPage(to(frame->GetCurrentPage(), frame->GetBoard().GetPageCount()));
            },
            [board, to = step.to] {
                const CMultiSplitFrm *frame = board();
                if (!frame)
                    return CommandState{false};
                const int target = to(frame->GetCurrentPage(), frame->GetBoard().GetPageCount());
                return CommandState{target != frame->GetCurrentPage() && frame->GetBoard().GetPage(target)};
            });
    }
}

} // namespace

void BindPageCommands(CommandRegistry &commands, const ActiveBoard &board, const OpenBoards &boards)
{
    using Rule = std::function<bool(const Pages &)>;
    const auto bind = [&](int id, const std::function<void(Pages &)> &handler, const Rule &rule = {}) {
        commands.bind(
            id,
            [board, handler] {
                Pages pages(*board());
                handler(pages);
            },
            [board, rule] {
                const CMultiSplitFrm *frame = board();
                if (!frame || !frame->GetView().GetDocument())
                    return CommandState{false};
                return CommandState{!rule || rule(Pages(*board()))};
            });
    };
    const auto on = [](PageKind kind) { return [kind](const Pages &p) { return p.Current()->GetKind() == kind; }; };
    const auto insertOn = [](PageKind kind) {
        return [kind](const Pages &p) { return !p.Frame().IsDesign() && p.Current()->GetKind() == kind; };
    };
    const auto oneOfSeveral = [](PageKind kind, int least) {
        return [=](const Pages &p) { return p.Current()->GetKind() == kind && p.CountOf(kind) > least; };
    };
    const auto notMaster = [](const Pages &p) { return !p.Current()->IsMasterPage(); };

    bind(
        Cmd::AddPage, [](Pages &p) { p.Add(PageKind::Normal, false); },
        [](const Pages &p) { return !p.Frame().IsDesign(); });
    bind(
        Cmd::InsertPage, [](Pages &p) { p.Add(PageKind::Normal, true); }, insertOn(PageKind::Normal));
    bind(
        Cmd::DeletePage, [](Pages &p) { p.Delete(); }, oneOfSeveral(PageKind::Normal, 1));
    bind(
        Cmd::AddCoverPage, [](Pages &p) { p.Add(PageKind::Cover, false); },
        [](const Pages &p) { return p.Current()->IsCoverPage() || p.CountOf(PageKind::Cover) == 0; });
    bind(
        Cmd::InsertCoverPage, [](Pages &p) { p.Add(PageKind::Cover, true); }, insertOn(PageKind::Cover));
    bind(
        Cmd::DeleteCoverPage, [](Pages &p) { p.Delete(); }, oneOfSeveral(PageKind::Cover, 0));
    bind(Cmd::AddMasterPage, [](Pages &p) { p.Add(PageKind::Master, false); });
    bind(
        Cmd::InsertMasterPage, [](Pages &p) { p.Add(PageKind::Master, true); }, insertOn(PageKind::Master));
    bind(
        Cmd::DeleteMasterPage, [](Pages &p) { p.Delete(); }, oneOfSeveral(PageKind::Master, 1));
    for (const auto &[id, kind] : {std::pair{Cmd::RenamePage, PageKind::Normal},
                                   {Cmd::RenameMasterPage, PageKind::Master},
                                   {Cmd::RenameCoverPage, PageKind::Cover}})
        bind(
            id, [](Pages &p) { p.Rename(); }, on(kind));
    bind(
        Cmd::MovePage, [boards](Pages &p) { p.MoveOrCopy(boards()); }, notMaster);
    bind(
        Cmd::MoveMasterPage, [boards](Pages &p) { p.MoveOrCopy(boards()); }, on(PageKind::Master));
    bind(
        Cmd::MoveCoverPage, [boards](Pages &p) { p.MoveOrCopy(boards()); }, on(PageKind::Cover));
    bind(
        Cmd::ApplyMasterPage, [](Pages &p) { p.ApplyMaster(); }, notMaster);
    commands.bind(
        Cmd::TogglePagePrinted, [board] { Pages(*board()).TogglePrinted(); },
        [board] {
            const CMultiSplitFrm *frame = board();
            const CDrawDoc *page = frame ? frame->GetView().GetDocument() : nullptr;
            return CommandState{page != nullptr, page && page->Settings().printed};
        });
    bind(Cmd::PaperColor, [](Pages &p) { p.ChoosePaperColor(); });
    bind(
        Cmd::ExcludePageFromShow, [](Pages &p) { p.SetInShow(false); },
        [](const Pages &p) { return !p.Current()->IsMasterPage() && p.Current()->Settings().slide.slidePage; });
    bind(
        Cmd::IncludePageInShow, [](Pages &p) { p.SetInShow(true); },
        [](const Pages &p) {
            const PageSettings &page = p.Current()->Settings();
            return !p.Current()->IsMasterPage() && !page.slide.slidePage && page.printed;
        });
    for (const auto &[command, orientation] : {std::pair{Cmd::Portrait, 0}, {Cmd::Landscape, 1}}) {
        commands.bind(
            command, [board, orientation = orientation] { Pages(*board()).Orient(orientation); },
            [board, orientation = orientation] {
                const CMultiSplitFrm *frame = board();
                const CDrawDoc *page = frame ? frame->GetView().GetDocument() : nullptr;
                return CommandState{page != nullptr, page && page->GetBackInfo().orientation == orientation};
            });
    }
    bind(Cmd::PageSetup, [](Pages &p) { p.SetUpPaper(); });
    bind(Cmd::PageBackground, [](Pages &p) { p.SetUpBackground(); });

    BindPageViews(commands, board);
    BindPageSteps(commands, board);
}
