/*
 * Asks where moved files are now, shows and sets what a group of files has in common, and asks for
 * a sort order. The path and sort dialogs change no files themselves: they hold the answer for the
 * caller to read through GetChosen and GetFolder, or GetKeys. The properties dialog does its own
 * work in accept() and stays open if a file refuses the change. In the path and sort dialogs the
 * fields depend on one another, so an update step runs when a choice changes.
 */
#include "album/dialogs/FileDialogs.h"
#include "album/dialogs/Notice.h"
#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"

#include <QCheckBox>
#include <QDateTime>
#include <QFileInfo>
#include <QFormLayout>
#include <QLabel>
#include <QLocale>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int pathWidth = 420;

QLabel *value(const QString &text)
{
    auto *label = new QLabel(text);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    label->setWordWrap(true);
    return label;
}

// Looks at the owner's flag alone. The constructor's count and accept() share this test, so the
// box and the change agree on what read-only means.
bool isReadOnly(const QString &file)
{
    return !(QFile::permissions(file) & QFile::WriteOwner);
}

} // namespace

// ---- Moved files

CEditChangePath::CEditChangePath(const std::vector<MovedFolder> &moved, QWidget *parent)
    : QDialog(parent), m_moved(new QComboBox), m_folder(new QLineEdit)
{
    setWindowTitle(u"一括パス変更"_s);
    auto *what = new QLabel(u"移動したファイルの新しい場所を選択してください。ファイル自体は変更されません。"_s);
    what->setForegroundRole(QPalette::PlaceholderText);
    m_folder->setMinimumWidth(pathWidth);
    // The bare folder goes along as item data, because the visible text also carries the number of
    // files and could not serve as a path.
    for (const MovedFolder &each : moved)
        m_moved->addItem(u"%1（%2点）"_s.arg(each.folder).arg(each.items.size()), each.folder);
    m_moved->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    m_moved->setEnabled(moved.size() > 1);
    QPushButton *browse = MakeButton(u"参照(&B)..."_s);
    connect(browse, &QPushButton::clicked, this, [this] {
        if (const QString folder = BrowseForFolder(this, m_folder->text()); !folder.isEmpty())
            m_folder->setText(folder);
    });
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(Space::around);
    fields->addRow(u"変更前パス(&O):"_s, m_moved);
    fields->addRow(MakeLabel(u"変更後パス(&N):"_s, m_folder), InRow({{m_folder, 1}, browse}, Space::rows));
    QDialogButtonBox *buttons = MakeOkCancel(this);
    InColumn(this, {what, fields, buttons});
    // OK needs a folder that exists and differs from the old one. As the old folder itself is
    // proposed, OK starts disabled.
    const auto update = [this, ok = buttons->button(QDialogButtonBox::Ok)] {
        ok->setEnabled(GetFolder() != m_moved->currentData().toString() && QFileInfo(GetFolder()).isDir());
    };
    const auto propose = [this] { m_folder->setText(m_moved->currentData().toString()); };
    connect(m_moved, &QComboBox::currentIndexChanged, this, propose);
    // Fills in the first folder before textChanged is connected, so the single update() below sets
    // the first state of OK.
    propose();
    connect(m_folder, &QLineEdit::textChanged, this, update);
    update();
}

// ---- Properties

CFileProperty::CFileProperty(const QStringList &files, QWidget *parent)
    : QDialog(parent), m_files(files), m_readOnly(new QCheckBox(u"読み取り専用(&R)"_s))
{
    setWindowTitle(u"ファイルのプロパティ"_s);
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(Space::around);
    qint64 bytes = 0;
    for (const QString &file : files)
        bytes += QFileInfo(file).size();
    if (files.size() == 1) {
        const QFileInfo file(files.first());
        // A file system that does not record when a file was made gives an invalid time, shown as
        // a dash.
        const auto date = [](const QDateTime &time) {
            return time.isValid() ? time.toString(u"yyyy年MM月dd日"_s) : u"-"_s;
        };
        fields->addRow(u"ファイル名:"_s, value(file.fileName()));
        fields->addRow(u"場所:"_s, value(file.path()));
        fields->addRow(u"作成日時:"_s, value(date(file.birthTime())));
        fields->addRow(u"更新日時:"_s, value(date(file.lastModified())));
    } else {
        fields->addRow(u"ファイル数:"_s, value(QString::number(files.size())));
    }
    // Traditional units step by 1024: 1536 bytes come out as 1.5 kB.
    fields->addRow(u"サイズ:"_s, value(QLocale().formattedDataSize(bytes, 1, QLocale::DataSizeTraditionalFormat)));
    fields->addRow(u"ファイル属性:"_s, m_readOnly);

    // One box speaks for all files. Of three files, none read-only leaves it empty, three tick it,
    // and one or two give the third state, which accept() takes as "leave alone".
    const auto readOnly = std::ranges::count_if(files, isReadOnly);
    m_readOnly->setCheckState(readOnly == 0              ? Qt::Unchecked
                              : readOnly == files.size() ? Qt::Checked
                                                         : Qt::PartiallyChecked);
    // Setting the third state also made the box cycle through it. After the first click, which
    // ticks a mixed box, further clicks just switch between on and off.
    connect(m_readOnly, &QCheckBox::clicked, this, [this] { m_readOnly->setTristate(false); });
    InColumn(this, {fields, MakeOkCancel(this)});
    setMinimumWidth(pathWidth);
}

// Changes the files whose state differs from the box. After a failure the dialog stays open, and
// another OK skips the files already changed, since they now match the box.
void CFileProperty::accept()
{
    QStringList failed;
    if (m_readOnly->checkState() != Qt::PartiallyChecked) { // files that differ stay as they are
        const bool readOnly = m_readOnly->isChecked();
        constexpr QFile::Permissions writing = QFile::WriteOwner | QFile::WriteUser | QFile::WriteGroup |
                                               QFile::WriteOther;
        for (const QString &file : m_files) {
            if (isReadOnly(file) == readOnly)
                continue;
            const QFile::Permissions now = QFile::permissions(file);
            // Read-only takes away every write flag: rw-rw-r-- becomes r--r--r--. The way back
            // gives writing to the owner only, rw-r--r--, as the group's former right is not kept
            // anywhere.
            if (!QFile::setPermissions(file, readOnly ? now & ~writing : now | QFile::WriteOwner | QFile::WriteUser))
                failed += file;
        }
    }
    if (failed.isEmpty())
        QDialog::accept();
    else
        TellOfFiles(this, u"次のファイルの属性を設定できません。使用中であるか、書き込み禁止になっています。"_s,
                    failed);
}

// ---- Order

CFileSortDlg::CFileSortDlg(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(u"ソート"_s);
    auto *rows = InColumn(this, {new QLabel(u"ソート条件を指定してください。"_s)});
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(Space::around);
    for (const QString &title : {u"第1キー(&F):"_s, u"第2キー(&S):"_s, u"第3キー(&T):"_s}) {
        const Row row{new QComboBox, new QComboBox};
        row.field->setMinimumWidth(180);
        row.order->addItems({u"昇順"_s, u"降順"_s});
        fields->addRow(MakeLabel(title, row.field), InRow({row.field, row.order}, Space::rows));
        connect(row.field, &QComboBox::currentIndexChanged, this, &CFileSortDlg::Refill);
        m_rows.push_back(row);
    }
    rows->addLayout(fields);
    rows->addWidget(MakeOkCancel(this));
    // Has to wait until all three rows are in m_rows, as it reads m_rows[1]. The field lists were
    // empty so far, so none of the connections has fired. It leaves the first key on ファイル名 and the
    // others on （なし）.
    Refill();
}

// Each list offers what the others have not taken. The third key needs the second.
void CFileSortDlg::Refill()
{
    static const std::pair<QString, SortField> names[] = {
        {u"ファイル名"_s, SortField::Filename},
        {u"ファイル形式"_s, SortField::Extension},
        {u"ファイルサイズ"_s, SortField::FileSize},
        {u"ファイル日付"_s, SortField::Stamp},
    };
    // The （なし） entry carries no data, so an invalid QVariant means that a row has no key.
    const bool second = m_rows[1].field->currentData().isValid();
    for (size_t i = 0; i < m_rows.size(); ++i) {
        QComboBox &list = *m_rows[i].field;
        const QVariant chosen = i == 2 && !second ? QVariant() : list.currentData();
        // Clearing and filling the list would signal changed indexes and call Refill again from
        // within itself.
        const QSignalBlocker quiet(&list);
        list.clear();
        if (i > 0)
            list.addItem(u"（なし）"_s);
        for (const auto &[name, field] : names) {
            const bool taken = std::ranges::any_of(m_rows, [&, field = int(field)](const Row &row) {
                return row.field != &list && row.field->currentData().isValid() && row.field->currentData() == field;
            });
            if (!taken)
                list.addItem(name, int(field));
        }
        // The rebuilt list may hold the former choice at another index, so it is looked up by its
        // data. If it is gone, the first entry is taken.
        list.setCurrentIndex(chosen.isValid() ? std::max(0, list.findData(chosen)) : 0);
        list.setEnabled(i < 2 || second);
        m_rows[i].order->setEnabled(list.currentData().isValid());
    }
}

// Gives the keys from first to third and leaves out rows on （なし）. The flag is true for 降順, the
// second entry: ファイルサイズ with 降順 gives {SortField::FileSize, true}.
std::vector<SortKey> CFileSortDlg::GetKeys() const
{
    std::vector<SortKey> keys;
    for (const Row &row : m_rows) {
        if (const QVariant field = row.field->currentData(); field.isValid())
            keys.push_back({SortField(field.toInt()), row.order->currentIndex() == 1});
    }
    return keys;
}

} // namespace album
