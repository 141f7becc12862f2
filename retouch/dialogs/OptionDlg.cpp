/*
 * Lets the user pick the language and edit the program's options on six pages. COptionDlg works on
 * its own copy of the options: most fields are tied straight to that copy, while values that a
 * field cannot show as they are pass through the int members and return in OnStore callbacks. The
 * pages must be built and finished before the labels are aligned and the button row is rebuilt,
 * because both steps search the dialog for widgets that must exist by then. The caller reads the
 * edited copy through GetOptions().
 */
#include "retouch/dialogs/OptionDlg.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Help.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "platform/Memory.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QGroupBox>
#include <QLabel>
#include <QSlider>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace retouch {

// ---- Language

// Nobody has chosen yet: its words are those that everybody can find.
CLanguageDlg::CLanguageDlg(QWidget *owner) : QDialog(owner), m_list(new QComboBox)
{
    setWindowTitle(u"Language / 言語"_s);
    auto *label = MakeLabel(u"&Language / 言語:"_s, m_list);
    m_list->addItems({u"日本語 (Japanese)"_s, u"English (US)"_s});
    auto *row = InRow({label, {m_list, 1}});
    MakeColumn(this, {row, MakeOkCancel(this)});
    setMinimumWidth(320);
}

Language CLanguageDlg::GetLanguage() const
{
    // An empty combo box selects the first entry it is given, so the answer is Japanese until the
    // user picks index 1.
    return m_list->currentIndex() == 1 ? Language::English : Language::Japanese;
}

// ---- Options

// The fields of a group begin at one edge.
static void AlignLabels(QGroupBox &group)
{
    // Two passes: the first finds the widest label and the second gives that width to all of them,
    // so labels 60 and 95 wide both get 95.
    QList<QWidget *> labels;
    int widest = 0;
    // An empty row has no item 0, and a nested layout or a spacer has no widget; both end as null
    // here and the row is left out.
    for (const QHBoxLayout *row : group.findChildren<QHBoxLayout *>())
        if (auto *label = qobject_cast<QLabel *>(row->itemAt(0) ? row->itemAt(0)->widget() : nullptr)) {
            labels += label;
            widest = std::max(widest, label->sizeHint().width());
        }
    for (QWidget *label : labels)
        label->setMinimumWidth(widest);
}

// The resolution is kept in pixels per metre, and 0.0127 is half of one such pixel in ppi. It
// saves values that were rounded to whole pixels per metre: 11811 * 0.0254 is 299.9994, which
// int() alone would cut to 299, but with 0.0127 added it gives 300. A unit beyond the offered ones
// gets the index offeredUnitCount, the extra entry that AddUnitPage appends.
COptionDlg::COptionDlg(const AppOptions &options, QWidget *owner)
    : FieldSheet(InLanguage(u"オプション", u"Option"), owner), m_options(options),
      m_language(GetLanguage() == Language::English), m_dotsPerInch(int(options.defaultResolution * 0.0254 + 0.0127)),
      m_shownUnit(std::min(options.lengthUnit, offeredUnitCount)), m_enlarged(options.smoothEnlarged)
{
    AddGeneralPage();
    AddUnitPage();
    AddWindowPage();
    AddGuidePage();
    AddThumbnailPage();
    AddMemoryPage();
    FinishPages();
    for (QGroupBox *group : findChildren<QGroupBox *>())
        AlignLabels(*group);
    AddHelpButton();
    setMinimumWidth(640);
}

// Ties a colour button to one option; the member pointer lets one method serve them all. The
// reference captured for storing outlives this call, because it refers to m_options in the dialog
// and not to a local.
CColorItemButton *COptionDlg::AddColor(FieldPage &page, QBoxLayout *to, const QString &label,
                                       QColor AppOptions::*option)
{
    QColor &value = m_options.*option;
    auto *button = new CColorItemButton;
    button->SetColor(value);
    // The automatic colour is what a default AppOptions holds in the same member.
    button->SetAutomatic(AppOptions().*option);
    page.Field(to, label, button);
    page.OnStore([button, &value] { value = button->GetColor(); });
    return button;
}

void COptionDlg::AddGeneralPage()
{
    FieldPage *page = AddPage(InLanguage(u"オプション", u"Option"));
    QBoxLayout *editing = page->Group(InLanguage(u"編集", u"Editing"));
    page->Choice(editing, InLanguage(u"画像補間方式(&I):", u"&Image Interpolation:"),
                 {InLanguage(u"ニアレストネイバー", u"Nearest neighbor"), InLanguage(u"バイリニア", u"Bilinear"),
                  InLanguage(u"バイキュービック", u"Bicubic")},
                 m_options.interpolation);
    page->Number(editing, InLanguage(u"標準解像度(&R):", u"Standard &Resolution:"), u"ppi"_s, {1, 999999, {}},
                 m_dotsPerInch);
    QBoxLayout *start = page->Group(InLanguage(u"起動設定", u"Startup settings"));
    page->Check(start, InLanguage(u"処理の選択を表示(&O)", u"Show the selection pr&ocess"), m_options.firstOperation);
    QBoxLayout *histogram = page->Group(InLanguage(u"ヒストグラム", u"Histogram"));
    page->Check(histogram, InLanguage(u"縮小キャッシュを使用しない(&H)", u"Do not use reduced image cac&he"),
                m_options.exactHistogram);
    QBoxLayout *language = page->Group(InLanguage(u"言語設定", u"Language"));
    // m_language starts from the language in use, not from m_options.language. Index 1 must stay
    // English, as the constructor and the store step both count on it.
    page->Choice(language, InLanguage(u"言語(&L):", u"&Language:"), {u"日本語 (Japanese)"_s, u"English (US)"_s},
                 m_language);
    // Counts on the fields above having filled m_language and m_dotsPerInch, hence its place after
    // them. With 11811 stored and 300 shown, an untouched field leaves 11811, while typing 600
    // stores about 23622.05.
    page->OnStore([this] {
        m_options.language = m_language ? Language::English : Language::Japanese;
        // A value that nobody changed keeps all its digits.
        if (m_dotsPerInch != int(m_options.defaultResolution * 0.0254 + 0.0127))
            m_options.defaultResolution = m_dotsPerInch * 39.3700787401575;
    });
}

void COptionDlg::AddUnitPage()
{
    FieldPage *page = AddPage(InLanguage(u"単位", u"Unit"));
    QStringList units, kinds;
    // The index in the list is used as the value of the enum, so the entries must stand in its
    // order without gaps.
    for (int i = 0; i < offeredUnitCount; ++i)
        units += GetUnitName(LengthUnit(i));
    if (m_options.lengthUnit >= offeredUnitCount) // chosen elsewhere: it stays
        units += GetUnitName(m_options.Unit());
    for (int i = 0; i < pixelColorInfoCount; ++i)
        kinds += PixelColorInfoName(PixelColorInfo(i));
    QBoxLayout *lengths = page->Group(InLanguage(u"長さ", u"Length"));
    QComboBox *unit = page->Choice(lengths, InLanguage(u"長さの単位(&L):", u"&Length Unit:"), units, m_shownUnit);
    // The extra entry stands for the unit that the options already hold. Its index is only a place
    // in the list, so it is not stored and lengthUnit stays as it was.
    page->OnStore([this, unit] {
        if (unit->currentIndex() < offeredUnitCount)
            m_options.lengthUnit = unit->currentIndex();
    });
    QBoxLayout *colours = page->Group(InLanguage(u"ピクセルの色情報表示", u"Pixel color information display"));
    page->Choice(colours, InLanguage(u"１つ目(&O):", u"&First:"), kinds, m_options.colorInfo[0]);
    page->Choice(colours, InLanguage(u"２つ目(&T):", u"&Second:"), kinds, m_options.colorInfo[1]);
}

void COptionDlg::AddWindowPage()
{
    FieldPage *page = AddPage(InLanguage(u"画像ウィンドウ", u"Image Window"));
    QBoxLayout *clear = page->Group(InLanguage(u"透明部分", u"Transparent Area"));
    QComboBox *style = page->Choice(clear, InLanguage(u"スタイル(&M):", u"St&yle:"),
                                    {InLanguage(u"塗り", u"Fill"), InLanguage(u"チェック", u"Check")},
                                    m_options.checkerStyle);
    QComboBox *size = page->Choice(
        clear, InLanguage(u"グリッドサイズ(&S):", u"Grid &Size:"),
        {InLanguage(u"小", u"Small"), InLanguage(u"中", u"Medium"), InLanguage(u"大", u"Large")},
        m_options.checkerSize);
    QComboBox *colours = page->Choice(clear, InLanguage(u"グリッドカラー(&C):", u"Grid &Color:"),
                                      {InLanguage(u"明", u"Bright"), InLanguage(u"中", u"Medium"),
                                       InLanguage(u"暗", u"Dark"), InLanguage(u"カスタム", u"Custom")},
                                      m_options.checkerColors);
    auto *front = AddColor(*page, clear, InLanguage(u"前景(&F):", u"&Foreground:"), &AppOptions::checkerFront);
    auto *back = AddColor(*page, clear, InLanguage(u"背景(&B):", u"&Background:"), &AppOptions::checkerBack);
    // Only a choice by the user emits activated, so the setCurrentIndex(3) below does not come
    // back here.
    connect(colours, &QComboBox::activated, this, [front, back](int chosen) {
        if (chosen > 2)
            return; // the user's own
        front->SetColor(CheckerColors(chosen).first);
        back->SetColor(CheckerColors(chosen).second);
    });
    // A colour picked by hand no longer belongs to a ready-made pair, so the list moves to Custom,
    // index 3.
    for (CColorItemButton *button : {front, back})
        connect(button, &CColorItemButton::colorChosen, colours, [colours] { colours->setCurrentIndex(3); });
    // Grid size, grid colours and the second colour count only for the check style, index 1. The
    // front colour is left out of the list and can be set for both styles.
    const auto follow = [size, colours, back](int chosen) {
        for (QWidget *ofChecker : std::initializer_list<QWidget *>{size, colours, back})
            ofChecker->setEnabled(chosen == 1);
    };
    connect(style, &QComboBox::currentIndexChanged, this, follow);
    // The list had its value before the signal was connected, so the first state needs a call of
    // its own.
    follow(m_options.checkerStyle);

    QBoxLayout *mask = page->Group(InLanguage(u"マスク表示", u"View of transparency of the mask"));
    AddColor(*page, mask, InLanguage(u"色(&O):", u"C&olor:"), &AppOptions::maskColor);
    CNumEdit *transparency = page->Number(mask, InLanguage(u"透明度(&T):", u"&Transparency:"), u"%"_s, {0, 100, {}},
                                          m_options.maskTransparency);
    auto *slider = new QSlider(Qt::Horizontal);
    slider->setRange(0, 100);
    slider->setValue(m_options.maskTransparency);
    // The row that Number() has just added is the last item of the group, so nothing may be added
    // to mask in between. Index 1 puts the slider right after the label.
    auto *row = static_cast<QBoxLayout *>(mask->itemAt(mask->count() - 1)->layout());
    row->insertWidget(1, slider, 1);
    // takeAt() hands the item over to the caller, who has to delete it.
    delete row->takeAt(row->count() - 1); // the slider takes the free room
    connect(slider, &QSlider::valueChanged, transparency, [transparency](int value) { transparency->SetValue(value); });
    connect(transparency->findChild<QLineEdit *>(), &QLineEdit::textChanged, slider, [slider, transparency] {
        // Without the blocker the slider would answer with valueChanged and write into the field
        // while the user is still typing.
        const QSignalBlocker quiet(slider);
        slider->setValue(transparency->GetInt());
    });

    QBoxLayout *enlarged = page->Group(InLanguage(u"拡大表示", u"Enlarged View"));
    page->Choice(enlarged, InLanguage(u"補間方式(&I):", u"&Interpolation:"),
                 {InLanguage(u"なし", u"None"), InLanguage(u"バイリニア", u"Bilinear")}, m_enlarged);
    // The list works with an index and the option is a bool, so m_enlarged stands between them.
    page->OnStore([this] { m_options.smoothEnlarged = m_enlarged == 1; });
}

void COptionDlg::AddGuidePage()
{
    FieldPage *page = AddPage(InLanguage(u"ガイド", u"Guide"));
    AddColor(*page, page->Group(InLanguage(u"ガイド", u"Guides")), InLanguage(u"色(&O):", u"C&olor:"),
             &AppOptions::guideColor);
}

void COptionDlg::AddThumbnailPage()
{
    FieldPage *page = AddPage(InLanguage(u"サムネイル", u"Thumbnail"));
    page->PictureLimit(page->Group(InLanguage(u"サムネイル", u"Thumbnail")),
                       InLanguage(u"大画像は、サムネイル表示しない(&B)", u"Do not show thumbnails of &big images."),
                       InLanguage(u"最大画像サイズ(&S):", u"Maximum image &size:"), u"%1 pixel"_s,
                       m_options.limitThumbnails, m_options.largestThumbnail);
}

void COptionDlg::AddMemoryPage()
{
    FieldPage *page = AddPage(InLanguage(u"仮想メモリ・縮小キャッシュ", u"Virtual Memory, Cache"));
    QBoxLayout *memory = page->Group(InLanguage(u"仮想メモリ", u"Virtual Memory"));
    CNumEdit *share = page->Number(memory, InLanguage(u"物理メモリ上限(&P):", u"&Physical Memory Limit:"), u"%"_s,
                                   {5, 100, {}}, m_options.memoryShare);
    auto *megabytes = new QLabel;
    memory->addWidget(megabytes);
    // The memory is asked for once, when the page is built. Multiplying before dividing keeps the
    // share in whole numbers: 8 GiB at 50 % gives 4294967296 bytes, and the shift by 20 makes 4096
    // MB of them.
    const auto tell = [share, megabytes, available = AvailableMemory()] {
        megabytes->setText(InLanguage(u"元に戻す操作のために、%1 MBまで使います。", u"Undo uses up to %1 MB.")
                               .arg((available * share->GetInt() / 100) >> 20));
    };
    connect(share->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, tell);
    // The field was filled before the connection, so the first text is set by hand.
    tell();
    QBoxLayout *cache = page->Group(InLanguage(u"縮小キャッシュ", u"Cache"));
    page->Number(cache, InLanguage(u"レベル数(&L):", u"&Level:"), {}, {1, 10, {}}, m_options.cacheLevels);
    auto *note = new QLabel(InLanguage(u"このページの設定内容は、アプリケーション次回起動時に適用されます。",
                                       u"This page settings are applied next time you start the application."));
    note->setForegroundRole(QPalette::PlaceholderText);
    page->layout()->addWidget(note);
}

QString HelpPage()
{
    return InLanguage(u"retouch.html", u"retouch-en.html");
}

// Takes the button box out of the dialog's layout and puts it back in a row beside the help
// button. The cast is unchecked: the dialog's own layout must be a QVBoxLayout, and the button box
// must already exist.
void COptionDlg::AddHelpButton()
{
    auto *help = new QToolButton;
    help->setIcon(Icon(u"help"_s));
    help->setAutoRaise(true);
    help->setToolTip(InLanguage(u"ヘルプ", u"Help"));
    connect(help, &QToolButton::clicked, this, [this] { OpenHelp(this, HelpPage() + u"#options"_s); });
    auto *buttons = findChild<QDialogButtonBox *>();
    layout()->removeWidget(buttons);
    static_cast<QVBoxLayout *>(layout())->addLayout(InRow({help, {buttons, 1}}));
}

} // namespace retouch
