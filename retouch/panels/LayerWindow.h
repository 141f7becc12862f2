#pragma once

#include "retouch/panels/RowList.h"
#include "retouch/panels/SidePanel.h"

class QComboBox;
class QSlider;
class CNumEdit;

namespace retouch {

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

} // namespace retouch
