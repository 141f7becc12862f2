#pragma once

#include "imaging/engine/Engine.h"

#include <QWidget>

class CommandRegistry;
class QComboBox;
class QListWidget;
class QSlider;
class CNumEdit;

namespace retouch {

// The layers of the image in front, the top one first: shown or not, which one is edited, how it mixes with what lies
// below.
class CQXLayerWindow : public QWidget
{
    Q_OBJECT
public:
    CQXLayerWindow(engine::Engine &engine, CommandRegistry &commands);

    void SetImage(engine::ImageId image); // None: there is none

signals:
    void failed(const Error &error);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void UpdateLayers();
    void SetBlend(int index);
    void SetTransparency(int percent, bool last);
    void ChooseRow(int row);
    engine::LayerId ActiveLayer() const;

    engine::Engine &m_engine;
    engine::ImageId m_image = engine::ImageId::None;
    QWidget *m_body;
    QComboBox *m_blend;
    QSlider *m_transparency;
    CNumEdit *m_percent;
    QListWidget *m_list;
    bool m_filling = false;
};

} // namespace retouch
