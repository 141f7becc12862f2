/*
 * Two dock widgets that read the engine's state and turn it into text: a label with three memory
 * figures, and a tree of either the active image or the application's parameters and plugins. The
 * label is refilled by a timer that runs while the bar is shown. The tree is rebuilt whole by
 * Refresh, and the Add methods descend from image to pages, layers and masks, each hanging its
 * rows under the parent item it is given. Page and layer rows also carry a tag and a handle, which
 * Choose reads back when such a row becomes current.
 */
#include "retouch/panels/InfoBars.h"

#include "common/Look.h"
#include "platform/Each.h"
#include "platform/Memory.h"

#include <QLabel>
#include <QShortcut>
#include <QTreeWidget>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

// ---- Memory

CMemInfoBar::CMemInfoBar(Engine &engine, QWidget *window)
    : QDockWidget(InLanguage(u"メモリ情報", u"Memory Information"), window), m_memory(engine.images), m_text(new QLabel)
{
    // Qt's saved window layouts find a dock by its object name, so this stays fixed while the
    // title follows the language.
    setObjectName(u"MemoryInformation"_s);
    m_text->setMargin(Space::rows);
    m_text->setTextInteractionFlags(Qt::TextSelectableByMouse);
    setWidget(m_text);
    // Sets the pace only; showEvent starts the timer.
    m_timer.setInterval(1000);
    connect(&m_timer, &QTimer::timeout, this, &CMemInfoBar::ShowStatus);
}

void CMemInfoBar::ShowStatus()
{
    const CQXMemoryManager::Status status = m_memory.GetMemoryStatus();
    // Converting to double before dividing keeps the fraction: 1572864 bytes over 1048576 gives
    // "1.5".
    const auto megabytes = [](qint64 bytes) { return QString::number(double(bytes) / (1 << 20), 'f', 1); };
    m_text->setText(InLanguage(u"画像と履歴: %1 MB\n表示用の画像: %2 MB\n物理メモリ空き: %3 MB",
                               u"Images and history: %1 MB\nPictures for views: %2 MB\nFree physical memory: %3 MB")
                        .arg(megabytes(status.pixels), megabytes(status.views), megabytes(AvailableMemory())));
}

// Fills the label at once, because the first tick comes a full second after the start and old
// figures would stand until then.
void CMemInfoBar::showEvent(QShowEvent *event)
{
    QDockWidget::showEvent(event);
    ShowStatus();
    m_timer.start();
}

// A hidden bar asks for no figures; the next showEvent starts the timer again.
void CMemInfoBar::hideEvent(QHideEvent *event)
{
    m_timer.stop();
    QDockWidget::hideEvent(event);
}

// ---- Trees

namespace {

// Counting starts at 1 because a row without a tag reads as 0, which Choose must not take for a
// page or layer.
enum Tag { PageTag = 1, LayerTag };

// The new item is appended to the parent, which owns it, so the order of calls is the order of the
// rows.
QTreeWidgetItem *add(QTreeWidgetItem *parent, const QString &text)
{
    return new QTreeWidgetItem(parent, {text});
}

// Setting a check state draws the box; taking away the checkable flag keeps the user from toggling
// it, so it is a mark and not a control.
void markActive(QTreeWidgetItem *item)
{
    item->setFlags(item->flags() & ~Qt::ItemIsUserCheckable);
    item->setCheckState(0, Qt::Checked);
}

QString onOff(bool on)
{
    return on ? u"有効"_s : u"無効"_s;
}

// Blue comes first, as the label says: opaque pure red reads (0, 0, 255, 255).
QString colorText(const QColor &color)
{
    return u"(BGRA): (%1, %2, %3, %4)"_s.arg(color.blue()).arg(color.green()).arg(color.red()).arg(color.alpha());
}

// QRect counts its right and bottom edges as inside, so an area 100 wide starting at 0 shows R:99,
// not 100.
QString areaText(const QRect &area)
{
    return u"外接矩形 : (L:%1, T:%2)-(R:%3, B:%4)"_s.arg(area.left())
        .arg(area.top())
        .arg(area.right())
        .arg(area.bottom());
}

// The mode's numeric value is the index, so the names must keep the order of ColorMode, and a mode
// added there needs its name here.
QString modeText(ColorMode mode)
{
    const QString names[] = {u"モノクロ(K)"_s,
                             u"インデックス(Idx)"_s,
                             u"グレースケール(K)"_s,
                             u"不透明度付きグレースケール(KA)"_s,
                             u"不透明度付きフルカラー(BGRA)"_s,
                             u"フルカラー(BGR)"_s};
    return names[int(mode)];
}

// The depth is per channel: 8 bits in 4 channels show as 32 bits per pixel. Palette colours follow
// as numbered rows from 0; without a palette there are none.
void addFormat(QTreeWidgetItem *parent, ColorFormat color, int channels, const QList<QColor> &palette = {})
{
    QTreeWidgetItem *format = add(parent, u"色形式 : %1"_s.arg(modeText(color.mode)));
    add(format, u"ビット/ピクセル : %1"_s.arg(color.depth * channels));
    add(format, u"チャンネル数 : %1"_s.arg(channels));
    for (int i = 0; i < palette.size(); ++i)
        add(format, QString::number(i) + u' ' + colorText(palette[i]));
}

void addText(QTreeWidgetItem *parent, const TextLayer &text)
{
    QTreeWidgetItem *item = add(parent, u"テキスト"_s);
    add(item, u"向き : %1"_s.arg(text.direction == Qt::Vertical ? u"縦書き"_s : u"横書き"_s));
    add(item, u"行間 : %1"_s.arg(text.lineSpacing));
    add(item, u"文字間 : %1"_s.arg(text.letterSpacing));
    add(item, u"描画品質 : %1"_s.arg(text.quality));
    // QString::number keeps six significant digits by default, so the elements shown are rounded.
    auto matrix = Each<QStringList>(text.matrix, [](const double element) { return QString::number(element); });
    add(item, u"変形用マトリクス(n11～n32) : (%1)"_s.arg(matrix.join(u", "_s)));
    QTreeWidgetItem *blocks = add(item, u"テキストブロック数 : %1"_s.arg(text.blocks.size()));
    for (const TextBlock &block : text.blocks) {
        // The quotes make blanks at either end of the text visible, and an empty block too.
        QTreeWidgetItem *words = add(blocks, u'"' + block.text + u'"');
        add(words, u"フォント : %1, %2 pt"_s.arg(block.font).arg(block.size));
        add(words, u"塗りスタイル : %1"_s.arg(block.hatched ? u"ハッチパターン"_s : u"ベタ塗り"_s));
        add(words, u"前景色"_s + colorText(block.color));
        add(words, u"背景色"_s + colorText(block.hatchColor));
    }
}

} // namespace

CWorkSpaceBar::CWorkSpaceBar(Engine &engine, Content content, QWidget *window)
    : QDockWidget(content == Content::Image ? u"デバッグ - 画像データ"_s : u"デバッグ - アプリデータ"_s, window),
      m_engine(engine), m_content(content), m_tree(new QTreeWidget)
{
    // The two kinds of content need different object names, or a saved layout could not tell the
    // docks apart.
    setObjectName(content == Content::Image ? u"ImageData"_s : u"ApplicationData"_s);
    m_tree->setHeaderHidden(true);
    setWidget(m_tree);
    // Clearing the tree makes the current item null, hence the test. The signal also comes when
    // the arrow keys move the current row, so that chooses as a click does.
    connect(m_tree, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem *item) {
        if (item)
            Choose(*item);
    });
    // Bound to the tree alone, so F5 works while the tree has the focus, and two of these bars in
    // one window do not compete for the key.
    connect(new QShortcut(Qt::Key_F5, m_tree, nullptr, nullptr, Qt::WidgetShortcut), &QShortcut::activated, this,
            &CWorkSpaceBar::Refresh);
    // Only the image tree depends on which image is in front. A hidden bar can skip the work,
    // since showEvent rebuilds the tree anyway.
    if (content == Content::Image)
        connect(&engine.images, &CQXImageManager::activeImageChanged, this, [this] {
            if (isVisible())
                Refresh();
        });
}

void CWorkSpaceBar::showEvent(QShowEvent *event)
{
    QDockWidget::showEvent(event);
    Refresh();
}

// Clearing deletes all items, so no item pointer may be kept across a call, and rows the user had
// opened or chosen fall back to the defaults. With no active image the image tree stays empty.
void CWorkSpaceBar::Refresh()
{
    m_tree->clear();
    if (m_content == Content::Image) {
        if (const ImageId image = m_engine.images.GetActiveImage(); image != ImageId::None)
            AddImage(image);
        return;
    }
    QTreeWidgetItem *root = add(m_tree->invisibleRootItem(), QCoreApplication::applicationName());
    AddParameterSets(root, ParamScope::Application, 0);
    AddLoadedPlugins(root);
    root->setExpanded(true);
}

// Rows without a tag match no case and do nothing, so a detail row below a page does not activate
// that page. The tree is not rebuilt here: the check marks show the state at the last Refresh, and
// rebuilding would delete the item passed in.
void CWorkSpaceBar::Choose(const QTreeWidgetItem &item)
{
    // The row holds a handle while the setters take a number, so the number is looked up at the
    // moment of choosing instead of being stored with the row.
    const quint32 id = item.data(0, Qt::UserRole + 1).toUInt();
    const ImageId image = m_engine.images.GetActiveImage();
    switch (item.data(0, Qt::UserRole).toInt()) {
    case PageTag:
        (void)m_engine.images.SetActivePage(image, m_engine.images.GetPageNo(PageId(id)));
        break;
    case LayerTag:
        (void)m_engine.images.SetActiveLayer(m_engine.images.GetParentPage(LayerId(id)),
                                             m_engine.images.GetLayerNo(LayerId(id)));
        break;
    }
}

void CWorkSpaceBar::AddImage(ImageId image)
{
    const ImageInfo info = m_engine.images.GetImageInfo(image);
    QTreeWidgetItem *root = add(m_tree->invisibleRootItem(), u"画像ハンドル : %1"_s.arg(quint32(image)));
    add(root, u"ファイル名 : %1"_s.arg(info.path));
    add(root, u"画像タイプ : %1"_s.arg(info.kind == ImageKind::Document ? u"ドキュメント"_s : u"内部作業用"_s));
    add(root, u"編集フラグ : %1"_s.arg(int(info.edited)));
    QTreeWidgetItem *pages = add(root, u"ページ数 : %1"_s.arg(info.pageCount));
    // Pages and layers are numbered from 1, but masks and guides from 0; the loops below differ
    // for that reason.
    for (int i = 1; i <= info.pageCount; ++i)
        AddPage(pages, m_engine.images.GetPage(image, i));
    AddParameterSets(root, ParamScope::Image, quint32(image));
    root->setExpanded(true);
    pages->setExpanded(true);
}

void CWorkSpaceBar::AddPage(QTreeWidgetItem *parent, PageId page)
{
    const CQXImageManager &images = m_engine.images;
    const PageInfo info = images.GetPageInfo(page);
    QTreeWidgetItem *item = add(parent, u"ページハンドル : %1"_s.arg(quint32(page)));
    item->setData(0, Qt::UserRole, PageTag);
    item->setData(0, Qt::UserRole + 1, quint32(page));
    // Active within its own image.
    if (page == images.GetActivePage(images.GetParentImage(page)))
        markActive(item);
    add(item, u"ページ名 : %1"_s.arg(info.name));
    add(item, u"キャンバス : %1 x %2"_s.arg(info.size.width()).arg(info.size.height()));
    addFormat(item, info.format, info.channels, images.GetPagePalette(page));
    // An inch is 0.0254 m, so 3937 pixels per metre give 99.9998 dpi; a whole dpi value need not
    // come out round.
    add(item, u"解像度 : %1 dpi"_s.arg(info.pxPerMeter * 0.0254));
    QTreeWidgetItem *floating = add(item,
                                    u"フロートレイヤ : %1"_s.arg(images.IsFloatEnable(page) ? u"あり"_s : u"なし"_s));
    // The floating layer is fetched by its own call, apart from the numbered layers, and only when
    // the page has one.
    if (images.IsFloatEnable(page))
        AddLayer(floating, images.GetFloatLayer(page));
    QTreeWidgetItem *layers = add(item, u"レイヤ数 : %1"_s.arg(info.layerCount));
    // Layer 1 is the lowest, so the rows run from the bottom up, the reverse of CQXLayerWindow.
    for (int i = 1; i <= info.layerCount; ++i)
        AddLayer(layers, images.GetLayer(page, i));
    QTreeWidgetItem *masks = add(item, u"マスク数 : %1"_s.arg(images.GetMaskCount(page)));
    for (int i = 0; i < images.GetMaskCount(page); ++i)
        AddMask(masks, page, i);
    QTreeWidgetItem *guides = add(item, u"ガイド数 : %1"_s.arg(images.GetGuideCount(page)));
    for (int i = 0; i < images.GetGuideCount(page); ++i) {
        const Guide guide = images.GetGuideInfo(page, i);
        QTreeWidgetItem *line = add(guides, u"ガイド番号 : %1"_s.arg(i));
        add(line, u"方向 : %1"_s.arg(guide.orientation == Qt::Vertical ? u"縦"_s : u"横"_s));
        add(line, u"位置 : %1 pixel"_s.arg(guide.position));
        add(line, u"色 : %1"_s.arg(guide.color.name()));
    }
    AddParameterSets(item, ParamScope::Page, quint32(page));
    item->setExpanded(true);
    layers->setExpanded(true);
    masks->setExpanded(true);
}

// Serves numbered layers, the floating layer and the layers behind masks alike, so all of them get
// the tag that Choose acts on.
void CWorkSpaceBar::AddLayer(QTreeWidgetItem *parent, LayerId layer)
{
    const CQXImageManager &images = m_engine.images;
    const LayerInfo info = images.GetLayerInfo(layer);
    const BlockInfo block = images.GetLayerBlockInfo(layer);
    QTreeWidgetItem *item = add(parent, u"レイヤハンドル : %1"_s.arg(quint32(layer)));
    item->setData(0, Qt::UserRole, LayerTag);
    item->setData(0, Qt::UserRole + 1, quint32(layer));
    const QHash<LayerKind, QString> kinds = {{LayerKind::Image, u"画像レイヤ"_s},
                                             {LayerKind::Text, u"テキストレイヤ"_s},
                                             {LayerKind::Mask, u"マスクレイヤ"_s},
                                             {LayerKind::QuickMask, u"クイックマスクレイヤ"_s},
                                             {LayerKind::Material, u"点景レイヤ"_s}};
    const QRect place = info.placement;
    if (layer == images.GetActiveLayer(images.GetParentPage(layer)))
        markActive(item);
    add(item, u"レイヤ名 : %1"_s.arg(info.name));
    // A kind missing from the table shows as its number instead of an empty name.
    add(item, u"レイヤタイプ : %1"_s.arg(kinds.value(info.kind, QString::number(int(info.kind)))));
    add(item, u"サイズ : %1, %2"_s.arg(place.width()).arg(place.height()));
    add(item, u"オフセット位置 : %1, %2"_s.arg(place.x()).arg(place.y()));
    add(item, u"描画モード : %1, 不透明度 : %2"_s.arg(int(info.blend)).arg(info.opacity));
    add(item, u"ロック状態 : %1"_s.arg(onOff(info.locked)));
    add(item, u"リンク番号 : %1"_s.arg(info.linkGroup));
    QTreeWidgetItem *blocks = add(item, u"ブロック情報"_s);
    addFormat(blocks, block.format, block.channels);
    add(blocks, u"ブロックサイズ : %1"_s.arg(block.side));
    add(blocks, areaText(block.bounds));
    add(blocks, u"ブロック数（横, 縦） : （%1, %2）"_s.arg(block.blocks.width()).arg(block.blocks.height()));
    // Only a layer that yields text data gets the text branch; the test is on the result, not on
    // the kind.
    if (const auto text = images.GetTextLayer(layer))
        addText(item, *text);
    AddParameterSets(item, ParamScope::Layer, quint32(layer));
}

void CWorkSpaceBar::AddMask(QTreeWidgetItem *parent, PageId page, int number)
{
    const CQXImageManager &images = m_engine.images;
    const LayerId mask = images.GetMask(page, number);
    const MaskInfo info = images.GetMaskInfo(mask);
    QTreeWidgetItem *item = add(parent, u"マスク番号 : %1"_s.arg(number));
    // The order of the tests decides: number 0 is the selection whatever its other values, then a
    // nonzero layer number makes a layer mask, and only then does the kind count. Mask 2 with
    // layer 3 is therefore a layer mask even if its kind is Page.
    add(item, u"タイプ : %1"_s.arg(number == 0                   ? u"選択範囲マスク"_s
                                   : info.layer                  ? u"レイヤマスク"_s
                                   : info.kind == MaskKind::Page ? u"ページマスク"_s
                                                                 : u"マスク"_s));
    add(item, u"レイヤ番号 : %1"_s.arg(info.layer));
    add(item, u"利用状態 : %1"_s.arg(info.inUse ? u"利用する"_s : u"利用しない"_s));
    add(item, u"リンク状態 : %1"_s.arg(onOff(info.linked)));
    add(item, u"反転状態 : %1"_s.arg(onOff(info.inverted)));
    // A mask may have no layer behind it; its state rows still appear, but there is no layer to
    // descend into.
    if (mask != LayerId::None)
        AddLayer(add(item, u"マスクレイヤ"_s), mask);
    // The rectangle is asked of the page, not of the mask, so it belongs to the selection entry
    // alone.
    if (number == 0)
        add(item, areaText(images.GetSelectionRect(page)));
}

// The type and scope names are picked by enum value, so both arrays must keep the order of their
// enums. The owner is the handle of the image, page or layer; the application scope is called with
// 0.
void CWorkSpaceBar::AddParameterSets(QTreeWidgetItem *parent, ParamScope scope, quint32 owner)
{
    constexpr const char *types[] = {"QXP_INT8",   "QXP_UINT8",     "QXP_INT16",  "QXP_UINT16", "QXP_INT32",
                                     "QXP_UINT32", "QXP_INT64",     "QXP_UINT64", "QXP_FLOAT",  "QXP_DOUBLE",
                                     "QXP_STRING", "QXP_MEM_BLOCK", "QXP_POINTER"};
    const CQXParamManager &params = m_engine.params;
    const QString scopes[] = {u"アプリケーションパラメータ"_s, u"画像パラメータ"_s, u"ページパラメータ"_s,
                              u"レイヤパラメータ"_s};
    QTreeWidgetItem *sets = add(parent, scopes[int(scope)]);
    for (int i = 0; i < params.GetParamSetCount(scope, owner); ++i) {
        const QString name = params.GetParamSetName(scope, owner, i);
        const auto id = params.QueryParamSet(scope, owner, name);
        const auto content = id ? params.Content(*id) : std::nullopt;
        // A set that cannot be found or read is left out, and the remaining ones are still listed.
        if (!content)
            continue;
        QTreeWidgetItem *set = add(sets, name);
        // Text values are quoted, so an empty one shows as "" and not as nothing.
        for (const Param &param : content->params)
            add(set, u"%1 : %2 : %3"_s.arg(param.name, QString::fromLatin1(types[int(param.type)]),
                                           param.type == ParamType::Text ? u'"' + param.value.toString() + u'"'
                                                                         : param.value.toString()));
        // Sorted once all rows are in. The comparison is by row text, so a name ending in 10 comes
        // before the same name ending in 2.
        set->sortChildren(0, Qt::AscendingOrder);
    }
    sets->sortChildren(0, Qt::AscendingOrder);
    sets->setExpanded(scope == ParamScope::Application);
}

void CWorkSpaceBar::AddLoadedPlugins(QTreeWidgetItem *parent)
{
    const CQXPluginManager &plugins = m_engine.plugins;
    QTreeWidgetItem *all = add(parent, u"読み込み済みプラグイン"_s);
    const std::pair<PluginKind, QString> kinds[] = {{PluginKind::Format, u"フォーマット"_s},
                                                    {PluginKind::Command, u"コマンド"_s},
                                                    {PluginKind::Filter, u"フィルタ"_s},
                                                    {PluginKind::Tool, u"ツール"_s},
                                                    {PluginKind::Gui, u"GUI"_s}};
    // A category gets its row even when no plugin of that kind is loaded.
    for (const auto &[kind, title] : kinds) {
        QTreeWidgetItem *category = add(all, u"カテゴリ : %1"_s.arg(title));
        for (const QString &id : plugins.QueryPluginIDs(kind)) {
            QTreeWidgetItem *plugin = add(category, id);
            const auto info = plugins.QueryPluginInfo(kind, id);
            // The row with the ID stays, without details, when the plugin gives no information.
            if (!info)
                continue;
            add(plugin, u"名称 : %1"_s.arg(info->title));
            add(plugin, u"バージョン : %1"_s.arg(info->version));
            QTreeWidgetItem *elements = add(plugin, u"処理要素数 : %1"_s.arg(info->elementCount));
            for (int i = 1; i <= info->elementCount; ++i) {
                const auto element = plugins.QueryPluginElInfo(kind, id, i);
                // Elements count from 1, and the first one that cannot be read ends the list, so
                // fewer rows may follow than the count above them says.
                if (!element)
                    break;
                QTreeWidgetItem *item = add(elements, u"処理要素 : %1"_s.arg(i));
                add(item, u"使用可能フラグ : %1"_s.arg(int(element->usable)));
                add(item, u"コマンド名 : %1"_s.arg(element->name.in()));
                add(item, u"メニュー挿入位置 : %1"_s.arg(element->place));
                add(item, u"ショートカットキー : %1"_s.arg(element->shortcut));
                add(item, u"パラメータ数 : %1"_s.arg(element->params.size()));
            }
        }
    }
    all->setExpanded(true);
}

} // namespace retouch
