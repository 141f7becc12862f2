/*
 * Shows a working copy of a picture's effects as rows that can be switched off, edited, removed,
 * copied and pasted. A change to the list ends in Changed, which builds the rows anew and hands
 * the list to the page. The small pictures are made in the thread pool and come back to the GUI
 * thread, where a round number sorts out those of earlier lists. Copied effects lie in a store
 * shared by all dialogs of the process, together with the ground they came from, so that Paste can
 * fit them to another picture.
 */
#include "filterdlg/FilterListDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "filterdlg/FilterKinds.h"

#include <QLabel>
#include <QListWidget>
#include <QPainter>
#include <QPointer>
#include <QShortcut>
#include <QThreadPool>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize pictureSize(56, 38);
constexpr int wide = 346, rowHeight = 54;

// Effects on their way to another picture, and the one that they are from.
struct Copies
{
    effects::CEffectList effects;
    PictureGround from;
};
Copies &copies()
{
    static Copies copies;
    return copies;
}

QToolButton *makeButton(const QString &icon, const QString &name)
{
    QToolButton *button = MakeToolButton(icon, name);
    button->setAccessibleName(name);
    button->setFocusPolicy(Qt::TabFocus);
    return button;
}

// A switched off effect says just that. For the others the values are worked out for a nominal
// square of 1000 pixels, not for the size of this picture; an effect without a known type has no
// words.
QString summaryOf(const effects::CEffect &effect)
{
    if (effect.off)
        return u"表示しない"_s;
    const std::optional<FilterType> type = effects::typeOf(effect);
    return type ? SummaryOf(KindOf(*type), effects::valuesOf(effect, {1000, 1000})) : QString();
}

} // namespace

CFilterListDlg::CFilterListDlg(const FilterListRequest &request, QWidget *owner)
    : QDialog(owner), m_request(request), m_effects(request.effects), m_list(new QListWidget),
      m_copy(makeButton(u"copy"_s, u"選択したフィルタをコピー"_s)), m_paste(makeButton(u"paste"_s, u"貼り付け"_s)),
      m_remove(makeButton(u"delete"_s, u"削除"_s)), m_clear(MakeButton(u"クリア"_s))
{
    setWindowTitle(u"フィルタ履歴"_s);
    auto *name = new QLabel(request.picture);
    name->setForegroundRole(QPalette::PlaceholderText);
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    m_list->setMinimumHeight(4 * rowHeight + 4);
    SoftenSelection(*m_list);
    m_clear->setFlat(true);
    auto *row = InRow({m_copy, m_paste, {}, m_remove, m_clear});
    InColumn(this, {name, {m_list, 1}, row, Space::rows, MakeOkCancel(this)});

    connect(m_copy, &QToolButton::clicked, this, &CFilterListDlg::Copy);
    connect(m_paste, &QToolButton::clicked, this, &CFilterListDlg::Paste);
    connect(m_remove, &QToolButton::clicked, this, &CFilterListDlg::Remove);
    connect(m_clear, &QPushButton::clicked, this, &CFilterListDlg::RemoveAll);
    connect(m_list, &QListWidget::itemSelectionChanged, this, &CFilterListDlg::UpdateButtons);
    connect(m_list, &QListWidget::itemDoubleClicked, this, [this](QListWidgetItem *item) { Edit(m_list->row(item)); });
    // With WidgetShortcut the keys work while the list itself has the focus, not from the buttons
    // around it.
    const auto key = [this](const QKeySequence &keys, auto work) {
        connect(new QShortcut(keys, m_list, nullptr, nullptr, Qt::WidgetShortcut), &QShortcut::activated, this, work);
    };
    key(Qt::Key_Delete, &CFilterListDlg::Remove);
    key(QKeySequence::Copy, &CFilterListDlg::Copy);
    key(QKeySequence::Paste, &CFilterListDlg::Paste);
    resize(wide, sizeHint().height());
    // The last effect is selected at first; for an empty list this is -1, which selects nothing.
    Fill(m_effects.GetCount() - 1);
}

bool CFilterListDlg::HasCopies()
{
    return !copies().effects.IsEmpty();
}

// Throws all rows away and builds them from m_effects. The handlers of a row hold its index i,
// which is right only until the list changes, so a change of the list has to be followed by a new
// Fill.
void CFilterListDlg::Fill(int select)
{
    m_list->clear();
    for (int i = 0; i < m_effects.GetCount(); ++i) {
        const effects::CEffect &effect = *m_effects.GetAt(i);
        auto *line = new QWidget;
        QToolButton *eye = makeButton(effect.off ? u"hide"_s : u"show"_s, effect.off ? u"表示する"_s : u"表示しない"_s);
        connect(eye, &QToolButton::clicked, this, [this, i] {
            m_effects.GetAt(i)->off = !m_effects.GetAt(i)->off;
            // Changed deletes this row's widgets, so it has to wait until the click of the button
            // has been dealt with.
            QMetaObject::invokeMethod(
                this, [this, i] { Changed(i); }, Qt::QueuedConnection); // the button goes
        });
        auto *picture = new QLabel;
        picture->setObjectName(u"picture"_s);
        picture->setFixedSize(pictureSize);
        picture->setAlignment(Qt::AlignCenter);
        auto *title = new QLabel(effect.GetName());
        auto *summary = new QLabel(summaryOf(effect));
        summary->setForegroundRole(QPalette::PlaceholderText);
        if (effect.off)
            title->setForegroundRole(QPalette::PlaceholderText);
        auto *parts = InRow(line, {eye, picture, {InColumn({title, summary}, 0), 1}}, Space::rows,
                            QMargins(Space::inside, Space::inside, Space::rows, Space::inside));
        if (effects::typeOf(effect)) {
            QToolButton *edit = makeButton(u"edit-info"_s, u"設定の変更..."_s);
            // Edit may rebuild the rows and delete this button, so it is queued as well.
            connect(edit, &QToolButton::clicked, this, [this, i] {
                QMetaObject::invokeMethod(
                    this, [this, i] { Edit(i); }, Qt::QueuedConnection);
            });
            parts->addWidget(edit);
        }
        auto *item = new QListWidgetItem(m_list);
        // The item does not take its height from the widget laid over it.
        item->setSizeHint({0, rowHeight});
        m_list->setItemWidget(item, line);
    }
    if (select >= 0 && select < m_list->count())
        m_list->setCurrentRow(select);
    // Needed even when no row gets selected, as the number of rows also decides about a button.
    UpdateButtons();
    ShowPictures();
}

// The way out for changes: the rows first, then the page. The row to select is passed on, as the
// rebuilt list has forgotten its selection.
void CFilterListDlg::Changed(int select)
{
    Fill(select);
    m_request.showOnPage(m_effects);
}

// Each shows the result up to its row.
void CFilterListDlg::ShowPictures()
{
    // A higher number makes pictures that are still being worked on for older rows worthless.
    const int round = ++m_round;
    for (int row = 0; row < m_effects.GetCount(); ++row) {
        effects::CEffectList part;
        // Row 2 gets clones of effects 0, 1 and 2. As clones they are not touched when the list is
        // changed in the GUI thread while a worker draws.
        for (int i = 0; i <= row; ++i)
            part.AddTail(m_effects.GetAt(i)->Clone());
        QThreadPool::globalInstance()->start([dialog = QPointer(this), look = m_request.look, part, row, round,
                                              faded = m_effects.GetAt(row)->off, ratio = devicePixelRatioF()] {
            // At a ratio of 2 the picture has 112 x 76 pixels, is drawn within 448 x 304 and then
            // made smaller smoothly.
            const QSize size = pictureSize * ratio; // drawn lines would fill so small a picture
            QImage image = look(4 * size, part).scaled(size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
            image.setDevicePixelRatio(ratio);
            if (faded) {
                // DestinationIn multiplies what is there by the alpha of the fill, so the format
                // needs an alpha channel; 70 of 255 leaves about 27 percent.
                image.convertTo(QImage::Format_ARGB32_Premultiplied);
                QPainter painter(&image);
                painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
                painter.fillRect(QRect(QPoint(), image.size()), QColor(0, 0, 0, 70));
            }
            // Widgets may be touched in the GUI thread only. The dialog is also checked there, as
            // it may have been closed while the worker was drawing.
            QMetaObject::invokeMethod(qApp, [=] {
                if (!dialog || dialog->m_round != round)
                    return;
                QWidget *line = dialog->m_list->itemWidget(dialog->m_list->item(row));
                if (auto *picture = line ? line->findChild<QLabel *>(u"picture"_s) : nullptr)
                    picture->setPixmap(QPixmap::fromImage(image));
            });
        });
    }
}

// The rows come in rising order: Copy keeps the order of work by it, and Remove needs it to go
// backwards.
QList<int> CFilterListDlg::Marked() const
{
    QList<int> rows;
    for (int i = 0; i < m_list->count(); ++i)
        if (m_list->item(i)->isSelected())
            rows += i;
    return rows;
}

void CFilterListDlg::UpdateButtons()
{
    const bool marked = !Marked().isEmpty();
    m_copy->setEnabled(marked);
    m_remove->setEnabled(marked);
    m_paste->setEnabled(HasCopies());
    m_clear->setEnabled(m_list->count() > 0);
}

// A queued click may arrive when the list has become shorter, hence the check of the index.
void CFilterListDlg::Edit(int index)
{
    if (index < m_effects.GetCount() && m_request.edit(this, m_effects, index))
        Changed(index);
}

void CFilterListDlg::Copy()
{
    // Replaces what was copied before. The ground is kept since places among the values mean
    // something only together with it.
    copies() = {{}, m_request.ground};
    for (const int row : Marked())
        copies().effects.AddTail(m_effects.GetAt(row)->Clone());
    UpdateButtons();
}

void CFilterListDlg::Paste()
{
    const auto &[list, from] = copies();
    const PictureGround &to = m_request.ground;
    for (const auto &effect : list) {
        std::unique_ptr<effects::CEffect> copy = effect->Clone();
        const std::optional<FilterType> type = effects::typeOf(*effect);
        // An effect of no known type has no values to convert and goes to the end as it is.
        if (!type) {
            m_effects.AddTail(std::move(copy));
            continue;
        }
        // The effect is built anew only if its values differ on this picture; otherwise the clone
        // is kept. The off state is not among the values and has to be carried over separately.
        if (const QVariantMap values = effects::valuesOf(*effect, from.pixels);
            ValuesFor(*type, values, from, to) != values) {
            copy = effects::makeEffect(*type, ValuesFor(*type, values, from, to), to.pixels);
            copy->off = effect->off;
        }
        effects::put(m_effects, *type, std::move(copy));
    }
    Changed(m_effects.GetCount() - 1);
}

void CFilterListDlg::Remove()
{
    const QList<int> rows = Marked();
    // From the last row to the first, so that the rows still to be removed keep their numbers:
    // with 1 and 3 marked, 3 goes first.
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        m_effects.RemoveAt(*row);
    // Selects what moved into the first gap, or the new last row: 1 and 3 removed from four leaves
    // two, and row 1 is selected. When nothing is left, -1 selects nothing.
    if (!rows.isEmpty())
        Changed(std::min(rows.first(), m_effects.GetCount() - 1));
}

void CFilterListDlg::RemoveAll()
{
    m_effects.RemoveAll();
    Changed();
}
