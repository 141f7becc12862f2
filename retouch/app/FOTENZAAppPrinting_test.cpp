#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"

#include <QApplication>
#include <QPrintDialog>
#include <QPrinter>
#include <QTemporaryDir>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

TEST(Printing, APhotographComesOnThePrintersPaperWithAllItsEdges)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    QImage picture(1200, 800, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    picture.setDotsPerMeterX(2835);
    picture.setDotsPerMeterY(2835);
    ASSERT_TRUE(picture.save(path));
    const MessageAnswers messages;
    CFOTENZAApp app;
    app.MainFrame().show();
    ASSERT_TRUE(app.OpenFiles({path}));
    app.ShowDialogs(true);

    QPageLayout layout;
    QTimer reader;
    QObject::connect(&reader, &QTimer::timeout, [&layout] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        if (const auto *paper = qobject_cast<QPrintDialog *>(dialog)) {
            layout = paper->printer()->pageLayout();
            dialog->reject();
        } else if (dialog) {
            dialog->accept();
        }
    });
    reader.start(10);
    app.Commands().execute(app.GetEngine().events.FindCommandID({engine::PluginKind::Command, 1, u"qxCPrint"_s}));
    EXPECT_TRUE(layout.pageSize().isEquivalentTo(QPrinter().pageLayout().pageSize()));
    EXPECT_EQ(layout.orientation(), QPageLayout::Landscape);
    EXPECT_EQ(layout.mode(), QPageLayout::StandardMode);
}

TEST(Printing, TheUserHearsWhenTheActualSizeIsTooLargeForThePaper)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    QImage picture(3000, 2000, QImage::Format_RGB32);
    picture.setDotsPerMeterX(2835);
    picture.setDotsPerMeterY(2835);
    ASSERT_TRUE(picture.save(path));
    const MessageAnswers messages({QMessageBox::Cancel});
    CFOTENZAApp app;
    ASSERT_TRUE(app.OpenFiles({path}));
    app.ShowDialogs(true);
    QTimer reader;
    QObject::connect(&reader, &QTimer::timeout, [] {
        if (auto *paper = qobject_cast<QPrintDialog *>(QApplication::activeModalWidget()))
            paper->accept();
    });
    reader.start(10);
    const engine::ParamSet actualSize{{}, {{u"fit"_s, engine::ParamType::Int32, 0}}};
    EXPECT_EQ(app.PrintPages(app.GetOpenImages().first(), actualSize).error().code, int(ErrorCode::Cancelled));
    EXPECT_EQ(messages.texts.size(), 1);
}

} // namespace retouch
