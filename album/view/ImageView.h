#pragma once

#include "album/view/PictureCanvas.h"
#include "platform/Result.h"

#include <QStackedWidget>

class QLabel;
class QPlainTextEdit;

namespace album {

class MediaPlayer;

// Shows one file of any kind as large as there is room. Files are read beside the user's work.
class CImageView : public QStackedWidget
{
    Q_OBJECT
public:
    explicit CImageView(QWidget *parent = nullptr);

    void SetDpi(int ofMetafiles, int ofDrawings);
    void ShowFile(const QString &path);
    void Stop(); // sound and movies

    bool HasFailed() const { return currentWidget() == m_message; }
    bool IsZoomable() const { return currentWidget() == m_canvas; }
    PictureCanvas &Canvas() const { return *m_canvas; }

signals:
    void shown(); // or known that it cannot be

private:
    void ShowMessage(const QString &text);

    PictureCanvas *m_canvas;
    QPlainTextEdit *m_text;
    MediaPlayer *m_media = nullptr; // made when it is needed: its engine takes a while
    QLabel *m_message;
    int m_metafileDpi = 150, m_drawingDpi = 150, m_asked = 0;
};

} // namespace album
