/*
 * Shows facts about the program, the system and its folders, and copies them as text. The
 * constructor gathers them once into m_rows, and both the form and GetText read from there, so the
 * copy matches what is shown. Nothing is refreshed while the dialog is open.
 */
#include "common/SystemInfoDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/ProgramTitle.h"
#include "platform/Folders.h"
#include "platform/Language.h"

#include <QApplication>
#include <QClipboard>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QPrinterInfo>
#include <QPushButton>
#include <QScreen>
#include <QStorageInfo>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {

QString screens()
{
    QStringList texts;
    for (const QScreen *screen : QGuiApplication::screens()) {
        // Qt gives sizes in scaled units; the ratio turns them back into pixels: 1280 × 720 at 1.5
        // is 1920 × 1080.
        const QSize size = screen->size() * screen->devicePixelRatio();
        texts += u"%1 × %2"_s.arg(size.width()).arg(size.height());
    }
    return texts.join(InLanguage(u"、", u", "));
}

} // namespace

CSystemInfoDlg::CSystemInfoDlg(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(InLanguage(u"システム情報", u"System Information"));
    // The free space below is that of the disk with the settings folder, in units of 2^30 bytes:
    // 1610612736 bytes show as 1.5 GB.
    const QStorageInfo disk(Folders::user());
    const QStringList printers = QPrinterInfo::availablePrinterNames();
    m_rows = {
        {InLanguage(u"プログラム", u"Program"), u"%1 %2"_s.arg(ProgramName(), QCoreApplication::applicationVersion())},
        {InLanguage(u"システム", u"System"),
         u"%1 (%2)"_s.arg(QSysInfo::prettyProductName(), QSysInfo::currentCpuArchitecture())},
        {u"Qt"_s, QString::fromLatin1(qVersion())},
        {InLanguage(u"プロセッサ", u"Processors"), InLanguage(u"%1個", u"%1").arg(QThread::idealThreadCount())},
        {InLanguage(u"画面", u"Screens"), screens()},
        {InLanguage(u"プリンタ", u"Printers"),
         printers.isEmpty() ? InLanguage(u"なし", u"None") : printers.join(InLanguage(u"、", u", "))},
        {InLanguage(u"設定のフォルダ", u"Settings"), Folders::user()},
        {InLanguage(u"データのフォルダ", u"Data"), Folders::data()},
        {InLanguage(u"空き容量", u"Free space"), u"%1 GB"_s.arg(double(disk.bytesAvailable()) / (1 << 30), 0, 'f', 1)},
    };
    auto *form = new QFormLayout;
    form->setHorizontalSpacing(Space::around);
    for (const auto &[label, text] : m_rows) {
        auto *value = new QLabel(text);
        value->setTextInteractionFlags(Qt::TextSelectableByMouse);
        form->addRow(label + u':', value);
    }
    QDialogButtonBox *buttons = MakeOk(this);
    QPushButton *copy = buttons->addButton(InLanguage(u"コピー", u"Copy"), QDialogButtonBox::ActionRole);
    // An auto-default button becomes the default when it gets the focus; this one leaves Enter to
    // the other button.
    copy->setAutoDefault(false);
    connect(copy, &QPushButton::clicked, this, [this] { QApplication::clipboard()->setText(GetText()); });
    auto *layout = MakeColumn(this, {form, buttons});
    // The window follows the size of its contents and cannot be resized by hand.
    layout->setSizeConstraint(QLayout::SetFixedSize);
}

QString CSystemInfoDlg::GetText() const
{
    QString text;
    // Both strings go into one arg() call, so a "%2" inside a label is not replaced. Each row ends
    // with a line break, the last one too.
    for (const auto &[label, value] : m_rows)
        text += u"%1: %2\n"_s.arg(label, value);
    return text;
}
