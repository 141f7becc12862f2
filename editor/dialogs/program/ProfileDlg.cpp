/*
 * Builds the sheet of general options, page by page, on m_options, a copy of what the caller
 * passed. Most fields are handed to the page helpers together with their labels and limits.
 * Controls without a helper, such as the line style, the colour, the flag boxes and the slider,
 * are filled by hand and register a store step with OnStore. Controls that depend on another get
 * their first state by hand and follow its toggled signal afterwards.
 */
#include "editor/dialogs/program/ProfileDlg.h"

#include "common/ColorButton.h"
#include "common/Combos.h"
#include "common/NumEdit.h"
#include "editor/show/DibEffect.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QSlider>

using namespace Qt::StringLiterals;

namespace {

// How one slide follows the other, in the order of their numbers.
QStringList transitionNames()
{
    // Position n holds the name of type n; sorting or skipping names would break this match with
    // slideTransition.
    QStringList names;
    for (int type = 0; type < transitionCount; ++type)
        names += GetTransitionName(type);
    return names;
}

} // namespace

CProfileDlg::CProfileDlg(const CProfileInfo &options, QWidget *parent)
    : FieldSheet(u"全般"_s, parent), m_options(options)
{
    // m_options is already filled here, as the pages read their first values from it. FinishPages
    // comes after the last page.
    AddBasicPage();
    AddInsertPage();
    AddEditPage();
    AddAutoLayoutPage();
    AddOtherPage();
    FinishPages();
}

// group and row are assigned anew for the next block, and a control lands in the one assigned
// last. Moving a line past such an assignment moves its control on the page.
void CProfileDlg::AddBasicPage()
{
    FieldPage *page = AddPage(u"基本"_s);
    QBoxLayout *group = page->Group(u"表示"_s);
    QBoxLayout *row = page->Row(group);
    page->Check(row, u"枠表示移動"_s, m_options.draftDrawing);
    page->Check(row, u"起動ダイアログ"_s, m_options.startDialog);
    page->Check(page->Group(u"新規作成時"_s, FieldPage::Place::Beside), u"表紙ページ"_s, m_options.coverPage);

    group = page->Group(u"保存"_s);
    row = page->Row(group);
    page->Check(row, u"全データ埋め込み"_s, m_options.embedAll);
    page->Check(row, u"画像最適化"_s, m_options.optimisePictures);
    page->Check(row, u"プレビュー"_s, m_options.previewAllPages);
    row = page->Row(group);
    QCheckBox *backup = page->Check(row, u"自動バックアップ:"_s, m_options.autoBackup);
    CNumEdit *minutes = page->Number(row, {}, u"分"_s, {1, 100, 0, u"1から100までの整数を入力してください!"_s},
                                     m_options.backupMinutes);
    // toggled comes only with a change, so a backup that starts switched off has to grey its
    // minutes here.
    minutes->setEnabled(m_options.autoBackup);
    connect(backup, &QCheckBox::toggled, minutes, &QWidget::setEnabled);

    row = page->Row(page->Group(u"マウスホイールズーム"_s));
    const auto centres = page->Radio(row, {u"用紙中心"_s, u"ポインタ中心:"_s}, m_options.wheelZoom);
    QCheckBox *atObject = page->Check(row, u"選択オブジェクト"_s, m_options.wheelZoomAtObject);
    // 1 is the second button, the pointer as centre, and only then does the object option apply.
    // Choosing the other button sends toggled(false) from centres[1], so one connection serves
    // both directions.
    atObject->setEnabled(m_options.wheelZoom == 1);
    connect(centres[1], &QAbstractButton::toggled, atObject, &QWidget::setEnabled);

    page->Check(page->Group(u"スナップ"_s), u"用紙枠"_s, m_options.snapToPaper);

    page->Number(page->Group(u"元に戻す"_s, FieldPage::Place::Beside), u"操作の最大数:"_s, {},
                 {0, 100, 0, u"0から100までの整数を入力してください!"_s}, m_options.undoDepth);
}

void CProfileDlg::AddInsertPage()
{
    FieldPage *page = AddPage(u"挿入"_s);
    QBoxLayout *group = page->Group(u"画像・縮尺画像"_s);
    QBoxLayout *row = page->Row(group);
    page->Check(row, u"リンク"_s, m_options.linkObjects);
    page->Check(row, u"用紙解像度"_s, m_options.fitToPaperResolution);
    row = page->Row(group);
    page->Check(row, u"配置基準線"_s, m_options.alignPoints);
    page->Check(row, u"オートトリミング"_s, m_options.autoTrimming);

    page->Choice(page->Group(u"設備画像枠"_s), u"表示項目:"_s, {u"品番"_s, u"品名"_s, u"ファイル名"_s},
                 m_options.favouritesView);

    row = page->Row(page->Group(u"図面"_s));
    page->Check(row, u"レイヤ・線種"_s, m_options.chooseLayers);
    page->Check(row, u"黒色変換"_s, m_options.blackToLine);
}

void CProfileDlg::AddEditPage()
{
    FieldPage *page = AddPage(u"編集"_s);
    QBoxLayout *group = page->Group(u"カーソル移動量"_s);
    // One rule for both directions, so X and Y cannot drift apart in their limits.
    const NumberRule step{0.1, 100, 1, u"0.1から100までの数値を入力してください!"_s};
    QBoxLayout *row = page->Row(group);
    page->Number(row, u"X:"_s, u"mm"_s, step, m_options.moveX);
    page->Number(row, u"Y:"_s, u"mm"_s, step, m_options.moveY);
    page->Number(group, u"倍数指定(+ Shiftキー):"_s, u"倍"_s, {1, 100, 0, u"1から100までの整数を入力してください!"_s},
                 m_options.moveFactor);

    page->Radio(page->Row(page->Group(u"画像差替"_s)), {u"領域内"_s, u"正方領域内"_s, u"挿入サイズ"_s},
                m_options.replaceMode);
    page->Radio(page->Row(page->Group(u"画像差替基準点"_s)), {u"左上基準"_s, u"中央基準"_s}, m_options.replaceBase);
    page->Radio(page->Row(page->Group(u"選択領域"_s)), {u"オブジェクト全体"_s, u"オブジェクト一部"_s},
                m_options.selectionMode);

    group = page->Group(u"表示"_s);
    row = page->Row(group);
    page->Check(row, u"グリッド"_s, m_options.grid.shown);
    page->Check(row, u"ルーラー"_s, m_options.rulersShown);
    row = page->Row(group);
    page->Check(row, u"センターライン"_s, m_options.centreLines);
    auto *style = new CLineStyleCombo;
    style->setCurrentIndex(m_options.centreLineStyle);
    auto *color = new CColorItemButton;
    color->SetColor(m_options.centreLineColor);
    row->addWidget(style);
    row->addWidget(new QLabel(u"色"_s));
    row->addWidget(color);
    row->addStretch();
    // Runs after this method has returned, so the two pointers are captured by value.
    page->OnStore([this, style, color] {
        // A combo without a current item reports -1, which is stored as 0.
        m_options.centreLineStyle = std::max(style->currentIndex(), 0);
        m_options.centreLineColor = color->GetColor();
    });
}

void CProfileDlg::AddAutoLayoutPage()
{
    FieldPage *page = AddPage(u"自動レイアウト"_s);
    page->Check(page->Group(u"マーク色"_s), u"同一マーク使用時、マーク色を変更する"_s, m_options.sameColorChange);

    QBoxLayout *group = page->Group(u"マーク色と同色にする"_s);
    // Makes one box for one bit of sameColorFlags. It may capture everything by reference because
    // it is called only within this method; the store step inside it runs later and takes copies.
    const auto part = [&](const QString &text, int bit) {
        auto *box = new QCheckBox(text);
        box->setChecked(m_options.sameColorFlags & bit);
        group->addWidget(box);
        page->OnStore([this, box, bit] {
            // Changes its own bit and leaves the others. Starting from 5, with the first box off
            // and the other two on, the steps give 4, 6 and 14; the 4, which has no box here,
            // survives.
            m_options.sameColorFlags = box->isChecked() ? m_options.sameColorFlags | bit
                                                        : m_options.sameColorFlags & ~bit;
        });
        return box;
    };
    part(u"引出線"_s, 1);
    part(u"枠線"_s, 2);
    QCheckBox *filled = part(u"塗りつぶし(%):"_s, 8);
    auto *slider = new QSlider(Qt::Horizontal);
    slider->setRange(0, 100);
    slider->setPageStep(10);
    slider->setTickInterval(10);
    slider->setTickPosition(QSlider::TicksBelow);
    slider->setValue(m_options.fillLightness);
    auto *number = new QLabel(QString::number(m_options.fillLightness));
    // Room for three digits from the start, so the slider does not change its width between 9 and
    // 100.
    number->setMinimumWidth(number->fontMetrics().horizontalAdvance(u"100"_s));
    QBoxLayout *row = page->Row(group);
    row->addWidget(new QLabel(u"(枠線比較)"_s));
    row->addWidget(slider, 1);
    row->addWidget(number);
    for (QWidget *widget : std::initializer_list<QWidget *>{slider, number}) {
        // The boxes were set before this loop, so the first state is read from the box and later
        // ones come from its signal.
        widget->setEnabled(filled->isChecked());
        connect(filled, &QCheckBox::toggled, widget, &QWidget::setEnabled);
    }
    // Connected after setValue, which is why the label got its first number separately. setNum
    // also exists for double, so the int version has to be named.
    connect(slider, &QSlider::valueChanged, number, qOverload<int>(&QLabel::setNum));
    // The value is stored whether or not the fill box is on, so it is still there when the box is
    // ticked again.
    page->OnStore([this, slider] { m_options.fillLightness = slider->value(); });

    group = page->Group(u"範囲"_s);
    page->Radio(page->Row(group), {u"周囲"_s, u"上下"_s}, m_options.autoLayoutRange);
}

void CProfileDlg::AddOtherPage()
{
    FieldPage *page = AddPage(u"その他"_s);
    QBoxLayout *group = page->Group(u"スライドショー"_s);
    page->Check(group, u"リピート"_s, m_options.slideRepeat);
    page->Choice(group, {}, transitionNames(), m_options.slideTransition);
    // No label of its own: the title of the group names the number, as it does for the tax rate
    // below.
    page->Number(page->Group(u"透過色範囲"_s), {}, {}, {1, 10, 0, u"1から10までの整数を入力してください!"_s},
                 m_options.transparentRange);
    page->Number(page->Group(u"消費税率(税抜価格のない商品)"_s), {}, u"%"_s,
                 {0, 100, 1, u"0から100までの数値を入力してください!"_s}, m_options.taxRate);
}
