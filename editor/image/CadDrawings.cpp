/*
 * Converts a CAD drawing into a metafile, or returns the kept result of an earlier conversion of
 * the same file with the same options.
 */
#include "editor/image/CadDrawings.h"

#include "platform/FileResults.h"

#include <QElapsedTimer>

using namespace Qt::StringLiterals;

namespace {

constexpr int conversion = 5; // one more whenever the same drawing comes out in another way

// Any option that alters the picture belongs in this key, or a result made with another value
// would be returned. The spaces keep neighbours apart: 1 and 11 give "1 11 ", not "111 ".
QByteArray textOf(const DxfOptions &options)
{
    QByteArray text;
    for (const int value : {conversion, options.scale, int(options.fullSize), int(options.textMode),
                            int(options.monochrome), int(options.halfTurn)})
        text += QByteArray::number(value) + ' ';
    text += QByteArray::number(options.formerLength) + ' ';
    for (const LineClass line : options.hiddenLines)
        text += QByteArray::number(int(line)) + ' ';
    return text + options.hiddenLayers.join(u'\n').toUtf8();
}

} // namespace

Result<Metafile> ReadCadDrawing(const QString &path, DxfOptions options)
{
    constexpr qint64 soon = 40; // ms
    static const FileResults kept(u"drawings"_s);
    // Set before the key is made, so that key and conversion agree.
    options.textMode = boardTextMode;
    const QString key = FileResults::KeyOf(path, textOf(options));
    // A kept result that cannot be read is no error: the drawing is converted again.
    if (const QByteArray emf = kept.Get(key); !emf.isEmpty())
        if (Result<Metafile> drawing = Metafile::fromEmf(emf))
            return drawing;
    QElapsedTimer time;
    time.start();
    Result<Metafile> drawing = kvMetaMake(path, options);
    // Failures are not kept, nor is anything done within 40 ms.
    if (drawing && time.elapsed() > soon)
        kept.Put(key, drawing->emf());
    return drawing;
}
