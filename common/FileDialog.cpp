#include "common/FileDialog.h"

#include "common/Look.h"
#include "common/Messages.h"
#include "platform/Folders.h"
#include "platform/Language.h"
#include "platform/Paths.h"

#include <QAbstractItemView>
#include <QCheckBox>
#include <QComboBox>
#include <QCompleter>
#include <QFileIconProvider>
#include <QFileSystemModel>
#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QMimeDatabase>
#include <QMutex>
#include <QPointer>
#include <QSplitter>
#include <QStandardPaths>
#include <QStyledItemDelegate>
#include <QThreadPool>
#include <QTreeView>
#include <QUrl>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize previewSize(220, 160);

QString existingFolder(const QString &folder)
{
    for (const QString &place : {folder, Folders::documents()}) {
        if (QDir::isAbsolutePath(place) && QFileInfo(place).isDir()) // a new board lies in "."
            return place;
    }
    return QDir::homePath(); // the name of a missing folder would stand in the field for the file
}

// The toolkit would read files to find out what they are, in a window that waits for them: the name alone has to do.
class FileKinds : public QFileIconProvider
{
    static QMimeType KindByName(const QFileInfo &file)
    {
        return QMimeDatabase().mimeTypeForFile(file, QMimeDatabase::MatchExtension);
    }
    // Each time it would also search all icons of the system, and folders have thousands of files.
    QIcon icon(const QFileInfo &file) const override
    {
        const bool special = file.isRoot() || file.filePath() == QDir::homePath();
        const QString kind = special ? file.filePath() : file.isDir() ? u"/*"_s : file.suffix().toLower();
        const QMutexLocker guard(&m_guard);
        if (!m_icons.contains(kind))
            m_icons[kind] = !file.isDir() && KindByName(file).isDefault() ? QFileIconProvider::icon(File)
                                                                          : QFileIconProvider::icon(file);
        return m_icons[kind];
    }
    QString type(const QFileInfo &file) const override
    {
        if (file.isDir())
            return InLanguage(u"フォルダ", u"Folder");
        return file.suffix().isEmpty() ? InLanguage(u"ファイル", u"File")
                                       : InLanguage(u"%1ファイル", u"%1 File").arg(file.suffix().toUpper());
    }
    using QFileIconProvider::icon;

    mutable QMutex m_guard;
    mutable QHash<QString, QIcon> m_icons;
};

// Sizes and dates as the programs write them everywhere. The toolkit takes those of the system's language.
class FileDetails : public QStyledItemDelegate
{
public:
    enum Column { Name, Size, Kind, Date };
    using QStyledItemDelegate::QStyledItemDelegate;

protected:
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        const auto *files = qobject_cast<const QFileSystemModel *>(index.model());
        if (files && index.column() == Date)
            option->text = files->lastModified(index).toString(u"yyyy/MM/dd HH:mm"_s);
        else if (files && index.column() == Size && !files->isDir(index))
            option->text = QLocale(QLocale::Japanese).toString((files->size(index) + 1023) / 1024) + u" KB"_s;
    }
};

void describeFiles(QFileDialog &dialog)
{
    dialog.setIconProvider(&KindsOfFiles());
    if (auto *columns = dialog.findChild<QTreeView *>()) {
        auto *details = new FileDetails(&dialog);
        columns->setItemDelegateForColumn(FileDetails::Size, details);
        columns->setItemDelegateForColumn(FileDetails::Date, details);
        columns->header()->setStretchLastSection(false);
        columns->header()->setSectionResizeMode(FileDetails::Name, QHeaderView::Stretch); // what people look for
        columns->header()->resizeSection(FileDetails::Size, 82);
        columns->header()->resizeSection(FileDetails::Kind, 90);
        columns->header()->resizeSection(FileDetails::Date, 116);
    }
}

} // namespace

QFileIconProvider &KindsOfFiles()
{
    static auto &kinds = *new FileKinds; // stays: icons cannot be freed after the application
    return kinds;
}

CFileDlg::CFileDlg(QWidget *owner, const FileDialogRequest &request)
    : QFileDialog(owner, request.title, existingFolder(request.folder)), m_request(request)
{
    setOptions(DontUseNativeDialog | DontConfirmOverwrite | DontUseCustomDirectoryIcons | HideNameFilterDetails);
    setAcceptMode(request.save ? AcceptSave : AcceptOpen);
    setFileMode(request.save ? AnyFile : request.several ? ExistingFiles : ExistingFile);
    setViewMode(Detail);
    describeFiles(*this);

    // Pairs of a title and its patterns. The toolkit wants the patterns in brackets behind the title, and hides these.
    // Where they are few, the title tells them.
    constexpr int mostTold = 4;
    QStringList titles;
    const QStringList parts = request.filters.split(u'|');
    for (qsizetype i = 0; i + 1 < parts.size() && !parts[i].isEmpty(); i += 2) {
        const QStringList patterns = parts[i + 1].split(u';', Qt::SkipEmptyParts);
        const qsizetype bracket = parts[i].lastIndexOf(u'(');
        const QString title = (bracket > 0 ? parts[i].left(bracket) : parts[i]).trimmed(),
                      all = u" (%1)"_s.arg(patterns.join(u' '));
        titles << title + (patterns.size() <= mostTold ? all : QString()) + all;
        m_patterns << patterns;
    }
    if (!titles.isEmpty()) {
        setNameFilters(titles);
        selectNameFilter(titles[std::clamp<qsizetype>(request.filter, 0, titles.size() - 1)]);
    }
    if (!request.name.isEmpty())
        selectFile(request.name);
    if (request.save)
        connect(findChild<QLineEdit *>(u"fileNameEdit"_s), &QLineEdit::textEdited, this, &CFileDlg::followName);
    QList<QUrl> places;
    for (const auto place : {QStandardPaths::DocumentsLocation, QStandardPaths::PicturesLocation,
                             QStandardPaths::DesktopLocation, QStandardPaths::HomeLocation})
        if (const QString folder = QStandardPaths::writableLocation(place); QFileInfo(folder).isDir())
            places << QUrl::fromLocalFile(folder);
    places << QUrl(u"file:"_s); // the computer itself
    for (const QString &folder : request.places)
        places << QUrl::fromLocalFile(folder);
    setSidebarUrls(places);

    if (auto *places = findChild<QSplitter *>())
        places->setSizes({130, 430});
    addSidePanel();
    if (m_request.filterChanged) {
        connect(this, &QFileDialog::filterSelected, this, [this] { m_request.filterChanged(GetFilterIndex()); });
        m_request.filterChanged(GetFilterIndex());
    }
    ResizeWithinScreen(*this, {m_request.sidePanel || m_preview ? 960 : 760, 500});
}

CFileDlg::~CFileDlg() = default;

void CFileDlg::addSidePanel()
{
    auto *grid = qobject_cast<QGridLayout *>(layout());
    if (!grid || (!m_request.sidePanel && !m_request.preview))
        return;
    auto *column = new QVBoxLayout;
    column->setContentsMargins(Space::rows, 0, 0, 0);
    if (m_request.preview) {
        m_preview = new QLabel(InLanguage(u"プレビュー", u"Preview"));
        m_preview->setFrameShape(QFrame::StyledPanel);
        m_preview->setAlignment(Qt::AlignCenter);
        m_preview->setFixedSize(previewSize + QSize(8, 8));
        m_preview->setForegroundRole(QPalette::PlaceholderText);
        m_preview->setBackgroundRole(QPalette::Base);
        m_preview->setAutoFillBackground(true);
        column->addWidget(m_preview);
        connect(this, &QFileDialog::currentChanged, this, &CFileDlg::showPreview);
    }
    if (m_request.preview && m_request.showsPreview) {
        auto *shown = new QCheckBox(InLanguage(u"プレビュー(&P)", u"&Preview"));
        shown->setChecked(*m_request.showsPreview);
        column->addWidget(shown);
        connect(shown, &QCheckBox::toggled, this, [this](bool on) {
            *m_request.showsPreview = on;
            showPreview(selectedFiles().value(0));
        });
    }
    if (m_request.sidePanel)
        column->addWidget(m_request.sidePanel);
    // The toolkit tells of files that are clicked, not of names that are typed.
    if (const auto *name = findChild<QLineEdit *>(u"fileNameEdit"_s))
        connect(name, &QLineEdit::textEdited, this, [this] { emit currentChanged(selectedFiles().value(0)); });
    column->addStretch();
    grid->addLayout(column, 0, grid->columnCount(), grid->rowCount(), 1);
}

void CFileDlg::showPreview(const QString &path)
{
    const quint64 number = ++m_previewNumber; // only the last one asked for is shown
    m_preview->setPixmap({});
    if (!QFileInfo(path).isFile() || (m_request.showsPreview && !*m_request.showsPreview))
        return m_preview->setText(InLanguage(u"プレビュー", u"Preview"));
    const qreal ratio = devicePixelRatioF();
    QThreadPool::globalInstance()->start([make = m_request.preview, path, number, ratio, self = QPointer(this)] {
        QImage image = make(path, previewSize * ratio);
        image.setDevicePixelRatio(ratio);
        QMetaObject::invokeMethod(qApp, [self, number, image] {
            if (!self || self->m_previewNumber != number)
                return;
            if (image.isNull())
                self->m_preview->setText(InLanguage(u"プレビューはありません", u"No preview"));
            else
                self->m_preview->setPixmap(QPixmap::fromImage(image));
        });
    });
}

int CFileDlg::GetFilterIndex() const
{
    const auto *kinds = findChild<QComboBox *>(u"fileTypeCombo"_s); // the toolkit gives its shortened text only
    return kinds ? std::max(0, kinds->currentIndex()) : 0;
}

int CFileDlg::filterOf(const QString &path) const
{
    const auto fits = [&](int filter) {
        const QStringList patterns = m_patterns.value(filter);
        return std::ranges::any_of(patterns, [&](const QString &pattern) {
            return pattern == u"*.*" || pattern == u"*" || path.endsWith(pattern.mid(1), Qt::CaseInsensitive);
        });
    };
    if (fits(GetFilterIndex()))
        return GetFilterIndex();
    for (int i = 0; i < m_patterns.size(); ++i)
        if (fits(i))
            return i;
    return -1;
}

// An extension that the user types decides about the kind of file.
void CFileDlg::followName(const QString &name)
{
    const int filter = filterOf(name);
    if (filter < 0 || filter == GetFilterIndex())
        return;
    findChild<QComboBox *>(u"fileTypeCombo"_s)->setCurrentIndex(filter); // selectNameFilter would change the name
    emit filterSelected(nameFilters().at(filter));
}

// What is typed counts. Who types "/photos/batch" passes a folder "/photos/b", which the toolkit goes on taking for
// chosen, as it does with the folder that is shown while the field is empty.
static void TakeTyped(const QFileDialog &dialog)
{
    auto *files = dialog.findChild<QAbstractItemView *>(u"listView"_s);
    files->selectionModel()->select(files->rootIndex(), QItemSelectionModel::Deselect | QItemSelectionModel::Rows);
    if (dialog.findChild<QLineEdit *>(u"fileNameEdit"_s)->isModified())
        files->clearSelection();
}

void CFileDlg::accept()
{
    TakeTyped(*this);
    const QStringList chosen = selectedFiles();
    if (chosen.isEmpty() || QFileInfo(chosen[0]).isDir()) {
        QFileDialog::accept();                   // opens the folder
        if (m_request.save && !chosen.isEmpty()) // where the file is to go, still under its name
            findChild<QLineEdit *>(u"fileNameEdit"_s)->setText(QFileInfo(m_request.name).fileName());
        return hideCompletions();
    }
    QString path = chosen[0];
    if (m_request.save && !m_patterns.isEmpty()) {
        const QString first = m_patterns[GetFilterIndex()].value(0);
        if (filterOf(path) < 0)
            path += first.mid(first.lastIndexOf(u'.'));
        followName(path);
    }
    QFileInfo file(path); // of no folder where "2F/3F" was meant as a name
    if (const QString fitting = FittingFileName(file.fileName()); m_request.save && fitting != file.fileName()) {
        const bool cut = AskOkCancel(
            this, InLanguage(u"'%1' は長すぎます。\n\n'%2' に切り詰めます。", u"'%1' is too long.\n\nTruncate '%2'.")
                      .arg(file.fileName(), fitting));
        path = file.path() + u'/' + fitting;
        file.setFile(path);
        findChild<QLineEdit *>(u"fileNameEdit"_s)->setText(fitting);
        if (!cut)
            return;
    }
    if (m_request.save && !CheckFileNameChars(this, file.dir().exists() ? file.fileName() : path))
        return;
    if (m_request.refuse)
        if (const QString reason = m_request.refuse(path); !reason.isEmpty()) {
            AppMessageBox(this, reason, QMessageBox::Warning);
            return;
        }
    if (m_request.save) {
        if (!ConfirmOverwrite(this, path))
            return;
        // selectFile leaves a field alone in which somebody types.
        if (path != selectedFiles().value(0))
            findChild<QLineEdit *>(u"fileNameEdit"_s)->setText(path);
    }
    hideCompletions();
    QFileDialog::accept();
}

// The list would stay open: over the field, unseen, where it takes the next click, or over the window that reads the
// file.
void CFileDlg::hideCompletions()
{
    if (const QCompleter *names = findChild<QLineEdit *>(u"fileNameEdit"_s)->completer())
        names->popup()->hide();
}

QString PromptFileName(QWidget *owner, const FileDialogRequest &request)
{
    CFileDlg dialog(owner, request);
    return dialog.exec() == QDialog::Accepted ? dialog.GetPathName() : QString();
}

namespace {

// A folder that is typed and not there yet is made.
class FolderDialog : public QFileDialog
{
public:
    using QFileDialog::QFileDialog;

protected:
    void accept() override
    {
        TakeTyped(*this);
        const QFileInfo folder(selectedFiles().value(0));
        if (!folder.exists() && folder.dir().exists()) {
            const QString question = InLanguage(u"フォルダ「%1」はありません。作成しますか？",
                                                u"There is no folder \"%1\". Make it?");
            if (!CheckFileNameChars(this, folder.fileName()) || !AskOkCancel(this, question.arg(folder.fileName())))
                return;
            if (!folder.dir().mkdir(folder.fileName())) {
                AppMessageBox(this, InLanguage(u"フォルダを作成できませんでした。", u"The folder could not be made."),
                              QMessageBox::Warning);
                return;
            }
        }
        QFileDialog::accept();
    }
};

} // namespace

QString BrowseForFolder(QWidget *owner, const QString &start, const QString &title, const QString &prompt)
{
    FolderDialog dialog(owner, title.isEmpty() ? InLanguage(u"フォルダの参照", u"Select Folder") : title,
                        existingFolder(start));
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOptions(QFileDialog::ShowDirsOnly | QFileDialog::DontUseNativeDialog);
    describeFiles(dialog);
    dialog.setLabelText(QFileDialog::FileName, InLanguage(u"フォルダ(&N):", u"Folder &name:"));
    for (const QString &part : {u"fileTypeLabel"_s, u"fileTypeCombo"_s}) // there is one kind of folders
        if (auto *widget = dialog.findChild<QWidget *>(part))
            widget->hide();
    if (!prompt.isEmpty()) {
        auto *label = new QLabel(prompt, &dialog);
        label->setWordWrap(true);
        label->setContentsMargins(Space::around, Space::around, Space::around, 0);
        dialog.layout()->setMenuBar(label); // the place above everything else
    }
    return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}
