#pragma once

#include <QDialog>
#include <QPointer>
#include <QTimer>
#include <QTreeWidget>

class CDrawView;

// The frames of a board below their pages. The check of each shows or hides it.
class CIGListCtrl : public QTreeWidget
{
    Q_OBJECT
public:
    explicit CIGListCtrl(QWidget *parent = nullptr);
    void FillFromView(CDrawView *view); // without one, it keeps what it showed

private:
    void ShowFrame(QTreeWidgetItem *item);

    QPointer<CDrawView> m_view;
};

// "部品リスト", beside the board that is in front.
class ImageFrameListDlg : public QDialog
{
    Q_OBJECT
public:
    explicit ImageFrameListDlg(QWidget *parent = nullptr);
    void ShowDocument(CDrawView *view);

private:
    QPointer<CDrawView> m_view;
    CIGListCtrl *m_list;
    QTimer m_refresh;
};
