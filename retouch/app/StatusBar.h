#pragma once

#include "imaging/engine/Engine.h"
#include "retouch/commands/AppOptions.h"

#include <QLabel>
#include <QStatusBar>

class CommandRegistry;
class StatusProgress;

namespace retouch {

// What the tool does, and behind it the pixel under the pointer, its place, and the size of the page.
class CQXStatusBar : public QStatusBar
{
    Q_OBJECT
public:
    CQXStatusBar(engine::Engine &engine, CommandRegistry &commands);

    StatusProgress &Progress() const { return *m_progress; }
    void ShowHint(const QString &text) { m_hint->setText(text); }
    // Lengths count from the zero point of the rulers. No pointer: it is elsewhere.
    void ShowPage(engine::PageId page, std::optional<QPointF> pointer = {}, QPointF origin = {});
    void Clear();
    void SetOptions(const AppOptions &options);
    int MenuPane() const { return m_menuPane; } // the colour pane whose menu was opened last

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QString Length(double pixels) const;
    void Update();

    engine::Engine &m_engine;
    CommandRegistry &m_commands;
    StatusProgress *m_progress;
    QLabel *m_hint, *m_sample, *m_colours[2], *m_position, *m_size, *m_resolution;
    LengthUnit m_unit = LengthUnit::Pixel;
    PixelColorInfo m_kinds[2] = {PixelColorInfo::Rgb, PixelColorInfo::Hidden};
    engine::PageId m_page = engine::PageId::None;
    std::optional<QPointF> m_pointer;
    QPointF m_origin;
    int m_menuPane = 0;
};

} // namespace retouch
