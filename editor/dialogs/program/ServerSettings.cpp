/*
 * Lets the user pick, add, change and remove catalogue servers. The widget edits its own list, and
 * the combo box holds the names in the same order, so one index serves both. Add and Edit run a
 * modal dialog that checks the three texts before it closes; Remove asks first. Each change goes
 * to the list before the names, because a change of the names can already call Show, which fills
 * the read-only fields and emits changed.
 */
#include "editor/dialogs/program/ServerSettings.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {

// One catalogue server: all three texts are needed, and its name must be its own.
class CEBServerInfoDlg : public QDialog
{
public:
    // The list is kept by reference, and edited, when not null, must point into it, since accept
    // tells that entry apart by its address. Neither may change while the dialog is open.
    CEBServerInfoDlg(const QList<CEBServerInfo> &list, const CEBServerInfo *edited, QWidget *parent)
        : QDialog(parent), m_list(list), m_edited(edited)
    {
        setWindowTitle(u"eBriva-SERVER"_s);
        auto *form = new QFormLayout(this);
        const CEBServerInfo info = edited ? *edited : CEBServerInfo();
        m_name = new QLineEdit(info.name);
        m_information = new QLineEdit(info.informationUrl);
        m_image = new QLineEdit(info.imageUrl);
        m_image->setMinimumWidth(360);
        form->addRow(u"サーバー名:"_s, m_name);
        form->addRow(u"eBRIVA 情報サーバー:"_s, m_information);
        form->addRow(u"eBRIVA 画像サーバー:"_s, m_image);
        form->addRow(MakeOkCancel(this));
    }

    CEBServerInfo GetInfo() const { return {m_name->text(), m_information->text(), m_image->text()}; }

    // Stops at the first field that fails, in the order shown, and leaves the dialog open with the
    // focus there.
    void accept() override
    {
        const CEBServerInfo info = GetInfo();
        for (QLineEdit *field : {m_name, m_information, m_image}) {
            if (field->text().isEmpty())
                return Refuse(field, u"入力されていない項目があります!"_s);
            if (field != m_image && field->text().contains(u'#')) // it parts the three where they are stored
                return Refuse(field, u"「#」は使用できません！"_s);
        }
        for (const CEBServerInfo &other : m_list) {
            // Skipping the edited entry lets it keep its name. Names are compared with case, so
            // "main" may stand beside "Main".
            if (&other != m_edited && other.name == info.name) {
                return Refuse(m_name, u"このサーバー名は既に登録されています！"_s);
            }
        }
        QDialog::accept();
    }

private:
    void Refuse(QLineEdit *field, const QString &reason)
    {
        AppMessageBox(this, reason);
        field->setFocus();
    }

    const QList<CEBServerInfo> &m_list;
    const CEBServerInfo *m_edited;
    QLineEdit *m_name, *m_information, *m_image;
};

} // namespace

ServerSettings::ServerSettings(const QList<CEBServerInfo> &servers, const QString &chosen, QWidget *parent)
    : QWidget(parent), m_servers(servers), m_names(new QComboBox), m_information(new QLineEdit), m_image(new QLineEdit)
{
    for (QLineEdit *edit : {m_information, m_image})
        edit->setReadOnly(true);
    for (const CEBServerInfo &server : servers)
        m_names->addItem(server.name);
    // An unknown name gives -1 from findText, which becomes 0, the first server; with no servers
    // it stays -1.
    m_names->setCurrentIndex(std::max(m_names->findText(chosen), servers.isEmpty() ? -1 : 0));
    connect(m_names, &QComboBox::currentIndexChanged, this, &ServerSettings::Show);

    auto *form = new QFormLayout(this);
    form->setContentsMargins(0, 0, 0, 0);
    form->addRow(u"サーバー名:"_s, m_names);
    form->addRow(u"eBRIVA 情報サーバー:"_s, m_information);
    form->addRow(u"eBRIVA 画像サーバー:"_s, m_image);
    auto *buttons = new QHBoxLayout;
    buttons->setSpacing(Space::rows);
    buttons->addStretch();
    for (const auto &[text, action] : {std::pair{u"新規"_s, &ServerSettings::Add},
                                       {u"削除"_s, &ServerSettings::Remove},
                                       {u"変更"_s, &ServerSettings::Edit}}) {
        auto *button = new QPushButton(text);
        // Push buttons in a dialog are auto-default unless told otherwise, so Enter in a field
        // could press one of these.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, action);
        buttons->addWidget(button);
    }
    form->addRow(buttons);
    Show();
}

CEBServerInfo ServerSettings::GetChosen() const
{
    // With nothing chosen the index is -1, and value() then gives a default-constructed server.
    return m_servers.value(m_names->currentIndex());
}

void ServerSettings::Show()
{
    m_information->setText(GetChosen().informationUrl);
    m_image->setText(GetChosen().imageUrl);
    emit changed();
}

void ServerSettings::Add()
{
    CEBServerInfoDlg dialog(m_servers, nullptr, this);
    if (dialog.exec() != QDialog::Accepted)
        return;
    m_servers.append(dialog.GetInfo());
    m_names->addItem(m_servers.last().name);
    m_names->setCurrentIndex(m_names->count() - 1);
    Show();
}

void ServerSettings::Remove()
{
    const int index = m_names->currentIndex();
    if (index < 0 || !AskOkCancel(this, u"選択中のサーバー情報を削除しますが、よろしいですか？"_s))
        return;
    m_servers.removeAt(index);
    m_names->removeItem(index);
    m_names->setCurrentIndex(m_servers.isEmpty() ? -1 : 0);
    // After the first server is removed, index 0 can stand for another one, so the fields are
    // filled again even if the index is the same.
    Show();
}

void ServerSettings::Edit()
{
    const int index = m_names->currentIndex();
    if (index < 0) {
        AppMessageBox(this, u"サーバー名を選択してください！"_s);
        return;
    }
    CEBServerInfoDlg dialog(m_servers, &m_servers[index], this);
    if (dialog.exec() != QDialog::Accepted)
        return;
    m_servers[index] = dialog.GetInfo();
    m_names->setItemText(index, m_servers[index].name);
    // The index stays the same, so the combo box does not call Show by itself.
    Show();
}
