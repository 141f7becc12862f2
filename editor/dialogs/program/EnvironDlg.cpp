#include "editor/dialogs/program/EnvironDlg.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {

// One catalogue server: all three texts are needed, and its name must be its own.
class CEBServerInfoDlg : public QDialog
{
public:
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

    void accept() override
    {
        const CEBServerInfo info = GetInfo();
        if (info.name.isEmpty() || info.informationUrl.isEmpty() || info.imageUrl.isEmpty()) {
            AppMessageBox(this, u"入力されていない項目があります!"_s);
            return;
        }
        for (const CEBServerInfo &other : m_list) {
            if (&other != m_edited && other.name == info.name) {
                AppMessageBox(this, u"このサーバー名は既に登録されています！"_s);
                return;
            }
        }
        QDialog::accept();
    }

private:
    const QList<CEBServerInfo> &m_list;
    const CEBServerInfo *m_edited;
    QLineEdit *m_name, *m_information, *m_image;
};

// A path with its own button; program: a file instead of a folder.
QLineEdit *addPath(QBoxLayout *row, const QString &path, bool program, QPushButton **button = nullptr)
{
    auto *edit = new QLineEdit(path);
    edit->setMinimumWidth(280);
    auto *browse = new QPushButton(u"参照..."_s);
    browse->setAutoDefault(false);
    QObject::connect(browse, &QPushButton::clicked, edit, [edit, program] {
        QString chosen;
        if (program) {
            FileDialogRequest request;
            request.title = u"開く"_s;
            request.folder = QFileInfo(edit->text()).path();
            request.name = QFileInfo(edit->text()).fileName();
            request.filters = u"実行ファイル (*.exe)|*.exe|すべてのファイル (*.*)|*||"_s;
            chosen = PromptFileName(edit->window(), request);
        } else {
            chosen = BrowseForFolder(edit->window(), edit->text());
        }
        if (!chosen.isEmpty())
            edit->setText(chosen);
    });
    row->addWidget(edit, 1);
    row->addWidget(browse);
    if (button)
        *button = browse;
    return edit;
}

} // namespace

CEnvironGeneralDlg::CEnvironGeneralDlg(const CEnviron &environment, QWidget *parent)
    : FieldSheet(u"環境"_s, parent), m_environment(environment)
{
    AddFolderPage(u"ファイル"_s, {{u"開く:"_s, FolderOf::Open},
                                  {u"名前を付けて保存:"_s, FolderOf::Save},
                                  {u"テンプレートの読込:"_s, FolderOf::Template},
                                  {u"テンプレートとして保存:"_s, FolderOf::TemplateSave},
                                  {u"スライドを開く:"_s, FolderOf::SlideOpen},
                                  {u"スライドとして保存:"_s, FolderOf::SlideSave},
                                  {u"テンプレートデザインの選択:"_s, FolderOf::DesignOpen},
                                  {u"テンプレートデザインとして保存:"_s, FolderOf::DesignSave}});
    AddFolderPage(u"挿入"_s, {{u"画像:"_s, FolderOf::Image},
                              {u"縮尺画像:"_s, FolderOf::Building},
                              {u"図面:"_s, FolderOf::Drawing, true, true},
                              {u"外部テキスト:"_s, FolderOf::Text},
                              {u"ビデオ:"_s, FolderOf::Video, true, true},
                              {u"サウンド:"_s, FolderOf::Sound, true, true},
                              {u"Lumivox:"_s, FolderOf::Products, false, true},
                              {u"アルバム:"_s, FolderOf::Album, false, true},
                              {u"お気に入り:"_s, FolderOf::Favourites, false},
                              {u"Carvena:"_s, FolderOf::Carvena, false, true}});
    AddServerGroup(AddPage(u"挿入2"_s));
    AddFolderPage(u"その他"_s,
                  {{u"商品情報出力:"_s, FolderOf::Csv, false}, {u"レタッチ:"_s, FolderOf::Retouch, false, true}});
    AddMappingPage();
    FinishPages();
}

void CEnvironGeneralDlg::AddFolderPage(const QString &title, const QList<FolderRow> &rows)
{
    FieldPage *page = AddPage(title);
    QBoxLayout *group = page->Group(u"既定フォルダ"_s);
    for (const FolderRow &row : rows)
        AddFolder(page, group, row);
}

void CEnvironGeneralDlg::AddFolder(FieldPage *page, QBoxLayout *group, const FolderRow &row)
{
    constexpr int labelWidth = 220;
    FolderSetting &setting = m_environment.folders[row.folder];
    QBoxLayout *line = page->Row(group);
    QCheckBox *box = nullptr;
    if (row.switched) {
        box = page->Check(line, row.label, setting.mayChange);
        box->setMinimumWidth(labelWidth);
    } else {
        auto *label = new QLabel(row.label);
        label->setMinimumWidth(labelWidth);
        line->addWidget(label);
    }
    QPushButton *browse = nullptr;
    QLineEdit *edit = addPath(line, setting.path, row.folder == FolderOf::Retouch, &browse);
    if (row.switched)
        edit->setPlaceholderText(u"前回のフォルダ"_s);
    for (QWidget *widget : std::initializer_list<QWidget *>{edit, browse}) {
        if (box) {
            widget->setEnabled(setting.mayChange);
            connect(box, &QCheckBox::toggled, widget, &QWidget::setEnabled);
        }
        if (row.later)
            MarkAsLater(widget);
    }
    if (box && row.later)
        MarkAsLater(box);
    page->OnStore([edit, &setting] { setting.path = edit->text(); });
}

void CEnvironGeneralDlg::AddServerGroup(FieldPage *page)
{
    QBoxLayout *disc = page->Row(page->Group(u"eBRIVA-ROM"_s));
    disc->addWidget(new QLabel(u"eB-ROM:"_s));
    QLineEdit *discFolder = addPath(disc, m_environment.folders[FolderOf::Disc].path, false);
    page->OnStore([this, discFolder] { m_environment.folders[FolderOf::Disc].path = discFolder->text(); });

    QBoxLayout *group = page->Group(u"eBRIVA-Server"_s);
    auto *form = new QFormLayout;
    auto *names = new QComboBox;
    auto *information = new QLineEdit, *image = new QLineEdit;
    for (QLineEdit *edit : {information, image})
        edit->setReadOnly(true);
    form->addRow(u"サーバー名:"_s, names);
    form->addRow(u"eBRIVA 情報サーバー:"_s, information);
    form->addRow(u"eBRIVA 画像サーバー:"_s, image);
    group->addLayout(form);
    QBoxLayout *buttons = page->Row(group);
    buttons->addStretch();
    QCheckBox *ask = page->Check(group, u"サーバー選択ダイアログを表示する"_s, m_environment.chooseServer);

    QList<CEBServerInfo> &servers = m_environment.servers;
    const auto show = [=, &servers] {
        const CEBServerInfo info = servers.value(names->currentIndex());
        information->setText(info.informationUrl);
        image->setText(info.imageUrl);
        ask->setEnabled(servers.size() > 1);
    };
    for (const CEBServerInfo &server : servers)
        names->addItem(server.name);
    names->setCurrentIndex(std::max(names->findText(m_environment.server.name), servers.isEmpty() ? -1 : 0));
    connect(names, &QComboBox::currentIndexChanged, this, show);
    show();

    const auto button = [&](const QString &text, const std::function<void()> &action) {
        auto *made = new QPushButton(text);
        made->setAutoDefault(false);
        connect(made, &QPushButton::clicked, this, action);
        buttons->addWidget(made);
    };
    button(u"新規"_s, [=, this, &servers] {
        CEBServerInfoDlg dialog(servers, nullptr, this);
        if (dialog.exec() != Accepted)
            return;
        servers.append(dialog.GetInfo());
        names->addItem(servers.last().name);
        names->setCurrentIndex(names->count() - 1);
        show();
    });
    button(u"削除"_s, [=, this, &servers] {
        const int index = names->currentIndex();
        if (index < 0 || !AskOkCancel(this, u"選択中のサーバー情報を削除しますが、よろしいですか？"_s))
            return;
        servers.removeAt(index);
        names->removeItem(index);
        names->setCurrentIndex(servers.isEmpty() ? -1 : 0);
        show();
    });
    button(u"変更"_s, [=, this, &servers] {
        const int index = names->currentIndex();
        if (index < 0) {
            AppMessageBox(this, u"サーバー名を選択してください！"_s);
            return;
        }
        CEBServerInfoDlg dialog(servers, &servers[index], this);
        if (dialog.exec() != Accepted)
            return;
        servers[index] = dialog.GetInfo();
        names->setItemText(index, servers[index].name);
        show();
    });
    MarkAsLater(page);
    page->OnStore([this, names] { m_environment.server = m_environment.servers.value(names->currentIndex()); });
}

void CEnvironGeneralDlg::AddMappingPage()
{
    FieldPage *page = AddPage(u"システムマッピング"_s);
    QBoxLayout *group = page->Group({});
    QBoxLayout *heads = page->Row(group);
    heads->addWidget(new QLabel(u"基本パス"_s), 1);
    heads->addSpacing(QLabel(u"→"_s).sizeHint().width() + Space::rows); // as in the rows below
    heads->addWidget(new QLabel(u"置換パス"_s), 1);
    for (CUnitMap::Pair &pair : m_environment.unitMap.pairs) {
        QBoxLayout *row = page->Row(group);
        QLineEdit *from = addPath(row, pair.source, false);
        row->addWidget(new QLabel(u"→"_s));
        QLineEdit *to = addPath(row, pair.destinations, false);
        from->setMinimumWidth(160);
        to->setMinimumWidth(160);
        page->OnStore([this, &pair, from, to] {
            if (pair.source == from->text() && pair.destinations == to->text())
                return;
            pair = {from->text(), to->text()};
            m_environment.unitMap.mode = CUnitMap::ExistingPathFirst;
        });
    }
}
