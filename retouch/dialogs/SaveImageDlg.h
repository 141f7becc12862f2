#pragma once

#include "common/FileDialog.h"
#include "imaging/engine/Engine.h"

class QFrame;
class QLabel;

namespace retouch {

// Formats whose limits the image is beyond, with what helps; one sentence or none.
QString SizeWarning(engine::Engine &engine, engine::ImageId image);
// Why the image cannot go to the file it came from; "" when it can.
QString OwnFileWarning(engine::Engine &engine, engine::ImageId image);
QString FormatByteSize(qint64 bytes); // "1.50KB"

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
    QString m_about; // of the image's own file, until another format is chosen
    QFrame *m_strip;
    QLabel *m_text;
};

} // namespace retouch
