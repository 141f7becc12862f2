#pragma once

#include "filterdlg/PreviewPane.h"

#include <QDialog>

class PictureStrip;

// Chooses the decorative frame of a picture. Each one is shown around that picture.
class CFolderImageDlg : public QDialog
{
    Q_OBJECT
public:
    CFolderImageDlg(const FilterPicture &picture, const QString &frame, QWidget *owner = nullptr);

    // What the user wants now: the file of a frame, or "" for none. Nothing when all shall stay as it is.
    std::optional<QString> GetChange() const;

private:
    PictureStrip *m_frames;
    QString m_before;
};
