/*
 * Lets the user choose a decorative frame from a strip whose previews put each frame around a
 * small sample of the picture. The choice is read through GetChange after the dialog closes.
 */
#include "filterdlg/FolderImageDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/ThumbnailCtrl.h"
#include "filterdlg/FilterPage.h"
#include "filterdlg/PictureStrip.h"
#include "imaging/Picture.h"
#include "imaging/filters/Frames.h"

using namespace Qt::StringLiterals;

CFolderImageDlg::CFolderImageDlg(const FilterPicture &picture, const QString &frame, QWidget *owner) : QDialog(owner)
{
    constexpr QSize cell(138, 104), whole(700, 530);
    setWindowTitle(u"額縁"_s);
    PictureStrip::Options options{.cell = cell, .caption = windowTitle(), .none = u"額縁なし"_s};
    options.look = [sample = SampleOf(picture, 2 * cell)](const QString &path, int) {
        return inPictureFrame(sample(), picture::decode(path).value_or(QImage()));
    };
    m_frames = new PictureStrip(options);
    m_frames->SetFolder(u"額縁"_s);
    m_frames->SetPath(frame);
    // Taken from the strip and not from the argument: whatever SetPath makes of the path, an
    // untouched dialog reports no change.
    m_before = m_frames->GetPath();
    connect(&m_frames->List(), &QAbstractItemView::doubleClicked, this, [this](const QModelIndex &index) {
        if (index.row() < m_frames->List().GetCount() - 1) // the last place adds a frame
            accept();
    });

    MakeColumn(this, {{m_frames, 1}, MakeOkCancel(this)});
    ResizeWithinScreen(*this, whole);
}

// An empty path means that the frame goes; nullopt means that nothing was changed.
std::optional<QString> CFolderImageDlg::GetChange() const
{
    return m_frames->GetPath() == m_before ? std::nullopt : std::optional(m_frames->GetPath());
}
