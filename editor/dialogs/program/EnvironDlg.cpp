/*
 * Edits a copy of the environment: the folders where file dialogs start, the program for
 * retouching and the replacement paths for linked files. The constructor builds the pages, and the
 * rows register store steps with their page that write the edits back into m_environment. The
 * caller's own settings stay as they are until it takes the result of GetEnvironment. The store
 * steps refer to entries inside m_environment, so its folders and pairs must stay in place while
 * the dialog lives.
 */
#include "editor/dialogs/program/EnvironDlg.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {

// A path with its own button; program: a file instead of a folder.
QLineEdit *addPath(QBoxLayout *row, const QString &path, bool program, QPushButton **button = nullptr)
{
    auto *edit = new QLineEdit(path);
    edit->setMinimumWidth(280);
    QPushButton *browse = MakeButton(u"参照..."_s);
    // The edit is the context of the connection, so the handler goes when the edit does.
    QObject::connect(browse, &QPushButton::clicked, edit, [edit, program] {
        QString chosen;
        if (program) {
            FileDialogRequest request;
            request.title = u"開く"_s;
            // The present path is split for the dialog: "/tools/paint.exe" gives the folder
            // "/tools" and the name "paint.exe".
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
    // Callers that switch the edit on and off need the button too; the others pass nothing.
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
                              {u"図面:"_s, FolderOf::Drawing},
                              {u"外部テキスト:"_s, FolderOf::Text},
                              {u"ビデオ:"_s, FolderOf::Video},
                              {u"サウンド:"_s, FolderOf::Sound},
                              {u"アルバム:"_s, FolderOf::Album, false},
                              {u"お気に入り:"_s, FolderOf::Favourites, false}});
    AddFolderPage(u"その他"_s,
                  {{u"商品情報出力:"_s, FolderOf::Csv, false}, {u"レタッチ:"_s, FolderOf::Retouch, false}});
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

// Builds one line: a check box for mayChange if the row is switched, otherwise a plain label. Both
// get the same minimum width, so that the edits below each other line up.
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
    // Retouch is the one entry that names a program, so its button asks for a file.
    QLineEdit *edit = addPath(line, setting.path, row.folder == FolderOf::Retouch, &browse);
    if (row.switched)
        edit->setPlaceholderText(u"前回のフォルダ"_s);
    for (QWidget *widget : std::initializer_list<QWidget *>{edit, browse}) {
        if (box) {
            // toggled reports changes only, so the first state is set by hand.
            widget->setEnabled(setting.mayChange);
            connect(box, &QCheckBox::toggled, widget, &QWidget::setEnabled);
        }
    }
    // The reference leads to the entry in m_environment, not to a local, and stays valid after
    // this method returns. The text is stored even while the edit is disabled, so switching the
    // box off does not lose the path.
    page->OnStore([edit, &setting] { setting.path = edit->text(); });
}

void CEnvironGeneralDlg::AddMappingPage()
{
    FieldPage *page = AddPage(u"システムマッピング"_s);
    QBoxLayout *group = page->Group({});
    QBoxLayout *heads = page->Row(group);
    heads->addWidget(new QLabel(u"基本パス"_s), 1);
    heads->addSpacing(QLabel(u"→"_s).sizeHint().width() + Space::rows); // as in the rows below
    heads->addWidget(new QLabel(u"置換パス"_s), 1);
    // One row for each pair that exists; the page changes pairs but adds none. The reference
    // matters, since a copy would take the edits with it.
    for (CUnitMap::Pair &pair : m_environment.unitMap.pairs) {
        QBoxLayout *row = page->Row(group);
        QLineEdit *from = addPath(row, pair.source, false);
        row->addWidget(new QLabel(u"→"_s));
        QLineEdit *to = addPath(row, pair.destinations, false);
        // Two paths share a row here, so the minimum of 280 from addPath is lowered to 160 for
        // both.
        from->setMinimumWidth(160);
        to->setMinimumWidth(160);
        page->OnStore([this, &pair, from, to] {
            // An untouched pair returns early, so OK without a change keeps the mode that was set.
            // One changed pair is enough to switch the whole map to ExistingPathFirst.
            if (pair.source == from->text() && pair.destinations == to->text())
                return;
            pair = {from->text(), to->text()};
            m_environment.unitMap.mode = CUnitMap::ExistingPathFirst;
        });
    }
}
