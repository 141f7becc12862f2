#include "common/ProgressDlg.h"

#include "common/Look.h"
#include "platform/Language.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QHBoxLayout>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

CProgressDlg::CProgressDlg(QWidget *owner, const QString &caption)
    : QDialog(owner, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint), m_bar(new QProgressBar),
      m_percent(new QLabel(u"0%"_s)), m_cancel(new QPushButton(InLanguage(u"キャンセル", u"Cancel")))
{
    setWindowTitle(caption.isEmpty() ? InLanguage(u"処理中", u"Working") : caption);
    auto *rows = new QVBoxLayout(this);
    m_bar->setTextVisible(false);
    m_bar->setMinimumWidth(320);
    m_bar->setRange(m_low, m_high);
    rows->addWidget(m_bar);
    auto *last = new QHBoxLayout;
    last->addWidget(m_percent);
    last->addStretch();
    last->addWidget(m_cancel);
    rows->addLayout(last);
    m_cancel->hide();
    m_cancel->setAutoDefault(false);
    connect(m_cancel, &QPushButton::clicked, this, [this] {
        if (m_work)
            m_work->Cancel();
    });
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

CProgressDlg::~CProgressDlg()
{
    Finish();
}

void CProgressDlg::SetTitle(const QString &title)
{
    setWindowTitle(title);
}

void CProgressDlg::SetRange(int low, int high)
{
    m_low = low;
    m_high = std::max(low + 1, high);
    m_bar->setRange(m_low, m_high);
}

void CProgressDlg::SetPos(int position)
{
    m_position = position;
    // Work that counts further than announced begins a new round.
    const int length = m_high - m_low;
    const int done = position - m_low;
    m_bar->setValue(m_low + (done == length ? done : done % length));
    if (const QString text = GetPercentText(); text != m_percent->text())
        m_percent->setText(text);
    if (m_work)
        m_work->KeepAlive();
}

QString CProgressDlg::GetPercentText() const
{
    const qint64 percent = (qint64(m_position) - m_low) * 100 / (m_high - m_low);
    return QString::number(percent == 100 ? 100 : percent % 100) + u'%';
}

void CProgressDlg::SetCancelable(bool cancelable)
{
    m_cancelable = cancelable;
    m_cancel->setVisible(cancelable);
    if (m_work)
        m_work->SetCancelable(cancelable);
}

void CProgressDlg::Start()
{
    if (m_work)
        return;
    show();
    raise();
    m_work = std::make_unique<LongWork>(m_cancelable, this);
    connect(m_work.get(), &LongWork::cancelled, this, [this] {
        m_cancel->setEnabled(false);
        m_percent->setText(InLanguage(u"キャンセル処理中です...", u"Cancellation is being processed..."));
    });
    // The first step may take long, and an empty frame would stand there until it is done.
    for (const QDeadlineTimer soon(200); !windowHandle()->isExposed() && !soon.hasExpired();)
        QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers, 10);
    repaint();
}

void CProgressDlg::Finish()
{
    if (!m_work)
        return;
    m_work.reset();
    m_cancel->setEnabled(true);
    hide();
}

bool CProgressDlg::RunBeside(const std::function<void()> &work)
{
    const bool own = !m_work;
    Start();
    m_bar->setRange(0, 0);
    m_percent->clear();
    m_work->RunBeside(work);
    const bool whole = !m_work->IsCancelled();
    if (own)
        Finish();
    m_bar->setRange(m_low, m_high);
    return whole;
}

bool CProgressDlg::operator()(int done, int total, const QString &doing)
{
    if (!doing.isEmpty())
        SetTitle(doing);
    SetRange(0, total);
    SetPos(done);
    return !IsCancelled();
}
