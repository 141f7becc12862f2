/*
 * Reads the sales plans stored in the boards of a folder into one table and saves that table as
 * CSV. ScanFolder only sets up a directory iterator and starts a zero-interval timer; AddPlanRows
 * then opens boards in short slices, so the window keeps responding during a long scan. Whether
 * that timer is active is the sign that reading goes on, and ShowCount derives the status text and
 * the state of the output button from it. Titles, PlanRow and isAmount share one column order: the
 * texts of a plan by index, then an amount and a status for each category.
 */
#include "editor/equipment/lists/EquipPlanInfoDlg.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/ListCtrlEx.h"
#include "common/SaveError.h"
#include "editor/document/MultiDoc.h"
#include "editor/equipment/lists/EquipPlanDlg.h"
#include "editor/frames/ProductText.h"
#include "platform/Cp932.h"
#include "platform/Csv.h"
#include "platform/Folders.h"
#include "platform/Text.h"
#include "platform/WriteFile.h"

#include <QCheckBox>
#include <QComboBox>
#include <QElapsedTimer>

using namespace Qt::StringLiterals;

namespace {

constexpr int mostFolders = 5;
constexpr int sliceMs = 30; // of reading, before the window gets its turn
constexpr int firstAmount = EQUIPPLANINFO::TextCount;

QRect lastPlace; // of the window, while the program runs

QStringList columnTitles()
{
    // These 19 titles follow the indexes of EQUIPPLANINFO::texts, so a new text needs its title at
    // the same position. The tab in the last one belongs to the exported heading.
    QStringList titles{u"日付"_s,     u"プラン変更日"_s, u"管理番号"_s,       u"件名"_s,         u"得意先名１"_s,
                       u"拠点名１"_s, u"担当者１"_s,     u"得意先名２"_s,     u"拠点名２"_s,     u"担当者２"_s,
                       u"工事業者"_s, u"自社名"_s,       u"支店・事業所名"_s, u"担当営業マン"_s, u"プランナー名"_s,
                       u"物件種別"_s, u"プラン分類"_s,   u"販売ルート"_s,     u"施主名\t"_s};
    for (const QString &category : PlanCategories())
        titles += {category + u"合計金額（税抜）"_s, category + u"状況"_s};
    return titles;
}

// With 19 texts, column 19 is an amount, 20 its status, 21 the next amount and so on. Both sorting
// and export depend on this.
bool isAmount(int column)
{
    return column >= firstAmount && (column - firstAmount) % 2 == 0;
}

} // namespace

CEquipPlanInfoDlg::CEquipPlanInfoDlg(QStringList &folders, QWidget *parent)
    : QDialog(parent), m_folders(folders), m_folder(new QComboBox),
      m_subFolders(new QCheckBox(u"サブフォルダも検索する(&S)"_s)), m_list(new CListCtrlEx), m_count(new QLabel),
      m_output(MakeButton(u"出力..."_s))
{
    setWindowTitle(u"プラン形態管理表"_s);
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    QPushButton *browse = MakeButton(u"参照(&B)..."_s), *close = MakeButton(u"閉じる"_s);
    m_folder->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    m_folder->setMinimumWidth(320);
    m_folder->setPlaceholderText(u"「参照」でボードのフォルダを選んでください。"_s);
    m_subFolders->setChecked(true);
    m_list->SetColumns(columnTitles());
    for (int column = 0; column < m_list->columnCount(); ++column) {
        // As text, "10,000" would come before "9,000".
        m_list->SetColumnSort(column, isAmount(column) ? CListCtrlEx::Sort::Integer : CListCtrlEx::Sort::Text);
        m_list->setColumnWidth(column, column < 2 ? 100 : 150);
    }

    InColumn(this, {InRow({MakeLabel(u"読込先(&D):"_s, m_folder), {m_folder, 1}, browse, Space::rows, m_subFolders}),
                    {m_list, 1},
                    InRow({{m_count, 1}, m_output, close})});

    connect(browse, &QPushButton::clicked, this, &CEquipPlanInfoDlg::OnBrowse);
    connect(m_output, &QPushButton::clicked, this, &CEquipPlanInfoDlg::OnOutput);
    connect(close, &QPushButton::clicked, this, &QDialog::reject);
    const auto scan = [this] { ScanFolder(m_folder->currentText()); };
    // Both signals come only from the user, not from setCurrentIndex or setChecked, so code that
    // changes these controls has to start the scan itself.
    connect(m_folder, &QComboBox::activated, this, scan);
    connect(m_subFolders, &QCheckBox::clicked, this, scan);
    connect(&m_next, &QTimer::timeout, this, &CEquipPlanInfoDlg::AddPlanRows);

    m_folder->addItems(m_folders);
    ShowCount();
    if (m_folder->count() > 0) {
        m_folder->setCurrentIndex(0); // with a placeholder it chooses none by itself
        scan();
    }
    ResizeWithinScreen(*this, {960, 560});
    if (!lastPlace.isEmpty())
        setGeometry(lastPlace);
}

// The folder in use moves to the front because the constructor opens the list with index 0. The
// list belongs to the caller and has to outlive the dialog.
CEquipPlanInfoDlg::~CEquipPlanInfoDlg()
{
    lastPlace = geometry();
    m_folders.clear();
    for (int i = 0; i < m_folder->count(); ++i)
        m_folders += m_folder->itemText(i);
    if (const int inUse = m_folder->currentIndex(); inUse > 0)
        m_folders.move(inUse, 0);
}

// May be called while another scan runs: the rows, the counts and the iterator start over, and the
// timer is restarted.
void CEquipPlanInfoDlg::ScanFolder(const QString &folder)
{
    m_list->clear();
    m_unreadable = m_unplanned = 0;
    const bool deep = m_subFolders->isChecked();
    // Name filters ignore case unless QDir::CaseSensitive is given, so "b.DMT" is found too.
    m_files = std::make_unique<QDirIterator>(folder, QStringList(u"*.dmt"_s), QDir::Files,
                                             deep ? QDirIterator::Subdirectories : QDirIterator::NoIteratorFlags);
    // Has to come before ShowCount, which would otherwise take the scan for finished.
    m_next.start(0);
    ShowCount();
}

void CEquipPlanInfoDlg::AddPlanRows()
{
    QElapsedTimer time;
    time.start();
    // The time is checked after a file, so each slice makes progress even if one board takes
    // longer than the limit. With boards of 20 ms each, a slice ends after the second, at 40 ms.
    while (m_files->hasNext()) {
        if (!AddPlanRow(m_files->next()))
            ++m_unreadable;
        if (time.elapsed() > sliceMs)
            return ShowCount();
    }
    // Stopped before the last ShowCount, which can then enable the output and report the boards
    // left out.
    m_next.stop();
    ShowCount();
}

// False for a file that is no board. One that nobody has planned yet is not listed.
bool CEquipPlanInfoDlg::AddPlanRow(const QString &path)
{
    // The board lives only for this call; the table keeps its texts and the path as a tooltip.
    CMultiDoc board;
    if (!board.OnOpenDocument(path, ReadDepth::Head))
        return false;
    if (board.PlanInfo().texts.size() >= 2)
        m_list->topLevelItem(m_list->AddRow(PlanRow(board.PlanInfo())))->setToolTip(0, path);
    else
        ++m_unplanned;
    return true;
}

// Shows one remark at most: with three unreadable and two unplanned boards, only the three are
// mentioned.
void CEquipPlanInfoDlg::ShowCount()
{
    QString text = u"表示件数: %1"_s.arg(m_list->GetRowCount());
    if (m_next.isActive())
        text += u"　読み込んでいます..."_s;
    else if (m_unreadable > 0)
        text += u"　読み込めないボード: %1"_s.arg(m_unreadable);
    else if (m_unplanned > 0)
        text += u"　プラン情報のないボード: %1"_s.arg(m_unplanned);
    m_count->setText(text);
    m_output->setEnabled(m_list->GetRowCount() > 0 && !m_next.isActive());
}

void CEquipPlanInfoDlg::OnBrowse()
{
    const QString start = m_folder->currentText().isEmpty() ? Folders::documents() : m_folder->currentText();
    const QString folder = BrowseForFolder(this, start);
    if (folder.isEmpty())
        return;
    // The comparison ignores case. A folder chosen again moves to the end with its new spelling
    // instead of appearing twice.
    if (const int same = m_folder->findText(folder, Qt::MatchFixedString); same >= 0)
        m_folder->removeItem(same);
    m_folder->addItem(folder);
    // Entries are dropped from the front, so the folder just added at the end stays.
    while (m_folder->count() > mostFolders)
        m_folder->removeItem(0);
    m_folder->setCurrentIndex(m_folder->count() - 1);
    ScanFolder(folder);
}

void CEquipPlanInfoDlg::OnOutput()
{
    FileDialogRequest request;
    request.save = true;
    request.title = u"プラン形態管理表の出力"_s;
    request.folder = m_folder->currentText();
    request.name = u"プラン形態管理表_"_s + QDate::currentDate().toString(u"yyyyMMdd"_s) + u".csv"_s;
    request.filters = u"CSVファイル(*.csv)|*.csv||"_s;
    const QString path = PromptFileName(this, request);
    if (path.isEmpty())
        return;
    QList<QStringList> rows;
    // Takes the texts from the list and not from the boards, so the file has the rows the window
    // holds.
    for (int row = 0; row < m_list->GetRowCount(); ++row) {
        QStringList texts;
        for (int column = 0; column < m_list->columnCount(); ++column)
            texts += m_list->GetText(row, column);
        rows += texts;
    }
    ShowSaveFailure(this, WriteFile(path, MakePlanFormTable(rows)), path);
}

QStringList CEquipPlanInfoDlg::PlanRow(const EQUIPPLANINFO &plan)
{
    QStringList row;
    // value() gives an empty text for a missing index, so a plan with four texts still fills all
    // 19 columns.
    for (int i = 0; i < EQUIPPLANINFO::TextCount; ++i)
        row += plan.texts.value(i);
    // These three texts hold an index as a number: "6" becomes the seventh sales route. An empty
    // text stays empty, and an index outside the labels, such as "-1", gives an empty cell.
    for (const auto &[text, labels] : {std::pair{EQUIPPLANINFO::Property, PropertyKinds()},
                                       {EQUIPPLANINFO::PlanClass, PlanClasses()},
                                       {EQUIPPLANINFO::Route, SalesRoutes()}})
        row[text] = row[text].isEmpty() ? QString() : labels.value(row[text].toInt());
    for (const EQUIPPLANINFO::Category &category : plan.categories)
        row += {FormatIntWithCommas(category.amountWithoutTax), PlanStatuses().value(category.status, u" "_s)};
    return row;
}

QByteArray CEquipPlanInfoDlg::MakePlanFormTable(const QList<QStringList> &rows)
{
    QString text = ToCsvLine(columnTitles()) + u"\r\n"_s;
    // Works on a copy of each row, since the amounts lose their commas here: "1,234,567" is
    // written as 1234567.
    for (QStringList row : rows) {
        for (int column = 0; column < row.size(); ++column)
            if (isAmount(column))
                row[column].remove(u',');
        text += ToSpreadsheetLine(row) + u"\r\n"_s;
    }
    return EncodeText(text);
}
