#include "common/ScanDlg.h"

#include "common/Dialog2.h"
#include "common/DialogParts.h"
#include "common/LongWork.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/StatusProgress.h"
#include "platform/Language.h"

#include <QComboBox>
#include <QFormLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int fieldWidth = 260;

// Devices speak English.
QString shown(const QString &text)
{
    static const std::pair<QString, QString> words[] = {
        {u"Color"_s, u"カラー"_s},         {u"Gray"_s, u"グレースケール"_s},
        {u"Lineart"_s, u"白黒"_s},         {u"Flatbed"_s, u"原稿台"_s},
        {u"ADF"_s, u"自動原稿送り装置"_s}, {u"Automatic Document Feeder"_s, u"自動原稿送り装置"_s},
    };
    for (const auto &[foreign, own] : words)
        if (GetLanguage() == Language::Japanese && text.compare(foreign, Qt::CaseInsensitive) == 0)
            return own;
    return text;
}

void fill(QComboBox &list, const QStringList &values)
{
    list.clear();
    for (const QString &value : values)
        list.addItem(shown(value), value);
    list.setEnabled(list.count() > 1);
}

class CTwainScan : public CDialog2
{
public:
    CTwainScan(const std::vector<ScannerDevice> &devices, const QString &chosen, QWidget *parent);

    ScanRequest GetRequest() const;

private:
    void ShowOptions();

    QComboBox *m_devices, *m_modes, *m_sources;
    CNumEdit *m_resolution;
};

// False: stopped.
bool beside(StatusProgress &progress, const QString &text, const std::function<void(const GoOn &)> &work)
{
    const StatusWork shown(progress, text, 1);
    LongWork waiting(true);
    waiting.RunBeside([&] { work([&waiting] { return !waiting.IsCancelled(); }); });
    return !waiting.IsCancelled();
}

CTwainScan::CTwainScan(const std::vector<ScannerDevice> &devices, const QString &chosen, QWidget *parent)
    : CDialog2(parent), m_devices(new QComboBox), m_modes(new QComboBox), m_sources(new QComboBox),
      m_resolution(new CNumEdit({50, 1200}, u"dpi"_s))
{
    setWindowTitle(InLanguage(u"スキャナから取り込み", u"Scan"));
    for (const ScannerDevice &device : devices)
        m_devices->addItem(device.name, device.id);
    m_devices->setCurrentIndex(std::max(0, m_devices->findData(chosen)));
    m_devices->setMinimumWidth(fieldWidth);
    m_resolution->SetStep(50);
    m_resolution->SetValue(300);
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(Space::around);
    fields->addRow(InLanguage(u"スキャナ(&S):", u"&Scanner:"), m_devices);
    fields->addRow(InLanguage(u"読み取り元(&F):", u"S&ource:"), m_sources);
    fields->addRow(InLanguage(u"色(&C):", u"&Color:"), m_modes);
    fields->addRow(InLanguage(u"解像度(&D):", u"&Resolution:"), m_resolution);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    buttons->button(QDialogButtonBox::Ok)->setText(InLanguage(u"読み取り", u"Scan"));
    InColumn(this, {fields, buttons});
    connect(m_devices, &QComboBox::currentIndexChanged, this, &CTwainScan::ShowOptions);
    ShowOptions();
}

void CTwainScan::ShowOptions()
{
    Result<ScannerOptions> options = ScannerOptions();
    const QString device = m_devices->currentData().toString();
    LongWork work(true);
    work.RunBeside([&] { options = AskScanner(device, [&work] { return !work.IsCancelled(); }); });
    if (!options && !work.IsCancelled())
        ShowError(this, options.error());
    const ScannerOptions known = options.value_or({});
    fill(*m_sources, known.sources);
    fill(*m_modes, known.modes);
    if (const int colour = m_modes->findData(u"Color"_s); colour >= 0)
        m_modes->setCurrentIndex(colour);
}

ScanRequest CTwainScan::GetRequest() const
{
    return {m_devices->currentData().toString(),
            m_modes->currentData().toString(),
            m_sources->currentData().toString(),
            m_resolution->GetInt(),
            {},
            {}};
}

} // namespace

std::optional<ScanRequest> AskForScan(QWidget *owner, StatusProgress &progress, const QString &lastDevice)
{
    Result<std::vector<ScannerDevice>> devices = std::vector<ScannerDevice>();
    if (!beside(progress, InLanguage(u"スキャナを探しています...", u"Looking for scanners..."),
                [&](const GoOn &goOn) { devices = FindScanners(goOn); }))
        return {};
    if (!devices || devices->empty()) {
        AppMessageBox(owner,
                      devices ? InLanguage(u"スキャナが見つかりません。\n電源と接続を確かめてください。",
                                           u"No scanner was found.\nCheck its power and its cable.")
                              : devices.error().text,
                      QMessageBox::Warning);
        return {};
    }
    CTwainScan dialog(*devices, lastDevice, owner);
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.GetRequest()) : std::nullopt;
}

// What was read before it was stopped is kept.
Result<QStringList> ScanBeside(StatusProgress &progress, const ScanRequest &request, QString *failure)
{
    Result<QStringList> pages = QStringList();
    beside(progress, InLanguage(u"スキャナから読み取り中...", u"Scanning..."),
           [&](const GoOn &goOn) { pages = ScanPages(request, goOn, failure); });
    return pages;
}
