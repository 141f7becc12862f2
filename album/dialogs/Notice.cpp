#include "album/dialogs/Notice.h"

#include "common/Look.h"

#include <QLabel>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace album {

void ShowNotice(QWidget *owner, const QString &text)
{
    constexpr int shownMs = 1500;
    QWidget *window = owner->window();
    auto *notice = new QLabel(text, window);
    notice->setAttribute(Qt::WA_TransparentForMouseEvents);
    notice->setAutoFillBackground(true);
    notice->setBackgroundRole(QPalette::Base);
    notice->setFrameShape(QFrame::Box);
    notice->setContentsMargins(2 * Space::around, Space::around, 2 * Space::around, Space::around);
    notice->adjustSize();
    notice->move(window->rect().center() - notice->rect().center());
    notice->show();
    QTimer::singleShot(shownMs, notice, &QObject::deleteLater);
}

} // namespace album
