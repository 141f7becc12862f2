/*
 * Builds the forms that collect folders and options for batch work on boards; the work itself is
 * left to whoever reads the getters. A constructor adds its rows through the BatchDialog helpers,
 * which also register the edits that must be filled, and ends with Finish, which puts OK and
 * Cancel below them. From then on a text change in a registered edit runs UpdateOk, and OK stays
 * grey while one that is enabled is blank.
 */
#include "editor/dialogs/program/BatchDialogs.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"

#include <QFormLayout>
#include <QRadioButton>

using namespace Qt::StringLiterals;

BatchDialog::BatchDialog(const QString &title, QWidget *parent) : CDialog2(parent), m_form(new QFormLayout)
{
    setWindowTitle(title);
    MakeColumn(this, {m_form});
}

QLineEdit *BatchDialog::AddFolder(const QString &label)
{
    auto *edit = new QLineEdit;
    edit->setMinimumWidth(360);
    edit->setPlaceholderText(u"フォルダを選択してください"_s);
    QPushButton *browse = MakeButton(u"参照..."_s);
    connect(browse, &QPushButton::clicked, this, [this, edit] {
        // An empty result leaves the edit as it is, so backing out of the folder choice does not
        // erase a path.
        if (const QString folder = BrowseForFolder(this, edit->text()); !folder.isEmpty())
            edit->setText(folder);
    });
    // Edit and button share a widget of their own, so that disabling the edit's parent greys both,
    // as CTemplateCopyDlg does.
    auto *field = new QWidget;
    InRow(field, {{edit, 1}, browse});
    m_form->addRow(MakeLabel(label, edit), field);
    Need(edit);
    return edit;
}

// Listens to textChanged, which setText emits too, so a browsed folder counts like a typed one. OK
// is not recomputed here; Finish does that once.
void BatchDialog::Need(QLineEdit *edit)
{
    connect(edit, &QLineEdit::textChanged, this, &BatchDialog::UpdateOk);
    m_needed += edit;
}

QCheckBox *BatchDialog::AddCheck(const QString &text, bool on)
{
    auto *box = new QCheckBox(text);
    box->setChecked(on);
    m_form->addRow(QString(), box);
    return box;
}

void BatchDialog::Finish()
{
    layout()->addWidget(MakeOkCancel(this));
    UpdateOk();
}

void BatchDialog::UpdateOk()
{
    // Until Finish has run there is no button box, and a call made while the form is being built
    // ends here.
    auto *buttons = findChild<QDialogButtonBox *>();
    if (!buttons)
        return;
    const bool all = std::ranges::all_of(m_needed, [](const QLineEdit *edit) {
        // isEnabledTo stops short of the window, so a disabled dialog does not make its fields
        // look optional, while a disabled parent in between does. A text of blanks counts as
        // missing.
        return !edit->isEnabledTo(edit->window()) || !edit->text().trimmed().isEmpty();
    });
    buttons->button(QDialogButtonBox::Ok)->setEnabled(all);
}

// Leaves Finish to the derived class, which may still add rows, as CUpdateDirMapping does.
BoardFolderDlg::BoardFolderDlg(const QString &title, const QString &subFolders, QWidget *parent)
    : BatchDialog(title, parent), m_folder(AddFolder(u"フォルダ:"_s)), m_subFolders(AddCheck(subFolders, true))
{}

CUpdateMappingDlg::CUpdateMappingDlg(QWidget *parent)
    : BoardFolderDlg(u"システムマッピング更新"_s, u"サブフォルダも更新"_s, parent)
{
    Finish();
}

CPrintAll::CPrintAll(QWidget *parent) : BoardFolderDlg(u"一括印刷"_s, u"サブフォルダも検索"_s, parent)
{
    Finish();
}

CUpdateDirMapping::CUpdateDirMapping(QWidget *parent)
    : BoardFolderDlg(u"フォルダマッピング更新"_s, u"サブフォルダも更新"_s, parent), m_modes(new QButtonGroup(this))
{
    struct Mode
    {
        QString text, tip;
    };
    const Mode modes[] = {{u"変換なし"_s, u"リンク先を変えません。"_s},
                          {u"代替"_s, u"リンク先を置換パスに変えます。"_s},
                          {u"代替・登録"_s, u"置換パスにファイルがあれば変えます。"_s},
                          {u"登録・代替"_s, u"リンク先にファイルがないときだけ、置換パスを探します。"_s}};
    auto *row = new QHBoxLayout;
    row->setSpacing(Space::around);
    for (const Mode &mode : modes) {
        auto *button = new QRadioButton(mode.text);
        button->setToolTip(mode.tip);
        // The count is taken before the button joins, so the ids are 0 to 3 in the order of the
        // table, and GetMode returns them. Reordering the table changes what a choice means to the
        // caller.
        m_modes->addButton(button, int(m_modes->buttons().size()));
        row->addWidget(button);
    }
    row->addStretch();
    // Without a checked button GetMode would return -1.
    m_modes->button(0)->setChecked(true);
    m_form->addRow(u"変換:"_s, row);
    Finish();
}

CTemplateCopyDlg::CTemplateCopyDlg(QWidget *parent)
    : BatchDialog(u"一括プラン作成"_s, parent), m_source(AddFolder(u"コピー元:"_s)),
      m_destination(AddFolder(u"コピー先:"_s)), m_overwrite(AddCheck(u"プランデータを上書きする"_s, false))
{
    // A toggle changes no text, so UpdateOk has to be called here, after the row is switched. With
    // the box on, a blank destination no longer holds OK back.
    connect(m_overwrite, &QCheckBox::toggled, this, [this](bool on) {
        m_destination->parentWidget()->setEnabled(!on);
        UpdateOk();
    });
    Finish();
}

// Text still standing in the greyed destination is ignored while overwriting.
QString CTemplateCopyDlg::GetDestination() const
{
    return m_overwrite->isChecked() ? GetSource() : m_destination->text().trimmed();
}

CDmtToBmpDlg::CDmtToBmpDlg(QWidget *parent)
    : BatchDialog(u"一括BMP変換"_s, parent), m_boards(AddFolder(u"DMTフォルダ:"_s)),
      m_bitmaps(AddFolder(u"BMPフォルダ:"_s)), m_resolution(new CNumEdit({1, 400}, u"%"_s))
{
    m_resolution->SetStep(5);
    m_resolution->SetValue(25);
    m_resolution->setFixedWidth(100);
    m_form->addRow(u"解像度:"_s, m_resolution);
    m_thumbnails = AddCheck(u"サムネイルサイズで作成"_s, false);
    m_subFolders = AddCheck(u"サブフォルダも更新"_s, true);
    connect(m_thumbnails, &QCheckBox::toggled, this, [this](bool on) {
        m_resolution->setDisabled(on);
        UpdateOk();
    });
    // Registers the line edit inside the number field: clearing the number greys OK, unless the
    // thumbnail box has disabled the field.
    Need(m_resolution->findChild<QLineEdit *>());
    Finish();
}
