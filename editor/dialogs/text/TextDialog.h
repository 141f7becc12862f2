#pragma once

#include "common/Dialog2.h"
#include "editor/dialogs/text/FontFields.h"
#include "editor/dialogs/text/GlyphEdit.h"
#include "imaging/text/VectText.h"

class QButtonGroup;
class QPushButton;

// The format of texts: font, size, colour, styles, spacings, alignment, margins. A sample shows it. Values in which
// the texts differ are shown empty, and only what the user changes is told.
class CTextDialog : public CDialog2
{
    Q_OBJECT
public:
    explicit CTextDialog(const QString &caption = QStringLiteral("テキストボックス"), QWidget *parent = nullptr);

    void SetFormat(const PROPINFO &format);
    std::optional<PROPINFO> GetFormatChanges() const;
    void SetSample(const CVectText &text, const CCharData &style) { m_edit->SetText(text, style); }
    void EnableMargins(bool on);
    void EnableColor(bool on) { m_font.color->setEnabled(on); }
    // Off for texts that are drawn as outlines: only font, size, italic, colour and letter spacing are theirs.
    void EnableParagraphs(bool on);
    void FocusFont() { m_font.face->setFocus(); }

protected:
    void ShowAttributes(const CharAttributes &values);
    PROPINFO ReadFormat() const;
    virtual void Apply(const CharAttributes &values); // what the user has changed, to the sample
    bool CheckTextLength();                           // false, and told, when boards cannot hold the text

    GlyphEdit *m_edit;
    QPushButton *m_ok = nullptr;

private:
    QLayout *MakeFontRow();
    QLayout *MakeSpacingRow();
    // The sample follows what an open list points at. A text that is being written does not.
    void Preview(const CharAttributes &values);
    void EndPreview();

    FontFields m_font;
    QButtonGroup *m_align;
    CNumEdit *m_topMargin, *m_leftMargin;
    PROPINFO m_shown;
    std::optional<CGlyphText> m_beforePreview;
    bool m_filling = false;
};

// The text of a box, written and formatted character by character.
class CGlyphDlg : public CTextDialog
{
    Q_OBJECT
public:
    explicit CGlyphDlg(QWidget *parent = nullptr);

    void LoadFromText(const CVectText &text, const CCharData &style); // style: of an empty text
    void StoreToText(CVectText &text) const { m_edit->StoreText(text); }
    std::optional<PROPINFO> GetMarginChanges() const; // everything else is in the characters and lines

    void accept() override;

private:
    void ShowCaret() { ShowAttributes(m_edit->GetAttributes()); }
};
