/*
 * Lets the user choose and manage presets through a list and a row of buttons. The list holds
 * titles with the section as data, and the handlers work on the section that is current there. A
 * handler asks the user, changes the preset file, and goes on only if Tell reports success; where
 * names changed, Fill builds the list anew. Fill and SelectSection are silent, so signals come
 * from the user's choice or from a handler: chosen brings values to the dialog, stored says that
 * the dialog's values are now in the file.
 */
#include "filterdlg/SectionPage.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"

#include <QLabel>
#include <QLineEdit>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace {

// Asks for a name and refuses just the empty one; the other rules are tested by AskForName after
// it closes.
class CSectionNameDlg : public QDialog
{
public:
    CSectionNameDlg(const QString &title, const QString &name, QWidget *owner) : QDialog(owner)
    {
        constexpr int longest = 127, wide = 360;
        setWindowTitle(title);
        auto *label = new QLabel(u"設定名を入力して下さい(&N):"_s);
        m_name = new QLineEdit(name);
        m_name->setMaxLength(longest);
        m_name->selectAll();
        label->setBuddy(m_name);
        QDialogButtonBox *buttons = MakeOkCancel(this);
        InColumn(this, {label, m_name, Space::rows, buttons});
        QPushButton *ok = buttons->button(QDialogButtonBox::Ok);
        connect(m_name, &QLineEdit::textChanged, ok, [ok](const QString &text) { ok->setEnabled(!text.isEmpty()); });
        setMinimumWidth(wide);
    }
    QString GetName() const { return m_name->text(); }

private:
    QLineEdit *m_name;
};

} // namespace

// The preset file holds a reference to kind, which must therefore outlive this page.
CSectionPage::CSectionPage(const FilterKind &kind, bool inRow, std::function<QVariantMap()> current, QWidget *parent)
    : QWidget(parent), m_file(kind), m_current(std::move(current)), m_list(new QComboBox)
{
    auto *label = MakeLabel(u"設定名(&N):"_s, m_list);
    auto *top = InRow({label}, Space::inside);
    if (inRow) {
        m_list->setMinimumWidth(150);
        top->addWidget(m_list);
    } else {
        top->addStretch();
    }
    AddButton(top, u"fix"_s, u"既定値に設定"_s, u"現在の設定をコマンド実行時の設定とします"_s,
              &CSectionPage::OnSetDefault);
    AddButton(top, u"add"_s, u"新規..."_s, u"新しく設定を作成します"_s, &CSectionPage::OnNew);
    m_rename = AddButton(top, u"page-rename"_s, u"変更..."_s, u"現在の設定名を変更します"_s, &CSectionPage::OnRename);
    m_update = AddButton(top, u"save"_s, u"更新"_s, u"変更した値で設定を更新します"_s, &CSectionPage::OnUpdate);
    m_delete = AddButton(top, u"delete"_s, u"削除"_s, u"現在の設定を削除します"_s, &CSectionPage::OnDelete);
    auto *layout = InColumn(this, {top}, Space::inside);
    if (!inRow)
        layout->addWidget(m_list);
    // Has to come after the buttons are made, because ShowState enables or disables them.
    Fill(PresetFile::initial);
    connect(m_list, &QComboBox::currentIndexChanged, this, [this] {
        ShowState();
        emit chosen(m_file.Load(GetCurrentSection()));
    });
}

QToolButton *CSectionPage::AddButton(QHBoxLayout *row, const QString &icon, const QString &name, const QString &hint,
                                     void (CSectionPage::*work)())
{
    QToolButton *button = MakeToolButton(icon, name + u'\n' + hint);
    button->setText(name);
    button->setAccessibleName(name);
    // Reached by the Tab key but not by a click, so clicking leaves the focus in the field being
    // edited.
    button->setFocusPolicy(Qt::TabFocus);
    connect(button, &QToolButton::clicked, this, work);
    row->addWidget(button);
    return button;
}

void CSectionPage::Fill(const QString &select)
{
    // Clearing and adding change the current index. Unblocked, that would emit chosen and
    // overwrite the values in the dialog with those of a preset.
    const QSignalBlocker quiet(m_list);
    m_list->clear();
    for (const PresetFile::Preset &preset : m_file.GetPresets())
        m_list->addItem(preset.title, preset.section);
    // findData answers -1 for an unknown section; the first entry is taken then. ShowState follows
    // by hand because the blocked signal does not call it.
    m_list->setCurrentIndex(std::max(0, m_list->findData(select)));
    ShowState();
}

// Emits no chosen: the caller's values stay as they are and just the name shown changes.
void CSectionPage::SelectSection(const QString &section)
{
    const QSignalBlocker quiet(m_list);
    m_list->setCurrentIndex(std::max(0, m_list->findData(section)));
    ShowState();
}

void CSectionPage::ShowState()
{
    // Sections without a leading # are protected, which covers "default" and "last", and also the
    // empty section of an empty list.
    for (QToolButton *button : {m_rename, m_update, m_delete})
        button->setEnabled(!m_file.IsProtected(GetCurrentSection()));
}

// Shows the error, if there is one, and answers whether the work succeeded, so that handlers can
// stop in the same condition.
bool CSectionPage::Tell(const Result<> &result)
{
    if (!result)
        AppMessageBox(this, result.error().text, QMessageBox::Warning);
    return bool(result);
}

// Asks until the name is acceptable or the user cancels, which gives an empty optional. A refused
// name stands in the next dialog for correction.
std::optional<QString> CSectionPage::AskForName(const QString &title, QString name)
{
    const QString before = name;
    for (;;) {
        CSectionNameDlg dialog(title, name, this);
        if (dialog.exec() != QDialog::Accepted)
            return {};
        name = dialog.GetName();
        // Lets a preset keep its name or change only its case, as from "Soft" to "soft", though
        // the name is in use by the preset itself.
        const bool same = name.compare(before, Qt::CaseInsensitive) == 0 && m_file.IsNameInUse(before);
        QString fault;
        if (!PresetFile::IsValidName(name))
            fault = u"設定名には以下の文字を使用できません。\n\t  [ ] #"_s;
        else if (PresetFile::IsReserved(name))
            fault = u"指定された設定名は予約セクションです。別の名前を指定して下さい。"_s;
        else if (m_file.IsNameInUse(name) && !same)
            fault = u"指定された設定名はすでに存在しています。別の名前を指定してください。"_s;
        if (fault.isEmpty())
            return name;
        AppMessageBox(this, fault, QMessageBox::Warning);
    }
}

void CSectionPage::OnNew()
{
    const std::optional<QString> name = AskForName(u"設定の新規作成"_s, m_file.ProposeName());
    // The values are those in the dialog, so stored is emitted below and not chosen.
    if (!name || !Tell(m_file.Store(PresetFile::SectionOf(*name), m_current())))
        return;
    Fill(PresetFile::SectionOf(*name));
    emit stored();
}

void CSectionPage::OnDelete()
{
    const QString section = GetCurrentSection();
    const QString question = section == m_file.GetFirst()
                                 ? u"現在の設定は既定の設定ですが、削除をおこないますか？"_s
                                 : u"\"%1\" を削除します。よろしいですか？"_s.arg(m_list->currentText());
    if (!AskBeforeLoss(this, question) || !Tell(m_file.Remove(section)))
        return;
    // The deleted preset cannot stay selected, so the default one takes its place. Fill is silent,
    // hence its values are sent to the dialog explicitly.
    Fill(PresetFile::initial);
    emit chosen(m_file.Load(PresetFile::initial));
}

void CSectionPage::OnRename()
{
    const QString section = GetCurrentSection();
    if (section == m_file.GetFirst() &&
        !AskOkCancel(this, u"現在の設定は既定の設定ですが、名前の変更をおこないますか？"_s))
        return;
    const std::optional<QString> name = AskForName(u"設定名の変更"_s, m_list->currentText());
    // Writes the dialog's present values along with the new name, so changes not yet saved are
    // stored too.
    if (!name || !Tell(m_file.Rename(section, PresetFile::SectionOf(*name), m_current())))
        return;
    Fill(PresetFile::SectionOf(*name));
    emit stored();
}

void CSectionPage::OnUpdate()
{
    // The order matters: nothing is written before the user agrees. The names stay the same, so
    // the list needs no Fill.
    if (AskBeforeLoss(this, u" \"%1\" を現在の設定値で更新します。\nよろしいですか？"_s.arg(m_list->currentText())) &&
        Tell(m_file.Store(GetCurrentSection(), m_current())))
        emit stored();
}

void CSectionPage::OnSetDefault()
{
    // Changes which preset GetFirst answers, not the values shown, so no signal follows.
    if (AskOkCancel(this, u"現在の設定を既定の設定にします。\nよろしいですか？"_s))
        Tell(m_file.SetFirst(GetCurrentSection()));
}
