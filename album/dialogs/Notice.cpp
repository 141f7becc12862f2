#include "album/dialogs/Notice.h"

#include "common/Look.h"
#include "common/Messages.h"

#include <QLabel>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace album {

void ShowNotice(QWidget *owner, const QString &text, const QString &about)
{
    constexpr int shownMs = 1500;
    QWidget *window = owner->window();
    auto *notice = new QLabel(about.isEmpty() ? text : about + u'\n' + text, window);
    notice->setAlignment(Qt::AlignCenter);
    notice->setAttribute(Qt::WA_TransparentForMouseEvents);
    notice->setAutoFillBackground(true);
    QPalette colours = notice->palette();
    colours.setColor(QPalette::Window, lookColours().softAccent); // stands out on white paper too
    notice->setPalette(colours);
    notice->setFrameShape(QFrame::StyledPanel);
    notice->setMargin(Space::around);
    notice->adjustSize();
    notice->move(window->rect().center() - notice->rect().center());
    notice->show();
    QTimer::singleShot(shownMs, notice, &QObject::deleteLater);
}

void TellOfFiles(QWidget *owner, const QString &what, const QStringList &files)
{
    AppMessageBox(owner, what + u"\n\n"_s + files.join(u'\n'), QMessageBox::Warning);
}

void TellFilesAreMissing(QWidget *owner)
{
    AppMessageBox(owner, u"ファイルが存在しません。または、正しいメディアが挿入されていません。"_s,
                  QMessageBox::Warning);
}

} // namespace album
