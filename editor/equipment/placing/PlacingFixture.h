/*
 * Gives tests a view with a plan on its page, and ways to put products on that plan. Some helpers
 * take the user's path, with drag events, a click and Enter; others call the placement directly
 * and then move the frame to a known rectangle. They share the plan and one picture in a temporary
 * folder, both made in the constructor, before the body of a test runs.
 */
#pragma once

#include "editor/dialogs/DialogFixture.h"
#include "editor/equipment/placing/EquipSets.h"
#include "editor/equipment/placing/EquipmentCommands.h"
#include "editor/equipment/placing/PlacingTool.h"
#include "editor/equipment/placing/ProductDrags.h"
#include "editor/equipment/placing/ProductMarks.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/view/ViewFixture.h"

#include <QMimeData>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

// A plan in the middle of a page, and products to put on it.
class PlacingTest : public DrawViewTest
{
protected:
    PlacingTest()
    {
        AddEquipmentTools(tools);
        BindEquipmentCommands(commands, [this] { return &view; });
        view.SetProductPlacer(DropProductsOnPlan);
        view.SetProductDrags(DragsBesidePlans());
        view.GetDocument()->SetPaper({420, 297}, 0);
        picture = folder.filePath(u"picture.png"_s);
        QImage image(300, 300, QImage::Format_RGB32);
        image.fill(Qt::darkYellow);
        image.save(picture);
        auto made = std::make_unique<CDrawImage>(Rect(), view.GetDocument());
        // A failed load is recorded as a failure of the test, but doesn't stop the constructor.
        EXPECT_TRUE(made->PlacePictureFile(picture, {}, false));
        made->SetPosition({1070, 430, 3130, 1920});
        plan = static_cast<CDrawImage *>(view.GetDocument()->Add(std::move(made)));
        // The id finds the plan through the document, where the pointer would dangle once the
        // object is deleted.
        planId = quint16(plan->GetId());
        view.FitPage();
    }

    CDropInfo Product(const QString &partNumber, int quantity = 1)
    {
        CDropInfo record;
        record.AddItem(u"No"_s, u"1"_s);
        record.AddItem(u"ファイル名"_s, picture);
        record.AddItem(u"品名"_s, u"ペンダント"_s);
        record.AddItem(u"品番"_s, partNumber);
        record.AddItem(u"価格"_s, u"38500"_s);
        record.AddItem(u"数量"_s, QString::number(quantity));
        return record;
    }
    // Sends the viewport the events of a real drag in their order: enter, move, drop. The data may
    // live on the stack, because sendEvent returns only after the event was handled.
    void Drop(const QString &records, QPoint at, Qt::KeyboardModifiers modifiers = {})
    {
        QMimeData data;
        data.setData(u"application/x-board-items"_s, records.toUtf8());
        const QPointF client = view.DocToClient(at);
        QDragEnterEvent enter(client.toPoint(), Qt::CopyAction, &data, Qt::LeftButton, modifiers);
        QCoreApplication::sendEvent(view.viewport(), &enter);
        QDragMoveEvent move(client.toPoint(), Qt::CopyAction, &data, Qt::LeftButton, modifiers);
        QCoreApplication::sendEvent(view.viewport(), &move);
        QDropEvent drop(client, Qt::CopyAction, &data, Qt::LeftButton, modifiers);
        QCoreApplication::sendEvent(view.viewport(), &drop);
    }
    QString Decoration() const
    {
        const QString path = folder.filePath(u"frame.png"_s);
        // The format needs an alpha channel for the hole: 200 by 200 transparent pixels, which
        // leaves a red rim of 50 on each side.
        QImage drawing(300, 300, QImage::Format_ARGB32);
        drawing.fill(Qt::darkRed);
        for (int y = 50; y < 250; ++y)
            for (int x = 50; x < 250; ++x)
                drawing.setPixelColor(x, y, Qt::transparent);
        EXPECT_TRUE(drawing.save(path));
        return path;
    }
    CPlacingPanel *Panel() { return static_cast<CPlacingTool *>(tools.FindTool(Cmd::EquipmentMark))->GetPanel(); }
    CImageGuideBox *Place(const QString &partNumber, QPoint mark, QPoint corner, int side = 600)
    {
        const CPointData point{.at = mark, .equipment = MakeMark(*view.GetDocument(), plan)};
        CImageGuideBox *frame = *PlaceProduct(*plan, Product(partNumber), {point}, {}, 1);
        // The caller's rectangle replaces the one that the placement chose, so tests can count on
        // exact positions.
        frame->MoveTo(Rect(corner, QSize(side, side)));
        return frame;
    }
    // Products with a mark each and square frames at these corners.
    CDrawObjList PlaceAt(const QList<QPoint> &corners, int side, QPoint mark = {1300, 700}, QPoint apart = {400, 0})
    {
        CDrawObjList frames;
        for (const QPoint corner : corners) {
            // The running count serves as part number, so that each frame has a different one.
            // With the defaults the marks stand at x = 1300, 1700, 2100, 2500 and 2900; a sixth at
            // 3300 would lie beyond the plan's right edge at 3130.
            frames += Place(QString::number(frames.size()), mark, corner, side);
            mark += apart;
        }
        return frames;
    }
    // The drop on the middle of the plan starts the placement, the click sets the mark and Enter
    // finishes it.
    void PlaceByHand(const QString &partNumber, QPoint mark)
    {
        Drop(Product(partNumber).GetText(), view.GetDocument()->FindObject(planId)->GetPositionRef().center());
        Click(mark);
        Key(Qt::Key_Return);
    }
    CImageGroup *DropSet(const QString &records, QPoint mark)
    {
        Drop(records, {2000, 1000});
        Click(mark);
        Key(Qt::Key_Return);
        // The tool selects what it has made, so the result is read from the selection. Null if
        // that is no group.
        return dynamic_cast<CImageGroup *>(view.GetSingleSelection());
    }
    CImageGroup *GroupWithFirstAsBase(const CDrawObjList &frames)
    {
        // Set up before the call below, which is the one that asks. The empty handler leaves the
        // dialog's choices as they are.
        AnswerNextDialog([](QDialog &) {});
        return GroupEquipFrames(view, frames);
    }
    QList<CImageGuideBox *> Frames() const
    {
        QList<CImageGuideBox *> frames;
        for (CDrawObj *object : Objects())
            if (IsEquipImageFrame(object))
                frames += static_cast<CImageGuideBox *>(object);
        return frames;
    }

    // Removes the pictures from the disk when the fixture is destroyed.
    QTemporaryDir folder;
    QString picture;
    CDrawImage *plan = nullptr;
    quint16 planId = 0;
};
