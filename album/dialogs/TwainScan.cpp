/*
 * Lets the user set up a scan and turns the fields into a ScanRequest. The choice of a device
 * drives the rest: ShowOptions asks it for its sources and modes and refills both lists. Those
 * show Japanese words but keep the device's own words as data, and it is these that go into the
 * request.
 */
#include "album/dialogs/TwainScan.h"

#include "common/DialogParts.h"
#include "common/LongWork.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"

#include <QComboBox>
#include <QFormLayout>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int fieldWidth = 260;

// Devices speak English.
QString inJapanese(const QString &text)
{
    static const std::pair<QString, QString> words[] = {
        {u"Color"_s, u"カラー"_s},         {u"Gray"_s, u"グレースケール"_s},
        {u"Lineart"_s, u"白黒"_s},         {u"Flatbed"_s, u"原稿台"_s},
        {u"ADF"_s, u"自動原稿送り装置"_s}, {u"Automatic Document Feeder"_s, u"自動原稿送り装置"_s},
    };
    // Case is ignored, and a word missing from the table is shown as the device gives it.
    for (const auto &[foreign, own] : words) {
        if (text.compare(foreign, Qt::CaseInsensitive) == 0)
            return own;
    }
    return text;
}

void fill(QComboBox &list, const QStringList &values)
{
    list.clear();
    for (const QString &value : values)
        list.addItem(inJapanese(value), value);
    // A list with one entry or none offers no choice and is disabled.
    list.setEnabled(list.count() > 1);
}

} // namespace

CTwainScan::CTwainScan(const std::vector<ScannerDevice> &devices, const QString &chosen, QWidget *parent)
    : CDialog2(parent), m_devices(new QComboBox), m_modes(new QComboBox), m_sources(new QComboBox),
      m_resolution(new CNumEdit)
{
    setWindowTitle(u"スキャナから登録"_s);
    for (const ScannerDevice &device : devices)
        m_devices->addItem(device.name, device.id);
    // findData gives -1 when the chosen scanner is not among the devices; the first one is taken
    // then.
    m_devices->setCurrentIndex(std::max(0, m_devices->findData(chosen)));
    m_devices->setMinimumWidth(fieldWidth);
    m_resolution->SetDecimals(0);
    m_resolution->SetRange(50, 1200);
    m_resolution->SetStep(50);
    m_resolution->SetUnit(u"dpi"_s);
    m_resolution->SetValue(300);
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(Space::around);
    fields->addRow(u"スキャナ(&S):"_s, m_devices);
    fields->addRow(u"読み取り元(&F):"_s, m_sources);
    fields->addRow(u"色(&C):"_s, m_modes);
    fields->addRow(u"解像度(&D):"_s, m_resolution);
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(fields);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    buttons->button(QDialogButtonBox::Ok)->setText(u"読み取り"_s);
    rows->addWidget(buttons);
    // Connected after the list is filled and its index set, so that the devices aren't asked while
    // it is being built. ShowOptions then runs once for the chosen one.
    connect(m_devices, &QComboBox::currentIndexChanged, this, &CTwainScan::ShowOptions);
    ShowOptions();
}

void CTwainScan::ShowOptions()
{
    Result<ScannerOptions> options = ScannerOptions();
    const QString device = m_devices->currentData().toString();
    LongWork work(true);
    // The callback is asked whether to go on, so cancelling the work ends the query.
    work.RunBeside([&] { options = AskScanner(device, [&work] { return !work.IsCancelled(); }); });
    // Cancelling is the user's own wish and shows no error. After a failure the empty options
    // still go into the lists, so nothing of the previous device stays there.
    if (!options && !work.IsCancelled())
        ShowError(this, options.error());
    const ScannerOptions known = options.value_or({});
    fill(*m_sources, known.sources);
    fill(*m_modes, known.modes);
    // Filling has chosen the first mode; colour is preferred where the device has it.
    if (const int colour = m_modes->findData(u"Color"_s); colour >= 0)
        m_modes->setCurrentIndex(colour);
}

ScanRequest CTwainScan::GetRequest() const
{
    // The values go by position, and the mode comes before the source, unlike the rows of the
    // dialog. Both are strings, so the compiler wouldn't notice a swap.
    return {m_devices->currentData().toString(),
            m_modes->currentData().toString(),
            m_sources->currentData().toString(),
            m_resolution->GetInt(),
            {},
            {}};
}

} // namespace album
