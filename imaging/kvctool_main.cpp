/*
 * Lists, extracts from and edits layered picture files from the command line. main picks an entry
 * of commands by its name and its number of words, then runs it on the words after the name, of
 * which the first is the file. list and extract go through KvcFile and leave the file as it is.
 * layout, anchor and trim hand an edit to change, which reads the document, applies the edit and
 * saves under the same name. Errors come back to main, which prints them and sets the exit code.
 */
#include "imaging/KvcFile.h"

#include <QGuiApplication>
#include <QTextStream>

using namespace Qt::StringLiterals;

namespace {

constexpr char help[] = R"(kvctool: layered picture files (.kvc)

  kvctool list FILE                             pages, layers, masks and layouts
  kvctool extract FILE PAGE [LAYER] PICTURE     a page, or one layer of it, as a picture file
  kvctool layout FILE PAGE KIND NAME CSV        adds a layout from a CSV file; KIND: equipment, text, wind
  kvctool anchor FILE PAGE X Y                  sets the anchor point; 0 0 removes it
  kvctool trim FILE PAGE X Y WIDTH HEIGHT       sets the trim rectangle; 0 0 0 0 removes it

Pages and layers count from 1, places are pixels.
)";

// list prints these names and layout looks them up, so what the listing shows can be typed back as
// KIND.
struct Kind
{
    const char *name;
    kvc::LayoutKind kind;
};
constexpr Kind kinds[] = {{"equipment", kvc::LayoutKind::EquipmentFrames},
                          {"text", kvc::LayoutKind::TextFrames},
                          {"wind", kvc::LayoutKind::WindFlow}};

Result<> list(const QStringList &words)
{
    const KvcFile file = Need(KvcFile::open(words[0]));
    QTextStream out(stdout);
    for (int i = 0; i < file.pageCount(); ++i) {
        const picture::PageInfo page = file.page(i);
        const kvc::Page &stored = file.document().pages[i];
        // Dots per metre become dots per inch: 11811 * 0.0254 = 299.9994, shown as 300.
        out << "page " << i + 1 << ": " << page.size.width() << " x " << page.size.height() << ", " << page.bits
            << " bits, " << qRound(page.perMetre * 0.0254) << " dpi, \"" << page.name << "\"\n";
        if (!page.anchor.isNull())
            out << "  anchor " << page.anchor.x() << ' ' << page.anchor.y() << '\n';
        if (!page.trim.isEmpty())
            out << "  trim " << page.trim.x() << ' ' << page.trim.y() << ' ' << page.trim.width() << ' '
                << page.trim.height() << '\n';
        // n + 1 is the number that extract takes as LAYER.
        for (int n = 0; n < stored.layers.size(); ++n) {
            const kvc::Layer &layer = stored.layers[n];
            out << "  layer " << n + 1 << ": \"" << layer.name << "\" " << layer.size.width() << " x "
                << layer.size.height() << " at " << layer.at.x() << ' ' << layer.at.y()
                << (layer.visible ? "" : ", hidden") << '\n';
        }
        for (const kvc::Mask &mask : stored.masks)
            out << "  mask " << mask.number << ": \"" << mask.name << "\"\n";
        for (const Kind &kind : kinds)
            for (const QString &name : file.layouts(i, kind.kind))
                out << "  layout " << kind.name << ": \"" << name << "\"\n";
    }
    return {};
}

Result<> extract(const QStringList &words)
{
    const KvcFile file = Need(KvcFile::open(words[0]));
    // The page becomes an index from 0, but the layer keeps its count from 1, so that 0 can stand
    // for the merged page. With three words there is no LAYER, and words[2] is already the
    // picture.
    const int page = words[1].toInt() - 1, layer = words.size() > 3 ? words[2].toInt() : 0;
    QImage image = layer ? file.layer(page, layer) : file.merged(page);
    if (image.isNull())
        return Error(ErrorCode::BadArgument, u"there is no such page or layer"_s);
    // A single layer is saved with the resolution of its page too.
    return picture::save(image, words.last(), {.lossless = true, .perMetre = file.page(page).perMetre});
}

// Changes a page of the file in place.
Result<> change(const QStringList &words, const std::function<Result<>(KvcWriter &, int page)> &edit)
{
    kvc::Document document = Need(kvc::read(words[0]));
    KvcWriter writer(std::move(document));
    // The edit comes before the save, so a failed one leaves the file as it was.
    Need(edit(writer, words[1].toInt() - 1));
    return writer.save(words[0]);
}

Result<> layout(const QStringList &words)
{
    const QByteArray csv = Need(picture::Source(words[4]).bytes());
    // The edit holds csv and words by reference, which works because change runs it before
    // returning.
    for (const Kind &kind : kinds)
        if (words[2] == QLatin1String(kind.name))
            return change(words, [&](KvcWriter &writer, int page) {
                return writer.addLayout(page, kind.kind, words[3], QString::fromUtf8(csv));
            });
    return Error(ErrorCode::BadArgument, u"no such kind of layout"_s);
}

Result<> anchor(const QStringList &words)
{
    return change(words, [&](KvcWriter &writer, int page) {
        return writer.setAnchor(page, {words[2].toInt(), words[3].toInt()});
    });
}

Result<> trim(const QStringList &words)
{
    const QRect area(words[2].toInt(), words[3].toInt(), words[4].toInt(), words[5].toInt());
    return change(words, [&](KvcWriter &writer, int page) { return writer.setTrim(page, area); });
}

// The functions index words without looking at its size, so least must cover the highest index
// they use: layout reads words[4] and needs 5.
struct Command
{
    const char *name;
    int least, most; // words after the name
    Result<> (*run)(const QStringList &words);
};
constexpr Command commands[] = {{"list", 1, 1, list},
                                {"extract", 3, 4, extract},
                                {"layout", 5, 5, layout},
                                {"anchor", 4, 4, anchor},
                                {"trim", 6, 6, trim}};

} // namespace

int main(int argc, char **argv)
{
    // The platform plugin is chosen while the application is built, so this must come first. The
    // offscreen one needs no display; a value set by the caller stays.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication app(argc, argv);
    const QStringList words = app.arguments().mid(2);
    for (const Command &command : commands) {
        // A known command with the wrong number of words is passed over as well and ends at the
        // help below. With argc < 2 the test stops before argv[1] is read.
        if (argc < 2 || qstrcmp(argv[1], command.name) != 0 || words.size() < command.least ||
            words.size() > command.most)
            continue;
        const Result<> result = Answer([&] { return command.run(words); });
        // No command accepts fewer than one word, so words[0] exists here.
        if (!result)
            QTextStream(stderr) << "kvctool: " << words[0] << ": "
                                << (result.error().text.isEmpty() ? u"error %1"_s.arg(result.error().code)
                                                                  : result.error().text)
                                << '\n';
        return result ? 0 : 1;
    }
    // A call without words asks for help and gets it on stdout with code 0. Wrong usage gets
    // stderr and 2; a command that failed has already returned 1.
    QTextStream(argc < 2 ? stdout : stderr) << help;
    return argc < 2 ? 0 : 2;
}
