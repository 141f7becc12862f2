/*
 * Lets the user edit how a catalogue is printed. The dialog works on its own copy of the setting:
 * the helpers build rows of fields whose handlers write straight into that copy, by reference, as
 * soon as a value is committed. On the way in and again on acceptance the copy passes through a
 * Catalogue without albums, which fits it to the paper. After a cancel GetSetting() still holds
 * the edits, so its result counts only when the dialog was accepted. AskSelectedOnly is a separate
 * question that shares no state with the dialog.
 */
#include "album/print/PrintDialogs.h"
#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"

#include <QCheckBox>
#include <QFontDialog>
#include <QGroupBox>
#include <QLabel>

using namespace Qt::StringLiterals;

namespace album {

namespace {

QString fontText(const PrinterItemSetting::Text &text)
{
    return u"%1  %2pt"_s.arg(text.font).arg(text.size);
}

void AddLabelled(QHBoxLayout &row, const QString &text, QWidget *field)
{
    row.addWidget(MakeLabel(text, field));
    row.addWidget(field);
}

} // namespace

// The setting is fitted to the paper before a field is made, so the fields start from fitted
// values. Their handlers keep references into m_setting, which therefore has to stay one object
// for the life of the dialog.
CPageSettingsDlg::CPageSettingsDlg(const PrinterItemSetting &setting, const CataloguePaper &paper,
                                   const QString &caption, QWidget *parent)
    : CDialog2(parent), m_paper(paper), m_setting(Catalogue({}, setting, paper).GetSetting())
{
    setWindowTitle(u"ページ設定"_s);
    auto *contents = new QGroupBox(u"印刷する内容"_s);
    auto *grid = new QGridLayout(contents);
    AddText(*grid, u"アルバム名(&A)"_s, m_setting.header, &m_setting.positionAlbum);
    AddText(*grid, u"ページ名(&P)"_s, m_setting.footer, &m_setting.positionPage);
    AddText(*grid, caption + u"(&N)"_s, m_setting.filename, nullptr);
    AddFrame(*grid, u"画像枠(&M)"_s, m_setting.frame, m_setting.frameColor);
    AddFrame(*grid, u"レイアウト枠(&F)"_s, m_setting.layout, m_setting.layoutColor);
    grid->setColumnStretch(1, 1);

    // The group owns the buttons that it asks.
    const auto choice = [this](const QString &title, const QString &off, const QString &on, bool &value,
                               std::function<void(bool)> changed = {}) {
        auto *box = new QGroupBox(title);
        auto *group = new QButtonGroup(box);
        auto *rows = InColumn(box, {MakeRadioRow(group, {{0, off}, {1, on}})});
        // The ids 0 and 1 stand for off and on, so the bool itself finds its button. Checked
        // before the connection below, so that opening the dialog neither writes the value nor
        // calls changed.
        group->button(value)->setChecked(true);
        connect(group, &QButtonGroup::idToggled, this, [&value, changed](int id, bool checked) {
            // A switch from 0 to 1 arrives twice, as (0, false) and (1, true); only the button
            // that became checked counts.
            if (!checked)
                return;
            value = id == 1;
            if (changed)
                changed(value);
        });
        return std::pair(box, rows);
    };
    const auto [picture, pictureRows] = choice(u"画像"_s, u"オリジナル(&K)"_s, u"サムネイル(&B)"_s,
                                               m_setting.thumbnails);

    const auto pair = [this](const QString &first, int &a, const QString &second, int &b, int most,
                             const QString &unit) {
        auto *both = new QWidget;
        auto *row = new QHBoxLayout(both);
        // The pairs hold references, so that MakeNumber gets the fields of m_setting and not
        // copies that end with the loop.
        for (const auto &[text, value] : {std::pair<QString, int &>{first, a}, {second, b}}) {
            AddLabelled(*row, text, MakeNumber(value, {1, most}, unit));
        }
        row->addStretch();
        return both;
    };
    QWidget *byCount = pair(u"行(&R):"_s, m_setting.rows, u"列(&C):"_s, m_setting.columns,
                            PrinterItemSetting::mostCells, {});
    // Width and height may both be as long as the longer side of the paper, 297 mm on A4; accept()
    // passes them through the fitting again.
    QWidget *bySize = pair(u"幅(&R):"_s, m_setting.width, u"高さ(&C):"_s, m_setting.height,
                           int(std::max(paper.size.width(), paper.size.height()) / 10), u"mm"_s);
    const auto show = [byCount, bySize](bool size) {
        byCount->setVisible(!size);
        bySize->setVisible(size);
    };
    const auto [layoutBox, layoutRows] = choice(u"レイアウト"_s, u"レイアウト枚数(&L)"_s, u"サイズ指定(&Z)"_s,
                                                m_setting.bySize, show);
    layoutRows->addWidget(byCount);
    layoutRows->addWidget(bySize);
    // Only now, when both are in the box: a widget without a parent would open as a window of its
    // own when made visible.
    show(m_setting.bySize);

    auto *margins = new QGroupBox(u"余白"_s);
    auto *sides = new QHBoxLayout(margins);
    // One range serves both opposite edges. As a margin is at most a third of the paper, two of
    // them leave at least a third for the pictures.
    const CataloguePaper::Range down = paper.RangeDown(), across = paper.RangeAcross();
    AddLabelled(*sides, u"上(&U):"_s, MakeNumber(m_setting.marginTop, down));
    AddLabelled(*sides, u"下(&D):"_s, MakeNumber(m_setting.marginBottom, down));
    AddLabelled(*sides, u"左(&T):"_s, MakeNumber(m_setting.marginLeft, across));
    AddLabelled(*sides, u"右(&H):"_s, MakeNumber(m_setting.marginRight, across));
    InColumn(this, {contents, picture, layoutBox, margins, MakeOkCancel(this)});
    // The dialog follows its contents, so it changes size when the other pair of numbers shows.
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

// What does not fit the paper shows here, not only in print.
void CPageSettingsDlg::accept()
{
    CDialog2::accept(); // the last number typed
    // Comes after the base class, because the number committed there reaches m_setting through its
    // handler; fitted earlier, that number would stay as typed.
    m_setting = Catalogue({}, m_setting, m_paper).GetSetting();
}

QWidget *CPageSettingsDlg::MakeNumber(int &value, CataloguePaper::Range range, const QString &unit)
{
    auto *edit = new CNumEdit({double(range.least), double(range.most)}, unit);
    edit->SetValue(value);
    edit->setFixedWidth(unit.isEmpty() ? 64 : 80);
    // The capture refers to the caller's int, not to the parameter, so it remains valid after the
    // return for as long as that int lives. Fractions are cut: 12.7 becomes 12.
    connect(edit, &CNumEdit::valueCommitted, this, [&value](double changed) { value = int(changed); });
    return edit;
}

void CPageSettingsDlg::AddText(QGridLayout &grid, const QString &title, PrinterItemSetting::Text &text, int *position)
{
    // Taken once, before addWidget raises the count; asking again for each widget would scatter
    // them over several rows.
    const int row = grid.rowCount();
    auto *check = new QCheckBox(title);
    auto *font = new QLabel(fontText(text));
    auto *change = MakeButton(u"変更..."_s);
    auto *color = new CColorItemButton;
    color->SetColor(text.color);
    color->setToolTip(u"文字の色"_s);
    // Without a position, as for the text under the pictures, the fifth column stays empty.
    QWidget *place = position ? MakeNumber(*position, m_paper.RangeDown()) : nullptr;
    check->setChecked(text.select);
    grid.addWidget(check, row, 0);
    grid.addWidget(font, row, 1);
    grid.addWidget(change, row, 2);
    grid.addWidget(color, row, 3);
    if (place) {
        place->setToolTip(u"用紙の端からの位置"_s);
        grid.addWidget(place, row, 4);
    }
    const auto enable = [font, change, color, place](bool on) {
        font->setEnabled(on);
        color->setEnabled(on);
        change->setEnabled(on);
        if (place)
            place->setEnabled(on);
    };
    enable(text.select);
    connect(check, &QCheckBox::toggled, this, [&text, enable](bool on) {
        text.select = on;
        enable(on);
    });
    connect(color, &CColorItemButton::colorChosen, this, [&text](const QColor &chosen) { text.color = chosen; });
    connect(change, &QPushButton::clicked, this, [this, &text, font] {
        QFont chosen(text.font, text.size, text.bold ? QFont::Bold : QFont::Normal, text.italic);
        chosen.setStrikeOut(text.strikeout);
        chosen.setUnderline(text.underline);
        bool taken = false;
        chosen = QFontDialog::getFont(&taken, chosen, this);
        if (!taken)
            return;
        text.font = chosen.family();
        // pointSize() is -1 for a font given in pixels; the size has to stay positive, as the
        // height of the text is worked out from it.
        text.size = std::max(1, chosen.pointSize());
        text.bold = chosen.bold();
        text.italic = chosen.italic();
        text.strikeout = chosen.strikeOut();
        text.underline = chosen.underline();
        font->setText(fontText(text));
    });
}

void CPageSettingsDlg::AddFrame(QGridLayout &grid, const QString &title, bool &shown, QColor &color)
{
    const int row = grid.rowCount();
    auto *check = new QCheckBox(title);
    auto *button = new CColorItemButton;
    check->setChecked(shown);
    button->SetColor(color);
    button->setEnabled(shown);
    grid.addWidget(check, row, 0);
    grid.addWidget(button, row, 2);
    connect(check, &QCheckBox::toggled, this, [&shown, button](bool on) {
        shown = on;
        button->setEnabled(on);
    });
    connect(button, &CColorItemButton::colorChosen, this, [&color](const QColor &chosen) { color = chosen; });
}

std::optional<bool> AskSelectedOnly(bool proposed, QWidget *owner)
{
    QDialog dialog(owner);
    dialog.setWindowTitle(u"印刷選択"_s);
    QButtonGroup choice;
    auto *rows = InColumn(&dialog, {new QLabel(u"印刷方法を選択してください。"_s)});
    for (const auto &[id, text] :
         {std::pair<int, QString>{1, u"選択サムネイルのみ(&S)"_s}, {0, u"アルバム単位(&A)"_s}}) {
        auto *button = new QRadioButton(text);
        choice.addButton(button, id);
        rows->addWidget(button);
    }
    choice.button(proposed)->setChecked(true);
    rows->addSpacing(Space::rows);
    rows->addWidget(MakeOkCancel(&dialog));
    dialog.layout()->setSizeConstraint(QLayout::SetFixedSize);
    // No value is not the same as false, which means the whole album; callers have to test for a
    // value first.
    if (dialog.exec() != QDialog::Accepted)
        return {};
    return choice.checkedId() == 1;
}

} // namespace album
