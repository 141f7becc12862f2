/*
 * Tests printing through the whole program: the paper that is chosen, the edges of the picture and
 * the question about actual size. Dialogs run their own event loop, so a repeating timer plays the
 * user and accepts whatever modal dialog is in front. Each test opens its picture before it
 * switches the dialogs on.
 */
#include "common/Messages.h"
#include "common/SessionPrinter.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/commands/Cmd.h"
#include "tests/TrialPrinters.h"

#include <QApplication>
#include <QBuffer>
#include <QComboBox>
#include <QPdfDocument>
#include <QPrintDialog>
#include <QTemporaryDir>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

TEST(Printing, APhotographComesOnThePrintersPaperWithAllItsEdges)
{
    TrialPrinters printers("Office");
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    QImage picture(1200, 800, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    // At 2835 dots per metre the picture is about 423 by 282 mm, larger than A4, so it has to be
    // reduced to fit.
    picture.setDotsPerMeterX(2835);
    picture.setDotsPerMeterY(2835);
    ASSERT_TRUE(picture.save(path));
    const MessageAnswers messages;
    CFOTENZAApp app;
    app.MainFrame().show();
    ASSERT_TRUE(app.Files().Open({path}));
    app.ShowDialogs(true);

    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [] {
        if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget()))
            dialog->accept();
    });
    user.start(10);
    app.Commands().execute(app.GetEngine().events.FindCommandID({engine::PluginKind::Command, 1, u"qxCPrint"_s}));
    const QList<TrialPrinters::Job> jobs = printers.TakeJobs();
    ASSERT_EQ(jobs.size(), 1);
    EXPECT_EQ(jobs[0].media, "A4");
    QBuffer file;
    file.setData(jobs[0].pdf);
    file.open(QIODevice::ReadOnly);
    QPdfDocument pdf;
    pdf.load(&file);
    // Ten pixels stand for one millimetre of A4 on its side.
    const QImage sheet = pdf.render(0, {2970, 2100});
    // On the middle row, 3 mm from either edge must be empty and 5 mm must be covered, so the
    // margin ends between the two. For the right edge, 2969 gives the columns 2939 and 2919. A
    // ratio of 3 to 2 is wider than the sheet, so the picture reaches both sides.
    for (const int edge : {0, 2969}) {
        EXPECT_EQ(qAlpha(sheet.pixel(std::abs(edge - 30), 1050)), 0);
        EXPECT_EQ(qAlpha(sheet.pixel(std::abs(edge - 50), 1050)), 255);
    }
}

TEST(Printing, TheUserHearsWhenTheActualSizeIsTooLargeForThePaper)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    // 3000 dots at 2835 per metre are more than a metre, which no office paper holds.
    QImage picture(3000, 2000, QImage::Format_RGB32);
    picture.setDotsPerMeterX(2835);
    picture.setDotsPerMeterY(2835);
    ASSERT_TRUE(picture.save(path));
    const MessageAnswers messages({QMessageBox::Cancel});
    CFOTENZAApp app;
    ASSERT_TRUE(app.Files().Open({path}));
    app.ShowDialogs(true);
    QTimer reader;
    QObject::connect(&reader, &QTimer::timeout, [] {
        // Only the print dialog is accepted here, so the timer cannot answer the question about
        // the size.
        if (auto *paper = qobject_cast<QPrintDialog *>(QApplication::activeModalWidget()))
            paper->accept();
    });
    reader.start(10);
    const engine::ParamSet actualSize{{}, {{u"fit"_s, engine::ParamType::Int32, 0}}};
    EXPECT_EQ(app.PrintPages(app.GetOpenImages().first(), actualSize).error().code, int(ErrorCode::Cancelled));
    // Leaving the print dialog would also give Cancelled; the one message shows that the question
    // was reached.
    EXPECT_EQ(messages.texts.size(), 1);
}

TEST(Printing, ThePaperOfThePrinterSetupCountsForPhotographs)
{
    TrialPrinters printers("Office");
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    ASSERT_TRUE(QImage(300, 200, QImage::Format_RGB32).save(path));
    const MessageAnswers messages;
    CFOTENZAApp app;
    ASSERT_TRUE(app.Files().Open({path}));
    app.ShowDialogs(true);
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        // The setup dialog gets A3 in its last list, while the print dialog is accepted as it
        // stands. The paper of the first job can therefore only come from the setup.
        if (dialog && !qobject_cast<QPrintDialog *>(dialog))
            dialog->findChildren<QComboBox *>().last()->setCurrentText(u"A3"_s);
        if (dialog)
            dialog->accept();
    });
    user.start(5);
    app.Commands().execute(Cmd::PrinterSetup);
    EXPECT_TRUE(app.PrintPages(app.GetOpenImages().first(), {}));
    SessionPrinter::Select(u"Office"_s); // forgets the paper
    EXPECT_TRUE(app.PrintPages(app.GetOpenImages().first(), {}));
    const QList<TrialPrinters::Job> jobs = printers.TakeJobs();
    ASSERT_EQ(jobs.size(), 2);
    EXPECT_EQ(jobs[0].media, "A3");
    EXPECT_EQ(jobs[1].media, "A4");
}

} // namespace retouch
