#include "common/Composition.h"

#include <QApplication>
#include <QDialog>
#include <QInputMethod>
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
        // Some methods know only one of these.
        QGuiApplication::inputMethod()->commit();
        QGuiApplication::inputMethod()->reset();
        if (m_text.isEmpty() || !m_field)
            return;
        QInputMethodEvent typed;
        typed.setCommitString(m_text);
        QCoreApplication::sendEvent(m_field, &typed);
    }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::InputMethod:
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
        default:
            break;
        }
        return false;
    }

private:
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
