#pragma once

#include "retouch/panels/RowList.h"
#include "retouch/panels/SidePanel.h"

class CNumEdit;
class QComboBox;
class QSlider;

namespace retouch {

// The pages of the image in front. Ctrl and Shift mark several for a run over them; dragging moves them together.
class CQXPageWindow : public SidePanel
{
    Q_OBJECT
public:
    CQXPageWindow(engine::Engine &engine, CommandRegistry &commands);

protected:
    void Refresh() override;

private:
    void Edit(bool mask);
    void Mark(int page, Qt::KeyboardModifiers modifiers);

    RowList *m_list;
};

// The layers of the page in front, the top one first: shown or not, which one is edited, what moves along with it, and
// how it mixes with what lies below.
class CQXLayerWindow : public SidePanel
{
    Q_OBJECT
public:
    CQXLayerWindow(engine::Engine &engine, CommandRegistry &commands);

protected:
    void Refresh() override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void BuildControls();
    void OnClick(int row, RowList::Place place, int mark);
    void SetBlend(int index);
    void SetTransparency(int percent);
    void BeginTrying();
    void EndTrying();
    int NumberOf(int row) const { return m_list->RowCount() - row; }
    engine::LayerId LayerAt(int row) const { return m_images.GetLayer(Page(), NumberOf(row)); }
    engine::LayerId ActiveLayer() const { return m_images.GetActiveLayer(Page()); }
    void ToggleLink(engine::LayerId layer);
    void Choose(int number);

    CommandRegistry &m_commands;
    QComboBox *m_blend;
    QSlider *m_transparency;
    CNumEdit *m_percent;
    RowList *m_list;
    std::unique_ptr<engine::Transaction> m_drag; // the slider's way is one undo step
    bool m_filling = false;
};

// The masks kept with the page in front. The chosen one takes the edits.
class CQXMaskWindow : public SidePanel
{
    Q_OBJECT
public:
    CQXMaskWindow(engine::Engine &engine, CommandRegistry &commands);

protected:
    void Refresh() override;

private:
    void BindDisplay(CommandRegistry &commands);

    RowList *m_list;
    QList<int> m_numbers; // of the masks, by row
};

// Which colour channels of the page in front are shown, and which take the edits.
class CQXChannelWindow : public SidePanel
{
    Q_OBJECT
public:
    CQXChannelWindow(engine::Engine &engine, CommandRegistry &commands);

signals:
    void channelChosen(int channel); // 0: all of them

protected:
    void Refresh() override;

private:
    void OnClick(int row, RowList::Place place, int mark, Qt::KeyboardModifiers modifiers);

    RowList *m_list;
};

// Which channels are seen and which are edited. Row 0 stands for all of them, 1 to 3 for one; one always stays on.
struct ChannelStates
{
    engine::ChannelFlags shown, active;

    void ToggleShown(int row);
    void Choose(int row, bool alone); // not alone: turns that one
    bool operator==(const ChannelStates &) const = default;
};

} // namespace retouch
