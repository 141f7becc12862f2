#pragma once

#include <QWidget>

class CThumbnailCtrl;
class QButtonGroup;
class QComboBox;

namespace retouch {

// The brushes that came with the program, four in a row, at their own sizes.
class BrushPicker : public QWidget
{
    Q_OBJECT
public:
    enum class Kind { Brush, Pen, Stamp, Texture };
    BrushPicker(Kind kind, const QString &chosen);

signals:
    void chosen(const QString &file, int size); // size 0: as it is

private:
    QButtonGroup *m_buttons;
};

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
