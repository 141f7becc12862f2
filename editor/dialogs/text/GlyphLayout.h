#pragma once

#include <QDialog>
#include <QImage>
#include <QList>

class QLabel;

// The styles along which art texts can run, as menus and dialogs offer them, the straight one first.
const QList<int> &ArtTextStyles();
// A sample text in a style, drawn as art texts are.
QImage DrawArtTextStyle(int style, const QSize &size);

// Chooses a style by going through them.
class CGlyphLayout : public QDialog
{
    Q_OBJECT
public:
    explicit CGlyphLayout(int style, QWidget *parent = nullptr);
    int GetStyle() const { return m_style; }

private:
    void Step(int by);
    void ShowStyle();

    int m_style;
    QLabel *m_preview;
};
