/*
 * Passes events to a text editor and groups what they change into undo steps. Change runs the
 * editor with a view set; the first change then opens a transaction, which stays open until the
 * caller calls EndStep. Place must be called again when the object moves, since mouse positions
 * and the caret go through its transform.
 */
#include "editor/text/TypingSession.h"

#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

TypingSession::TypingSession(CVectText &text, const CCharData &style) : m_text(text), m_editor(text, style)
{
    m_editor.beforeChange = [this] {
        // Without a view no step is opened, and further changes before EndStep join the open one.
        if (m_view && !m_step)
            m_step.emplace(m_view);
    };
}

void TypingSession::EndStep()
{
    if (!m_step)
        return;
    m_step->commit();
    m_step.reset();
    // Change has cleared m_view by now, so m_host still tells whose step it was.
    m_host->MarkStepAsTyping();
}

bool TypingSession::Starts(const QEvent &event)
{
    if (event.type() == QEvent::InputMethod) {
        const auto &input = static_cast<const QInputMethodEvent &>(event);
        return !input.preeditString().isEmpty() || !input.commitString().isEmpty();
    }
    if (event.type() != QEvent::KeyPress)
        return false;
    const auto &key = static_cast<const QKeyEvent &>(event);
    const bool command = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    // Shift is no command, so capitals start typing; Enter and Backspace carry text that is not
    // printable.
    return !command && !key.text().isEmpty() && key.text()[0].isPrint();
}

void TypingSession::Place(const TextFrame &frame, const QTransform &toPage)
{
    m_editor.SetFrame(frame);
    m_toPage = toPage;
}

TypingSession::Outcome TypingSession::Change(EditHost *view, const std::function<bool(TextEditor &)> &change)
{
    const quint64 before = m_text.Revision();
    m_view = m_host = view;
    const bool taken = change(m_editor);
    m_view = nullptr;
    // The revision decides first, so a changed text is reported whatever the editor answered.
    return m_text.Revision() != before ? Outcome::TextChanged : taken ? Outcome::Taken : Outcome::Ignored;
}

TypingSession::Outcome TypingSession::OnEvent(QEvent &event, EditHost *view)
{
    switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: {
        const auto &mouse = static_cast<QMouseEvent &>(event);
        QMouseEvent upright(mouse.type(), m_toPage.inverted().map(mouse.position()), mouse.globalPosition(),
                            mouse.button(), mouse.buttons(), mouse.modifiers());
        return Change(view, [&](TextEditor &editor) { return editor.OnEvent(upright); });
    }
    case QEvent::InputMethodQuery: {
        auto &query = static_cast<QInputMethodQueryEvent &>(event);
        m_editor.OnEvent(event);
        // The editor answers in the text's own units, so the rectangles that were asked for are
        // mapped to the page.
        for (const auto place : {Qt::ImCursorRectangle, Qt::ImAnchorRectangle})
            if (query.queries() & place)
                query.setValue(place, m_toPage.mapRect(query.value(place).toRectF()));
        return Outcome::Ignored; // a question changes nothing
    }
    default:
        return Change(view, [&](TextEditor &editor) { return editor.OnEvent(event); });
    }
}

void TypingSession::DrawCaret(QPainter &painter) const
{
    if (m_text.HasSelection())
        return;
    painter.save();
    // Combined with the painter's transform, so the page's own scale stays in force.
    painter.setTransform(m_toPage, true);
    painter.setCompositionMode(QPainter::CompositionMode_Difference); // shows on every fill
    QPen pen(Qt::white, 1, Qt::SolidLine, Qt::FlatCap);
    // One pixel wide at every zoom.
    pen.setCosmetic(true);
    painter.setPen(pen);
    painter.drawLine(m_editor.CaretLine());
    painter.restore();
}
