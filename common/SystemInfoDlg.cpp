#include "common/SystemInfoDlg.h"

#include "common/Look.h"
#include "common/PrinterInfo.h"
#include "common/ProgramTitle.h"
#include "platform/Folders.h"

#include <QApplication>
#include <QClipboard>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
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
        const QSize size = screen->size() * screen->devicePixelRatio();
        texts += u"%1 × %2"_s.arg(size.width()).arg(size.height());
    }
    return texts.join(u"、"_s);
}

} // namespace

CSystemInfoDlg::CSystemInfoDlg(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(u"システム情報"_s);
    const QStorageInfo disk(Folders::user());
    const QStringList printers = CPrinterInfo::EnumPrinterNames();
    m_rows = {
        {u"プログラム"_s, u"%1 %2"_s.arg(ProgramName(), QCoreApplication::applicationVersion())},
        {u"システム"_s, u"%1 (%2)"_s.arg(QSysInfo::prettyProductName(), QSysInfo::currentCpuArchitecture())},
        {u"Qt"_s, QString::fromLatin1(qVersion())},
        {u"プロセッサ"_s, u"%1個"_s.arg(QThread::idealThreadCount())},
        {u"画面"_s, screens()},
        {u"プリンタ"_s, printers.isEmpty() ? u"なし"_s : printers.join(u"、"_s)},
        {u"設定のフォルダ"_s, Folders::user()},
        {u"データのフォルダ"_s, Folders::data()},
        {u"空き容量"_s, u"%1 GB"_s.arg(double(disk.bytesAvailable()) / (1 << 30), 0, 'f', 1)},
    };
    auto *form = new QFormLayout;
    form->setHorizontalSpacing(Space::around);
    for (const auto &[label, text] : m_rows) {
        auto *value = new QLabel(text);
        value->setTextInteractionFlags(Qt::TextSelectableByMouse);
        form->addRow(label + u':', value);
    }
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    QPushButton *copy = buttons->addButton(u"コピー"_s, QDialogButtonBox::ActionRole);
    copy->setAutoDefault(false);
    connect(copy, &QPushButton::clicked, this, [this] { QApplication::clipboard()->setText(GetText()); });
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    layout->setSpacing(Space::around);
    layout->addLayout(form);
    layout->addWidget(buttons);
    layout->setSizeConstraint(QLayout::SetFixedSize);
}

QString CSystemInfoDlg::GetText() const
{
    QString text;
    for (const auto &[label, value] : m_rows)
        text += u"%1: %2\n"_s.arg(label, value);
    return text;
}
