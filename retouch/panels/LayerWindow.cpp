/*
 * Shows the layers of the page in front as rows and lets the user choose, link, hide, rename, move
 * and mix them. Refresh() rebuilds rows and controls from the image manager, while input goes out
 * as commands through Wish() or commandWished. The exception is a held transparency slider: its
 * values are written straight to the layer under an open transaction, and one command follows when
 * it is let go. Rows count from 0 at the top and layers from 1 at the bottom, so NumberOf() has to
 * translate between them.
 */
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"
#include "retouch/panels/ImagePanels.h"

#include <QComboBox>
#include <QFormLayout>
#include <QKeyEvent>
#include <QSlider>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// The number of a layer's mask, 0 for none.
int maskOf(const CQXImageManager &images, PageId page, int layer)
{
    // The search begins at 1, which leaves 0 free to mean that the layer has no mask.
    // GetMaskCount() is one more than the last number tried.
    for (int i = 1; i < images.GetMaskCount(page); ++i)
        if (const MaskInfo info = images.GetMaskInfo(images.GetMask(page, i));
            info.kind == MaskKind::Layer && info.layer == layer)
            return i;
    return 0;
}

} // namespace

CQXLayerWindow::CQXLayerWindow(engine::Engine &engine, CommandRegistry &commands)
    : SidePanel(engine,
                InLanguage(u"画像を開くと、ここにレイヤが並びます。", u"The layers of an open image stand here.")),
      m_commands(commands), m_list(new RowList(RowList::Shape::Rows))
{
    BuildControls();
    m_list->SetMovable(true);
    m_list->SetRenamable(RowList::Names::Free);
    m_content->addWidget(m_list, 1);
    AddBar(commands, {Cmd::NewLayer, Cmd::RemoveLayer, Cmd::DuplicateLayer, 0, Cmd::AddLayerMask, 0,
                      Cmd::MergeVisibleLayers, Cmd::FlattenLayers});
    ShowMenuOf(m_list, commands, 178);

    connect(m_list, &RowList::chosen, this, [this](int row) { Choose(NumberOf(row)); });
    connect(m_list, &RowList::clicked, this, &CQXLayerWindow::OnClick);
    connect(m_list, &RowList::opened, this, [this](int, RowList::Place place) {
        if (place == RowList::Place::Mask)
            m_commands.execute(Cmd::UseLayerMask);
        else if (place == RowList::Place::Name)
            m_commands.execute(Cmd::LayerOption);
    });
    connect(m_list, &RowList::renamed, this, [this](int row, const QString &name) {
        // LayerOption is sent without a layer number, so the renamed layer has to become the
        // active one before the name is sent.
        if (LayerAt(row) != ActiveLayer())
            Choose(NumberOf(row));
        Wish(Cmd::LayerOption, u"Name"_s, name);
    });
    // Only the destination goes along, as a layer number: with 5 rows, a drop at row 0 asks for
    // number 5.
    connect(m_list, &RowList::moved, this,
            [this](int, int to) { Wish(Cmd::MoveLayer, u"Layer number"_s, NumberOf(to)); });
    RefreshOnChanges();
}

void CQXLayerWindow::BuildControls()
{
    m_blend = new QComboBox;
    // The entries have to stand in the order of the Blend values, because Refresh() uses the value
    // as an index and SetBlend() turns the index back into a value.
    const ParamSpec blend = blendRow();
    for (const Caption &name : blend.choices)
        m_blend->addItem(name.in());
    m_transparency = new QSlider(Qt::Horizontal);
    m_transparency->setRange(0, 100);
    m_percent = new CNumEdit;
    m_percent->SetDecimals(0);
    m_percent->SetRange(0, 100);
    m_percent->SetUnit(u"%"_s);
    m_percent->SetButtons(false);
    m_percent->setFixedWidth(56);
    auto *form = new QFormLayout;
    form->setContentsMargins(12, 12, 12, 12);
    form->setHorizontalSpacing(8);
    form->setVerticalSpacing(4);
    form->addRow(InLanguage(u"描画モード:", u"Blending:"), m_blend);
    form->addRow(InLanguage(u"透明度:", u"Transparency:"), InRow({{m_transparency, 1}, m_percent}));
    m_content->addLayout(form);

    // activated comes only from a choice by the user, not from setCurrentIndex(), so Refresh() can
    // set the entry without sending a command.
    connect(m_blend, &QComboBox::activated, this, &CQXLayerWindow::SetBlend);
    m_transparency->installEventFilter(this);
    connect(m_transparency, &QSlider::valueChanged, this, &CQXLayerWindow::SetTransparency);
    connect(m_percent, &CNumEdit::valueCommitted, this, [this](double percent) { SetTransparency(int(percent)); });
}

// A value that is on its way is one undo step, and one step of an action, however long the slider or its key is held.
void CQXLayerWindow::BeginTrying()
{
    // A transaction that is already open is kept, so a second key pressed during a drag does not
    // begin another one.
    if (!m_drag)
        m_drag = std::make_unique<Transaction>(m_engine.undo, m_image, NumberedText(262));
}

void CQXLayerWindow::EndTrying()
{
    // The exchange empties m_drag, and the old transaction is destroyed at the end of the
    // condition, before the call below. SetTransparency() then finds no drag and sends the
    // slider's last value as a command, or nothing if the layer already has that opacity.
    if (std::exchange(m_drag, nullptr)) // what was tried on the way goes
        SetTransparency(m_transparency->value());
}

bool CQXLayerWindow::eventFilter(QObject *watched, QEvent *event)
{
    // Home, End, the arrows, PageUp and PageDown have adjacent key codes, so one range covers
    // them. Repeats are passed over because a held key can deliver release and press pairs, which
    // would cut one movement into many steps. The cast is valid only for key events, so the type
    // is tested before each call.
    const auto moves = [event] {
        const auto *key = static_cast<QKeyEvent *>(event);
        return key->key() >= Qt::Key_Home && key->key() <= Qt::Key_PageDown && !key->isAutoRepeat();
    };
    // The filter sees an event before the slider does, so the transaction is open before a press
    // can change the value. Losing the focus ends it too, since the release may then never arrive
    // here.
    const QEvent::Type type = event->type();
    if (type == QEvent::MouseButtonPress || (type == QEvent::KeyPress && moves()))
        BeginTrying();
    else if (type == QEvent::MouseButtonRelease || type == QEvent::FocusOut || (type == QEvent::KeyRelease && moves()))
        EndTrying();
    return SidePanel::eventFilter(watched, event);
}

void CQXLayerWindow::Refresh()
{
    const PageId page = Page();
    const PageInfo info = m_images.GetPageInfo(page);
    const LayerId active = ActiveLayer();
    const quint16 group = m_images.GetLayerInfo(active).linkGroup;
    const Target target = m_images.GetPageTargetLayer(page);
    const QSize side = RowList::PictureSize(RowList::Shape::Rows);
    QList<ListRow> rows;
    // Counting down puts the top layer first: with 3 layers, rows 0, 1 and 2 hold the numbers 3, 2
    // and 1.
    for (int number = info.layerCount; number > 0; --number) {
        const LayerId layer = m_images.GetLayer(page, number);
        const LayerInfo about = m_images.GetLayerInfo(layer);
        // Group 0 means not linked; without that test all unlinked layers would seem to belong
        // together. The active layer is left out because its place shows what is being edited.
        const bool linked = layer != active && group && about.linkGroup == group;
        const bool ground = m_images.IsBackGroundLayer(layer);
        const QString name = !about.name.isEmpty()
                                 ? about.name
                                 : m_engine.app().DefaultName(
                                       ground ? CqxWinApp::NameKind::Background : CqxWinApp::NameKind::Layer, number);
        ListRow row{name,
                    {about.visible ? u"show"_s : QString(),
                     layer == active ? (target.kind == TargetKind::Mask ? QString() : u"brush"_s)
                     : linked        ? u"hyperlink"_s
                                     : QString()}};
        // The row gets a function that holds the layer's id, so the thumbnail is made when the
        // function is called, not here.
        row.picture = [this, layer, side] { return m_images.GetLayerThumbNail(layer, side); };
        if (const int number2 = maskOf(m_images, page, number)) {
            const LayerId mask = m_images.GetMask(page, number2);
            row.mask = [this, mask, side] { return m_images.GetLayerThumbNail(mask, side); };
            row.linked = m_images.GetMaskInfo(mask).linked;
            row.maskOff = !m_images.GetMaskInfo(mask).inUse;
            row.edited = target.layer == mask ? ListRow::Mask : ListRow::Nothing;
        }
        if (target.layer == layer)
            row.edited = ListRow::Picture;
        rows += row;
    }
    // The row of the active layer: with 5 layers and number 4 active it is row 1.
    m_list->SetRows(rows, info.layerCount - info.activeLayer);

    // Setting the slider below emits valueChanged, and m_filling keeps SetTransparency() from
    // taking that for input. Percent is coarser than opacity: 127 shows as 50 %, which converts
    // back to 128, so without the flag merely showing such a layer would change it.
    m_filling = true;
    const LayerInfo about = m_images.GetLayerInfo(active);
    m_blend->setCurrentIndex(int(about.blend));
    const int percent = int((255 - about.opacity) * 100 / 255.0 + 0.5);
    // During a drag the slider holds the value the user wants, and EndTrying() reads it from
    // there, so a refresh must not move it.
    if (!m_drag)
        m_transparency->setValue(percent);
    m_percent->SetValue(percent);
    // The background layer, and a page that cannot have several layers, have nothing to mix with,
    // so the controls are off.
    const bool mixes = m_images.IsPageMultiLayerEnable(page) && !m_images.IsBackGroundLayer(active);
    for (QWidget *control : std::initializer_list<QWidget *>{m_blend, m_transparency, m_percent})
        control->setEnabled(mixes);
    m_filling = false;
}

void CQXLayerWindow::OnClick(int row, RowList::Place place, int mark)
{
    const int number = NumberOf(row);
    switch (place) {
    case RowList::Place::Mark:
        // Marks follow the order in which Refresh() lists them: 0 is the visibility, 1 the brush
        // or link sign.
        if (mark == 1)
            return ToggleLink(LayerAt(row));
        emit commandWished(Cmd::ChangeLayerVisible,
                           {{},
                            {{u"View"_s, ParamType::Int32, int(!m_images.GetLayerInfo(LayerAt(row)).visible)},
                             {u"Layer number"_s, ParamType::Int32, number}}});
        break;
    case RowList::Place::Mask:
        Wish(Cmd::ChangeActiveMask, u"Mask number"_s, maskOf(m_images, Page(), number));
        break;
    case RowList::Place::Link: {
        const LayerId mask = m_images.GetMask(Page(), maskOf(m_images, Page(), number));
        Wish(Cmd::LinkLayerMask, u"Link State"_s, int(!m_images.GetMaskInfo(mask).linked));
        break;
    }
    default:
        if (m_images.GetPageTargetLayer(Page()).layer != LayerAt(row)) // a mask was edited
            Choose(number);
    }
}

void CQXLayerWindow::Choose(int number)
{
    Wish(Cmd::ChangeActiveLayer, u"Layer number"_s, number);
}

void CQXLayerWindow::ToggleLink(LayerId layer)
{
    // Linked means sharing a group other than 0 with the active layer. The command gets the
    // opposite state and the number of the clicked layer, which need not be the active one.
    const quint16 group = m_images.GetLayerInfo(layer).linkGroup;
    const bool linked = group && group == m_images.GetLayerInfo(ActiveLayer()).linkGroup;
    emit commandWished(Cmd::LinkLayer, {{},
                                        {{u"Link State"_s, ParamType::Int32, int(!linked)},
                                         {u"Layer number"_s, ParamType::Int32, m_images.GetLayerNo(layer)}}});
}

void CQXLayerWindow::SetBlend(int index)
{
    // activated also fires when the current entry is chosen again, which must not become a step of
    // its own.
    if (m_images.GetLayerInfo(ActiveLayer()).blend != Blend(index))
        Wish(Cmd::LayerOption, u"Blending mode"_s, index);
}

void CQXLayerWindow::SetTransparency(int percent)
{
    const LayerId layer = ActiveLayer();
    // The reverse of the conversion in Refresh(), rounded to the nearest value: 0 % gives 255, 100
    // % gives 0, and 30 % gives 178.5, which becomes 179.
    const auto opacity = quint8((100 - percent) * 255 / 100.0 + 0.5);
    if (m_filling || m_images.GetLayerInfo(layer).opacity == opacity)
        return;
    // Without a drag, as for a typed number, the change is a single command. During one the
    // opacity is set directly and the layer is announced, so the image follows the slider without
    // a command for each value.
    if (!m_drag) {
        Wish(Cmd::LayerOption, u"Transparency"_s, percent);
        return;
    }
    (void)m_images.SetLayerOpacity(layer, opacity);
    m_percent->SetValue(percent);
    m_images.NotifyLayerUpdateRT(layer);
}

} // namespace retouch
