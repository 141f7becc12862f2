#include "common/Help.h"

#include "common/Messages.h"
#include "platform/Folders.h"
#include "platform/Language.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

using namespace Qt::StringLiterals;

static QUrl urlOf(const QString &path, const QString &place)
{
    QUrl url = QUrl::fromLocalFile(path);
    url.setFragment(place);
    return url;
}

void OpenHelp(QWidget *owner, const QString &page)
{
    const QString path = Folders::data(u"help/"_s + page.section(u'#', 0, 0));
    if (!QFileInfo::exists(path))
        AppMessageBox(owner, InLanguage(u"ヘルプファイルがありません！", u"There is no help file."),
                      QMessageBox::Warning);
    else if (!QDesktopServices::openUrl(urlOf(path, page.section(u'#', 1))))
        AppMessageBox(owner,
                      InLanguage(u"ヘルプを表示できるブラウザーがありません。\n[%1]",
                                 u"There is no browser that can show the help.\n[%1]")
                          .arg(path),
                      QMessageBox::Warning);
}
