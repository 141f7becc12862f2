#pragma once

#include "imaging/text/GlyphText.h"

#include <QTextEdit>

// Edits the styled text of a board object: every character keeps the look that the object stores, whatever the field
// shows of it. Very small and very large characters are shown in a size that can be read.
class GlyphEdit : public QTextEdit
{
    Q_OBJECT
public:
    explicit GlyphEdit(QWidget *parent = nullptr);

    // style: what is typed into an empty text.
    void SetText(const CGlyphText &text, const CCharData &style);
    void StoreText(CGlyphText &text) const;

    // Character values go to the selection, or to the whole text when nothing is selected; line values to the
    // paragraphs that the selection or the caret touches.
    void Apply(const CharAttributes &values);
    // What the selection has in common, or what is typed next at the caret.
    CharAttributes GetAttributes() const;

protected:
    void insertFromMimeData(const QMimeData *source) override; // only the text

private:
    void ApplyToChars(const CharAttributes &values);
    void ApplyToLines(const CharAttributes &values);
};
