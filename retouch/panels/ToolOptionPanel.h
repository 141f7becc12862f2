#pragma once

#include "imaging/engine/Engine.h"

#include <QScrollArea>

class QVBoxLayout;

namespace retouch {

// The options of the tool in hand. Each tool keeps its own.
class CToolOptionPanel : public QScrollArea
{
    Q_OBJECT
public:
    explicit CToolOptionPanel(engine::Engine &engine);
    QString Title() const; // the name of the tool

signals:
    void titleChanged(const QString &title);

private:
    void ShowTool();
    void AddPage(QVBoxLayout &layout, const engine::ToolElement &tool);

    engine::Engine &m_engine;
};

} // namespace retouch
