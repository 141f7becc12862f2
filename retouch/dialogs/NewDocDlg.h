#pragma once

#include "common/Dialog2.h"
#include "imaging/engine/Types.h"

class CNumEdit;
class CQXCharEdit;
class QButtonGroup;
class QComboBox;
class QGroupBox;

namespace retouch {

enum class InsertPosition { Before, After, First, Last }; // of the page in front

// Asks for everything that a new image or page needs. Size in pixels, size in millimetres and resolution follow each
// other; a paper keeps its millimetres.
class CNewDocDlg : public CDialog2
{
    Q_OBJECT
public:
    // With a position it asks for a new page.
    CNewDocDlg(const engine::PageSpec &first, std::optional<InsertPosition> position, int largestSide, QWidget *owner);

    engine::PageSpec GetSpec() const;
    InsertPosition GetPosition() const;

private:
    enum class Changed { Width, Height, Millimetres, Resolution, Paper };
    void Link(Changed what);
    void FollowColours();
    void ShowEstimate();
    QSizeF PaperSize() const; // empty: the user's own size

    CQXCharEdit *m_name;
    QGroupBox *m_size;
    QComboBox *m_paper, *m_content, *m_depth, *m_background;
    QButtonGroup *m_orientation, *m_position = nullptr;
    CNumEdit *m_width, *m_height, *m_widthMm, *m_heightMm, *m_resolution;
    QColor m_color;
    bool m_linking = false;
};

double EstimateImageMegabytes(QSize size, engine::Content content, int depth); // of one plain layer

} // namespace retouch
