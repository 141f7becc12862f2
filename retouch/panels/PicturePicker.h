#pragma once

#include <QWidget>

class CThumbnailCtrl;
class QComboBox;

namespace retouch {

// The pictures that the picture brush paints with, by category: those that came with the program, and the user's own.
class PicturePicker : public QWidget
{
    Q_OBJECT
public:
    explicit PicturePicker(const QString &chosen); // the path of a picture

    QString GetPath() const; // "" for none

signals:
    void chosen(const QString &path);

private:
    void ShowCategory(const QString &selected = {});
    void AddPictures();

    QComboBox *m_categories; // with their folders
    CThumbnailCtrl *m_pictures;
};

} // namespace retouch
