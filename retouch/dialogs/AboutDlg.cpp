#include "retouch/dialogs/AboutDlg.h"

#include "common/DialogParts.h"
#include "common/ProgramTitle.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace retouch {

CAboutDlg::CAboutDlg(QWidget *owner) : QDialog(owner)
{
    setWindowTitle(InLanguage(u"バージョン情報", u"About"));
    auto *layout = MakeColumn(
        this,
        {MakeProgramTitle(u"program-retouch"_s,
                          {InLanguage(u"写真と画像の編集", u"Photographs and pictures"),
                           InLanguage(u"バージョン %1", u"Version %1").arg(QCoreApplication::applicationVersion())}),
         MakeOk(this)});
    layout->setSizeConstraint(QLayout::SetFixedSize);
}

} // namespace retouch
