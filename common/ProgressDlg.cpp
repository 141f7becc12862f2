/*
 * Shows how far long work has come and passes on the wish to stop it. A LongWork exists from Start
 * to Finish; the button cancels it, its signal changes the window, and the work learns of it from
 * the answer to its next step.
 */
#include "common/ProgressDlg.h"

#include "common/DialogParts.h"
#include "platform/Language.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>

using namespace Qt::StringLiterals;

CProgressDlg::CProgressDlg(QWidget *owner, const QString &title, bool cancelable)
    : QDialog(owner, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint), m_bar(new QProgressBar),
      m_percent(new QLabel(u"0%"_s)), m_cancel(MakeButton(InLanguage(u"キャンセル", u"Cancel"))),
      m_cancelable(cancelable)
{
    setWindowTitle(title);
    m_bar->setTextVisible(false);
    m_bar->setMinimumWidth(320);
    InColumn(this, {m_bar, InRow({m_percent, {}, m_cancel})});
    m_cancel->setVisible(cancelable);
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
    // From here on IsCancelled says false, so the work has to ask before.
    m_work.reset();
    m_cancel->setEnabled(true);
    hide();
}

bool CProgressDlg::operator()(int done, int total, const QString &doing)
{
    if (!doing.isEmpty())
        setWindowTitle(doing);
    // Keeps a total of 0 from dividing by zero below.
    total = std::max(total, 1);
    m_bar->setRange(0, total);
    m_bar->setValue(done);
    // The notice of the cancel stays in place of the percentage. 3 of 8 shows 37%; the long factor
    // keeps large counts from overflowing.
    if (!IsCancelled())
        m_percent->setText(QString::number(100LL * done / total) + u'%');
    if (m_work)
        m_work->KeepAlive();
    // Asked again, so that a cancel arriving during KeepAlive counts for this step.
    return !IsCancelled();
}
