#include "common/StatusProgress.h"

#include "platform/Language.h"

#include <QLabel>
#include <QProgressBar>
#include <QStatusBar>

using namespace Qt::StringLiterals;

StatusProgress::StatusProgress(QStatusBar *bar)
    : QObject(bar), m_bar(bar), m_progress(new QProgressBar(bar)), m_label(new QLabel(bar))
{
    m_progress->setFixedWidth(150);
    m_label->setFixedWidth(200);
    m_bar->addPermanentWidget(m_label);
    m_bar->addPermanentWidget(m_progress);
    m_label->hide();
    m_progress->hide();
}

void StatusProgress::BeginProgress(int lower, int upper, const QString &text, bool cancelable, int steps)
{
    if (!m_enabled)
        return;
    cancelable = cancelable && !m_suppressed;
    const bool first = !m_work;
    m_scale.Begin(lower, upper);
    m_cancelable.push_back(cancelable);
    if (first) {
        m_lower = lower;
        m_upper = std::max(lower + 1, upper);
        m_steps = steps;
        m_step = steps > 1 ? 1 : 0;
        m_stepStart = lower;
        m_text = text;
        m_progress->setRange(0, (m_upper - m_lower) * std::max(1, steps));
        m_progress->setValue(0);
        m_label->show();
        m_progress->show();
    }
    showTexts();
    if (first)
        m_work = std::make_unique<LongWork>(cancelable);
    else
        m_work->SetCancelable(cancelable);
    showTexts();
}

ProgressAnswer StatusProgress::SetProgress(int position, const QString &text, int step)
{
    if (!m_enabled)
        return ProgressAnswer::GoOn;
    if (!m_work)
        return ProgressAnswer::NotRunning;
    const int range = m_upper - m_lower;
    if (m_steps > 1 && step > 0 && step != m_step) {
        m_step = step;
        m_stepStart = position;
        m_scale = {};
        m_scale.Begin(m_lower, m_upper);
        m_cancelable.resize(1);
    }
    const int done = int(m_scale.Set(position)) - m_lower;
    m_progress->setValue(m_steps > 1 ? (m_step - 1) * range + std::max(0, done + m_lower - m_stepStart) : done);
    if (!text.isEmpty())
        m_text = text;
    showTexts();
    return m_work->KeepAlive() ? ProgressAnswer::GoOn : ProgressAnswer::Cancelled;
}

bool StatusProgress::EndProgress()
{
    if (!m_work)
        return false;
    m_scale.End();
    m_cancelable.pop_back();
    if (!m_cancelable.empty()) {
        m_work->SetCancelable(m_cancelable.back());
        showTexts();
        return true;
    }
    m_work.reset();
    m_label->hide();
    m_progress->hide();
    m_bar->clearMessage();
    emit finished();
    return true;
}

void StatusProgress::showTexts()
{
    const QString text = m_steps > 1 ? u"(%1/%2) %3"_s.arg(m_step).arg(m_steps).arg(m_text) : m_text;
    m_label->setText(m_label->fontMetrics().elidedText(text, Qt::ElideMiddle, m_label->width()));
    m_bar->showMessage(m_work && m_work->IsCancelled()
                           ? InLanguage(u"キャンセル処理中です...", u"Cancellation is being processed...")
                       : m_cancelable.back()
                           ? InLanguage(u"Escキーで処理をキャンセルします。", u"Esc key cancels the operation.")
                           : InLanguage(u"この処理はキャンセルできません。", u"This operation can not be canceled."));
}
