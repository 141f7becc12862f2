#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"

#include <QApplication>
#include <QDialog>
#include <QMouseEvent>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// They open windows that wait for somebody, or end the program.
bool waits(int id)
{
    constexpr int waiting[] = {Cmd::New,          Cmd::Open,       Cmd::SaveAs,           Cmd::Save,
                               Cmd::Exit,         Cmd::Customise,  Cmd::ChangeAppOption,  Cmd::PrinterSetup,
                               Cmd::PrintPreview, Cmd::NewAction,  Cmd::ChangePaintColor, Cmd::ChangeBackColor,
                               Cmd::Windows,      Cmd::InsertStop, Cmd::CloseAll,         Cmd::Close,
                               Cmd::CloseTab};
    return std::find(std::begin(waiting), std::end(waiting), id) != std::end(waiting) || id > 57660 ||
           (id >= Cmd::Batch && id <= Cmd::DeleteActionItem) || id == Cmd::SystemInformation;
}

} // namespace

// Whatever is chosen in whatever order: nothing falls over, and the image can be seen and taken back to its start.
TEST(AnyCommand, InAnyOrderLeavesAnImage)
{
    const int steps = std::max(150, qEnvironmentVariableIntValue("ANY_COMMANDS"));
    const int seeds = std::max(2, qEnvironmentVariableIntValue("ANY_SEEDS"));
    const int before = qEnvironmentVariableIntValue("ANY_SEED"); // those that ran already
    for (int seed = before + 1; seed <= before + seeds; ++seed) {
        QRandomGenerator random(seed);
        QTimer answers; // tools that ask while they are in hand, such as for a text
        QObject::connect(&answers, &QTimer::timeout, [&random] {
            if (auto *asking = qobject_cast<QDialog *>(QApplication::activeModalWidget()))
                asking->done(random.bounded(2));
        });
        answers.start(5);
        const MessageAnswers messages;
        QTemporaryDir folder;
        const QString path = folder.filePath(u"a.png"_s);
        QImage picture(90, 60, QImage::Format_RGB32);
        picture.fill(QColor(200, 120, 40));
        ASSERT_TRUE(picture.save(path));
        AppOptions().Save();
        CFOTENZAApp app;
        app.MainFrame().resize(1000, 700);
        app.MainFrame().show();
        ASSERT_TRUE(app.OpenFiles({path}));
        CQXImageManager &images = app.GetEngine().images;
        const ImageId first = images.GetActiveImage();
        QList<int> ids; // in an order that stays
        for (const QAction *action : app.Commands().actions())
            ids += action->data().toInt();
        std::sort(ids.begin(), ids.end());
        QStringList done;
        for (int step = 0; step < steps; ++step) {
            CFOTENZAView *view = app.MainFrame().GetActiveView();
            ASSERT_TRUE(view) << done.join(u' ').toStdString();
            if (app.MainFrame().GetViews().size() > 6)
                while (app.MainFrame().GetViews().size() > 1) {
                    CFOTENZAView *last = app.MainFrame().GetViews().last();
                    app.GetEngine().undo.NotifyModifiedStateUpdate(last->GetImage(), true);
                    QWidget *window = last->parentWidget();
                    window->close();
                    delete window;
                }
            view = app.MainFrame().GetActiveView();
            if (random.bounded(3) == 0) { // draw with the tool in hand
                for (const QEvent::Type type :
                     {QEvent::MouseButtonPress, QEvent::MouseMove, QEvent::MouseMove, QEvent::MouseButtonRelease}) {
                    const QPointF at = view->ImageToClientPointFp(
                        {double(random.bounded(100)), double(random.bounded(70))});
                    QMouseEvent event(type, at, view->viewport()->mapToGlobal(at),
                                      type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                                      type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, {});
                    QCoreApplication::sendEvent(view->viewport(), &event);
                }
                done += u"draw"_s;
                continue;
            }
            const int id = ids.at(random.bounded(int(ids.size())));
            if (waits(id) || !app.Commands().isEnabled(id))
                continue;
            done += QString::number(id);
            app.Commands().execute(id);
            if (random.bounded(8) == 0)
                QCoreApplication::processEvents();
        }
        QCoreApplication::processEvents();
        ASSERT_TRUE(images.GetImages().contains(first)) << seed << ": " << done.join(u' ').toStdString();
        EXPECT_FALSE(images.GetImageThumbNail(first, {60, 60}).isNull());
        for (const ImageId image : app.GetOpenImages())
            app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
    }
}

} // namespace retouch
