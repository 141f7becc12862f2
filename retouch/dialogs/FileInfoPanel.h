#pragma once

#include "common/NumEdit.h"
#include "imaging/engine/ImageManager.h"

#include <QCheckBox>
#include <QWidget>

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
    int GetPage() const { return m_all && m_all->isChecked() ? 0 : m_page ? m_page->GetInt() : 1; } // from 1; 0: all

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
