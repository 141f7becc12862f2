#pragma once

#include "common/FileDialog.h"
#include "imaging/engine/Engine.h"

class QFrame;
class QLabel;

namespace retouch {

// What a file of that format would not hold of an image, one sentence each. Nothing lost: empty.
QStringList SaveWarnings(const engine::FormatElement &format, const engine::ImageState &image, int page);

// Asks for the name and format of an image. A strip below names all that the chosen format would lose; it never stops
// the user.
class CQXSaveFileDialog : public CFileDlg
{
    Q_OBJECT
public:
    // refuse: why a file cannot be taken, such as one that another window has open.
    CQXSaveFileDialog(engine::Engine &engine, engine::ImageId image, const QString &path,
                      std::function<QString(const QString &path)> refuse, QWidget *owner);

    engine::Format GetFormat() const;
    // The formats that can hold the colours and the size of the page in front.
    static QList<const engine::FormatElement *> FormatsFor(engine::Engine &engine, engine::ImageId image);

private:
    void ShowWarnings();

    engine::Engine &m_engine;
    engine::ImageId m_image;
    QList<const engine::FormatElement *> m_formats;
    QFrame *m_strip;
    QLabel *m_text;
};

} // namespace retouch
