/*
 * Asks whether to repair the selected equipment frames, those of the current page or those of all
 * pages. The constructor enables the scopes that fit the view and checks the first of them; exec
 * takes a missing check as a sign that there is nothing to choose and does not open the dialog.
 */
#include "editor/equipment/lists/EquipRepareDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ProductFrames.h"
#include "editor/view/DrawView.h"

#include <QGroupBox>

using namespace Qt::StringLiterals;

CEquipRepareDlg::CEquipRepareDlg(const CDrawView &view, QWidget *parent)
    : QDialog(parent), m_scopes(new QButtonGroup(this))
{
    setWindowTitle(u"自動修復"_s);
    const CDrawDoc *page = view.GetDocument();
    // On a master page or a cover, only the choice of all pages can be enabled.
    const bool ordinary = !page->IsMasterPage() && !page->IsCoverPage();
    struct Choice
    {
        Scope scope;
        QString text;
        bool possible;
    };
    auto *group = new QGroupBox(u"修復する画像枠"_s);
    auto *column = new QVBoxLayout(group);
    for (const Choice &choice :
         {Choice{Selected, u"選択した設備画像枠"_s,
                 ordinary && std::ranges::any_of(view.GetSelection(), IsEquipObject)},
          {ThisPage, u"編集中のページ"_s, ordinary && std::ranges::any_of(page->GetObjects(), IsEquipObject)},
          {AllPages, u"全ページ"_s, view.GetBoard().GetNormalPageCount() > 1}}) {
        auto *button = new QRadioButton(choice.text);
        button->setEnabled(choice.possible);
        m_scopes->addButton(button, choice.scope);
        column->addWidget(button);
        // checkedId() is -1 until a button is checked, so the first possible choice wins.
        if (choice.possible && m_scopes->checkedId() < 0)
            button->setChecked(true);
    }
    MakeColumn(this, {group, MakeOkCancel(this)});
}

int CEquipRepareDlg::exec()
{
    if (m_scopes->checkedId() >= 0)
        return QDialog::exec();
    AppMessageBox(this, u"修復対象となる設備画像枠が存在しません！"_s);
    return Rejected;
}
