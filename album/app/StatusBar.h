#pragma once

#include <QLabel>
#include <QSlider>
#include <QStatusBar>

class QComboBox;
class QPushButton;

namespace album {

// What the pointer is on, what is selected, and how items are shown.
class CKdRibbonStatusBar : public QStatusBar
{
    Q_OBJECT
public:
    explicit CKdRibbonStatusBar(QWidget *parent = nullptr);

    void ShowSelection(const QString &text) { m_selection->setText(text); }
    void ShowPattern(const QString &name, bool canChange);
    void SetCaptionItems(const QStringList &infoNames); // the names of files come first
    void SetCaptionItem(const QString &name);
    void SetThumbnailSize(int size) { m_size->setValue(size); }
    void SetCabinetOpen(bool open);

signals:
    void patternWanted();
    void captionItemChosen(const QString &name);
    void thumbnailSizeChosen(int size);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void ShowTitles(); // of the fields, where there is room

    QLabel *m_hint, *m_selection;
    QPushButton *m_pattern;
    QComboBox *m_caption;
    QSlider *m_size;
    QList<QWidget *> m_ofCabinet, m_titles;
    bool m_cabinetOpen = false;
};

} // namespace album
