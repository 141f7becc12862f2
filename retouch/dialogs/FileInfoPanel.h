#pragma once

#include "imaging/engine/ImageManager.h"

#include <QWidget>

class CNumEdit;
class QCheckBox;
class QFileDialog;
class QLabel;

namespace retouch {

// Beside the files of a dialog: size, resolution, pages and colours of the one that is marked.
class CFileInfoPanel : public QWidget
{
    Q_OBJECT
public:
    enum class Pages { Told, One, AllOrOne }; // beyond Told, the user says which page of the file he means
    CFileInfoPanel(const engine::CQXImageManager &images, Pages pages);

    void Follow(QFileDialog &dialog);
    void ShowFile(const QString &path);
    int GetPage() const; // from 1; 0: all

signals:
    void pageChosen(const QString &path, int page);

private:
    void ShowPage();

    const engine::CQXImageManager &m_images;
    QString m_path;
    QLabel *m_text, *m_count = nullptr;
    CNumEdit *m_page = nullptr;
    QCheckBox *m_all = nullptr;
};

} // namespace retouch
