/*
 * Lays out a status bar with a hint, the selection text and the controls for how a cabinet's items
 * are shown. The user's choices leave as signals, and callers push the present state back in
 * through the setters. SetCabinetOpen shows or hides the controls as a group; whether their titles
 * show depends on m_cabinetOpen and the width together, so opening and resizing both end in
 * ShowTitles.
 */
#include "album/app/StatusBar.h"

#include "album/cabinet/AlbumOptions.h"
#include "common/Labels.h"

#include <QComboBox>
#include <QPushButton>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int roomForTitles = 1000;

QLabel *softLabel(const QString &text)
{
    auto *label = new QLabel(text);
    label->setForegroundRole(QPalette::PlaceholderText);
    return label;
}

} // namespace

CKdRibbonStatusBar::CKdRibbonStatusBar(QWidget *parent) : QStatusBar(parent)
{
    setSizeGripEnabled(false);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed); // progress that shows up never widens the window
    m_hint = new CutLabel;
    m_hint->setForegroundRole(QPalette::PlaceholderText);
    m_hint->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    m_hint->setContentsMargins(Space::rows, 0, 0, 0);
    addWidget(m_hint, 1);
    m_selection = new CutLabel;
    addPermanentWidget(m_selection);

    m_pattern = new QPushButton;
    m_pattern->setFixedHeight(22);
    m_pattern->setToolTip(u"情報パターンを選択"_s);
    m_caption = new QComboBox;
    m_caption->setFixedHeight(22);
    m_caption->setToolTip(u"表示項目を選択"_s);
    m_size = new QSlider(Qt::Horizontal);
    m_size->setRange(AlbumOptions::smallest, AlbumOptions::largest);
    m_size->setFixedWidth(100);
    m_size->setToolTip(u"サムネイルサイズを変更"_s);
    const auto step = [this](const QString &icon, int by) {
        auto *button = new QToolButton;
        button->setIcon(Icon(icon));
        button->setAutoRaise(true);
        // QSlider::setValue keeps the sum within the range, so a step past either end stops at the
        // limit.
        connect(button, &QToolButton::clicked, m_size, [this, by] { m_size->setValue(m_size->value() + by); });
        return button;
    };
    m_titles = {softLabel(u"情報パターン"_s), softLabel(u"表示項目"_s)};
    m_ofCabinet = {m_pattern, m_caption, step(u"zoom-out"_s, -AlbumOptions::sizeStep), m_size,
                   step(u"zoom-in"_s, AlbumOptions::sizeStep)};
    // Titles pair with controls by index: title 0 stands before the pattern button, title 1 before
    // the caption box, and the size controls get none.
    for (qsizetype i = 0; i < m_ofCabinet.size(); ++i) {
        if (i < m_titles.size())
            addPermanentWidget(m_titles[i]);
        addPermanentWidget(m_ofCabinet[i]);
    }

    connect(m_pattern, &QPushButton::clicked, this, &CKdRibbonStatusBar::patternWanted);
    // textActivated follows the user's choice but not SetCaptionItem, whereas the slider's
    // valueChanged also answers SetThumbnailSize when the number differs.
    connect(m_caption, &QComboBox::textActivated, this, &CKdRibbonStatusBar::captionItemChosen);
    connect(m_size, &QSlider::valueChanged, this, &CKdRibbonStatusBar::thumbnailSizeChosen);
    // Comes last because it walks both lists filled above.
    SetCabinetOpen(false);
}

void CKdRibbonStatusBar::ShowPattern(const QString &name, bool canChange)
{
    // A single & would mark a shortcut letter and vanish, so A&B is set as A&&B.
    m_pattern->setText(name.isEmpty() ? u"<パターンなし>"_s : QString(name).replace(u'&', u"&&"_s));
    m_pattern->setEnabled(canChange);
}

void CKdRibbonStatusBar::SetCaptionItems(const QStringList &infoNames)
{
    // Clearing the box loses the choice, so its text is kept and looked up again in the new list.
    const QString shown = m_caption->currentText();
    m_caption->clear();
    m_caption->addItem(fileNameCaption);
    m_caption->addItems(infoNames);
    SetCaptionItem(shown);
}

void CKdRibbonStatusBar::SetCaptionItem(const QString &name)
{
    // findText gives -1 for an unknown name, which becomes 0, the entry for file names.
    m_caption->setCurrentIndex(std::max(0, m_caption->findText(name)));
}

void CKdRibbonStatusBar::resizeEvent(QResizeEvent *event)
{
    QStatusBar::resizeEvent(event);
    ShowTitles();
}

void CKdRibbonStatusBar::ShowTitles()
{
    for (QWidget *title : m_titles)
        title->setVisible(m_cabinetOpen && width() >= roomForTitles);
}

void CKdRibbonStatusBar::SetCabinetOpen(bool open)
{
    m_cabinetOpen = open;
    ShowTitles();
    for (QWidget *part : m_ofCabinet)
        part->setVisible(open);
    m_hint->setText(open ? u"ダブルクリックで拡大します。ドラッグで並べ替えたり、ボードに置いたりできます。"_s
                         : QString());
    if (!open)
        m_selection->clear();
}

} // namespace album
