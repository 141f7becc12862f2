#pragma once

#include "imaging/PictureLibrary.h"

#include <QWidget>

#include <functional>

class CThumbnailCtrl;
class QAction;
class ThumbnailLoader;

// The pictures of a library to choose from, each as it would look. The last place adds one; files can be dropped,
// too. Own ones can be deleted.
class PictureStrip : public QWidget
{
    Q_OBJECT
public:
    // What a choice looks like; runs on any thread.
    using Look = std::function<QImage(const QString &path, int side)>;
    struct Options
    {
        library::Keep keep = library::Keep::Colors;
        QSize cell = {74, 74};
        bool inRow = false;
        Look look = {}; // none: the picture itself
        QString caption = {};
        QString none = {}; // what the choice of no picture is called; "" when one must be chosen
    };
    explicit PictureStrip(const Options &options, QWidget *parent = nullptr);

    void SetFolder(const QString &folder); // a library, or a folder inside it: with all below it
    QString GetPath() const { return m_path; }
    // The file that a stored name stands for. One that is gone stays chosen, so that nothing takes its place unasked.
    void SetPath(const QString &path);
    bool HasPicture() const; // chosen, and there
    CThumbnailCtrl &List() { return *m_list; }

signals:
    void chosen(const QString &path); // by the user

private:
    int First() const { return m_options.none.isEmpty() ? 0 : 1; } // place of the first picture
    void Fill();
    void Open();
    void Add(const QStringList &paths);
    const library::Entry *SelectedOwn() const; // what the user added; null for others
    void DeleteOwn();

    Options m_options;
    CThumbnailCtrl *m_list;
    QAction *m_delete;
    ThumbnailLoader *m_loader;
    QString m_folder, m_path;
    QList<library::Entry> m_entries;
    bool m_filling = false;
};
