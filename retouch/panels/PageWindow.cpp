/*
 * Lists the pages of the image in their order, so the page number is the row plus one. Two things
 * are kept apart: the active page, which follows the chosen row, and the marked pages, which
 * change by clicks with Ctrl or Shift. Input goes out as commands, and Refresh() rebuilds all rows
 * from the image manager, including marks and page masks.
 */
#include "common/commands/CommandRegistry.h"
#include "retouch/commands/Cmd.h"
#include "retouch/panels/ImagePanels.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

CQXPageWindow::CQXPageWindow(engine::Engine &engine, CommandRegistry &commands)
    : SidePanel(engine,
                InLanguage(u"画像を開くと、ここにページが並びます。", u"The pages of an open image stand here.")),
      m_list(new RowList(RowList::Shape::Pages))
{
    AddBar(commands, {{Cmd::InsertNewPage, Cmd::InsertPageFromFile},
                      Cmd::RemovePage,
                      Cmd::MoveOrCopyPages,
                      0,
                      Cmd::AddPageMask,
                      0,
                      {Cmd::MPPSelectAllPage, Cmd::MPPSelectEvenPage, Cmd::MPPSelectOddPage},
                      Cmd::MPPSelectPageInvert,
                      Cmd::DeselectPages,
                      0,
                      Cmd::BatchPages});
    m_list->SetMovable(true);
    m_list->SetRenamable(RowList::Names::AsOfFiles);
    m_list->SetMarkable(true);
    m_content->addWidget(m_list, 1);
    ShowMenuOf(m_list, commands, 186);

    connect(m_list, &RowList::chosen, this,
            [this](int row) { Wish(Cmd::ChangeActivePage, u"Page number"_s, row + 1); });
    // With Ctrl or Shift a click goes to the marks alone; a plain one decides whether the page's
    // mask or a layer takes the edits.
    connect(m_list, &RowList::clicked, this,
            [this](int row, RowList::Place place, int, Qt::KeyboardModifiers modifiers) {
                if (modifiers & (Qt::ControlModifier | Qt::ShiftModifier))
                    Mark(row + 1, modifiers);
                else
                    Edit(place == RowList::Place::Mask);
            });
    connect(m_list, &RowList::opened, this, [&commands](int, RowList::Place place) {
        if (place == RowList::Place::Mask)
            commands.execute(Cmd::UsePageMask);
        else if (place == RowList::Place::Name)
            commands.execute(Cmd::PageOption);
    });
    connect(m_list, &RowList::renamed, this, [this](int row, const QString &name) {
        // RenamePage is sent without a page number, so another page has to become the active one
        // first.
        if (row + 1 != m_images.GetPageNo(Page()))
            Wish(Cmd::ChangeActivePage, u"Page number"_s, row + 1);
        Wish(Cmd::RenamePage, u"Name"_s, name);
    });
    connect(m_list, &RowList::moved, this, [this](int, int to) { Wish(Cmd::MovePage, u"Page number"_s, to + 1); });
    RefreshOnChanges();
}

void CQXPageWindow::Refresh()
{
    const int count = m_images.GetImageInfo(m_image).pageCount;
    const QSize side = RowList::PictureSize(RowList::Shape::Pages);
    QList<ListRow> rows;
    for (int number = 1; number <= count; ++number) {
        const PageId page = m_images.GetPage(m_image, number);
        const QString name = m_images.GetPageInfo(page).name;
        ListRow row{name.isEmpty() ? m_engine.app().DefaultName(CqxWinApp::NameKind::Page, number) : name};
        // Works in two stages: the outer function takes a snapshot of the page when it is called,
        // and the inner one makes the thumbnail from that snapshot. The inner one does not hold
        // this panel but does hold a reference to the image manager, which has to outlive it.
        row.laterPicture = [this, page, side] {
            return [&images = m_images, shown = m_images.Snapshot(page), side] {
                return images.PageThumbnail(shown, side);
            };
        };
        // Number 0 means that the page has no mask; the row then gets no mask picture.
        if (const Target mask = m_images.GetPageMask(page); mask.number) {
            row.mask = [this, mask = mask.layer] {
                return m_images.GetLayerThumbNail(mask, RowList::PictureSize(RowList::Shape::Rows));
            };
            row.maskOff = !m_images.GetMaskInfo(mask.layer).inUse;
            if (page == Page() && m_images.GetPageTargetLayer(page).layer == mask.layer)
                row.edited = ListRow::Mask;
        }
        row.marked = m_images.IsPageMPPSelect(page);
        rows += row;
    }
    m_list->SetRows(rows, m_images.GetPageNo(Page()) - 1);
}

// Of the page in front, its mask or again a layer.
void CQXPageWindow::Edit(bool mask)
{
    // Nothing is sent if the page has no mask, or if what is edited already fits the click. The
    // test asks only about the page's own mask, so a plain click while another mask is the target
    // leaves that target alone.
    const Target own = m_images.GetPageMask(Page()), now = m_images.GetPageTargetLayer(Page());
    if (!own.number || (now.layer == own.layer) == mask)
        return;
    if (mask)
        Wish(Cmd::ChangeActiveMask, u"Mask number"_s, own.number);
    else
        Wish(Cmd::ChangeActiveLayer, u"Layer number"_s, m_images.GetPageInfo(Page()).activeLayer);
}

// Ctrl turns the mark of a page, Shift marks from the first marked page to the last; on a marked page it leaves only
// that one.
void CQXPageWindow::Mark(int page, Qt::KeyboardModifiers modifiers)
{
    // Ctrl decides over Shift when both are held: the page alone is inverted. With Shift on a
    // marked page this list of one page stays as it is and becomes the whole new set.
    QList<int> pages = {page};
    MarkMode mode = MarkMode::Invert;
    if (!(modifiers & Qt::ControlModifier)) {
        mode = MarkMode::Set;
        const QList<int> marked = m_images.GetMPPSelectPages(m_image);
        if (!marked.contains(page)) {
            const int anchor = m_images.GetPageNo(Page());
            // The first and last entries serve as the limits, which needs the marked pages in
            // ascending order. With 3 and 5 marked, Shift on 8 gives 3 to 8 and on 1 gives 1 to 5.
            // Without marks the active page is the anchor: from page 4, Shift on 2 gives 2 to 4.
            const auto [low, high] = marked.isEmpty() ? std::pair(anchor, anchor)
                                                      : std::pair(marked.first(), marked.last());
            pages.clear();
            for (int i = std::min(low, page); i <= std::max(high, page); ++i)
                pages += i;
        }
    }
    // The command gets the complete set of marked pages, not the change, so an inversion is worked
    // out here: a page is marked if it is in exactly one of the two lists. With 2 and 5 marked,
    // Ctrl on 3 sends "2,3,5" and Ctrl on 5 sends "2". Ctrl on the only marked page sends an empty
    // text.
    QStringList marked;
    const QList<int> before = m_images.GetMPPSelectPages(m_image);
    for (int i = 1; i <= m_list->RowCount(); ++i)
        if (mode == MarkMode::Set ? pages.contains(i) : before.contains(i) != pages.contains(i))
            marked += QString::number(i);
    Wish(Cmd::SelectPage, u"Page number"_s, marked.join(u','));
}

} // namespace retouch
