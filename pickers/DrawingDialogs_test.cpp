/*
 * Runs the dialogs for incoming drawings against a small DXF plan written to a temporary folder.
 * Some tests build a dialog themselves, change its child widgets and read the result back. Others
 * call OpenCadDrawing, which does not return while a dialog waits, so their answers are queued
 * with answer() before the call.
 */
#include "pickers/DrawingDialogs.h"

#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFile>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// Answers the next dialogs, one after the other.
void answer(QList<std::function<void(QDialog &)>> answers)
{
    // A zero timer waits for an event loop. The one that runs it here is the dialog's own, so by
    // then that dialog is the active modal widget.
    QTimer::singleShot(0, qApp, [answers]() mutable {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog);
        const auto first = answers.takeFirst();
        // The rest goes to a timer of its own before this answer runs, since an answer ends its
        // dialog. takeFirst() has shortened the list, so the last answer starts none.
        if (!answers.isEmpty())
            answer(answers);
        first(*dialog);
    });
}

QListWidget *list(const QDialog &dialog, const QString &page)
{
    // Both pages hold a QListWidget, so the page is found first, by its object name.
    return dialog.findChild<CheckListPage *>(page)->findChild<QListWidget *>();
}

// WALL runs along x and AXIS along y from the same corner, so width and height are the extent of
// the drawing.
QString plan(const QTemporaryDir &folder, const QByteArray &width = "20000", const QByteArray &height = "15000")
{
    const QString path = folder.filePath(u"plan.dxf"_s);
    QFile file(path);
    // ASSERT_TRUE would return without a value, which a function that returns a QString cannot do.
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    // In DXF a negative colour in group 62 switches a layer off; hence OFF is hidden by the
    // drawing itself.
    file.write("0\nSECTION\n2\nTABLES\n0\nLAYER\n2\nOFF\n62\n-7\n0\nENDSEC\n"
               "0\nSECTION\n2\nENTITIES\n"
               "0\nLINE\n8\nWALL\n10\n0\n20\n0\n11\n" +
               width + "\n21\n0\n0\nLINE\n8\nAXIS\n10\n0\n20\n0\n11\n0\n21\n" + height + "\n0\nENDSEC\n0\nEOF\n");
    return path;
}

} // namespace

TEST(DrawingDialogs, WhatIsUncheckedIsLeftOut)
{
    const QTemporaryDir folder;
    const Result<DxfDrawing> drawing = DxfDrawing::load(plan(folder));
    ASSERT_TRUE(drawing);
    CCheckDlg dialog(*drawing);
    QListWidget *layers = list(dialog, u"layers"_s);
    ASSERT_EQ(layers->count(), 2) << "what the drawing hides is not offered";
    EXPECT_TRUE(dialog.HiddenLayers().isEmpty());
    // The signal stands in for a double click, which turns the check mark of AXIS off.
    emit layers->itemDoubleClicked(layers->item(1));
    list(dialog, u"lines"_s)->item(1)->setCheckState(Qt::Unchecked);
    EXPECT_EQ(dialog.HiddenLayers(), QStringList{u"AXIS"_s});
    EXPECT_EQ(dialog.HiddenLines(), QList{LineClass::Dotted});
    const auto canAccept = [&] {
        return dialog.findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Ok)->isEnabled();
    };
    EXPECT_TRUE(canAccept());
    // AXIS is off already, so WALL was the last layer to be seen.
    layers->item(0)->setCheckState(Qt::Unchecked);
    EXPECT_FALSE(canAccept()) << "nothing would be seen";
}

TEST(DrawingDialogs, TheScaleTellsTheSizeOnPaper)
{
    const QTemporaryDir folder;
    CSizeDlg dialog(*DxfDrawing::load(plan(folder, "20000", "14000")), {}, 100);
    auto *scale = dialog.findChild<QComboBox *>();
    const auto shows = [&](const QString &text, const CSizeDlg &dialog) {
        return std::ranges::any_of(dialog.findChildren<QLabel *>(),
                                   [&](const QLabel *label) { return label->text() == text; });
    };
    EXPECT_EQ(dialog.Scale(), 100);
    // 20000 / 100 = 200 and 14000 / 100 = 140, which fits on A5 (210 x 148).
    EXPECT_TRUE(shows(u"200.000 mm"_s, dialog) && shows(u"140.000 mm"_s, dialog) && shows(u"A5"_s, dialog));
    scale->setEditText(u"50"_s);
    EXPECT_TRUE(shows(u"400.000 mm"_s, dialog) && shows(u"A3"_s, dialog));
    scale->setEditText(u"1005"_s);
    EXPECT_EQ(dialog.Scale(), 1000);
    EXPECT_TRUE(shows(u"20.000 mm"_s, dialog));
    dialog.show();
    scale->lineEdit()->selectAll();
    // Real key strokes, because completion acts on typing and could turn 20 into 200.
    QTest::keyClicks(scale, u"20"_s); // the list has a 200
    QTest::keyClick(scale, Qt::Key_Return);
    EXPECT_EQ(dialog.Scale(), 20);

    const CSizeDlg site(*DxfDrawing::load(plan(folder, "200000", "150000")), {}, 500);
    // 150000 / 500 = 300 is just more than the 297 of A3, hence A2.
    EXPECT_TRUE(shows(u"400.000 mm"_s, site) && shows(u"300.000 mm"_s, site) && shows(u"A2"_s, site));
}

TEST(DrawingDialogs, ALargeDrawingAsksForItsScaleThenForItsLayers)
{
    const QTemporaryDir folder;
    const QString path = plan(folder);
    answer({[](QDialog &size) {
                size.findChild<QComboBox *>()->setEditText(u"50"_s);
                size.accept();
            },
            [](QDialog &layers) {
                list(layers, u"layers"_s)->item(0)->setCheckState(Qt::Unchecked);
                layers.accept();
            }});
    DxfOptions options;
    const Result<Metafile> picture = OpenCadDrawing(nullptr, path, {{420, 297}}, true, options);
    ASSERT_TRUE(picture);
    // 20000 / 50 by 15000 / 50. The width comes from WALL, which is hidden by now: leaving out a
    // layer does not shrink the picture.
    EXPECT_EQ(picture->sizeMm(), QSizeF(400, 300));
    int lines = 0;
    picture->visit({0, 0, 400, 300}, nullptr, [&](const MetaShape &) { ++lines; });
    EXPECT_EQ(lines, 1);

    answer({[](QDialog &size) { size.reject(); }});
    options = {};
    EXPECT_TRUE(OpenCadDrawing(nullptr, path, {{420, 297}}, true, options).error().is(ErrorCode::Cancelled));

    options = {};
    // The page is as large as the drawing and layers are not asked for, so no answer is queued.
    EXPECT_EQ(OpenCadDrawing(nullptr, path, {{20000, 15000}}, false, options)->sizeMm(), QSizeF(20000, 15000));
}

TEST(DrawingDialogs, AChoiceThatLeavesNothingIsRefused)
{
    const QTemporaryDir folder;
    answer({[](QDialog &layers) {
        list(layers, u"lines"_s)->item(0)->setCheckState(Qt::Unchecked);
        layers.accept();
    }});
    // With a scale given beforehand the size is not asked for, and the only answer meets the layer
    // dialog.
    DxfOptions options{.scale = 50};
    EXPECT_TRUE(OpenCadDrawing(nullptr, plan(folder), {{420, 297}}, true, options).error().is(ErrorCode::NotSupported));
}
