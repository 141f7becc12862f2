#pragma once

#include "platform/metafile/GdiState.h"
#include "platform/metafile/MetaSink.h"

#include <QHash>

#include <optional>
#include <vector>

// Follows the records of an enhanced metafile and hands every figure, text and picture to a sink.
class EmfPlayer
{
public:
    // The number names the drawing, so that its pictures are decoded once.
    EmfPlayer(const EmfHeader &header, quint64 drawing, const QRectF &target, const ColorMap *colors, MetaSink &sink);
    void play(QByteArrayView records);

private:
    void play(const EmfRecord &record);
    void finish();

    // Objects (EmfPlayerObjects.cpp)
    void createPen(const EmfRecord &r);
    void extCreatePen(const EmfRecord &r);
    void createBrush(const EmfRecord &r);
    void createPatternBrush(const EmfRecord &r);
    void createFont(const EmfRecord &r);
    void selectObject(const EmfRecord &r);
    void deleteObject(const EmfRecord &r);
    void keep(quint32 handle, GdiObject object);
    void select(const GdiObject &object);
    QColor mapped(quint32 color) const;

    // State (EmfPlayerState.cpp)
    void setMapping(const EmfRecord &r);
    void setMode(const EmfRecord &r);
    void setColor(const EmfRecord &r);
    void saveDc(const EmfRecord &r);
    void restoreDc(const EmfRecord &r);
    void transformChanged();
    void clipRect(const EmfRecord &r);
    void offsetClip(const EmfRecord &r);
    void selectClipPath(const EmfRecord &r);
    void selectClipRegion(const EmfRecord &r);
    void clip(const QPainterPath &area, int mode);
    void comment(const EmfRecord &r);

    // Figures (EmfPlayerFigures.cpp)
    void moveTo(const EmfRecord &r);
    void lineTo(const EmfRecord &r);
    void poly(const EmfRecord &r);
    void polyPoly(const EmfRecord &r);
    void polyDraw(const EmfRecord &r);
    void boxFigure(const EmfRecord &r);
    void arcFigure(const EmfRecord &r);
    void angleArc(const EmfRecord &r);
    void pathBracket(const EmfRecord &r);
    void paintPath(const EmfRecord &r);
    void region(const EmfRecord &r);
    void setPixel(const EmfRecord &r);
    void gradientFill(const EmfRecord &r);
    void figure(const QPainterPath &path, MetaShape::Type type, bool fixedForm = false);
    void continueFrom(const QPainterPath &path);
    void flushLine();
    void fill(const QPainterPath &path, const QBrush &brush);
    // Office programs write a gradient as figures that invert, the black outline that they shall fill, and the
    // same figures again: they are drawn once, inside the outline.
    bool isPartOfGradient(const QPainterPath &path, MetaShape::Type type);
    void leaveGradient();
    void drawInverted();

    // Pictures (EmfPlayerPictures.cpp)
    void bitBlt(const EmfRecord &r);
    void plgBlt(const EmfRecord &r);
    void stretchDib(const EmfRecord &r);
    void drawPicture(MetaPicture picture, quint32 operation);
    void flushPicture();
    void fillBox(const QRectF &box, quint32 operation);
    enum PictureStep { Decoded, Masked, Combined };
    QImage kept(PictureStep step, const std::function<QImage()> &make) const;
    QImage bltPicture(const EmfRecord &r) const;
    QImage dib(const EmfRecord &r, quint32 partsAt) const;
    QTransform unitTo(const QRectF &box) const;

    // Texts (EmfPlayerText.cpp)
    void extTextOut(const EmfRecord &r);
    void polyTextOut(const EmfRecord &r);
    void smallTextOut(const EmfRecord &r);
    struct TextRecord;
    void text(const EmfRecord &r, quint32 at, bool wide);
    void draw(const TextRecord &text);
    double unit() const;

    EmfHeader m_header;
    quint64 m_drawing;
    const char *m_start = nullptr;       // of all records
    const char *m_recordStart = nullptr; // of the present one
    QRectF m_target;
    QTransform m_deviceToTarget;
    QHash<quint32, quint32> m_colors; // source to replacement
    MetaSink &m_sink;

    GdiState m_state;
    std::vector<GdiState> m_saved;
    std::vector<GdiObject> m_objects;

    QPainterPath m_path; // between begin and end, and until it is painted; logical units
    bool m_inPath = false;
    QPainterPath m_line; // a run of single lines
    int m_lineLength = 0;

    enum class Gradient { None, FirstFigures, Outline, Figures };
    struct InvertedFigure
    {
        QPainterPath path;
        MetaShape::Type type;
        GdiState state;
    };
    Gradient m_gradient = Gradient::None;
    std::vector<InvertedFigure> m_inverted; // to be drawn after all when no gradient comes of them
    QPainterPath m_outline;                 // in the target

    struct PendingPicture
    {
        MetaPicture picture;
        quint32 operation = 0;
    };
    std::optional<PendingPicture> m_pendingPicture; // may be the mask of the next one
    quint32 m_skip = 0;                             // records that repeat what a comment said better
    double m_fillOpacity = 1;                       // from the comments of a file in two languages
};
