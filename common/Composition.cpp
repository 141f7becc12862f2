#include "common/Composition.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QPointer>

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
    QPointer<QObject> m_field;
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
