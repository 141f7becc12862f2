/*
 * Fills a text pane with what a cabinet's database holds about one item or a group of them. The
 * setters and the cabinet's change signal start two timers: m_rest leads to ShowItemInfo, which
 * asks the cabinet's reader for the data, and m_fill leads to Fill, which builds the HTML from
 * what was read last. Read gathers and merges the records, and its answer lands in m_known, from
 * which Fill draws. When the answer is empty or failed, Fill clears the document and paintEvent
 * writes a hint instead.
 */
#include "album/browse/KdInfoDialogBar.h"

#include "album/cabinet/KORDIADoc.h"
#include "album/cabinet/MissingFiles.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "common/Labels.h"
#include "platform/CompareKey.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int restMs = 150;
constexpr int mostRead = 300; // of a large selection: enough to see what differs
constexpr int labelWidth = 82;
// Marker as well as text: Read and Fill put it where values differ, and Rows::Add and shown
// compare with it to keep it soft, not bold and without a currency sign.
const QString differing = u"（複数の値）"_s;

// A table of names and values. Soft text steps back.
class Rows
{
public:
    void Add(const QString &name, const QString &value, bool bold = false, bool soft = false)
    {
        // An empty value leaves no row, so callers can add optional fields without a test of their
        // own.
        if (value.isEmpty())
            return;
        const LookColours &look = lookColours();
        const bool different = value == differing;
        // Escape first: the other way round, the <br> would be escaped too and stand in the text.
        QString text = value.toHtmlEscaped().replace(u'\n', u"<br>"_s);
        if (bold && !different)
            text = u"<b>%1</b>"_s.arg(text);
        // One arg call for all five texts: a value that itself contains %1 stays as it is, where
        // chained calls would fill it in.
        m_html += u"<tr><td width=%1 style='color:%2'>%3</td><td style='color:%4'>%5</td></tr>"_s.arg(
            QString::number(labelWidth), look.softText.name(), name.toHtmlEscaped(),
            (soft || different ? look.softText : look.text).name(), text);
    }
    QString ToHtml() const
    {
        return m_html.isEmpty() ? QString() : u"<table width=100% cellspacing=0 cellpadding=3>%1</table>"_s.arg(m_html);
    }

private:
    QString m_html;
};

QString shown(const InfoContent &info)
{
    if (info.Attribute == InfoNumber && info.InfoName.contains(u"価格"_s) && info.Contents != differing) {
        bool good = false;
        const double price = info.Contents.toDouble(&good);
        if (good)
            return u'¥' + QLocale(QLocale::Japanese).toString(price, 'f', price == std::floor(price) ? 0 : 2);
    }
    return info.Contents;
}

// Zero becomes an empty text, which makes Rows::Add drop the row.
template <class T>
QString number(T value)
{
    return value ? QLocale(QLocale::Japanese).toString(value) : QString();
}

} // namespace

CKdInfoDialogBar::CKdInfoDialogBar(CKORDIADoc &cabinet, QWidget *parent) : QTextBrowser(parent), m_cabinet(cabinet)
{
    setFrameShape(NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    document()->setDocumentMargin(Space::rows + 1);
    // Single-shot, and a new start replaces the one pending: several calls in a row end in one
    // reading.
    m_rest.setSingleShot(true);
    connect(&m_rest, &QTimer::timeout, this, &CKdInfoDialogBar::ShowItemInfo);
    m_fill.setSingleShot(true);
    connect(&m_fill, &QTimer::timeout, this, &CKdInfoDialogBar::Fill);
    connect(&cabinet, &CKORDIADoc::changed, this, [this](const CabinetChange &change) {
        // Changes that follow each other, as when pictures are made, must not put it off for ever.
        if (!m_rest.isActive() && (!change.items.empty() || change.information || change.dustbin))
            m_rest.start(restMs);
    });
}

// Compares the old selection with the new one while storing it. The start with 0 waits for the
// event loop and also shortens a longer wait that SetHot or a change began.
void CKdInfoDialogBar::SetSelected(const ItemIds &items)
{
    if (std::exchange(m_selected, items) != items)
        m_rest.start(0);
}

// Needs no reading: the missing files alter only the warning, which Fill works out from m_known.
void CKdInfoDialogBar::SetMissing(const std::set<ItemId> &items)
{
    m_missing = items;
    m_fill.start(0);
}

// Each call starts the wait again, so a pointer that crosses many items asks for none of them
// until it has stayed put for restMs. Without an item, the pane goes back to the selection after
// the same wait.
void CKdInfoDialogBar::SetHot(std::optional<ItemId> item)
{
    m_hot = item;
    m_rest.start(restMs);
}

// Merges the contents into those of the first item found, position by position. With "red", "10"
// and then "red", "12", the first stays and the second becomes the marker; it remains so, since
// later texts differ from the marker as well.
Result<CKdInfoDialogBar::Known> CKdInfoDialogBar::Read(CKdDatabase &db, const ItemIds &items)
{
    return Answer([&] {
        Known known;
        for (const ItemId id : items) {
            const std::optional<ItemRecord> item = Need(DB2_GetRsobjfromitemID(db, id));
            // An id without a record is passed over, so known.items may be shorter than items.
            if (!item)
                continue;
            known.items.push_back(*item);
            // Beyond the limit just the item records are gathered: the number of items and the sum
            // of their sizes still count the whole selection.
            if (known.items.size() > mostRead)
                continue;
            std::vector<InfoContent> contents = Need(DB2_GetInfoItemConAllI(db, id));
            if (known.items.size() == 1) {
                known.contents = std::move(contents);
                continue;
            }
            for (size_t i = 0; i < std::min(contents.size(), known.contents.size()); ++i) {
                if (contents[i].Contents != known.contents[i].Contents)
                    known.contents[i].Contents = differing;
            }
        }
        return known;
    });
}

void CKdInfoDialogBar::ShowItemInfo()
{
    // The item under the pointer goes before the selection.
    m_shown = m_hot ? ItemIds{*m_hot} : m_selected;
    const std::shared_ptr<CabinetReader> reader = m_cabinet.Work().Reader();
    reader->Ask(
        this, [items = m_shown](CKdDatabase &db) { return Read(db, items); },
        [this, asked = ++m_asked](const Result<Known> &known) {
            // Each question takes the next number. If 7 asks for one item and 8 for another, a
            // late answer to 7 finds m_asked at 8 and is dropped, so it cannot overwrite the newer
            // one.
            if (asked != m_asked)
                return; // the pointer has moved on
            m_known = known.value_or({});
            Fill();
        });
}

void CKdInfoDialogBar::Fill()
{
    if (m_known.items.empty()) {
        clear();
        return;
    }
    const ItemRecord &first = m_known.items.front();
    const bool several = m_known.items.size() > 1;
    // Takes a pointer to a member and gives its value when all items agree, else the marker.
    const auto shared = [this](auto field) {
        const QString value = m_known.items.front().*field;
        return std::ranges::all_of(m_known.items, [&](const ItemRecord &item) { return item.*field == value; })
                   ? value
                   : differing;
    };

    Rows warning, product, texts, file;
    const auto missing = std::ranges::count_if(
        m_known.items, [this](const ItemRecord &item) { return m_missing.contains(item.itemID); });
    if (missing)
        warning.Add(u"注意"_s, several ? u"%1個のファイルが見つかりません。"_s.arg(missing)
                                       : MissingText(DB2_getFilenameFromitemID(first)));
    const QString name = u"品名"_s;
    const auto named = std::ranges::find_if(m_known.contents,
                                            [&name](const InfoContent &info) { return SameText(info.InfoName, name); });
    // The first row names a single item, or tells how many are selected. The loop below leaves the
    // name out in both cases.
    if (several)
        product.Add(name, u"%1点を選択中"_s.arg(m_known.items.size()), true);
    else if (named != m_known.contents.end())
        product.Add(name, named->Contents, true);
    for (auto info = m_known.contents.begin(); info != m_known.contents.end(); ++info) {
        if (info != named)
            product.Add(info->InfoName, shown(*info), info->InfoName == u"価格"_s);
    }
    texts.Add(u"スペック"_s, shared(&ItemRecord::Spec));
    texts.Add(u"コメント"_s, shared(&ItemRecord::Comment));

    const auto add = [&file](const QString &label, const QString &value) { file.Add(label, value, false, true); };
    // What the label column and the margins leave for a value, but at least 60: a viewport of 264
    // gives 264 - 82 - 36 = 146, and below 178 the minimum holds.
    const int room = std::max(60, viewport()->width() - labelWidth - 36);
    const auto cut = [this, room](const QString &text) {
        // Cut in the middle, so that the start of a path and the end of its file name stay
        // readable.
        return fontMetrics().elidedText(text, Qt::ElideMiddle, room);
    };
    quint64 bytes = 0;
    for (const ItemRecord &item : m_known.items)
        bytes += item.FileSize;
    if (several) {
        add(u"サイズ"_s, u"%1 バイト"_s.arg(number(bytes)));
    } else if (first.itemType == FileItem) {
        add(u"ファイル名"_s, cut(first.fileName()));
        add(u"更新日時"_s, first.Stamp.toLocalTime().toString(u"yyyy/MM/dd HH:mm:ss"_s));
        // Not through number(): a file of 0 bytes is to show its 0.
        add(u"サイズ"_s, u"%1 バイト"_s.arg(QLocale(QLocale::Japanese).toString(first.FileSize)));
        add(u"イメージ幅"_s, number(first.ImgSizeW));
        add(u"イメージ高さ"_s, number(first.ImgSizeH));
        add(u"解像度幅"_s, number(first.ResW));
        add(u"解像度高さ"_s, number(first.ResH));
        add(u"色深度"_s, number(first.Bpp));
        add(u"パス"_s, cut(first.Path));
        add(u"ドライブ"_s, first.drive);
        add(u"ボリューム"_s, first.Volume);
        add(u"メディア"_s, first.Media);
    }
    QStringList parts{warning.ToHtml(), product.ToHtml(), texts.ToHtml(), file.ToHtml()};
    // Tables without rows are taken out before the join, else rules would stand with nothing
    // between them.
    parts.removeAll(QString());
    setHtml(parts.join(u"<hr>"_s));
}

void CKdInfoDialogBar::resizeEvent(QResizeEvent *event)
{
    QTextBrowser::resizeEvent(event);
    // The width alone decides where Fill cuts the paths, so a change of height needs nothing.
    if (event->size().width() != event->oldSize().width())
        m_fill.start(0); // a text that is being set may have brought the scroll bar
}

void CKdInfoDialogBar::changeEvent(QEvent *event)
{
    QTextBrowser::changeEvent(event);
    // The colours are written into the HTML by name; a new palette reaches them only when the text
    // is built again.
    if (event->type() == QEvent::PaletteChange && !m_known.items.empty())
        Fill();
}

void CKdInfoDialogBar::paintEvent(QPaintEvent *event)
{
    QTextBrowser::paintEvent(event);
    if (document()->isEmpty())
        PaintEmptyText(*this, u"画像を指すと、ここに情報が表示されます。"_s);
}

} // namespace album
