#include "common/Composition.h"

#include <QApplication>
#include <QDialog>
#include <QElapsedTimer>
#include <QInputMethodEvent>
#include <QPointer>
#include <QPushButton>

namespace {

class Composition : public QObject
{
public:
    using QObject::QObject;

    void Settle()
    {
        if (m_text.isEmpty())
            return;
        const QString text = m_text;
        // Some methods know only one of these.
        QGuiApplication::inputMethod()->commit();
        QGuiApplication::inputMethod()->reset();
        if (!m_text.isEmpty() && m_field) {
            QInputMethodEvent typed;
            typed.setCommitString(m_text);
            QCoreApplication::sendEvent(m_field, &typed);
        }
        m_done = text;
    }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::InputMethod:
            if (GivesAgain(*static_cast<const QInputMethodEvent *>(event)))
                return true;
            KeepDropped(*static_cast<const QInputMethodEvent *>(event));
            m_field = watched;
            m_text = static_cast<const QInputMethodEvent *>(event)->preeditString();
            if (!m_text.isEmpty())
                QMetaObject::invokeMethod(this, &Composition::OfferButton, Qt::QueuedConnection);
            else if (QPushButton *button = std::exchange(m_offered, nullptr))
                button->setEnabled(false); // now the dialog decides
            break;
        case QEvent::MouseButtonPress:
        case QEvent::TabletPress:
        case QEvent::Close:
            Settle();
            break;
        case QEvent::KeyRelease:
            if (!m_dropped.isEmpty())
                m_done = std::exchange(m_dropped, {}); // given up with this key
            break;
        case QEvent::FocusAboutToChange:
            if (watched->isWindowType())
                TurnAway();
            break;
        default:
            break;
        }
        return false;
    }

private:
    // Some methods send later what they have given already, or what was given up, to whatever has the keyboard then.
    bool GivesAgain(const QInputMethodEvent &event)
    {
        if (event.preeditString().isEmpty() && event.commitString().isEmpty())
            return false;
        const QString done = std::exchange(m_done, {});
        return !done.isEmpty() && event.commitString() == done;
    }

    // When somebody turns to another program, some methods drop what they compose just before this one hears of it.
    void KeepDropped(const QInputMethodEvent &event)
    {
        if (!event.preeditString().isEmpty() || !event.commitString().isEmpty())
            m_dropped.clear();
        else if (!m_text.isEmpty()) {
            m_dropped = m_text;
            m_sinceDropped.start();
        }
    }
    void TurnAway()
    {
        constexpr int latest = 300; // milliseconds
        if (const QString dropped = std::exchange(m_dropped, {});
            !dropped.isEmpty() && m_text.isEmpty() && m_sinceDropped.elapsed() < latest)
            m_text = dropped;
        Settle();
    }

    // A button that waits for a text shows that what is being composed will do.
    void OfferButton()
    {
        const auto *field = qobject_cast<const QWidget *>(m_field);
        const auto *dialog = field ? qobject_cast<const QDialog *>(field->window()) : nullptr;
        if (!dialog || m_text.isEmpty())
            return;
        for (QPushButton *button : dialog->findChildren<QPushButton *>())
            if (button->isDefault() && !button->isEnabled()) {
                m_offered = button;
                button->setEnabled(true);
            }
    }

    QPointer<QObject> m_field;
    QPointer<QPushButton> m_offered;
    QString m_text;
    QString m_done;    // until something else is written
    QString m_dropped; // and since when
    QElapsedTimer m_sinceDropped;
};

QPointer<Composition> current;

} // namespace

void WatchComposition()
{
    if (current)
        return;
    current = new Composition(qApp);
    qApp->installEventFilter(current);
}

void SettleComposition()
{
    if (current)
        current->Settle();
}
