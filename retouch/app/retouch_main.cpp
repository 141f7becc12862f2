/*
 * Starts the program, or hands its command line to one that already runs and ends. Options, look
 * and language are settled before the application object is made; the first files are taken once
 * the event loop runs, later ones as messages through the channel.
 */
#include "common/Look.h"
#include "common/ProgramTitle.h"
#include "platform/ProgramChannel.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/dialogs/OptionDlg.h"

#include <QApplication>

using namespace Qt::StringLiterals;

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    QApplication::setApplicationName(u"DRAVO_R"_s);
    SetProgramName(u"Quillex The Retouch"_s);
    QApplication::setApplicationVersion(u"10.0.0"_s);

    const QStringList words = CommandLineWords();
    ProgramChannel channel(u"retouch"_s);
    const Result<bool> first = channel.Start({ProgramOrder::OpenFiles, words});
    // Only a definite no ends this start; if the channel itself fails, the program runs on its
    // own.
    if (first && !*first)
        return 0; // the running program takes the files

    retouch::AppOptions options;
    options.Load();
    applyLook(Look(options.look));
    QApplication::setWindowIcon(Icon(u"program-retouch"_s));
    // No language was stored yet. If the dialog is dismissed nothing is saved, so the question
    // returns at the next start and Japanese serves until then.
    if (!options.language) {
        retouch::CLanguageDlg dialog;
        if (dialog.exec() == QDialog::Accepted) {
            options.language = dialog.GetLanguage();
            options.Save();
        }
    }
    SetLanguage(options.language.value_or(Language::Japanese));
    retouch::CFOTENZAApp app;
    app.ShowDialogs(true);
    app.MainFrame().Restore();
    app.MainFrame().show();
    QTimer::singleShot(0, &app, [&app, words] {
        if (app.TakeCommandLine(words))
            app.ChooseFirstOperation();
        else
            app.MainFrame().close();
    }); // once the window stands
    const auto take = [&app](const ProgramMessage &message) {
        if (message.order == ProgramOrder::OpenFiles) {
            app.MainFrame().ComeToFront();
            app.TakeCommandLine(message.arguments);
        }
        return ProgramMessage();
    };
    channel.Ready(take, [&app] { return app.TakeWaiting(); });
    return application.exec();
}
