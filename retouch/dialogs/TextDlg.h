#pragma once

#include "common/Dialog2.h"
#include "imaging/engine/State.h"

class CColorItemButton;
class CFontCombo;
class CNumEdit;
class QPlainTextEdit;

namespace retouch {

// Asks for the words of a text layer and how they look. What the user leaves alone stays as it is in each part.
class CTextDlg : public CDialog2
{
    Q_OBJECT
public:
    CTextDlg(const engine::TextLayer &text, QWidget *owner);

    engine::TextLayer GetText() const;

private:
    engine::TextLayer m_before;
    QPlainTextEdit *m_words;
    CFontCombo *m_font;
    CNumEdit *m_size;
    CColorItemButton *m_color;
};

} // namespace retouch
