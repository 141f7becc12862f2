/*
 * Runs the commands of the developer menu, one after the other, against a real application with a
 * small picture open. Each one that isn't skipped must execute without a message that contains
 * "ErrorCode", apart from a few whose first message starts with a known call. The table is built
 * on its own first, to compare it with an application made while the setting is not yet written.
 */
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "platform/Settings.h"
#include "retouch/app/DeveloperMenu.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

TEST(DeveloperMenu, IsThereWithItsSwitchAndEveryCommandRuns)
{
    QTemporaryDir folder;
    QImage picture(320, 240, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    ASSERT_TRUE(picture.save(folder.filePath(u"a.png"_s)));
    CommandTables tables;
    AddDeveloperMenu(tables);
    ASSERT_FALSE(tables.commands.empty());
    EXPECT_FALSE(CFOTENZAApp().Commands().action(tables.commands.front().id));

    Settings settings(u"Belcor/DRAVO_R/10.00"_s);
    settings.setValue("DeveloperMenu", true);
    settings.sync();
    const QByteArray temp = qgetenv("TMPDIR");
    // The inner block destroys the application before TMPDIR and the setting are put back below.
    qputenv("TMPDIR", folder.path().toUtf8()); // some write files
    {
        CFOTENZAApp app;
        app.MainFrame().show();
        const QStringList others = {u"DeleteFloatLayer"_s, u"RasterizeTextLayer"_s, u"ChangeLayerPlacement"_s,
                                    u"MergeLayers"_s, u"ExpandMask"_s}; // take another picture
        const QStringList waits = {
            u"終了"_s,           u"Open/Close"_s,     u"多重"_s,           u"マルチページ一括処理"_s,
            u"カラーピッカー"_s, u"開くダイアログ"_s, u"保存ダイアログ"_s, u"時間計測"_s,
            u"開く"_s,           u"処理の選択"_s};
        for (const CommandInfo &info : tables.commands) {
            const QString caption = info.caption.text();
            if (std::any_of(waits.begin(), waits.end(), [&](const QString &part) { return caption.contains(part); }))
                continue;
            (void)app.Files().Open({folder.filePath(u"a.png"_s)}); // anew where the last one closed it
            // Made anew for each command, so that its texts hold only what this command said.
            const MessageAnswers answers;
            EXPECT_TRUE(app.Commands().execute(info.id)) << caption.toStdString();
            // Only the first message is compared. Without one, value(0) is an empty string, which
            // starts with none of the names.
            const bool known = std::any_of(others.begin(), others.end(), [&](const QString &call) {
                return answers.texts.value(0).startsWith(call);
            });
            EXPECT_TRUE(known || answers.texts.filter(u"ErrorCode"_s).isEmpty())
                << caption.toStdString() << answers.texts.join(u' ').toStdString();
            for (const engine::ImageId image : app.GetOpenImages())
                app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
            app.CloseAll();
        }
    }
    // qgetenv gives an empty array for an unset variable, so an empty one is unset here.
    temp.isEmpty() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", temp);
    settings.remove("DeveloperMenu");
}

} // namespace retouch
