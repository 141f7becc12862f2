#include "retouch/dialogs/OptionDlg.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"

#include <QComboBox>
#include <QLabel>

using namespace Qt::StringLiterals;

namespace retouch {

// ---- Language

// Nobody has chosen yet: its words are those that everybody can find.
CLanguageDlg::CLanguageDlg(QWidget *owner) : QDialog(owner), m_list(new QComboBox)
{
    setWindowTitle(u"Language / 言語"_s);
    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(Space::around);
    auto *row = new QHBoxLayout;
    auto *label = new QLabel(u"&Language / 言語:"_s);
    label->setBuddy(m_list);
    m_list->addItems({u"日本語 (Japanese)"_s, u"English (US)"_s});
    row->addWidget(label);
    row->addWidget(m_list, 1);
    layout->addLayout(row);
    layout->addWidget(MakeOkCancel(this));
    setMinimumWidth(320);
}

Language CLanguageDlg::GetLanguage() const
{
    return m_list->currentIndex() == 1 ? Language::English : Language::Japanese;
}

// ---- Options

COptionDlg::COptionDlg(const AppOptions &options, QWidget *owner)
    : FieldSheet(InLanguage(u"オプション", u"Option"), owner), m_options(options),
      m_language(GetLanguage() == Language::English), m_dotsPerInch(int(options.defaultResolution * 0.0254 + 0.0127))
{
    AddGeneralPage();
    AddWindowPage();
    FinishPages();
    setMinimumWidth(520);
}

void COptionDlg::AddColor(FieldPage &page, QBoxLayout *to, const QString &label, QColor &value)
{
    auto *button = new CColorItemButton;
    button->SetColor(value);
    auto *text = new QLabel(label);
    text->setBuddy(button);
    to->addWidget(text);
    to->addWidget(button);
    page.OnStore([button, &value] { value = button->GetColor(); });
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
    QBoxLayout *language = page->Group(InLanguage(u"言語設定", u"Language"));
    page->Choice(language, InLanguage(u"言語(&L):", u"&Language:"), {u"日本語 (Japanese)"_s, u"English (US)"_s},
                 m_language);
    page->OnStore([this] {
        m_options.language = m_language ? Language::English : Language::Japanese;
        // A value that nobody changed keeps all its digits.
        if (m_dotsPerInch != int(m_options.defaultResolution * 0.0254 + 0.0127))
            m_options.defaultResolution = m_dotsPerInch * 39.3700787401575;
    });
}

void COptionDlg::AddWindowPage()
{
    FieldPage *page = AddPage(InLanguage(u"画像ウィンドウ", u"Image Window"));
    QBoxLayout *clear = page->Group(InLanguage(u"透明部分", u"Transparent Area"));
    QComboBox *style = page->Choice(clear, InLanguage(u"スタイル(&M):", u"St&yle:"),
                                    {InLanguage(u"塗りつぶし", u"Fill"), InLanguage(u"チェック", u"Check")},
                                    m_options.checkerStyle);
    QComboBox *size = page->Choice(
        clear, InLanguage(u"グリッドサイズ(&S):", u"Grid &Size:"),
        {InLanguage(u"小", u"Small"), InLanguage(u"中", u"Medium"), InLanguage(u"大", u"Large")},
        m_options.checkerSize);
    QComboBox *colours = page->Choice(clear, InLanguage(u"グリッドカラー(&C):", u"Grid &Color:"),
                                      {InLanguage(u"明", u"Bright"), InLanguage(u"中", u"Medium"),
                                       InLanguage(u"暗", u"Dark"), InLanguage(u"カスタム", u"Custom")},
                                      m_options.checkerColors);
    QBoxLayout *pair = page->Row(clear);
    AddColor(*page, pair, InLanguage(u"前景(&F):", u"&Foreground:"), m_options.checkerFront);
    AddColor(*page, pair, InLanguage(u"背景(&B):", u"&Background:"), m_options.checkerBack);
    pair->addStretch();
    auto *front = qobject_cast<CColorItemButton *>(pair->itemAt(1)->widget());
    auto *back = qobject_cast<CColorItemButton *>(pair->itemAt(3)->widget());
    connect(colours, &QComboBox::activated, this, [front, back](int chosen) {
        if (chosen > 2)
            return; // the user's own
        front->SetColor(CheckerColors(chosen).first);
        back->SetColor(CheckerColors(chosen).second);
    });
    for (CColorItemButton *button : {front, back})
        connect(button, &CColorItemButton::colorChosen, colours, [colours] { colours->setCurrentIndex(3); });
    const auto follow = [size](int chosen) { size->setEnabled(chosen == 1); };
    connect(style, &QComboBox::currentIndexChanged, this, follow);
    follow(m_options.checkerStyle);

    QBoxLayout *mask = page->Group(InLanguage(u"マスク表示", u"View of transparency of the mask"));
    QBoxLayout *colour = page->Row(mask);
    AddColor(*page, colour, InLanguage(u"色(&O):", u"C&olor:"), m_options.maskColor);
    colour->addStretch();
    page->Number(mask, InLanguage(u"透明度(&T):", u"&Transparency:"), u"%"_s, {0, 100, {}}, m_options.maskTransparency);
}

} // namespace retouch
