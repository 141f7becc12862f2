#pragma once

#include "retouch/panels/HistogramPaint.h"
#include "retouch/panels/SidePanel.h"

class QCheckBox;
class QComboBox;
class QGridLayout;
class QToolButton;

namespace retouch {

// The bars. The pointer shows one level, dragging chooses several.
class CQXHistogramView : public QWidget
{
    Q_OBJECT
public:
    CQXHistogramView();
    void Show(const engine::Histogram &histogram, int channel);
    LevelRange GetRange() const { return m_range; }

signals:
    void rangeChanged();

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    int LevelAt(int x) const;
    void SetRange(LevelRange range);

    engine::Histogram m_histogram;
    int m_channel = 0;
    LevelRange m_range;
    int m_dragFrom = -1;
    bool m_chosen = false; // by dragging; it stays until the next click
};

// How bright the image in front is, or the layer that is being edited, with the figures.
class CQXHistogramWindow : public SidePanel
{
    Q_OBJECT
public:
    explicit CQXHistogramWindow(engine::Engine &engine);
    void SelectChannel(int channel); // 0: all

protected:
    void Refresh() override { Update(!m_images.settings().exactHistogram); }

private:
    void Update(bool quickly);
    void Show(const engine::Histogram &histogram);
    void ShowFigures();
    void CaptureHistogram();

    engine::Histogram m_histogram;
    std::shared_ptr<std::atomic<bool>> m_outdated = std::make_shared<std::atomic<bool>>(false); // the count under way
    CQXHistogramView *m_view;
    QComboBox *m_channel;
    QCheckBox *m_entire;
    QToolButton *m_exact, *m_report;
    QGridLayout *m_grid;
};

} // namespace retouch
