#pragma once

#include "editor/export/PartRecorder.h"
#include "editor/export/PptxPackage.h"
#include "editor/export/XmlWriter.h"
#include "editor/show/SoundMng.h"
#include "editor/text/DrawEdit.h"

class CDrawDoc;
class CMMediaObj;

// What a slide has to know about the whole board.
struct PptxBoard
{
    QList<PageId> slides;
    QSize size;       // in the units of the file
    CSoundMng sounds; // that the board holds
};

// Part of a page as pixels on nothing; larger areas get fewer of them.
QImage PaintArea(const QRectF &area, double pixelsPerUnit, const std::function<void(QPainter &)> &paint);

// The number and name of a group. Every slide, layout and master is one.
void AddPptxGroupHead(XmlWriter &xml, int id, const char *name);
void AddPptxTreeHead(XmlWriter &xml); // before its shapes

// Writes one page: a master page as slide layout, every other page as slide. Objects become shapes, texts and pictures
// that can be edited there.
class PptxSlide
{
public:
    PptxSlide(PptxPackage &package, const PptxBoard &board, const CDrawDoc &page);

    void Write(int number); // among the layouts, or among the slides

private:
    // Where a shape lies, before it is turned about its middle.
    struct Place
    {
        QRectF box;
        double angle = 0;
        Mirrors mirrors;
    };
    struct Link
    {
        QString id, action;
    };
    using Insets = QMarginsF;

    void WritePptxBackground();
    void WritePptxTransition();
    void WriteSlideSound();
    void WritePptxTiming();

    void WriteObject(const CDrawObj &object);
    void WriteParts(const CDrawObj &object, std::vector<DrawnPart> parts);
    void WriteMedia(const CMMediaObj &object);
    void WriteMetafile(const CDrawObj &object);
    void WritePart(const CDrawObj &object, const DrawnPart &part);
    void WriteFigure(const CDrawObj &object, const DrawnPart &part, const DrawnPart::Text *text = nullptr,
                     const ObjectStyle *ends = nullptr);
    struct Form
    {
        QRectF box;
        QTransform turn = {};
        double inset = 0; // of the room that it gives to texts
    };
    Form WriteForm(const CDrawObj &object, const QPainterPath &outline, bool hasText);
    void WriteFigureText(const CDrawObj &object, const DrawnPart::Text &text, const Form &form);
    void WriteText(const DrawnPart &part);
    void WriteLabel(const DrawnPart &part);
    void WritePicture(const DrawnPart &part);
    void WriteDrawing(const QString &media, const Place &place, const DrawnPart &part = {});

    // The elements of a shape.
    std::optional<Link> MakeLink(const CDrawObj &object);
    void WritePptxHyperlink();
    void WritePptxShapeNonVisual(bool textBox = false);
    void WriteTextBoxHead(const Place &place);
    void WritePptxPictureNonVisual();
    void WriteTransform(const Place &place);
    void WritePptxCustomGeometry(const QPainterPath &path, const QRectF &box);
    void WritePreset(const char *name, const QList<std::pair<const char *, int>> &adjust = {});
    void WriteColor(const QColor &color, double opacity = 1);
    void WriteSolidFill(const QColor &color, double opacity = 1);
    void WriteFace(const QString &face);
    void WriteFill(const QBrush &brush, const QRectF &box, const QTransform &turn, double opacity);
    void WritePictureFill(const char *element, const QString &media, double opacity, const Insets &crop = {});
    void WriteOutline(const QPen &pen, double opacity, const ObjectStyle *ends = nullptr);
    void WriteShadow(const std::optional<CShadowData> &shadow, const QRectF &area, bool soft = true);
    void WritePptxTextBody(const DrawnPart::Text &text, const Insets &insets, const char *anchor, bool wrap);
    void WritePptxTextRun(const CCharData &style, const char *element);

    QString AddImage(const QImage &image);
    int Emu(double units) const { return int(std::lround(std::clamp(units * m_emu, -2e9, 2e9))); }
    void WriteCorner(const char *element, QPointF corner);
    QImage PictureOfGround(const CDrawDoc &page) const;
    void WritePptxObjects(const CDrawDoc &page);
    void CoverBesidePage();
    int NextId();

    PptxPackage &m_package;
    const PptxBoard &m_board;
    const CDrawDoc &m_page;
    const double m_emu;    // a board unit in those of the file: pages are as large as the slide allows
    const QPoint m_corner; // of the page on the slide, in board units
    bool m_hangsOver = false;
    XmlWriter m_xml;
    PptxRelations m_relations;
    std::unique_ptr<PartRecorder> m_recorder;
    std::optional<Link> m_link; // of the object that is written
    int m_objectId = -1;        // -1 when a part of it has it already
    int m_nextId = 70'000;      // of further parts
    QSet<int> m_known;          // numbers of objects
    struct Media
    {
        int shape = 0;
        bool sound = false;
    };
    QList<Media> m_media;
};
