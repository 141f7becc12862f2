#pragma once

#include "imaging/engine/Engine.h"

#include <QTimer>
#include <QWidget>

class CommandRegistry;
class QToolBar;
class QVBoxLayout;

namespace retouch {

// A button of a panel's bar. Several commands share one that keeps the command chosen last; 0 parts the buttons.
struct BarEntry
{
    BarEntry(int id) : ids{id} {}
    BarEntry(std::initializer_list<int> several) : ids(several) {}
    std::vector<int> ids;
};
QToolBar *MakePanelBar(CommandRegistry &commands, std::initializer_list<BarEntry> entries);
void ShowMenuOf(QWidget *part, CommandRegistry &commands, int menu); // on its right button

// A panel about the image in front. It catches up with changes once it can be seen, at most once an event turn.
class SidePanel : public QWidget
{
    Q_OBJECT
public:
    SidePanel(engine::Engine &engine, const QString &emptyText);

    void SetImage(engine::ImageId image); // None: there is none, and the panel says its sentence

signals:
    void failed(const Error &error);
    void commandWished(int command, const engine::ParamSet &params); // it runs at once, and is recorded

protected:
    virtual void Refresh() = 0; // there is an image
    void RefreshLater();
    void RefreshOnChanges(); // of pages, layers and masks
    void Wish(int command, const QString &key, const QVariant &value);

    engine::PageId Page() const { return m_images.GetActivePage(m_image); }
    // A bar of commands at the foot; 0 is a separator.
    void AddBar(CommandRegistry &commands, std::initializer_list<BarEntry> entries);

    void paintEvent(QPaintEvent *event) override;
    void showEvent(QShowEvent *event) override;

    engine::Engine &m_engine;
    engine::CQXImageManager &m_images;
    engine::ImageId m_image = engine::ImageId::None;
    QVBoxLayout *m_content; // hidden while there is no image

private:
    QString m_sentence;
    QWidget *m_body;
    QTimer m_later;
    bool m_old = true;
};

} // namespace retouch
