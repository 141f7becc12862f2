#pragma once

#include "albumdb/Types.h"

#include <QDialog>
#include <QTimer>

namespace album {

class CImageView;
class CKORDIADoc;
class ItemViewer;
struct AlbumOptions;

// "拡大・再生": files as large as the screen, one after another.
class CPlayFileDlg : public QDialog
{
    Q_OBJECT
public:
    CPlayFileDlg(CKORDIADoc &cabinet, const ItemIds &items, int first, const AlbumOptions &options,
                 QWidget *parent = nullptr);
    ItemId GetItem() const; // the one shown

    void done(int result) override;

private:
    ItemViewer *m_viewer;
};

// Files over the whole screen, one after another, by clicks, by time or both. Files that cannot be shown are passed
// over and named when it is over.
class CSlideShowDlg : public QDialog
{
    Q_OBJECT
public:
    CSlideShowDlg(const QStringList &files, int first, const AlbumOptions &options, QWidget *parent = nullptr);
    const QStringList &GetFailed() const { return m_failed; }

    void done(int result) override;

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void ShowSlide(int position);
    void Arrange(); // the slide that has arrived
    void Fit();

    const QStringList m_files;
    const AlbumOptions &m_options;
    CImageView *m_view;
    QTimer m_timer;
    QStringList m_failed;
    int m_position = 0, m_step = 1;
};

} // namespace album
