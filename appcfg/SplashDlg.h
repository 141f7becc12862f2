#pragma once

#include <QDialog>
#include <QPixmap>

// The picture that the converter shows while it starts, with a line that tells what it is doing.
class CSplashDlg : public QWidget
{
public:
    CSplashDlg();

    void SetProgress(const QString &text);
    const QString &GetProgress() const { return m_progress; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QPixmap m_picture;
    QString m_progress;
};

// The converter's version and the notices of the picture libraries that it contains.
class CAboutBoxDlg : public QDialog
{
public:
    CAboutBoxDlg();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QPixmap m_picture;
};
