/*
 * Shows operations that call each other in one status bar. StatusWork opens a level when it is
 * built and closes it when it goes; ProgressScale turns the innermost position into that of the
 * bar. The levels and m_texts grow and shrink together, so calls of begin and end have to pair up.
 * LongWork exists from the outermost begin to its end and answers whether to go on.
 */
#include "common/StatusProgress.h"

#include "platform/Language.h"

#include <QLabel>
#include <QProgressBar>
#include <QStatusBar>

#include <algorithm>

void ProgressScale::Begin(int length)
{
    const double whole = std::max(1, length);
    if (m_levels.empty()) {
        m_levels.push_back({whole, 0, whole});
        m_bar = 0;
        return;
    }
    // With the outer work at 40 of 100, the inner one gets 40 to 70 of the bar. The outer
    // positions 40 to 100 then share 70 to 100, so position 70 shows as 85.
    Level &outer = m_levels.back();
    const double half = m_bar + (outer.to - m_bar) / 2;
    outer.origin = outer.position;
    outer.from = half;
    m_levels.push_back({whole, m_bar, half});
}

double ProgressScale::Set(double position)
{
    if (m_levels.empty())
        return 0;
    Level &level = m_levels.back();
    level.position = std::clamp(position, 0.0, level.length);
    const double left = level.length - level.origin;
    // Nothing is left when an inner operation began at the outer one's end; the level then counts
    // as complete.
    const double part = left > 0 ? (level.position - level.origin) / left : 1;
    m_bar = level.from + std::clamp(part, 0.0, 1.0) * (level.to - level.from);
    return m_bar;
}

// m_bar stays where it is, and the next inner operation starts from there.
void ProgressScale::End()
{
    if (!m_levels.empty())
        m_levels.pop_back();
}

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

void StatusProgress::begin(int upper, const QString &text, bool cancelable)
{
    m_scale.Begin(upper);
    m_texts.push_back(text);
    // Inner work adds only a level and a text; the bar's range and whether Esc works remain those
    // of the outermost.
    if (m_work)
        return showTexts();
    m_progress->setRange(0, std::max(1, upper));
    m_progress->setValue(0);
    m_label->show();
    m_progress->show();
    m_cancelable = cancelable;
    showTexts(); // the windows are painted once as the work begins
    m_work = std::make_unique<LongWork>(cancelable);
}

bool StatusProgress::set(int position, const QString &text)
{
    m_progress->setValue(int(m_scale.Set(position)));
    if (!text.isEmpty())
        m_texts.back() = text;
    showTexts();
    return m_work->KeepAlive();
}

void StatusProgress::end()
{
    m_scale.End();
    m_texts.pop_back();
    if (!m_texts.empty())
        return showTexts();
    // Reset before the signal, so that IsRunning() is already false for its receivers.
    m_work.reset();
    m_label->hide();
    m_progress->hide();
    m_bar->clearMessage();
    emit finished();
}

void StatusProgress::showTexts()
{
    // The innermost text that is not empty wins.
    const auto named = std::find_if(m_texts.rbegin(), m_texts.rend(), [](const QString &t) { return !t.isEmpty(); });
    const QString text = named == m_texts.rend() ? QString() : *named;
    m_label->setText(m_label->fontMetrics().elidedText(text, Qt::ElideMiddle, m_label->width()));
    m_bar->showMessage(
        m_work && m_work->IsCancelled() ? InLanguage(u"キャンセル処理中です...", u"Cancellation is being processed...")
        : m_cancelable ? InLanguage(u"Escキーで処理をキャンセルします。", u"Esc key cancels the operation.")
                       : InLanguage(u"この処理はキャンセルできません。", u"This operation can not be canceled."));
}

// Remembers whether a level was opened, so the destructor closes it even if the display is
// switched off meanwhile.
StatusWork::StatusWork(StatusProgress &shown, const QString &text, int upper, bool cancelable)
    : m_shown(shown), m_upper(upper), m_begun(shown.m_enabled)
{
    if (m_begun)
        m_shown.begin(upper, text, cancelable);
}

StatusWork::~StatusWork()
{
    if (m_begun)
        m_shown.end();
}

bool StatusWork::Set(int position, const QString &text)
{
    return !m_begun || !m_shown.m_enabled || m_shown.set(position, text);
}

bool StatusWork::operator()(int done, int total)
{
    // 50 of 200 with an upper end of 100 gives 25. The product is taken in 64 bits, as 100 ×
    // 30000000 would not fit an int.
    return Set(int(qint64(m_upper) * done / std::max(1, total)));
}
