#pragma once

#include "album/cabinet/ProductList.h"
#include "imaging/ThumbnailLoader.h"

#include <QDockWidget>
#include <QFileSystemWatcher>
#include <QTimer>

#include <optional>

class CFolderTree;
class CThumbnailCtrl;

namespace album {

// "登録": folders and the products in them, to be dragged into albums or registered by a double-click.
class CWorkSpaceBar : public QDockWidget
{
    Q_OBJECT
public:
    explicit CWorkSpaceBar(QWidget *parent = nullptr);

    void SetFolder(const QString &folder); // read when the pane shows
    QString GetFolder() const { return m_folder; }
    void SetLargestPreview(std::optional<int> pixels); // of the longer side; other pictures show their kind only

signals:
    void productsChosen(const QMimeData &data);

protected:
    void showEvent(QShowEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Content
    {
        std::vector<Product> products;
        QStringList watched;
    };
    void Fill();
    void Show(const Content &content);
    std::unique_ptr<QMimeData> DataOf(const QList<int> &items) const;

    std::vector<Product> m_products;
    ThumbnailLoader m_loader;
    QString m_previews; // the kind of their keys, "": of files
    QString m_folder;
    QFileSystemWatcher m_watcher; // of the folder shown
    QTimer m_changed;             // files come in numbers
    CFolderTree *m_tree;
    CThumbnailCtrl *m_grid;
};

} // namespace album
