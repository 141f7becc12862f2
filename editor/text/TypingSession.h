#pragma once

#include "editor/drawobj/Transaction.h"
#include "imaging/text/TextEditor.h"

#include <QTransform>

// The user types into the text of an object where it stands on the page. Events come in board units; the session turns
// them into the text's own upright ones and takes undo steps.
class TypingSession
{
public:
    TypingSession(CVectText &text, const CCharData &style);

    // Whether an event begins typing into an object that is only selected.
    static bool Starts(const QEvent &event);

    // Where the text lies now, after every change of the object.
    void Place(const TextFrame &frame, const QTransform &toPage);
    // After the object has told of what OnEvent or Change did: the undo step is complete.
    void EndStep();

    enum class Outcome { Ignored, Taken, TextChanged };
    Outcome OnEvent(QEvent &event, EditHost *view);
    Outcome Change(EditHost *view, const std::function<bool(TextEditor &)> &change);

    TextEditor &Editor() { return m_editor; }
    const TextEditor &Editor() const { return m_editor; }
    void DrawSelection(QPainter &painter) const { m_editor.DrawSelection(painter); } // the painter is the text's
    void DrawCaret(QPainter &painter) const;                                         // the painter is the page's

private:
    const CVectText &m_text;
    TextEditor m_editor;
    QTransform m_toPage;
    EditHost *m_view = nullptr; // while it passes an event
    EditHost *m_host = nullptr; // that of m_step
    std::optional<Transaction> m_step;
};

// An object that is typed into.
template <class Base>
class TypedObject : public Base
{
public:
    using Base::Base;
    bool IsEditing() const override { return m_typing != nullptr; }
    void DrawCaret(QPainter &painter) const override
    {
        if (m_typing)
            m_typing->DrawCaret(painter);
    }
    bool EditCopy(EditHost *) override { return m_typing && m_typing->Editor().Copy(); }
    bool EditDelete(EditHost *view) override { return Changed(&TextEditor::Cut, view); }
    bool EditPaste(EditHost *view) override { return Changed(&TextEditor::Paste, view); }

protected:
    using Work = std::function<TypingSession::Outcome()>;
    // Runs the work, and does what the object makes of it. False: it was not for the text.
    virtual bool Typed(const Work &work, EditHost *view) = 0;

    std::unique_ptr<TypingSession> m_typing; // while the user types

private:
    bool Changed(bool (TextEditor::*change)(), EditHost *view)
    {
        return m_typing && Typed([&] { return m_typing->Change(view, change); }, view);
    }
};
