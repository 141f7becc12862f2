#include "common/Help.h"

#include "common/Messages.h"
#include "platform/Folders.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

using namespace Qt::StringLiterals;

void OpenHelp(QWidget *owner, const QString &page)
{
    const QString path = Folders::data(u"help/"_s + page);
    if (!QFileInfo::exists(path))
        AppMessageBox(owner, u"ヘルプファイルがありません！"_s, QMessageBox::Warning);
    else if (!QDesktopServices::openUrl(QUrl::fromLocalFile(path)))
        AppMessageBox(owner, u"ヘルプを表示できるブラウザーがありません。\n[%1]"_s.arg(path), QMessageBox::Warning);
}
