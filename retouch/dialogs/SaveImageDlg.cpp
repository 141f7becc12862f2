/*
 * Lets the user pick a name and format for an image and shows what the choice costs. FormatsFor
 * gathers the formats that can take the image and requestFor turns them into dialog filters, so a
 * filter index is also an index into m_formats. ShowWarnings fills the strip once at the start and
 * again when a filter is selected, joining the losses from the image manager with SizeWarning and
 * OwnFileWarning. GetFormat turns the current filter back into a format id.
 */
#include "retouch/dialogs/SaveImageDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QFrame>
#include <QGridLayout>
#include <QLabel>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

bool sameKind(const FormatElement &format, const QString &path)
{
    return std::ranges::any_of(format.extensions,
                               [&](const QString &end) { return path.endsWith(end, Qt::CaseInsensitive); });
}

// The filters keep the order of formats: extensions .jpg and .jpeg give "Name|*.jpg;*.jpeg|". If
// several formats match the path, the last one is preselected; if none does, request.filter keeps
// its initial value.
FileDialogRequest requestFor(const QList<const FormatElement *> &formats, const QString &path,
                             std::function<QString(const QString &)> refuse)
{
    FileDialogRequest request;
    request.save = true;
    request.title = NumberedText(503);
    request.folder = QFileInfo(path).path();
    request.refuse = std::move(refuse);
    for (const FormatElement *format : formats) {
        if (sameKind(*format, path))
            request.filter = int(formats.indexOf(format));
        request.filters += format->name.in() + u"|*"_s + format->extensions.join(u";*"_s) + u'|';
    }
    request.filters += u'|';
    // A path that suits the preselected format keeps its file name. Otherwise the last extension
    // is exchanged: "a.b.psd" with a first extension of .png is proposed as "a.b.png".
    request.name = QFileInfo(path).completeBaseName();
    if (!formats.isEmpty()) {
        const FormatElement &first = *formats.at(request.filter);
        request.name = sameKind(first, path) ? QFileInfo(path).fileName() : request.name + first.extensions.first();
    }
    return request;
}

} // namespace

QString FormatByteSize(qint64 bytes)
{
    constexpr const char *units[] = {"B", "KB", "MB", "GB", "TB"};
    double size = double(bytes);
    int unit = 0;
    // Stops at the last unit, so 2048 TB stays "2048.00TB" instead of running past the array.
    // 3145728 bytes are divided twice and give "3.00MB".
    for (; unit < 4 && size >= 1024; ++unit)
        size /= 1024;
    return QString::number(size, 'f', 2) + QString::fromLatin1(units[unit]);
}

// A colorMask of 0 means no restriction; otherwise the bit for the page's mode and depth must be
// set in it.
static bool holdsColours(const FormatElement &format, const Page &page)
{
    return format.canSave() && (!format.colorMask || format.colorMask & colorMaskBit(modeOf(page), page.depth));
}

static bool isTooMuch(Engine &engine, const FormatElement &format, ImageId image, int page) // 0: all pages
{
    return format.mostBytes > 0 &&
           engine.images.GetSaveDataSize(image, page, engine.plugins.formats().idOf(format)) > format.mostBytes;
}

// Sorts the formats that hold the colours into those the front page alone is too much for and
// those that fail only with all pages together. The first list wins if both have entries. Without
// a page snapshot the result is empty.
QString SizeWarning(Engine &engine, ImageId image)
{
    const CQXImageManager &images = engine.images;
    const int front = images.GetPageNo(images.GetActivePage(image));
    const PageSnapshot page = images.Snapshot(images.GetActivePage(image));
    QStringList pageTooLarge, allTooLarge;
    for (const FormatElement &format : engine.plugins.formats().formats()) {
        if (!page || !holdsColours(format, *page))
            continue;
        if (!format.accepts(*page) || isTooMuch(engine, format, image, front))
            pageTooLarge += format.name.in();
        else if (!format.singlePage && isTooMuch(engine, format, image, 0))
            allTooLarge += format.name.in() + NumberedText(308) + FormatByteSize(format.mostBytes) + u')';
    }
    const bool splits = engine.events.FindCommandID({PluginKind::Command, 1, u"qxCSplitSave"_s}) != 0;
    if (!pageTooLarge.isEmpty())
        return NumberedText(splits ? 179 : 192).replace(u"%s"_s, pageTooLarge.join(u", "_s));
    return allTooLarge.isEmpty() ? QString() : NumberedText(180).replace(u"%s"_s, allTooLarge.join(u", "_s));
}

QString OwnFileWarning(Engine &engine, ImageId image)
{
    const QString path = engine.images.GetImageFilePath(image);
    if (path.isEmpty())
        return {};
    // A missing file is not writable either, so existence is tested first and a deleted original
    // goes on to the next test.
    if (QFileInfo::exists(path) && !QFileInfo(path).isWritable())
        return NumberedText(168);
    if (engine.images.IsPossibleToSaveAs(path, image))
        return {};
    const FormatElement *format = engine.plugins.formats().forSaving(path);
    const PageSnapshot page = engine.images.Snapshot(engine.images.GetActivePage(image));
    return format && page ? format->refusal(*page, 167) : NumberedText(167);
}

QList<const FormatElement *> CQXSaveFileDialog::FormatsFor(Engine &engine, ImageId image)
{
    QList<const FormatElement *> fitting;
    const PageSnapshot page = engine.images.Snapshot(engine.images.GetActivePage(image));
    // A single-page format is measured with the front page alone, others with page 0, which means
    // all pages. The result holds addresses of the elements, not copies.
    for (const FormatElement &format : engine.plugins.formats().formats())
        if (format.canSave() && page && format.accepts(*page) &&
            !isTooMuch(engine, format, image, format.singlePage ? engine.images.GetPageNo(page->id) : 0))
            fitting += &format;
    return fitting;
}

// FormatsFor runs twice because the base class needs its request before m_formats exists. Both
// lists must have the same order, or GetFilterIndex would pick the wrong format.
CQXSaveFileDialog::CQXSaveFileDialog(Engine &engine, ImageId image, const QString &path,
                                     std::function<QString(const QString &)> refuse, QWidget *owner)
    : CFileDlg(owner, requestFor(FormatsFor(engine, image), path, std::move(refuse))), m_engine(engine), m_image(image),
      m_formats(FormatsFor(engine, image)), m_strip(new QFrame), m_text(new QLabel)
{
    const LookColours &colours = lookColours();
    // A share of 0 gives the panel colour, 1 the other: a channel of 1.0 mixed with 0.5 at 0.07
    // becomes 0.965.
    const auto mixed = [&](const QColor &with, double share) {
        const QColor ground = colours.panel;
        return QColor::fromRgbF(float(ground.redF() * (1 - share) + with.redF() * share),
                                float(ground.greenF() * (1 - share) + with.greenF() * share),
                                float(ground.blueF() * (1 - share) + with.blueF() * share));
    };
    const QColor orange(0xe0, 0x8a, 0x2c);
    m_strip->setObjectName(u"SaveWarning"_s);
    m_strip->setStyleSheet(u"#SaveWarning { background: %1; border: 1px solid %2; border-radius: 3px; }"_s.arg(
        mixed(orange, 0.07).name(), mixed(orange, 0.5).name()));
    auto *sign = new QLabel;
    sign->setPixmap(Icon(u"message-warning"_s).pixmap(24));
    m_text->setObjectName(u"SaveWarningText"_s);
    m_text->setTextFormat(Qt::RichText);
    m_text->setWordWrap(true);
    InRow(m_strip, {{sign, 0, Qt::AlignTop}, {m_text, 1}}, Space::rows,
          QMargins(Space::rows, Space::rows, Space::rows, Space::rows));
    if (auto *grid = qobject_cast<QGridLayout *>(layout()))
        grid->addWidget(m_strip, grid->rowCount(), 0, 1, grid->columnCount());
    m_about = OwnFileWarning(engine, image);
    connect(this, &QFileDialog::filterSelected, this, [this] {
        m_about.clear();
        ShowWarnings();
    });
    ShowWarnings();
}

// An index out of range makes value() yield a null pointer, and the result is then a default
// Format.
Format CQXSaveFileDialog::GetFormat() const
{
    const FormatElement *format = m_formats.value(GetFilterIndex());
    return format ? m_engine.plugins.formats().idOf(*format) : Format();
}

void CQXSaveFileDialog::ShowWarnings()
{
    const FormatElement *format = m_formats.value(GetFilterIndex()),
                        *own = m_engine.plugins.formats().forSaving(m_engine.images.GetImageFilePath(m_image));
    QStringList lost = m_engine.images.GetLosses(format, m_image);
    QString head = InLanguage(u"%1 では次の内容が失われます。開いている画像には残ります。",
                              u"%1 cannot hold all of the image. The open image keeps it.");
    // The chosen format loses nothing and m_about is empty, so the strip turns to what the
    // original format would lose. If that is nothing too, head stays unused.
    if (lost.isEmpty() && m_about.isEmpty() && format) { // why it is not saved where it came from
        lost = m_engine.images.GetLosses(own, m_image);
        head = InLanguage(u"元のファイル（%1）では次の内容が失われます。「%2」ならすべて残ります。",
                          u"The original %1 file cannot hold all of the image. A %2 file can.");
    }
    QStringList parts;
    for (const QString &part : {m_about, SizeWarning(m_engine, m_image)})
        if (!part.isEmpty())
            parts += part.toHtmlEscaped();
    m_strip->setVisible(!lost.isEmpty() || !parts.isEmpty());
    if (!lost.isEmpty()) {
        // The second sentence alone has a %2, which tells whose name belongs in %1: the original
        // format's there, the chosen one's in the first. The test must come before %2 is replaced.
        head.replace(u"%1"_s, (head.contains(u"%2") ? own : format)->name.in());
        head.replace(u"%2"_s, format->name.in());
        parts.prepend(u"<b>%1</b><br>・%2"_s.arg(head.toHtmlEscaped(), lost.join(u"<br>・"_s)));
    }
    m_text->setText(parts.join(u"<br>"_s));
}

} // namespace retouch
