/*
 * Fills the page of a given view with sample objects for tests and notes a name and an id for
 * those a test should visit. Plain objects get their contents first, then the view's default
 * attributes, and then go onto the page; pictures and products go through the same insertion
 * functions that the editor offers. Order matters throughout: later steps take the first object of
 * the page, the last one, the first two entries of the list, or whatever the view has just
 * selected. The page therefore has to be empty at the start. The files behind the pictures live in
 * a temporary folder that goes away with the fixture.
 */
#pragma once

#include "editor/document/BoardFixture.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/TextGuideBox.h"
#include "editor/image/DrawImage.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/show/MMediaObj.h"
#include "editor/text/BalloonShapes.h"
#include "editor/text/DrawGlyph.h"
#include "editor/text/DrawGrid.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "platform/DropInfo.h"
#include "platform/Metafile.h"
#include "platform/WriteFile.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

// One of each kind of objects as users make them, with what belongs to it, side by side on the page in view.
class KindsOfObjects
{
public:
    explicit KindsOfObjects(CDrawView &view) : m_view(view), m_page(*view.GetDocument())
    {
        m_page.SetPaper({420, 297}, 0);
        QImage image(120, 80, QImage::Format_RGB32);
        image.fill(Qt::darkCyan);
        // 5906 dots per metre are about 150 dpi, so 120 by 80 pixels measure roughly 20 by 13.5
        // mm.
        image.setDotsPerMeterX(5906);
        image.setDotsPerMeterY(5906);
        m_picture = m_folder.filePath(QStringLiteral("picture.png"));
        EXPECT_TRUE(image.save(m_picture));

        for (const ObjectKind kind :
             {ObjectKind::Rectangle, ObjectKind::Ellipse, ObjectKind::Line, ObjectKind::Sector, ObjectKind::Arrow})
            Add(QStringLiteral("shape"), std::make_unique<CDrawRect>(NextPlace(), &m_page, kind));
        auto figure = std::make_unique<CDrawPoly>(NextPlace(), &m_page);
        // The first object is the rectangle added by the loop above. The unchecked cast here, and
        // the one for the measured polygon, hold only while a CDrawRect stays in that place.
        figure->SetPath(static_cast<CDrawRect &>(*m_page.GetObjects().first()).GetPathDiagram());
        Add(QStringLiteral("figure"), std::move(figure));
        auto text = std::make_unique<CDrawEdit>(NextPlace(), &m_page);
        text->SetText(QStringLiteral("照明のご提案"));
        Add(QStringLiteral("text"), std::move(text));
        auto art = std::make_unique<CDrawGlyph>(NextPlace(), &m_page);
        art->SetText(QStringLiteral("祝"));
        Add(QStringLiteral("art text"), std::move(art));
        auto callout = std::make_unique<CDrawGuideBox>(NextPlace(), &m_page);
        callout->SetText(QStringLiteral("吹き出し"));
        Add(QStringLiteral("callout"), std::move(callout));
        auto table = std::make_unique<CDrawGrid>(NextPlace(), &m_page);
        table->SetRowCount(2);
        table->SetColumnCount(2);
        table->SetItemText(0, 0, QStringLiteral("品名"));
        Add(QStringLiteral("table"), std::move(table));
        auto wall = std::make_unique<CHousingObj>(NextPlace(), &m_page);
        wall->SetKindWord(CHousingObj::Continuous);
        // The wall runs from corner to corner of its place, as a slanting line with two points.
        wall->SetWallPoints({wall->GetPositionRef().topLeft(), wall->GetPositionRef().bottomRight()});
        Add(QStringLiteral("wall"), std::move(wall));
        Add(QStringLiteral("button"), std::make_unique<CHyperLinkImgBtn>(NextPlace(), &m_page));
        Add(QStringLiteral("film"), std::make_unique<CMovieObj>(NextPlace(), &m_page));
        Add(QStringLiteral("text frame"), std::make_unique<CTextGuideBox>(NextPlace(), &m_page));
        Add(QStringLiteral("door"), std::make_unique<CHousingObj>(NextPlace(), &m_page, ObjectKind::Fitting));

        auto measured = std::make_unique<CMeasurePoly>(NextPlace(), &m_page);
        measured->SetPath(static_cast<CDrawRect &>(*m_page.GetObjects().first()).GetPathDiagram());
        Add(QStringLiteral("polygon with its measures"), std::move(measured));
        // The kind is an index into the list: 0 is the rectangle and 1 the ellipse. Changing the
        // order of the shapes above changes what the connector is tied to.
        const auto sideOf = [this](int kind) { return m_page.FindObject(all[kind].id)->GetConnectionPoints().first(); };
        // Takes no place of its own, since its ends decide where it lies.
        auto connector = std::make_unique<CConnectObj>(Rect(), &m_page, CConnectObj::Style::Hook);
        connector->SetEnds(sideOf(0), sideOf(1));
        Add(QStringLiteral("connector"), std::move(connector));
        // Add has taken the pointer over, so the connector is reached again as the last object of
        // the page. Nothing may be added between these two lines.
        static_cast<CConnectObj &>(*m_page.GetObjects().last()).JoinObjects();

        MetafileRecorder recorder({60, 40});
        // The painter is a temporary that ends with this statement, so the recording is complete
        // before finish() is called below.
        QPainter(&recorder).drawEllipse(0, 0, 3000, 2000);
        const QString drawing = m_folder.filePath(QStringLiteral("drawing.emf"));
        EXPECT_TRUE(WriteFile(drawing, recorder.finish().emf()));
        AddPicture(QStringLiteral("drawing"), 0, drawing);
        AddPicture(QStringLiteral("picture"), 0);
        AddPicture(QStringLiteral("plan"), 100);
        // AddPicture leaves the plan as the single selection. Its serial id, not the id kept in
        // the list, is what the product is linked with.
        const int plan = m_view.GetSingleSelection()->GetSerialId();
        AddProduct(QStringLiteral("product"))->SetLinkId(plan);
        AddProduct(QStringLiteral("single product"));
        // The members go to the page directly and are not listed; only their group is. The braces
        // evaluate from left to right, so the star gets the earlier place.
        const CDrawObjList members{AddTo<CDrawRect>(m_page, NextPlace(), ObjectKind::Star),
                                   AddTo<CDrawRect>(m_page, NextPlace(), ObjectKind::Ellipse)};
        all += {QStringLiteral("group"), GroupObjects(m_page, members, CProfileInfo())->GetId()};
        // Catches a kind that was added or removed above without a change to the constant.
        EXPECT_EQ(all.size(), Count);
    }

    struct Kind
    {
        QString name;
        quint16 id; // undo brings other objects back
    };
    QList<Kind> all;
    // Five shapes, twelve more objects up to the connector, three pictures, two products and the
    // group.
    static constexpr int Count = 23;

private:
    Rect NextPlace()
    {
        // Seven columns 550 apart, rows 650 apart. The ninth call has n = 8, which is column 1 and
        // row 1, so its top left corner is (700, 800).
        const int n = m_count++;
        return Rect(QPoint(150 + n % 7 * 550, 150 + n / 7 * 650), QSize(300, 200));
    }
    void Add(const QString &name, std::unique_ptr<CDrawObj> object)
    {
        object->InitDefaults(m_view.GetBoard().DefaultAttributes());
        // Add gives back the object on the page; the id is read from that, as the unique pointer
        // is already empty.
        all += {name, m_page.Add(std::move(object))->GetId()};
    }
    void AddPicture(const QString &name, double scale, const QString &file = {})
    {
        // Without a file of its own it is the PNG saved by the constructor.
        InsertFiles(m_view, {file.isEmpty() ? m_picture : file}, NextPlace().center(), scale);
        // Relies on the insertion leaving exactly the new object selected.
        all += {name, m_view.GetSingleSelection()->GetId()};
    }
    CDrawObj *AddProduct(const QString &name)
    {
        CDropInfo product;
        product.AddItem(QStringLiteral("ファイル名"), m_picture);
        product.AddItem(QStringLiteral("品番"), QStringLiteral("A-1"));
        product.AddItem(QStringLiteral("品名"), QStringLiteral("照明"));
        product.AddItem(QStringLiteral("税込価格"), QStringLiteral("11000"));
        Result<std::unique_ptr<CImageGuideBox>> made = MakeProductFrame(m_page, product, NextPlace().center(),
                                                                        FrameKind::Equipment);
        EXPECT_TRUE(made);
        CDrawObj *frame = AddProductFrame(m_page, std::move(*made));
        all += {name, frame->GetId()};
        return frame;
    }

    CDrawView &m_view;
    CDrawDoc &m_page;
    // Deletes its files when the fixture is destroyed, so the fixture has to outlive their use.
    QTemporaryDir m_folder;
    QString m_picture;
    // Places handed out, not objects: the connector takes none, the group takes two.
    int m_count = 0;
};
