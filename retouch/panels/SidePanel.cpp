/*
 * Gives panels about an image their frame: bars of commands, context menus, a sentence for when
 * there is no image, and refreshing that is put off. Changes call RefreshLater, which marks the
 * content old and, while the panel is visible, starts m_later; its timeout calls the derived
 * class's Refresh. A hidden panel just stays old until showEvent starts the timer. Derived classes
 * fill m_content and change the image through Wish, which sends a command as a signal.
 */
#include "retouch/panels/SidePanel.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"

#include <QPainter>
#include <QToolBar>
#include <QToolButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

QToolBar *MakePanelBar(CommandRegistry &commands, std::initializer_list<BarEntry> entries)
{
    auto *bar = new QToolBar;
    bar->setIconSize({16, 16});
    bar->layout()->setSpacing(0); // the widest has to fit into the narrow column
    bar->layout()->setContentsMargins(2, 2, 0, 2);
    for (const BarEntry &entry : entries) {
        // An entry needs at least one id, as front() has no answer for an empty list.
        const int first = entry.ids.front();
        if (entry.ids.size() == 1) {
            // The cast gives both branches the type void, which the conditional needs.
            first ? bar->addAction(commands.action(first)) : void(bar->addSeparator());
            continue;
        }
        auto *button = new QToolButton;
        auto *menu = new QMenu(button);
        for (const int id : entry.ids)
            menu->addAction(commands.action(id));
        button->setPopupMode(QToolButton::MenuButtonPopup);
        button->setDefaultAction(commands.action(first));
        button->setMenu(menu);
        // The action chosen from the menu becomes the button's own, so its icon changes and the
        // next plain click repeats it.
        QObject::connect(menu, &QMenu::triggered, button, &QToolButton::setDefaultAction);
        bar->addWidget(button);
    }
    return bar;
}

SidePanel::SidePanel(engine::Engine &engine, const QString &emptyText)
    : m_engine(engine), m_images(engine.images), m_sentence(emptyText), m_body(new QWidget)
{
    m_content = new QVBoxLayout(m_body);
    m_content->setContentsMargins(0, 0, 0, 0);
    m_content->setSpacing(0);
    InColumn(this, {m_body}, 0, QMargins());
    m_body->hide();
    // With an interval of 0 it fires in the next turn of the event loop, and starting it again
    // does not add a second timeout: five changes in one turn make one Refresh.
    m_later.setSingleShot(true);
    connect(&m_later, &QTimer::timeout, this, [this] {
        // Leaving here keeps m_old set, so a panel hidden in the meantime catches up when it is
        // shown.
        if (!isVisible() || m_image == ImageId::None || Page() == PageId::None)
            return;
        // Cleared before Refresh, so that a change reported during it marks the content old again.
        m_old = false;
        Refresh();
    });
}

void SidePanel::SetImage(ImageId image)
{
    m_image = image;
    m_body->setVisible(image != ImageId::None);
    update();
    RefreshLater();
}

void SidePanel::AddBar(CommandRegistry &commands, std::initializer_list<BarEntry> entries)
{
    m_content->addWidget(MakePanelBar(commands, entries));
}

void ShowMenuOf(QWidget *part, CommandRegistry &commands, int menu)
{
    part->setContextMenuPolicy(Qt::CustomContextMenu);
    // The registry is held by reference and must outlive the part. The position arrives in the
    // part's coordinates, while exec wants those of the screen.
    QObject::connect(part, &QWidget::customContextMenuRequested, part, [part, &commands, menu](QPoint at) {
        if (const auto shown = makeContextMenu(menu, commands); shown && !shown->isEmpty())
            shown->exec(part->mapToGlobal(at));
    });
}

void SidePanel::RefreshLater()
{
    m_old = true;
    if (isVisible())
        m_later.start();
}

void SidePanel::RefreshOnChanges()
{
    const CQXImageManager &images = m_engine.images;
    // It takes none of the signals' arguments, so a change in another image refreshes this panel
    // as well.
    const auto refresh = [this] { RefreshLater(); };
    connect(&images, &CQXImageManager::imageUpdated, this, refresh);
    connect(&images, &CQXImageManager::pageUpdated, this, refresh);
    connect(&images, &CQXImageManager::layerInfoUpdated, this, refresh);
    connect(&images, &CQXImageManager::maskUpdated, this, refresh);
    connect(&images, &CQXImageManager::activePageChanged, this, refresh);
    connect(&images, &CQXImageManager::targetChanged, this, refresh);
    connect(&images, &CQXImageManager::channelUpdated, this, refresh);
    connect(&images, &CQXImageManager::pageMarksChanged, this, refresh);
    connect(&images, &CQXImageManager::layerUpdated, this, [this](LayerId, const QRect &, bool duringStroke) {
        // Updates during a stroke are passed over; the panel waits for one outside it.
        if (!duringStroke)
            RefreshLater();
    });
    connect(&m_engine.undo, &CQXUndoTranManager::historyChanged, this, refresh);
}

void SidePanel::Wish(int command, const QString &key, const QVariant &value)
{
    // A value that is not a QString is labelled Int32, whatever it holds.
    const bool text = value.typeId() == QMetaType::QString;
    emit commandWished(command, {{}, {{key, text ? ParamType::Text : ParamType::Int32, value}}});
}

void SidePanel::showEvent(QShowEvent *)
{
    if (m_old)
        m_later.start();
}

void SidePanel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), lookColours().panel);
    if (m_image != ImageId::None)
        return;
    painter.setPen(lookColours().softText);
    const QRect room = rect().adjusted(12, 0, -12, 0);
    // A sentence too wide for one line is broken after each "、"; one without that sign is left to
    // the word wrap.
    const bool fits = painter.fontMetrics().horizontalAdvance(m_sentence) <= room.width();
    painter.drawText(room, Qt::AlignCenter | Qt::TextWordWrap,
                     fits ? m_sentence : QString(m_sentence).replace(u'、', u"、\n"_s)); // not within a word
}

} // namespace retouch
