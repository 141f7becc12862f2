#pragma once

#include "editor/dialogs/text/TextDialog.h"

class CDrawGlyph;

// The text of an art text and its look, which all its characters share.
class CArtTextDlg : public CTextDialog
{
    Q_OBJECT
public:
    explicit CArtTextDlg(const CDrawGlyph &text, QWidget *parent = nullptr);

    std::optional<PROPINFO> GetChanges() const;

    void accept() override;

protected:
    void Apply(const CharAttributes &values) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QString GetText() const;

    QString m_before;
};
