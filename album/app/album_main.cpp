/*
 * Starts the album program once: a second start hands its files to the running one and ends.
 * Otherwise the look is set, and the first turn of the event loop opens the databases, shows the
 * window, starts with the files and then begins to take orders from later starts.
 */
#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "albumdb/CabinetFile.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ProgramTitle.h"
#include "platform/Paths.h"
#include "platform/ProgramChannel.h"

#include <QApplication>
#include <QTimer>

using namespace Qt::StringLiterals;

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    QApplication::setApplicationName(u"DRAVO_A"_s);
    SetProgramName(u"Quillex The Album"_s);
    QApplication::setApplicationVersion(u"10.0.0"_s);

    QStringList files = CommandLineWords();
    files.removeIf([](const QString &word) { // a cabinet that has gone is told
        return !QFileInfo::exists(word) && !MatchFileExtension(word, u"*.mms;*.mmb;") &&
               word != album::CKORDIAApp::printSwitch;
    });
    ProgramChannel channel(u"album"_s);
    // If the channel itself fails, the program goes on as if it were first.
    const Result<bool> first = channel.Start({ProgramOrder::OpenFiles, files});
    if (first && !*first)
        return 0; // the running program takes the files

    applyLook();
    QApplication::setWindowIcon(Icon(u"program-album"_s));
    album::CKORDIAApp app;
    // In the loop, so that a log-out ends the program also while it asks.
    QTimer::singleShot(0, &app, [&app, &channel, files] {
        const Result<> ready = kvDBase2Startup();
        const Result<QString> bases = ready ? app.OpenBases() : ready.error();
        // A failure of either step arrives here, and exit works because the loop already runs.
        if (ShowFailure(nullptr, bases))
            return QCoreApplication::exit(1);
        app.Show();
        if (!bases->isEmpty())
            AppMessageBox(&app.MainFrame(), *bases, QMessageBox::Warning);
        app.Start(files);
        const auto take = [&app](const ProgramMessage &message) {
            app.TakeOrder(message);
            return ProgramMessage();
        };
        // Set up after Start, so that the files of this start are handled before orders are taken
        // through the channel.
        channel.Ready(take, [&app] { return app.TakeWaiting(); });
        if (files.isEmpty())
            app.OfferFirstSteps();
    });
    return application.exec();
}
