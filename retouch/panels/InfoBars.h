#pragma once

#include "imaging/engine/Engine.h"
#include "imaging/engine/MemoryManager.h"

#include <QDockWidget>
#include <QTimer>

class QLabel;
class QTreeWidget;
class QTreeWidgetItem;

namespace retouch {

// How much memory the images take, anew every second while it can be seen.
class CMemInfoBar : public QDockWidget
{
    Q_OBJECT
public:
    CMemInfoBar(engine::Engine &engine, QWidget *window);

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void ShowStatus();

    engine::CQXMemoryManager m_memory;
    QLabel *m_text;
    QTimer m_timer;
};

// What the engine knows, as a tree for developers: the image in front with all its parts, or the program's own values
// and elements. F5 reads it anew; a page or layer that is chosen becomes the active one.
class CWorkSpaceBar : public QDockWidget
{
    Q_OBJECT
public:
    enum class Content { Image, Application };
    CWorkSpaceBar(engine::Engine &engine, Content content, QWidget *window);
    void Refresh();

protected:
    void showEvent(QShowEvent *event) override;

private:
    void AddImage(engine::ImageId image);
    void AddPage(QTreeWidgetItem *parent, engine::PageId page);
    void AddLayer(QTreeWidgetItem *parent, engine::LayerId layer);
    void AddMask(QTreeWidgetItem *parent, engine::PageId page, int number);
    void AddParameterSets(QTreeWidgetItem *parent, engine::ParamScope scope, quint32 owner);
    void AddLoadedPlugins(QTreeWidgetItem *parent);
    void Choose(const QTreeWidgetItem &item);

    engine::Engine &m_engine;
    Content m_content;
    QTreeWidget *m_tree;
};

} // namespace retouch
