#include "retouch/panels/PageWindow.h"

#include "retouch/commands/Cmd.h"

#include <QToolBar>
#include <QVBoxLayout>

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
    m_list->SetRenamable(true);
    m_list->SetMarkable(true);
    m_content->addWidget(m_list, 1);
    ShowMenuOf(m_list, commands, 186);

    connect(m_list, &RowList::chosen, this, [this](int row) {
        if (const auto done = m_images.SetActivePage(m_image, row + 1); !done)
            emit failed(done.error());
    });
    connect(m_list, &RowList::clicked, this, [this](int row, RowList::Place, int, Qt::KeyboardModifiers modifiers) {
        if (modifiers & (Qt::ControlModifier | Qt::ShiftModifier))
            Mark(row + 1, modifiers);
    });
    connect(m_list, &RowList::renamed, this, [this](int row, const QString &name) {
        Change(271, [&] { return m_images.SetPageName(m_images.GetPage(m_image, row + 1), name); });
    });
    connect(m_list, &RowList::moved, this, &CQXPageWindow::Move);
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
        row.picture = [this, page, side] { return m_images.GetPageThumbNail(page, side); };
        row.marked = m_images.IsPageMPPSelect(page);
        rows += row;
    }
    m_list->SetRows(rows, m_images.GetPageNo(Page()) - 1);
}

// Ctrl turns the mark of a page, Shift marks from the first marked page to the last; on a marked page it leaves only
// that one.
void CQXPageWindow::Mark(int page, Qt::KeyboardModifiers modifiers)
{
    QList<int> pages = {page};
    MarkMode mode = MarkMode::Invert;
    if (!(modifiers & Qt::ControlModifier)) {
        mode = MarkMode::Set;
        const QList<int> marked = m_images.GetMPPSelectPages(m_image);
        if (!marked.contains(page)) {
            const int anchor = m_images.GetPageNo(Page());
            const auto [low, high] = marked.isEmpty() ? std::pair(anchor, anchor)
                                                      : std::pair(marked.first(), marked.last());
            pages.clear();
            for (int i = std::min(low, page); i <= std::max(high, page); ++i)
                pages += i;
        }
    }
    if (const auto done = m_images.SetMPPSelectPages(m_image, pages, mode); !done)
        emit failed(done.error());
}

// A marked page takes the others along.
void CQXPageWindow::Move(int from, int to)
{
    QList<PageId> moving, order;
    for (int i = 0; i < m_list->RowCount(); ++i)
        order += m_images.GetPage(m_image, i + 1);
    const bool several = m_images.IsPageMPPSelect(order.at(from));
    const int gap = to > from ? to + 1 : to;
    qsizetype place = gap;
    for (int i = int(order.size()) - 1; i >= 0; --i)
        if (several ? m_images.IsPageMPPSelect(order.at(i)) : i == from) {
            place -= i < gap;
            moving.prepend(order.takeAt(i));
        }
    for (const PageId page : moving)
        order.insert(place++, page);
    Change(273, [&]() -> Result<> {
        for (int i = 0; i < order.size(); ++i)
            if (const int now = m_images.GetPageNo(order.at(i)); now != i + 1)
                if (auto moved = m_images.MovePage(m_image, now, m_image, i + 1); !moved)
                    return moved;
        return {};
    });
    m_images.NotifyImageUpdate(m_image);
}

} // namespace retouch
