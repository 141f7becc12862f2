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

void StatusProgress::begin(int lower, int upper, const QString &text, bool cancelable, int steps)
{
    m_scale.Begin(lower, upper);
    m_levels.push_back({text, cancelable});
    if (m_work) {
        m_work->SetCancelable(cancelable);
        return showTexts();
    }
    m_lower = lower;
    m_upper = std::max(lower + 1, upper);
    m_steps = steps;
    m_step = steps > 1 ? 1 : 0;
    m_stepStart = lower;
    m_progress->setRange(0, (m_upper - m_lower) * std::max(1, steps));
    m_progress->setValue(0);
    m_label->show();
    m_progress->show();
    showTexts(); // the windows are painted once as the work begins
    m_work = std::make_unique<LongWork>(cancelable);
}

bool StatusProgress::set(int position, const QString &text, int step)
{
    if (m_steps > 1 && step > 0 && step != m_step) {
        m_step = step;
        m_stepStart = position;
        m_scale = {};
        m_scale.Begin(m_lower, m_upper);
    }
    const int done = int(m_scale.Set(position)) - m_lower;
    const int range = m_upper - m_lower;
    m_progress->setValue(m_steps > 1 ? (m_step - 1) * range + std::max(0, done + m_lower - m_stepStart) : done);
    if (!text.isEmpty())
        m_levels.back().text = text;
    showTexts();
    return m_work->KeepAlive();
}

void StatusProgress::end()
{
    m_scale.End();
    m_levels.pop_back();
    if (!m_levels.empty()) {
        m_work->SetCancelable(m_levels.back().cancelable);
        return showTexts();
    }
    m_work.reset();
    m_label->hide();
    m_progress->hide();
    m_bar->clearMessage();
    emit finished();
}

void StatusProgress::showTexts()
{
    const auto named = std::find_if(m_levels.rbegin(), m_levels.rend(),
                                    [](const Level &l) { return !l.text.isEmpty(); });
    QString text = named == m_levels.rend() ? QString() : named->text;
    if (m_steps > 1)
        text = u"(%1/%2) %3"_s.arg(m_step).arg(m_steps).arg(text);
    m_label->setText(m_label->fontMetrics().elidedText(text, Qt::ElideMiddle, m_label->width()));
    m_bar->showMessage(m_work && m_work->IsCancelled()
                           ? InLanguage(u"キャンセル処理中です...", u"Cancellation is being processed...")
                       : m_levels.back().cancelable
                           ? InLanguage(u"Escキーで処理をキャンセルします。", u"Esc key cancels the operation.")
                           : InLanguage(u"この処理はキャンセルできません。", u"This operation can not be canceled."));
}

StatusWork::StatusWork(StatusProgress &shown, const QString &text, int upper, bool cancelable, int lower, int steps)
    : m_shown(shown), m_lower(lower), m_upper(upper), m_begun(shown.m_enabled)
{
    if (m_begun)
        m_shown.begin(lower, upper, text, cancelable, steps);
}

StatusWork::~StatusWork()
{
    if (m_begun)
        m_shown.end();
}

bool StatusWork::Set(int position, const QString &text, int step)
{
    return !m_begun || !m_shown.m_enabled || m_shown.set(position, text, step);
}

bool StatusWork::operator()(int done, int total)
{
    return Set(m_lower + int(qint64(m_upper - m_lower) * done / std::max(1, total)));
}
