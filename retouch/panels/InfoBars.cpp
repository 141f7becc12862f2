#include "retouch/panels/InfoBars.h"

#include "common/Look.h"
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
    setObjectName(u"MemoryInformation"_s);
    m_text->setMargin(Space::rows);
    m_text->setTextInteractionFlags(Qt::TextSelectableByMouse);
    setWidget(m_text);
    m_timer.setInterval(1000);
    connect(&m_timer, &QTimer::timeout, this, &CMemInfoBar::ShowStatus);
}

void CMemInfoBar::ShowStatus()
{
    const CQXMemoryManager::Status status = m_memory.GetMemoryStatus();
    const auto megabytes = [](qint64 bytes) { return QString::number(double(bytes) / (1 << 20), 'f', 1); };
    m_text->setText(InLanguage(u"画像と履歴: %1 MB\n表示用の画像: %2 MB\n物理メモリ空き: %3 MB",
                               u"Images and history: %1 MB\nPictures for views: %2 MB\nFree physical memory: %3 MB")
                        .arg(megabytes(status.pixels), megabytes(status.views), megabytes(AvailableMemory())));
}

void CMemInfoBar::showEvent(QShowEvent *event)
{
    QDockWidget::showEvent(event);
    ShowStatus();
    m_timer.start();
}

void CMemInfoBar::hideEvent(QHideEvent *event)
{
    m_timer.stop();
    QDockWidget::hideEvent(event);
}

// ---- Trees

namespace {

enum Tag { PageTag = 1, LayerTag };

QTreeWidgetItem *add(QTreeWidgetItem *parent, const QString &text)
{
    return new QTreeWidgetItem(parent, {text});
}

QString onOff(bool on)
{
    return on ? u"有効"_s : u"無効"_s;
}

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

} // namespace

CWorkSpaceBar::CWorkSpaceBar(Engine &engine, Content content, QWidget *window)
    : QDockWidget(content == Content::Image ? u"デバッグ - 画像データ"_s : u"デバッグ - アプリデータ"_s, window),
      m_engine(engine), m_content(content), m_tree(new QTreeWidget)
{
    setObjectName(content == Content::Image ? u"ImageData"_s : u"ApplicationData"_s);
    m_tree->setHeaderHidden(true);
    setWidget(m_tree);
    connect(m_tree, &QTreeWidget::itemActivated, this, &CWorkSpaceBar::Choose);
    connect(new QShortcut(Qt::Key_F5, m_tree, nullptr, nullptr, Qt::WidgetShortcut), &QShortcut::activated, this,
            &CWorkSpaceBar::Refresh);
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

void CWorkSpaceBar::Choose(QTreeWidgetItem *item)
{
    const quint32 id = item->data(0, Qt::UserRole + 1).toUInt();
    const ImageId image = m_engine.images.GetActiveImage();
    switch (item->data(0, Qt::UserRole).toInt()) {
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
    add(item, u"ページ名 : %1"_s.arg(info.name));
    add(item, u"キャンバス : %1 x %2"_s.arg(info.size.width()).arg(info.size.height()));
    QTreeWidgetItem *format = add(item, u"色形式 : %1"_s.arg(modeText(info.format.mode)));
    add(format, u"ビット/チャンネル : %1"_s.arg(info.format.depth));
    add(format, u"チャンネル数 : %1"_s.arg(info.channels));
    const QList<QColor> palette = images.GetPagePalette(page);
    for (int i = 0; i < palette.size(); ++i)
        add(format, u"%1 (BGRA): (%2, %3, %4, %5)"_s.arg(i)
                        .arg(palette[i].blue())
                        .arg(palette[i].green())
                        .arg(palette[i].red())
                        .arg(palette[i].alpha()));
    add(item, u"解像度 : %1 dpi"_s.arg(info.pxPerMeter * 0.0254));
    QTreeWidgetItem *floating = add(item,
                                    u"フロートレイヤ : %1"_s.arg(images.IsFloatEnable(page) ? u"あり"_s : u"なし"_s));
    if (images.IsFloatEnable(page))
        AddLayer(floating, images.GetFloatLayer(page));
    QTreeWidgetItem *layers = add(item, u"レイヤ数 : %1"_s.arg(info.layerCount));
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
                                             {LayerKind::Mask, u"マスクレイヤ"_s}};
    const QRect place = info.placement;
    add(item, u"レイヤ名 : %1"_s.arg(info.name));
    add(item, u"レイヤタイプ : %1"_s.arg(kinds.value(info.kind, QString::number(int(info.kind)))));
    add(item, u"サイズ : %1, %2"_s.arg(place.width()).arg(place.height()));
    add(item, u"オフセット位置 : %1, %2"_s.arg(place.x()).arg(place.y()));
    add(item, u"描画モード : %1, 不透明度 : %2"_s.arg(int(info.blend)).arg(info.opacity));
    add(item, u"ロック状態 : %1"_s.arg(onOff(info.locked)));
    add(item, u"リンク番号 : %1"_s.arg(info.linkGroup));
    add(item, u"ブロック数（横, 縦） : （%1, %2）"_s.arg(block.blocks.width()).arg(block.blocks.height()));
    if (const auto text = images.GetTextLayer(layer))
        add(item, u"テキスト"_s);
    AddParameterSets(item, ParamScope::Layer, quint32(layer));
}

void CWorkSpaceBar::AddMask(QTreeWidgetItem *parent, PageId page, int number)
{
    const CQXImageManager &images = m_engine.images;
    const LayerId mask = images.GetMask(page, number);
    const MaskInfo info = images.GetMaskInfo(mask);
    QTreeWidgetItem *item = add(parent, u"マスク番号 : %1"_s.arg(number));
    add(item, u"タイプ : %1"_s.arg(number == 0                   ? u"選択範囲マスク"_s
                                   : info.layer                  ? u"レイヤマスク"_s
                                   : info.kind == MaskKind::Page ? u"ページマスク"_s
                                                                 : u"マスク"_s));
    add(item, u"レイヤ番号 : %1"_s.arg(info.layer));
    add(item, u"利用状態 : %1"_s.arg(info.inUse ? u"利用する"_s : u"利用しない"_s));
    add(item, u"リンク状態 : %1"_s.arg(onOff(info.linked)));
    add(item, u"反転状態 : %1"_s.arg(onOff(info.inverted)));
    if (mask != LayerId::None)
        AddLayer(add(item, u"マスクレイヤ"_s), mask);
}

void CWorkSpaceBar::AddParameterSets(QTreeWidgetItem *parent, ParamScope scope, quint32 owner)
{
    constexpr const char *types[] = {"QXP_INT8",   "QXP_UINT8",     "QXP_INT16",  "QXP_UINT16", "QXP_INT32",
                                     "QXP_UINT32", "QXP_INT64",     "QXP_UINT64", "QXP_FLOAT",  "QXP_DOUBLE",
                                     "QXP_STRING", "QXP_MEM_BLOCK", "QXP_POINTER"};
    const CQXParamManager &params = m_engine.params;
    QTreeWidgetItem *sets = add(parent, u"パラメータセット数 : %1"_s.arg(params.GetParamSetCount(scope, owner)));
    for (int i = 0; i < params.GetParamSetCount(scope, owner); ++i) {
        const QString name = params.GetParamSetName(scope, owner, i);
        const auto id = params.QueryParamSet(scope, owner, name);
        const auto content = id ? params.Content(*id) : std::nullopt;
        if (!content)
            continue;
        QTreeWidgetItem *set = add(sets, name);
        for (const Param &param : content->params)
            add(set, u"%1 : %2 : %3"_s.arg(param.name, QString::fromLatin1(types[int(param.type)]),
                                           param.type == ParamType::Text ? u'"' + param.value.toString() + u'"'
                                                                         : param.value.toString()));
        set->sortChildren(0, Qt::AscendingOrder);
    }
    sets->sortChildren(0, Qt::AscendingOrder);
}

void CWorkSpaceBar::AddLoadedPlugins(QTreeWidgetItem *parent)
{
    const CQXPluginManager &plugins = m_engine.plugins;
    QTreeWidgetItem *all = add(parent, u"読み込み済みプラグイン"_s);
    const std::pair<PluginKind, QString> kinds[] = {{PluginKind::Format, u"フォーマット"_s},
                                                    {PluginKind::Command, u"コマンド"_s},
                                                    {PluginKind::Filter, u"フィルタ"_s},
                                                    {PluginKind::Tool, u"ツール"_s}};
    for (const auto &[kind, title] : kinds) {
        QTreeWidgetItem *category = add(all, u"カテゴリ : %1"_s.arg(title));
        for (const QString &id : plugins.QueryPluginIDs(kind)) {
            QTreeWidgetItem *plugin = add(category, id);
            for (int i = 1;; ++i) {
                const auto element = plugins.QueryPluginElInfo(kind, id, i);
                if (!element)
                    break;
                QTreeWidgetItem *item = add(plugin, u"処理要素 : %1"_s.arg(i));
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
