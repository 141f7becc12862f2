/*
 * Asks in a modal dialog whether the one price known to a cabinet includes the tax, and hands the
 * answer back as a value; the cabinet itself is not touched here.
 */
#include "album/dialogs/PriceConvertDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QLabel>

using namespace Qt::StringLiterals;

namespace album {

PriceKind AskPriceKind(QWidget *owner, const QString &cabinet)
{
    QDialog dialog(owner);
    dialog.setWindowTitle(u"MMS価格情報変換 - [%1]"_s.arg(cabinet));
    QButtonGroup choice;
    SelectButton(choice, int(PriceKind::WithTax));
    auto *buttons = new LastButtons(QDialogButtonBox::Ok);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    InColumn(&dialog, {new QLabel(u"キャビネットに含まれる価格情報を、税抜価格と税込価格に変換します。\n"
                                  u"現在の価格にあてはまる項目を選択してください。"_s),
                       MakeRadioRow(&choice, {{int(PriceKind::WithoutTax), u"税抜価格(&T)"_s},
                                              {int(PriceKind::WithTax), u"税込価格(&A)"_s}}),
                       Space::rows, buttons});
    dialog.layout()->setSizeConstraint(QLayout::SetFixedSize);
    // The radio buttons carry the PriceKind values as their ids, so the checked id converts
    // straight back. Leaving the dialog in a way other than OK gives Unknown.
    return dialog.exec() == QDialog::Accepted ? PriceKind(choice.checkedId()) : PriceKind::Unknown;
}

} // namespace album
