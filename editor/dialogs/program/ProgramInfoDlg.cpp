/*
 * Builds a box of fixed size with the program's title, its purpose, the version and an OK button.
 * The %1 in the version text takes the application version, which has to be set before the dialog
 * is made.
 */
#include "editor/dialogs/program/ProgramInfoDlg.h"

#include "common/DialogParts.h"
#include "common/ProgramTitle.h"

#include <QCoreApplication>
#include <QDialogButtonBox>

using namespace Qt::StringLiterals;

CAboutDlg::CAboutDlg(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(u"バージョン情報"_s);
    MakeColumn(this, {MakeProgramTitle(u"program-editor"_s,
                                       {u"プレゼンテーションボードの作成"_s,
                                        u"バージョン 10.0 (%1)"_s.arg(QCoreApplication::applicationVersion())}),
                      MakeOk(this)})
        ->setSizeConstraint(QLayout::SetFixedSize);
}
