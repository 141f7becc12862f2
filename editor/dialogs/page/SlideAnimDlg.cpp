/*
 * Lets the user choose how a page comes in a slide show, with a moving preview, and lists the keys
 * of the show. CSlideAnimDlg fills its fields from a CSlideShowInfo, and ApplyTo writes them into
 * the one that the caller passes. Choosing a transition plays it in TransitionPreview, whose
 * CSlideAnim signals each frame so that paintEvent draws it. The sound box mixes file names with
 * two fixed entries, which GetSoundFile turns into an empty name.
 */
#include "editor/dialogs/page/SlideAnimDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/RecentStrings.h"
#include "editor/view/SlideAnim.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QListWidget>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

// The fixed entries are told from file names by their text alone, so the list and the comparisons
// must use these same constants.
const QString recentSounds = u"RecentSoundFiles"_s, noSound = u"[サウンドなし]"_s,
              stopSound = u"[前のサウンドを停止する]"_s;
constexpr int longestWait = CSlideShowInfo::longestWait;

} // namespace

// Shows a transition for a second, from white to a picture.
class TransitionPreview : public QWidget
{
public:
    TransitionPreview()
    {
        setFixedSize(232, 132);
        connect(&m_anim, &CSlideAnim::framed, this, qOverload<>(&QWidget::update));
        // The last repaint is needed as well: once the animation has stopped, paintEvent draws the
        // resting state instead of a frame.
        connect(&m_anim, &CSlideAnim::finished, this, qOverload<>(&QWidget::update));
    }
    void Play(int type)
    {
        constexpr int second = 1000;
        // Type 0 rests on white; the others rest on the picture.
        m_empty = type == 0;
        QImage white(Picture().size(), QImage::Format_RGB32);
        white.fill(Qt::white);
        // Moving quickly through the list starts a transition while another still runs, so that
        // one is ended first.
        m_anim.Finish();
        m_anim.RunTransition(white, {}, type, second, Picture());
        update();
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        // A running transition goes before the resting state, since m_empty already tells how the
        // new one will end.
        if (m_anim.IsRunning())
            painter.drawImage(rect(), m_anim.GetScreen());
        else if (m_empty)
            painter.fillRect(rect(), Qt::white);
        else
            painter.drawImage(rect(), Picture());
        painter.setPen(lookColours().line);
        // An outline one pixel wide is drawn one pixel beyond the right and bottom of its
        // rectangle, so without the -1 those two edges would fall outside the widget.
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    }

private:
    QImage Picture() const
    {
        // Made in device pixels to stay sharp on scaled screens: at a factor of 1.5, 232 × 132
        // becomes 348 × 198. The font size follows the image height for the same reason, here 198
        // / 7 = 28 pixels.
        QImage picture(size() * devicePixelRatioF(), QImage::Format_RGB32);
        picture.fill(QColor(128, 128, 255));
        QPainter painter(&picture);
        QFont big = font();
        big.setPixelSize(picture.height() / 7);
        painter.setFont(big);
        painter.setPen(Qt::white);
        painter.drawText(picture.rect(), Qt::AlignCenter, u"プレビュー"_s);
        return picture;
    }

    CSlideAnim m_anim;
    bool m_empty = true;
};

CSlideAnimDlg::CSlideAnimDlg(const CSlideShowInfo &slide, QWidget *parent)
    : CDialog2(parent), m_transition(new QListWidget), m_preview(new TransitionPreview),
      m_sound(MakeRecentCombo(recentSounds, {})), m_repeat(new QCheckBox(u"次のサウンドまで繰り返す(&R)"_s)),
      m_onClick(new QCheckBox(u"クリック時(&C)"_s)), m_automatically(new QCheckBox(u"自動的に切り替え(&U):"_s)),
      m_seconds(new CNumEdit({1, longestWait, 0, u"1から%1までの整数を入力してください!"_s.arg(longestWait)}, u"秒"_s))
{
    setWindowTitle(u"画面切り替え"_s);
    for (int type = 0; type < transitionCount; ++type)
        m_transition->addItem(GetTransitionName(type));
    // Set before the signals are connected, so the first preview has to be started by hand at the
    // end of the constructor.
    m_transition->setCurrentRow(slide.transition);
    m_transition->setMinimumHeight(260);
    // The fixed entries take rows 0 and 1 and push the recent files down; the selection below
    // relies on these positions.
    m_sound->insertItem(0, noSound);
    m_sound->insertItem(1, stopSound);
    m_sound->setMinimumWidth(200);
    // Stopping the previous sound wins over a file name when a slide has both.
    if (slide.stopPreviousSound || slide.soundFile.isEmpty())
        m_sound->setCurrentIndex(slide.stopPreviousSound ? 1 : 0);
    else
        m_sound->setEditText(slide.soundFile);
    m_repeat->setChecked(slide.repeatSound);
    m_onClick->setChecked(slide.advanceOnClick);
    m_automatically->setChecked(slide.advanceAutomatically);
    m_seconds->SetValue(slide.secondsUntilAdvance);

    auto *animation = new QGroupBox(u"アニメーション"_s);
    InColumn(animation, {m_transition});
    QPushButton *browse = MakeButton(u"参照(&B)..."_s);
    auto *sound = new QGroupBox(u"サウンド"_s);
    auto *sounds = new QGridLayout(sound);
    sounds->addWidget(m_sound, 0, 0);
    sounds->addWidget(browse, 0, 1);
    sounds->addWidget(m_repeat, 1, 0, 1, 2);
    sounds->setColumnStretch(0, 1);
    auto *timing = new QGroupBox(u"画面切り替えのタイミング"_s);
    auto *times = new QGridLayout(timing);
    times->addWidget(m_onClick, 0, 0, 1, 2);
    times->addWidget(m_automatically, 1, 0);
    times->addWidget(m_seconds, 1, 1, Qt::AlignLeft);
    times->setColumnStretch(1, 1);

    QDialogButtonBox *buttons = MakeOkCancel(this);
    auto *all = buttons->addButton(u"すべてのページに適用(&A)"_s, QDialogButtonBox::ActionRole);
    // Keeps Enter from pressing this button when it has the focus.
    all->setAutoDefault(false);
    connect(all, &QPushButton::clicked, this, [this] {
        // Set before accept so that it already holds while the dialog closes. If accept leaves the
        // dialog open, the flag is taken back, or a later plain OK would count for all pages.
        m_forAllPages = true;
        accept();
        m_forAllPages = result() == Accepted;
    });
    auto *columns = InRow(
        {animation, {InColumn({{m_preview, 0, Qt::AlignHCenter}, sound, timing, {}}, Space::rows), 1}}, Space::around);
    MakeColumn(this, {columns, buttons});

    connect(m_transition, &QListWidget::currentRowChanged, m_preview, &TransitionPreview::Play);
    connect(m_sound, &QComboBox::editTextChanged, this, &CSlideAnimDlg::EnableFields);
    connect(m_automatically, &QCheckBox::toggled, this, &CSlideAnimDlg::EnableFields);
    connect(browse, &QPushButton::clicked, this,
            [this] { BrowseForFile(m_sound, u"サウンドファイル (*.wav;*.mp3)|*.wav;*.mp3||"_s); });
    // The fields were filled before their signals were connected, so their first state is set
    // here.
    EnableFields();
    m_preview->Play(slide.transition);
    m_transition->setFocus();
}

void CSlideAnimDlg::EnableFields()
{
    // Only a sound file can repeat; the two fixed entries and an empty box switch the choice off.
    m_repeat->setEnabled(!GetSoundFile().isEmpty());
    m_seconds->setEnabled(m_automatically->isChecked());
}

QString CSlideAnimDlg::GetSoundFile() const
{
    const QString text = m_sound->currentText().trimmed();
    return text == noSound || text == stopSound ? QString() : text;
}

void CSlideAnimDlg::ApplyTo(CSlideShowInfo &slide) const
{
    // The rows were added in the order of the types from 0, so the row is the type.
    slide.transition = m_transition->currentRow();
    slide.soundFile = GetSoundFile();
    slide.stopPreviousSound = m_sound->currentText() == stopSound;
    slide.repeatSound = m_repeat->isChecked();
    slide.advanceOnClick = m_onClick->isChecked();
    slide.advanceAutomatically = m_automatically->isChecked();
    // Stored even when automatic advance is off, so the time is still there when it is switched on
    // again.
    slide.secondsUntilAdvance = m_seconds->GetInt();
}

void CSlideAnimDlg::accept()
{
    CDialog2::accept();
    // The file joins the recent ones only when the dialog was really accepted; the fixed entries
    // and an empty box give no name to remember.
    if (result() == Accepted && !GetSoundFile().isEmpty())
        CRecentStrings(recentSounds).AddRecentString(GetSoundFile());
}

CSlideHlpDlg::CSlideHlpDlg(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(u"スライドショーのヘルプ"_s);
    auto *keys = new QGridLayout;
    keys->setHorizontalSpacing(2 * Space::around);
    keys->setVerticalSpacing(Space::rows);
    int row = 0;
    // The list takes its element type from the first entry, which is why only that one names
    // std::pair.
    for (const auto &[key, meaning] : {std::pair{u"マウスの左ボタンクリック、Space、→"_s, u"次のスライドを表示"_s},
                                       {u"←"_s, u"前のスライドに戻る"_s},
                                       {u"ESC"_s, u"スライドショーの終了"_s},
                                       {u"マウスの右ボタンをクリック"_s, u"ショートカットメニュー"_s}}) {
        keys->addWidget(new QLabel(key), row, 0);
        keys->addWidget(new QLabel(meaning), row++, 1);
    }
    MakeColumn(this, {new QLabel(u"スライドショーの途中では、次のような操作ができます。"_s), keys, MakeOk(this)})
        ->setSizeConstraint(QLayout::SetFixedSize);
}
