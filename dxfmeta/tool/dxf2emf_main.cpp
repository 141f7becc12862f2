// dxf2emf: a DXF drawing as a metafile or as a picture.
#include "dxfmeta/kvDxtoMe.h"
#include "platform/WriteFile.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <QPainter>
#include <QTextStream>

using namespace Qt::StringLiterals;

namespace {

QTextStream out(stdout), err(stderr);

// Returns 1, so that main can hand the result on as its exit code.
int fail(const QString &text)
{
    err << "dxf2emf: " << text << '\n';
    return 1;
}

QImage pictureOf(const Metafile &metafile, double dpi)
{
    constexpr int longestSide = 20'000;
    // An inch has 25.4 mm: at 150 dpi a width of 210 mm becomes 1240 pixels.
    const QSizeF size = metafile.sizeMm() * dpi / 25.4;
    // Each side is kept between 1 and 20 000 pixels, so even a resolution of 0 gives an image of
    // one pixel instead of a null one that cannot be painted on.
    QImage image(size.toSize().expandedTo({1, 1}).boundedTo({longestSide, longestSide}), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    metafile.paint(painter, image.rect());
    return image;
}

bool save(const Metafile &metafile, const QString &path, double dpi)
{
    // The ending of the name decides. QImage picks its format from the ending as well and returns
    // false for one it does not know.
    if (!path.endsWith(u".emf", Qt::CaseInsensitive))
        return pictureOf(metafile, dpi).save(path);
    return bool(WriteFile(path, metafile.emf()));
}

} // namespace

int main(int argc, char **argv)
{
    // Qt chooses its platform plugin when the application object is built, so this has to come
    // first. It lets the tool run without a display, and a platform set from outside still wins.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication app(argc, argv);

    QCommandLineParser parser;
    parser.setApplicationDescription(u"Turns a DXF drawing into a metafile (.emf) or a picture (.png, .jpg).\n"
                                     "Without a second file it tells the drawing's size and layers."_s);
    parser.addHelpOption();
    parser.addPositionalArgument(u"drawing.dxf"_s, u"the drawing"_s);
    parser.addPositionalArgument(u"result"_s, u"what to write"_s, u"[result.emf]"_s);
    const QCommandLineOption scale(u"scale"_s, u"Reduce to 1 : <n>."_s, u"n"_s);
    const QCommandLineOption hide(u"hide"_s, u"Leave out a layer."_s, u"layer"_s);
    const QCommandLineOption black(u"black"_s, u"All colors become black."_s);
    const QCommandLineOption dpi(u"dpi"_s, u"Resolution of a picture."_s, u"dpi"_s, u"150"_s);
    parser.addOptions({scale, hide, black, dpi});
    parser.process(app);
    const QStringList files = parser.positionalArguments();
    // showHelp ends the program, so from here on there are one or two names.
    if (files.isEmpty() || files.size() > 2)
        parser.showHelp(1);

    const Result<DxfDrawing> drawing = DxfDrawing::load(files[0]);
    if (!drawing)
        return fail(files[0] + u": "_s + drawing.error().text);
    DxfOptions options;
    // A missing option or a text that is no number gives 0, which leaves the choice of scale to
    // the drawing code.
    options.scale = parser.value(scale).toInt();
    options.hiddenLayers = parser.values(hide);
    options.monochrome = parser.isSet(black);
    // With a single name nothing is drawn or written. Layers that are not visible get a dash in
    // front.
    if (files.size() == 1) {
        const QSizeF size = drawing->sizeMm(options);
        out << size.width() << " x " << size.height() << " mm, 1 : " << drawing->scale(options) << '\n';
        for (const DxfLayer &layer : drawing->layers())
            out << (layer.isVisible ? "  " : "- ") << layer.name << '\n';
        return 0;
    }
    const Result<Metafile> metafile = drawing->draw(options);
    if (!metafile)
        return fail(metafile.error().text);
    return save(*metafile, files[1], parser.value(dpi).toDouble()) ? 0 : fail(files[1] + u" cannot be written"_s);
}
