#include "retouch/dialogs/BatchProcessDlg.h"

#include "common/DialogParts.h"
#include "common/Edits.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "imaging/engine/Texts.h"
#include "retouch/panels/ActionDialogs.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QFileInfo>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QRegularExpressionValidator>
#include <QStandardPaths>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int longestName = 100, longestNumber = 8;
constexpr int pathWidth = 190;
enum Entry { Action, Import };

QGroupBox *MakeGroup(const QString &title, QBoxLayout *rows)
{
    auto *group = new QGroupBox(title);
    rows->setSpacing(Space::rows);
    group->setLayout(rows);
    return group;
}

} // namespace

CBatchProcessDlg::CBatchProcessDlg(Engine &engine, const QString &action, const BatchOptions &before, QWidget *owner)
    : QDialog(owner), m_engine(engine), m_option(before), m_actions(new QComboBox),
      m_ignoreOpen(new QCheckBox(InLanguage(u"[開く] コマンドを無視する(&I)", u"&Ignore [Open]"))),
      m_ignoreSaveAs(new QCheckBox(InLanguage(u"[名前を付けて保存] コマンドを無視する(&S)", u"Ignore [&Save As]"))),
      m_hideDialogs(new QCheckBox(InLanguage(u"設定ダイアログを表示しない(&H)", u"&Hide configuration dialogs")))
{
    setWindowTitle(InLanguage(u"バッチ処理", u"Batch"));
    auto *head = InRow({MakeLabel(InLanguage(u"アクション(&A):", u"&Action:"), m_actions), {m_actions, 1}});
    auto *switches = InRow({m_ignoreOpen, m_ignoreSaveAs, m_hideDialogs, {}}, Space::around);

    auto *left = InColumn({MakeSource(), MakePages(), MakeErrors(), {}}, Space::around);
    auto *right = InColumn({MakeAfter(), MakeFile(), {}}, Space::around);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    MakeColumn(this, {head, switches, InRow({{left, 1}, {right, 1}}, Space::around), buttons});

    FillActions(action);
    FillFormats();
    ShowOptions();
    connect(m_actions, &QComboBox::activated, this, [this, last = m_actions->currentText()](int row) mutable {
        if (m_actions->itemData(row) == Import) {
            const QString name = ImportActionFile(m_engine, this);
            FillActions(name.isEmpty() ? last : name);
        }
        last = m_actions->currentText();
    });
    for (QComboBox *list : {m_sourceKind, m_after})
        connect(list, &QComboBox::currentIndexChanged, this, &CBatchProcessDlg::Follow);
    for (QAbstractButton *button :
         std::initializer_list<QAbstractButton *>{m_numbers, m_nameFirst, m_changeType, m_log})
        connect(button, &QAbstractButton::toggled, this, &CBatchProcessDlg::Follow);
    Follow();
}

// ---- The groups

CBatchProcessDlg::PathField CBatchProcessDlg::MakePath(QGridLayout &grid, const QString &label, const QString &button)
{
    PathField field{new QLabel(label), new QLabel, MakeButton(button)};
    field.shown->setForegroundRole(QPalette::PlaceholderText);
    field.shown->setMinimumWidth(pathWidth);
    field.shown->setWordWrap(true);
    field.shown->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    const int row = grid.rowCount();
    grid.addWidget(field.label, row, 0);
    grid.addWidget(field.shown, row, 1);
    grid.addWidget(field.browse, row, 2);
    grid.setColumnStretch(1, 1);
    return field;
}

QWidget *CBatchProcessDlg::MakeSource()
{
    auto *grid = new QGridLayout;
    m_sourceKind = new QComboBox;
    m_sourceKind->addItem(NumberedText(750));
    if (!m_engine.app().GetOpenImages().isEmpty())
        m_sourceKind->addItem(NumberedText(751));
    grid->addWidget(MakeLabel(InLanguage(u"ファイル(&F):", u"&File:"), m_sourceKind), 0, 0);
    grid->addWidget(m_sourceKind, 0, 1, 1, 2);
    m_source = MakePath(*grid, InLanguage(u"フォルダ:", u"Folder:"), InLanguage(u"参照(&U)...", u"Bro&wse..."));
    connect(m_source.browse, &QPushButton::clicked, this, [this] { ChooseFolder(m_source, 755); });
    m_subfolders = new QCheckBox(InLanguage(u"サブフォルダを含める(&C)", u"In&clude subfolders"));
    grid->addWidget(m_subfolders, grid->rowCount(), 1, 1, 2);
    return MakeGroup(InLanguage(u"処理元", u"Original"), InColumn({grid}));
}

QWidget *CBatchProcessDlg::MakePages()
{
    auto *asRecorded = new QRadioButton(InLanguage(u"アクションに従う(&N)", u"As the actio&n says"));
    asRecorded->setChecked(true);
    m_allPages = new QRadioButton(InLanguage(u"全ページ(&B)", u"All &pages"));
    return MakeGroup(InLanguage(u"マルチページ", u"Pages"), InRow({asRecorded, m_allPages, {}}));
}

QWidget *CBatchProcessDlg::MakeErrors()
{
    auto *stop = new QRadioButton(InLanguage(u"停止(&T)", u"S&top"));
    stop->setChecked(true);
    m_log = new QRadioButton(
        InLanguage(u"ログファイルにエラーを出力し、再生を継続(&L)", u"Write errors to the &log and go on"));
    auto *grid = new QGridLayout;
    m_logFile = MakePath(*grid, InLanguage(u"ログファイル:", u"Log file:"), InLanguage(u"参照(&R)...", u"Bro&wse..."));
    connect(m_logFile.browse, &QPushButton::clicked, this, &CBatchProcessDlg::ChooseLog);
    return MakeGroup(InLanguage(u"エラー発生時", u"When an Error Occurs"), InColumn({stop, m_log, grid}));
}

QWidget *CBatchProcessDlg::MakeAfter()
{
    auto *grid = new QGridLayout;
    m_after = new QComboBox;
    m_after->addItems({NumberedText(752), NumberedText(753), NumberedText(754)});
    grid->addWidget(MakeLabel(InLanguage(u"動作(&O):", u"&Operation:"), m_after), 0, 0);
    grid->addWidget(m_after, 0, 1, 1, 2);
    m_destination = MakePath(*grid, InLanguage(u"フォルダ:", u"Folder:"), InLanguage(u"参照(&V)...", u"B&rowse..."));
    connect(m_destination.browse, &QPushButton::clicked, this, [this] { ChooseFolder(m_destination, 756); });
    m_keepHierarchy = new QCheckBox(
        InLanguage(u"処理元のフォルダ階層を保持(&K)", u"&Keep the folder hierarchy of the original"));
    m_close = new QCheckBox(InLanguage(u"処理後に画像を閉じる(&E)", u"Clos&e the image after processing"));
    for (QCheckBox *box : {m_keepHierarchy, m_close})
        grid->addWidget(box, grid->rowCount(), 1, 1, 2);
    return MakeGroup(InLanguage(u"処理後", u"After Processing"), InColumn({grid}));
}

QWidget *CBatchProcessDlg::MakeFile()
{
    m_numbers = new QCheckBox(InLanguage(u"連番を付ける(&G)", u"With serial n&umbers"));
    m_nameFirst = new QRadioButton(InLanguage(u"固定名＋連番(&X)", u"File name + serial number"));
    m_numberFirst = new QRadioButton(InLanguage(u"連番＋固定名(&Q)", u"Serial number + file name"));
    m_nameFirst->setChecked(true);
    auto *order = InRow({m_nameFirst, m_numberFirst, {}});
    order->setContentsMargins(24, 0, 0, 0);
    m_name = new CQXCharEdit;
    m_name->setMaxLength(longestName);
    m_name->SetFileName(true);
    m_name->SetAllowEmpty(true);
    m_serial = new CQXCharEdit;
    m_serial->setMaxLength(longestNumber);
    m_serial->SetAllowEmpty(true);
    m_serial->setValidator(new QRegularExpressionValidator(QRegularExpression(u"[0-9０-９]*"_s), m_serial));
    m_serial->setAlignment(Qt::AlignRight);
    m_serial->setFixedWidth(72);
    m_nameRow = new QWidget;
    m_nameLabel = MakeLabel(InLanguage(u"ファイル名(&D):", u"File na&me:"), m_name);
    m_plus = new QLabel(InLanguage(u"＋", u"+"));
    InRow(m_nameRow, {m_nameLabel}, Space::rows, QMargins());
    m_changeType = new QCheckBox(InLanguage(u"ファイルの種類を変更する(&M)", u"Change the file t&ype"));
    m_format = new QComboBox;
    m_formatLabel = MakeLabel(InLanguage(u"ファイルの種類(&J):", u"Type:"), m_format);
    return MakeGroup(InLanguage(u"ファイル", u"File"),
                     InColumn({m_numbers, order, m_nameRow, m_changeType, InRow({m_formatLabel, {m_format, 1}})}));
}

// ---- What they hold

void CBatchProcessDlg::ShowOptions()
{
    m_ignoreOpen->setChecked(m_option.ignoreOpenCommand);
    m_ignoreSaveAs->setChecked(m_option.ignoreSaveAsCommand);
    m_hideDialogs->setChecked(m_option.hideSettingDialogs);
    m_sourceKind->setCurrentIndex(std::min(int(m_option.sourceKind), m_sourceKind->count() - 1));
    m_source.path = m_option.sourceFolder;
    m_subfolders->setChecked(m_option.includeSubfolders);
    m_allPages->setChecked(m_option.allPages);
    m_after->setCurrentIndex(m_option.afterProcessing);
    m_destination.path = m_option.destFolder;
    m_keepHierarchy->setChecked(m_option.keepFolderHierarchy);
    m_close->setChecked(m_option.closeAfterProcessing);
    m_numbers->setChecked(m_option.namingMode != BatchOptions::KeepName);
    (m_option.namingMode == BatchOptions::NumberAndName ? m_numberFirst : m_nameFirst)->setChecked(true);
    m_name->setText(m_option.fixedName);
    m_serial->setText(m_option.serialStart);
    m_changeType->setChecked(m_option.changeFileType);
    if (const int format = m_format->findData(QVariantList{m_option.format.plugin, m_option.format.element});
        format >= 0)
        m_format->setCurrentIndex(format);
    m_log->setChecked(m_option.errorMode == BatchOptions::Log);
    m_logFile.path = m_option.logFile;
}

void CBatchProcessDlg::FillActions(const QString &chosen)
{
    m_actions->clear();
    for (const QString &name : m_engine.actions.QueryActions())
        m_actions->addItem(name, Action);
    m_actions->insertSeparator(m_actions->count());
    m_actions->addItem(NumberedText(316), Import);
    m_actions->setCurrentIndex(std::max(0, m_actions->findText(chosen, Qt::MatchFixedString)));
}

void CBatchProcessDlg::FillFormats()
{
    const FormatRegistry &registry = m_engine.plugins.formats();
    for (const FormatElement &format : registry.formats())
        if (format.canSave())
            m_format->addItem(u"%1 (*%2)"_s.arg(format.name.in(), format.extensions.join(u";*"_s)),
                              QVariantList{format.plugin, format.number});
}

void CBatchProcessDlg::ChooseFolder(PathField &field, int prompt)
{
    // Before anything is chosen, beside the image that the user has in front.
    const QString image = m_engine.images.GetImageFilePath(m_engine.images.GetActiveImage());
    QString start = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    for (const QString &near : {field.path, m_source.path, image.isEmpty() ? image : QFileInfo(image).path()})
        if (QFileInfo(near).isDir()) {
            start = near;
            break;
        }
    const QString folder = BrowseForFolder(this, start, {}, NumberedText(prompt));
    if (!folder.isEmpty())
        field.path = folder;
    Follow();
}

void CBatchProcessDlg::ChooseLog()
{
    FileDialogRequest request;
    request.save = true;
    request.title = InLanguage(u"ログファイル", u"Log File");
    request.filters = NumberedText(757);
    const QFileInfo before(m_logFile.path);
    request.folder = m_logFile.path.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)
                                              : before.path();
    request.name = m_logFile.path.isEmpty() ? u"logfile.txt"_s : before.fileName();
    if (const QString path = PromptFileName(this, request); !path.isEmpty())
        m_logFile.path = path;
    Follow();
}

void CBatchProcessDlg::ShowPath(const PathField &field, bool needed, int hint)
{
    for (QWidget *part : std::initializer_list<QWidget *>{field.label, field.shown, field.browse})
        part->setEnabled(needed);
    const QString shown = field.path.isEmpty() ? (needed ? NumberedText(hint) : QString())
                                               : QDir::toNativeSeparators(field.path);
    field.shown->setToolTip(shown);
    field.shown->setText(field.path.isEmpty() ? shown
                                              : field.shown->fontMetrics().elidedText(
                                                    shown, Qt::ElideMiddle, std::max(pathWidth, field.shown->width())));
}

// What comes first in the name stands first.
void CBatchProcessDlg::ArrangeNameFields()
{
    auto *row = static_cast<QHBoxLayout *>(m_nameRow->layout());
    QWidget *const parts[] = {m_nameFirst->isChecked() ? m_name : m_serial, m_plus,
                              m_nameFirst->isChecked() ? m_serial : m_name};
    QWidget *before = m_numberFirst;
    for (QWidget *part : parts) {
        row->removeWidget(part);
        row->addWidget(part, part == m_name);
        if (part != m_plus) {
            setTabOrder(before, part);
            before = part;
        }
    }
}

void CBatchProcessDlg::Follow()
{
    const bool folder = m_sourceKind->currentIndex() == BatchOptions::Folder;
    const int after = m_after->currentIndex();
    const bool saves = after != BatchOptions::Nothing, elsewhere = after == BatchOptions::SaveElsewhere;
    ShowPath(m_source, folder, 747);
    ShowPath(m_destination, elsewhere, 747);
    ShowPath(m_logFile, m_log->isChecked(), 748);
    m_subfolders->setEnabled(folder);
    m_keepHierarchy->setEnabled(folder && elsewhere);
    m_numbers->setEnabled(saves);
    m_changeType->setEnabled(saves);
    const bool numbers = saves && m_numbers->isChecked(), type = saves && m_changeType->isChecked();
    for (QWidget *part : std::initializer_list<QWidget *>{m_nameFirst, m_numberFirst, m_nameRow})
        part->setEnabled(numbers);
    m_formatLabel->setEnabled(type);
    m_format->setEnabled(type);
    ArrangeNameFields();
    m_ok->setEnabled(!(folder && m_source.path.isEmpty()) && !(elsewhere && m_destination.path.isEmpty()) &&
                     !(m_log->isChecked() && m_logFile.path.isEmpty()));
}

void CBatchProcessDlg::accept()
{
    if (m_nameRow->isEnabled() && !(m_serial->Validate() && m_name->Validate()))
        return;
    BatchOptions &option = m_option;
    option.actionName = m_actions->currentText();
    option.ignoreOpenCommand = m_ignoreOpen->isChecked();
    option.ignoreSaveAsCommand = m_ignoreSaveAs->isChecked();
    option.hideSettingDialogs = m_hideDialogs->isChecked();
    option.sourceKind = BatchOptions::Source(m_sourceKind->currentIndex());
    option.sourceFolder = m_source.path;
    option.includeSubfolders = m_subfolders->isChecked();
    option.allPages = m_allPages->isChecked();
    option.afterProcessing = BatchOptions::After(m_after->currentIndex());
    option.destFolder = m_destination.path;
    option.keepFolderHierarchy = m_keepHierarchy->isEnabled() && m_keepHierarchy->isChecked();
    option.closeAfterProcessing = m_close->isChecked();
    option.namingMode = !m_nameRow->isEnabled()    ? BatchOptions::KeepName
                        : m_nameFirst->isChecked() ? BatchOptions::NameAndNumber
                                                   : BatchOptions::NumberAndName;
    option.fixedName = m_name->GetNormalizedText();
    option.serialStart.clear();
    for (const QChar digit : m_serial->GetNormalizedText()) // also typed at full width
        option.serialStart += QChar(u'0' + digit.digitValue());
    if (option.serialStart.isEmpty())
        option.serialStart = u"1"_s;
    option.changeFileType = m_format->isEnabled();
    const QVariantList format = m_format->currentData().toList();
    option.format = {format.value(0).toString(), format.value(1).toInt()};
    option.errorMode = m_log->isChecked() ? BatchOptions::Log : BatchOptions::Stop;
    option.logFile = m_logFile.path;
    QDialog::accept();
}

} // namespace retouch
