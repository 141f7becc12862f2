#pragma once

#include "platform/Metafile.h"
#include "platform/Result.h"

#include <QList>
#include <QSizeF>
#include <QString>
#include <QStringList>

#include <memory>
#include <optional>

// DXF drawings as metafiles. A program opens a drawing, may ask its user what to show and how large, and draws it:
//
//     const Result<DxfDrawing> drawing = DxfDrawing::load(path);
//     const Result<Metafile> picture = drawing ? drawing->draw({.scale = 50}) : drawing.error();
//
// Everything may run on any thread.

// What a line looks like; the user can leave out each kind.
enum class LineClass { Solid, Dashed, Dotted, DashDot, DashDotDot };

struct DxfLayer
{
    QString name;
    bool isVisible = true; // neither switched off nor frozen; what is not visible is never drawn
    bool operator==(const DxfLayer &) const = default;
};

struct DxfOptions
{
    QStringList hiddenLayers = {};
    QList<LineClass> hiddenLines = {};
    int scale = 0;                   // reduces to 1 : scale; 0: only what is larger than A0, to 1 : 100 or less
    bool fullSize = false;           // a unit of the drawing is a millimetre, whatever scale the drawing names
    bool textMode = false;           // narrow texts, Japanese ones smaller: close to how CAD programs set them
    bool monochrome = false;         // all black
    bool halfTurn = false;           // upside down
    std::optional<QRectF> part = {}; // only this part of the paper, in mm
    // The longer side of what an older version shows, in mm: it tells the unit of a drawing that leaves it open.
    double formerLength = 0;
};

class DxfDrawing
{
public:
    static Result<DxfDrawing> load(const QString &path);
    static Result<DxfDrawing> fromBytes(const QByteArray &bytes);

    const QList<DxfLayer> &layers() const;
    bool isWhole() const; // else it inserts its blocks so often that the last of them are left out
    QSizeF sizeMm(const DxfOptions &options = {}) const; // of the paper
    double scale(const DxfOptions &options = {}) const;  // lengths of what was drawn on one of the paper

    Result<Metafile> draw(const DxfOptions &options = {}) const;

private:
    struct Private;
    static std::optional<QRectF> MeasureEntityExtents(Private &data);
    explicit DxfDrawing(std::shared_ptr<const Private> data);
    std::shared_ptr<const Private> d;
};

// For who asks nobody: thumbnails, printing, the clipboard.
Result<Metafile> kvMetaMake(const QString &path, const DxfOptions &options = {});
