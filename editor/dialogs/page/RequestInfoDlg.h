#pragma once

#include "common/Dialog2.h"

class CDrawDoc;
class CDrawView;
class QPlainTextEdit;

// The lines with which a page orders its pictures from the partner service: those about pictures that are still linked
// on the page, with the sizes that they have now.
QString BuildImageNeedsText(const CDrawDoc &page, const QString &order);

// "画像情報編集": that text by hand.
class CRequestInfoDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CRequestInfoDlg(const CDrawDoc &page, QWidget *parent = nullptr);
    QString GetOrder() const;

private:
    void OnRebuild(const CDrawDoc &page);

    QPlainTextEdit *m_text;
};

// As one undo step of the page in front.
void EditPictureOrder(CDrawView &view);
