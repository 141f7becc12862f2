#pragma once

#include "editor/document/PageSettings.h"

#include <QButtonGroup>
#include <QGroupBox>
#include <QImage>

class CColorItemButton;
class QLabel;
class QPushButton;

// What lies behind the objects of a page: nothing, a colour, a gradation or a picture.
class BackgroundSettings : public QGroupBox
{
    Q_OBJECT
public:
    explicit BackgroundSettings(const BACKINFO &page, QWidget *parent = nullptr);

    // False as long as a picture is wanted and none is chosen.
    bool IsComplete() const { return GetKind() != PageBackground::Image || !m_picture.isNull(); }
    void Apply(BACKINFO &page) const;
    // Every page keeps a copy of its own, so that it has no more pixels than one sees on the paper.
    static QSize FittingSize(QSize picture, const BACKINFO &page);

signals:
    void changed();

private:
    QLayout *MakeColors(const QColor &color);
    PageBackground GetKind() const { return PageBackground(m_kind->checkedId()); }
    void OnOpenBackgroundImage();
    void UpdateControls();
    void UpdatePreview();
    QByteArray PictureOf(QSize size) const;

    QImage m_picture;
    QByteArray m_stored;                         // the picture as the page has it
    mutable std::pair<QSize, QByteArray> m_made; // and as the next pages get it
    CGradationInfo m_gradation;
    QButtonGroup *m_kind, *m_placement;
    CColorItemButton *m_color;
    QPushButton *m_gradationButton, *m_open;
    QLabel *m_preview;
};
