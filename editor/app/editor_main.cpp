/*
 * Starts the editor, or hands the command line to an editor that already runs and ends. The
 * channel decides which of the two it is. The first editor builds the app, works through its own
 * command line inside the event loop and then receives the messages of later starts, partners and
 * the retouching program through take.
 */
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ProgramTitle.h"
#include "dxfmeta/kvDxtoMe.h"
#include "editor/app/DrawApp.h"
#include "editor/frame/MainFrame.h"
#include "imaging/FileThumbnail.h"
#include "platform/ProgramChannel.h"
#include "platform/SuddenEnd.h"

#include <QApplication>
#include <QTimer>

using namespace Qt::StringLiterals;

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    QApplication::setApplicationName(u"TAVLO_P"_s);
    SetProgramName(u"dadivav"_s);
    QApplication::setApplicationVersion(u"10.0.0.0"_s);

    const QStringList arguments = CommandLineWords();
    const editor::CommandLine line = editor::CommandLine::Parse(arguments);
    ProgramChannel channel(u"editor"_s);
    // Who only prints and ends takes no files of others.
    const bool alone = line.quits && !ProgramChannel::IsProcessRunning(u"editor"_s);
    // Three outcomes: false means another editor has taken the arguments, true that this one is
    // the first, and an error also lets this one go on. A lone run that quits does not start the
    // channel at all.
    const Result<bool> first = alone ? true : channel.Start({ProgramOrder::CommandLine, arguments});
    if (first && !*first)
        return 0; // the running editor takes the files

    SetDrawingReader([](const QString &path) { return kvMetaMake(path); });
    applyLook();
    QApplication::setWindowIcon(Icon(u"program-editor"_s));
    editor::CDrawApp app;
    if (!line.partner.isEmpty() && channel.JoinPartner(line.partner))
        app.WorkBesidePartner();
    KeepAtSuddenEnd([&app] { app.KeepWork(); });
    if (line.quits) {
        app.Start(line);
        return 0;
    }
    QObject::connect(&channel, &ProgramChannel::partnerLeft, &app, &editor::CDrawApp::LeavePartner);
    // Only orders of the partner have an answer of their own; the two handled here return an empty
    // message.
    const auto take = [&app, &channel](const ProgramMessage &message) {
        if (message.order == ProgramOrder::CommandLine) {
            const QString partner = editor::CommandLine::Parse(message.arguments).partner;
            if (!partner.isEmpty() && channel.JoinPartner(partner))
                app.WorkBesidePartner();
            app.MainFrame().ComeToFront();
            app.TakeCommandLine(message.arguments);
        } else if (message.order == ProgramOrder::RetouchDone) {
            app.TakeRetouched();
        } else {
            return app.TakePartnerOrder(message);
        }
        return ProgramMessage();
    };
    // In the loop, so that a log-out ends the program also while it asks.
    QTimer::singleShot(0, &app, [&] {
        app.Start(line);
        // Ready follows Start, so the files of this command line come before those that others
        // send.
        channel.Ready(take, [&app] { return app.TakeWaiting(); });
        if (arguments.isEmpty())
            app.OfferStart();
    });
    return application.exec();
}
