/*
 * Asks where a link leads and makes the matching CHyperLink. The id of each radio button is a link
 * kind, and FieldOfKind turns the checked id into the combo box that belongs to it; enabling,
 * checking and reading the input all go through that method. Pages are held twice, as items of
 * m_page and as links in m_targets, and the two must keep the same order. MakeLink is meant to be
 * called after accept has let the dialog close, because accept refuses empty input.
 */
#include "editor/dialogs/HyperLinkDlg.h"

#include "common/DialogParts.h"
#include "common/Messages.h"
#include "common/RecentStrings.h"
#include "editor/document/MultiDoc.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {

const QString recentFiles = u"RecentAppLinks"_s, recentPages = u"RecentWebLinks"_s;

} // namespace

CHyperLinkDlg::CHyperLinkDlg(const CMultiDoc &board, const CHyperLink *link, QWidget *parent)
    : QDialog(parent), m_kind(new QButtonGroup(this)), m_page(new QComboBox)
{
    setWindowTitle(link ? u"ハイパーリンクの編集"_s : u"ハイパーリンクの挿入"_s);
    // No link and a link of NoKind both start as Page. File or Web therefore implies that link is
    // not null, which the next two lines need.
    const CHyperLink::Kind kind = link && link->GetKind() != CHyperLink::NoKind ? link->GetKind() : CHyperLink::Page;
    m_file = MakeRecentCombo(recentFiles, kind == CHyperLink::File ? link->GetTarget() : QString());
    m_web = MakeRecentCombo(recentPages, kind == CHyperLink::Web ? link->GetTarget() : QString());
    FillPages(board, dynamic_cast<const CPageLink *>(link));

    auto *group = new QGroupBox(u"リンク先"_s);
    auto *grid = new QGridLayout(group);
    grid->setColumnStretch(1, 1);
    int row = 0;
    for (const auto &[value, caption, field] : {std::tuple{CHyperLink::File, u"ファイル(&F)"_s, m_file},
                                                {CHyperLink::Web, u"Webページ(&W)"_s, m_web},
                                                {CHyperLink::Page, u"プレゼンページ(&P)"_s, m_page}}) {
        auto *button = new QRadioButton(caption);
        // The button is checked before the group is connected, so no handler runs for this first
        // choice; the calls at the end of the constructor do that work.
        button->setChecked(value == kind);
        m_kind->addButton(button, value);
        grid->addWidget(button, row, 0);
        grid->addWidget(field, row++, 1);
    }
    QPushButton *browse = MakeButton(u"参照(&B)..."_s);
    grid->addWidget(browse, 0, 2);
    connect(browse, &QPushButton::clicked, this, [this] { BrowseForFile(m_file, u"ファイル (*.*)|*.*||"_s); });
    connect(m_kind, &QButtonGroup::idToggled, this, [this, browse] {
        EnableFields();
        browse->setEnabled(m_file->isEnabled());
    });
    // Only a click moves the focus; checking a button from code emits idToggled but not idClicked.
    connect(m_kind, &QButtonGroup::idClicked, this, [this] { FieldOfKind()->setFocus(); });

    MakeColumn(this, {group, MakeOkCancel(this)});
    EnableFields();
    browse->setEnabled(m_file->isEnabled());
    FieldOfKind()->setFocus();
}

// The pages of the show, then what is no page.
void CHyperLinkDlg::FillPages(const CMultiDoc &board, const CPageLink *present)
{
    const auto add = [&](const QString &name, const CPageLink &target) {
        m_page->addItem(name);
        // Grows together with the items of m_page, so that MakeLink can use the current index for
        // both.
        m_targets.push_back(target);
        // Without a match the combo box stays on its first item, which Qt selects when it is added
        // to an empty list.
        if (present && *present == target)
            m_page->setCurrentIndex(m_page->count() - 1);
    };
    const auto addAction = [&](const QString &name, int action) {
        CPageLink target;
        target.SetTargetNumber(action);
        add(name, target);
    };
    // Pages that are not shown are left out, so they cannot be chosen.
    for (const CDrawDoc *page : board.GetPages())
        if (page->IsPageShown())
            add(page->GetName(), CPageLink(page->GetId()));
    for (const int target : {PageTarget::Next, PageTarget::Previous, PageTarget::First, PageTarget::Last,
                             PageTarget::LastShown, PageTarget::EndOfShow})
        addAction(GetPageTargetName(target), target);
    addAction(u"印刷"_s, PageTarget::Print);
    addAction(u"印刷プレビュー"_s, PageTarget::PrintPreview);
    const QString name = GetPageTargetName(present ? present->GetAction() : 0);
    // A present link with a named action that is not yet in the list gets an entry of its own, and
    // add selects it at once.
    if (!name.isEmpty() && std::ranges::find(m_targets, *present) == m_targets.end())
        add(name, *present); // of a link button
}

QComboBox *CHyperLinkDlg::FieldOfKind() const
{
    const int kind = m_kind->checkedId();
    // The list of pages is also the answer while no button is checked and the id is -1.
    return kind == CHyperLink::File ? m_file : kind == CHyperLink::Web ? m_web : m_page;
}

void CHyperLinkDlg::EnableFields()
{
    for (QComboBox *field : {m_file, m_web, m_page})
        field->setEnabled(field == FieldOfKind());
}

std::unique_ptr<CHyperLink> CHyperLinkDlg::MakeLink() const
{
    std::unique_ptr<CHyperLink> link;
    switch (m_kind->checkedId()) {
    case CHyperLink::File:
        link = std::make_unique<CAppLink>();
        break;
    case CHyperLink::Web:
        link = std::make_unique<CWebLink>();
        break;
    default:
        // The index must not be -1. After accept it is not, since a list of pages without a choice
        // has an empty text.
        return m_targets[size_t(m_page->currentIndex())].Clone();
    }
    // Blanks around the input are dropped, as accept does before its test: " a.txt " becomes
    // "a.txt".
    link->SetTarget(FieldOfKind()->currentText().trimmed());
    return link;
}

void CHyperLinkDlg::accept()
{
    const int kind = m_kind->checkedId();
    const QString text = FieldOfKind()->currentText().trimmed();
    if (text.isEmpty()) {
        AppMessageBox(this,
                      kind == CHyperLink::File  ? u"ファイル名が入力されていません！"_s
                      : kind == CHyperLink::Web ? u"Webページアドレスが入力されていません！"_s
                                                : u"プレゼンページが入力されていません！"_s,
                      QMessageBox::Warning);
        // Leaves without calling QDialog::accept, so the dialog stays open and the input can be
        // completed.
        return;
    }
    // Only files and addresses are remembered; pages belong to this board.
    if (kind != CHyperLink::Page)
        CRecentStrings(kind == CHyperLink::File ? recentFiles : recentPages).AddRecentString(text);
    QDialog::accept();
}
