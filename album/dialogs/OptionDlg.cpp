/*
 * Builds the four pages of the options and writes what the user set into m_options, a copy of the
 * options passed in. Settings that are packed or stated the other way round are first split into
 * members of the dialog, which the radios and check boxes edit; OnStore steps put them together
 * again. Those steps read what earlier fields of the page have stored, so a field must be
 * registered before the step that depends on it.
 */
#include "album/dialogs/OptionDlg.h"

#include "album/cabinet/InfoBases.h"
#include "albumdb/InfoDatabases.h"
#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/NumEdit.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Shown in the list only; in the options an empty pattern name stands for it.
const QString noPattern = u"パターンなし"_s;

// A list of names; the value is the chosen one. A name that is gone gives way to the one for nothing.
QComboBox *addNames(FieldPage *page, QBoxLayout *group, const QString &label, const QStringList &names,
                    const QString &nothing, QString &value)
{
    auto *list = new QComboBox;
    list->addItems(names);
    list->setCurrentText(nothing);
    list->setCurrentText(value); // changes nothing when there is no such name
    list->setMinimumWidth(200);
    page->Field(group, label, list);
    // Keeps a reference, so value must live as long as the page; the callers pass fields of
    // m_options.
    page->OnStore([list, &value] { value = list->currentText(); });
    return list;
}

} // namespace

// slideMode holds two bits: 1 is the click, 2 the time, so 3 switches on both. The radio members
// are indexes into the order of their buttons, which makes 0 the answer する for askPattern.
COptionDlg::COptionDlg(const AlbumOptions &options, InfoBases &bases, QWidget *parent)
    : FieldSheet(u"オプション"_s, parent), m_options(options), m_askPattern(options.askPattern ? 0 : 1),
      m_slideSize(options.slideViewType == 0 ? 0 : 1), m_byClick(options.slideMode & 1),
      m_byTime(options.slideMode & 2), m_limitsPreviews(!options.previewsLarge)
{
    AddGeneralPage(bases);
    AddSlidePage();
    AddLoadingPage();
    AddRegisterPage();
    FinishPages();
}

void COptionDlg::AddGeneralPage(InfoBases &bases)
{
    FieldPage *page = AddPage(u"全般"_s);
    page->Check(page->Group(u"起動時"_s), u"処理の選択を表示(&O)"_s, m_options.showFirstOperation);

    QBoxLayout *pattern = page->Group(u"新しいキャビネットの情報パターンを選択"_s);
    const std::vector<QAbstractButton *> ask = page->Radio(page->Row(pattern), {u"する(&Y)"_s, u"しない(&N)"_s},
                                                           m_askPattern);
    page->OnStore([this] { m_options.askPattern = m_askPattern == 0; });
    QStringList patterns;
    // If the patterns cannot be read, the list offers just noPattern.
    for (const PatternRecord &known : LoadPatterns(bases[InfoDatabase::InformationPatterns]).value_or({}))
        patterns += known.PatternName;
    QComboBox *names = addNames(page, pattern, u"情報パターン(&P):"_s, patterns << noPattern, noPattern,
                                m_options.pattern);
    // Must follow addNames: its step has just stored the shown text パターンなし, which becomes an empty
    // name here.
    page->OnStore([this] {
        if (m_options.pattern == noPattern)
            m_options.pattern.clear();
    });
    // The list is open only while しない, the second button, is on.
    names->setEnabled(m_askPattern == 1);
    connect(ask[1], &QAbstractButton::toggled, names, &QWidget::setEnabled);

    // The file name comes first and also replaces a caption whose item has left the dictionary.
    QStringList items(fileNameCaption);
    for (const DictionaryItemRecord &item : LoadDictionary(bases[InfoDatabase::Information]).value_or({}))
        items += item.name;
    addNames(page, page->Group(u"サムネイル"_s), u"表示項目(&I):"_s, items, fileNameCaption, m_options.caption);
}

void COptionDlg::AddSlidePage()
{
    FieldPage *page = AddPage(u"スライド"_s);
    QBoxLayout *advance = page->Group(u"次のスライドへの切り替え"_s);
    QCheckBox *byClick = page->Check(advance, u"左クリック(&L)"_s, m_byClick);
    QBoxLayout *timed = page->Row(advance);
    QCheckBox *byTime = page->Check(timed, u"時間(&T)"_s, m_byTime);
    CNumEdit *seconds = page->Number(timed, {}, u"秒"_s, {1, 99, 0, u"1 から 99 までの数値を入力してください。"_s},
                                     m_options.slideSeconds);
    seconds->setEnabled(m_byTime);
    connect(byTime, &QCheckBox::toggled, seconds, &QWidget::setEnabled);
    // One of the two is always on: nothing else would go on to the next slide.
    connect(byTime, &QCheckBox::toggled, byClick, [byClick](bool on) { on ? void() : byClick->setChecked(true); });
    // These two connections cannot chase each other: switching the partner on emits true, and true
    // does nothing.
    connect(byClick, &QCheckBox::toggled, byTime, [byTime](bool on) { on ? void() : byTime->setChecked(true); });
    // Packs the bits again: click alone gives 1, time alone 2, both 3.
    page->OnStore([this] { m_options.slideMode = (m_byClick ? 1 : 0) | (m_byTime ? 2 : 0); });
    page->Check(advance, u"リピート(&R)"_s, m_options.slideRepeats);

    page->Radio(page->Group(u"表示サイズ"_s), {u"全画面サイズ(&F)"_s, u"オリジナルサイズ(&O)"_s}, m_slideSize);
    page->OnStore([this] { m_options.slideViewType = m_slideSize; });
    auto *ground = new CColorItemButton;
    ground->SetColor(m_options.slideGround);
    page->Field(page->Group(u"背景"_s), u"背景色:"_s, ground);
    page->OnStore([this, ground] { m_options.slideGround = ground->GetColor(); });
}

void COptionDlg::AddLoadingPage()
{
    FieldPage *page = AddPage(u"読込"_s);
    // A format other than these two falls back to KVC.
    addNames(page, page->Group(u"スキャナ"_s), u"ファイル保存形式(&F):"_s, {u"KVC"_s, u"TIFF"_s}, u"KVC"_s,
             m_options.scanFormat);
    const NumberRule range{1, 999, 0, u"1 から 999 までの数値を入力してください。"_s};
    page->Number(page->Group(u"WMF/EMF"_s), u"解像度:"_s, u"dpi"_s, range, m_options.metafileDpi);
    page->Number(page->Group(u"DXF/SXF"_s), u"解像度:"_s, u"dpi"_s, range, m_options.drawingDpi);
}

void COptionDlg::AddRegisterPage()
{
    FieldPage *page = AddPage(u"登録"_s);
    QBoxLayout *row = page->Row(page->Group(u"登録ペインで最初に開くフォルダ"_s));
    auto *folder = new QLineEdit(m_options.homeFolder);
    folder->setPlaceholderText(u"前回のフォルダ"_s);
    folder->setMinimumWidth(260);
    QPushButton *browse = MakeButton(u"参照(&R)..."_s);
    connect(browse, &QPushButton::clicked, this, [this, folder] {
        const QString chosen = BrowseForFolder(this, folder->text(), u"フォルダを選択してください。"_s);
        // An empty answer keeps the folder that was there.
        if (!chosen.isEmpty())
            folder->setText(chosen);
    });
    row->addWidget(folder, 1);
    row->addWidget(browse);
    // Blanks alone become an empty path, the state for which the placeholder promises the previous
    // folder.
    page->OnStore([this, folder] { m_options.homeFolder = folder->text().trimmed(); });
    page->PictureLimit(page->Group(u"登録ペインの画像"_s), u"大画像はプレビュー表示しない(&P)"_s,
                       u"最大画像サイズ(&S):"_s, u"%1 ピクセル"_s, m_limitsPreviews, m_options.largestPreview);
    page->OnStore([this] { m_options.previewsLarge = !m_limitsPreviews; });
}

} // namespace album
