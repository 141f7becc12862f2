#pragma once

#include <QDialog>

#include <optional>

class QTabWidget;

// The base of dialogs into which people type. OK works only when all numbers are right. Esc and the close button ask
// once before work is lost; the button キャンセル does what it says.
class CDialog2 : public QDialog
{
    Q_OBJECT

public:
    using QDialog::QDialog;
    void accept() override;

protected:
    // Whether more than a few settings would have to be made again. A text of several lines counts by itself.
    virtual bool HoldsWork() const;
    void showEvent(QShowEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    bool mayLeave();

    std::optional<QStringList> m_texts; // as they were when the dialog opened
};

// Pages behind tabs, with OK and Cancel; on a low screen they scroll. A page with a wrong number stays in front.
class CPropertySheet2 : public CDialog2
{
    Q_OBJECT

public:
    explicit CPropertySheet2(const QString &title, QWidget *parent = nullptr);
    void accept() override;
    void ShowPage(QWidget *page);

protected:
    void AddTab(QWidget *page, const QString &title);
    void showEvent(QShowEvent *event) override;
    template <class Page>
    QList<Page *> PagesAs() const
    {
        QList<Page *> pages;
        for (QWidget *page : m_pages)
            pages += static_cast<Page *>(page);
        return pages;
    }

private:
    void changePage(int index);

    QTabWidget *m_tabs;
    QWidgetList m_pages;
    int m_current = 0;
    bool m_changing = false;
};
