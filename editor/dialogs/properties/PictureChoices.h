#pragma once

#include <QMap>
#include <QWidget>

#include <functional>
#include <optional>

class CBmpStatic;
class QButtonGroup;
class QHBoxLayout;

// A row of pictures of which one can be chosen: the kinds of a fill, of a line, of a shadow.
class PictureChoices : public QWidget
{
    Q_OBJECT
public:
    explicit PictureChoices(QWidget *parent = nullptr);

    CBmpStatic *AddChoice(int value, const QString &caption);
    CBmpStatic *GetPicture(int value) const { return m_pictures.value(value); }
    // Marks a picture without telling; none marks no picture.
    void Select(std::optional<int> value);
    std::optional<int> GetSelected() const;

signals:
    void chosen(int value); // by the user, also when it was marked already

private:
    QHBoxLayout *m_row;
    QButtonGroup *m_group;
    QMap<int, CBmpStatic *> m_pictures;
};

// A palette below a widget; the colour that the user picks goes to the function.
void PickColor(QWidget *below, const QColor &present, const QList<QColor> &documentColors,
               const std::function<void(const QColor &)> &picked, std::optional<QPoint> at = {});
