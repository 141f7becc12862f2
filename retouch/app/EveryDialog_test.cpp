#include "common/Look.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/commands/Cmd.h"
#include "tests/EveryDialog.h"

#include <QDialogButtonBox>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

QRect placeOf(const QWidget &widget, const QDialog &dialog)
{
    return {widget.mapTo(&dialog, QPoint()), widget.size()};
}

QString nameOf(const QWidget &widget)
{
    return QString::fromLatin1(widget.metaObject()->className()) + u' ' + widget.property("text").toString().left(20);
}

// Where Tab jumps back to something that one has read already: up within a column, or to the left within a row.
QStringList jumpsBack(const QDialog &dialog)
{
    QStringList jumps;
    const QWidget *before = nullptr;
    for (const QWidget *next = dialog.nextInFocusChain(); next != &dialog; next = next->nextInFocusChain()) {
        if (!(next->focusPolicy() & Qt::TabFocus) || !next->isVisible() || !next->isEnabled() || next->focusProxy())
            continue;
        if (before) {
            const QRect from = placeOf(*before, dialog), to = placeOf(*next, dialog);
            const bool up = to.bottom() < from.top() && to.left() < from.right();
            const bool left = to.right() < from.left() && to.top() < from.bottom() && to.bottom() > from.top();
            // OK and Cancel come before the buttons at their left.
            if (up || (left && !qobject_cast<QDialogButtonBox *>(next->parentWidget())))
                jumps += nameOf(*before) + u" > "_s + nameOf(*next);
        }
        before = next;
    }
    return jumps;
}

} // namespace

TEST(EveryDialog, TabGoesThroughItAsItIsReadAndItsFieldsDoWhatPeopleExpect)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    QImage picture(300, 200, QImage::Format_RGB32);
    picture.fill(QColor(200, 120, 40));
    ASSERT_TRUE(picture.save(path));
    applyLook();
    AppOptions().Save();
    const MessageAnswers messages;
    CFOTENZAApp app;
    app.MainFrame().resize(1000, 700);
    app.MainFrame().show();
    ASSERT_TRUE(app.Files().Open({path}));

    app.ShowDialogs(true);
    const int startsAlbum = app.GetEngine().events.FindCommandID({engine::PluginKind::Command, 1, u"qxCAlbumInsert"_s});
    EXPECT_EQ(FaultsOf(app.MainFrame()), "");
    const auto leavesImage = [&](int id) {
        return id == Cmd::Exit || id == Cmd::Close || id == Cmd::CloseTab || id == Cmd::CloseAll || id == startsAlbum;
    };
    const int seen = ForEveryDialog(app.Commands(), leavesImage, [](QDialog &dialog, const std::string &name) {
        EXPECT_EQ(jumpsBack(dialog).join(u", "_s).toStdString(), "") << name;
        EXPECT_EQ(FaultsOf(dialog), "") << name;
    });
    EXPECT_GT(seen, 50);
    app.GetEngine().undo.NotifyModifiedStateUpdate(app.GetEngine().images.GetActiveImage(), true);
}

} // namespace retouch
