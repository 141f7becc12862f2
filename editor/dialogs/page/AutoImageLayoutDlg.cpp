/*
 * Asks which layout style linked plans are given, the area they are fitted into and the smallest
 * gaps between them. The constructor fills the controls from an ImageLayoutSettings,
 * UpdateControls switches the two groups by style, and GetSettings builds the same structure
 * again. The order of the style list ties these together, since its index is cast to
 * ImageLayoutStyle and also picks the expected number of plans in accept.
 */
#include "editor/dialogs/page/AutoImageLayoutDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"

#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>

using namespace Qt::StringLiterals;

CAutoImageLayoutDlg::CAutoImageLayoutDlg(const ImageLayoutSettings &settings, int planCount, QWidget *parent)
    : CDialog2(parent), m_planCount(planCount), m_style(new QComboBox)
{
    setWindowTitle(u"レイアウト範囲"_s);
    auto *label = MakeLabel(u"スタイル(&S):"_s, m_style);
    m_style->addItems({u"レイアウトなし"_s, u"平屋平面"_s, u"２階建て平面"_s, u"３階建て平面（横並び）"_s,
                       u"３階建て平面（縦並び）"_s, u"立面"_s});
    m_style->setCurrentIndex(int(settings.style));
    QVBoxLayout *layout = MakeColumn(this, {InRow({label, {m_style, 1}})});

    constexpr int farthest = 5000;
    // Values come in pairs, X then Y, one pair to a row: the fourth (i = 3) puts its label in row
    // 1, column 3 and its field in column 4. The fields join edits in the order of values, and
    // GetSettings relies on that order.
    const auto box = [&](const QString &title, const QStringList &rows, QList<CNumEdit *> &edits,
                         const QList<double> &values, const NumberRule &rule) {
        auto *group = new QGroupBox(title);
        auto *grid = new QGridLayout(group);
        for (int i = 0; i < values.size(); ++i) {
            auto *edit = new CNumEdit(rule, u"mm"_s);
            edit->SetValue(values[i]);
            if (i % 2 == 0 && !rows.value(i / 2).isEmpty())
                grid->addWidget(new QLabel(rows[i / 2]), i / 2, 0);
            grid->addWidget(MakeLabel(i % 2 ? u"Y:"_s : u"X:"_s, edit), i / 2, 1 + i % 2 * 2);
            grid->addWidget(edit, i / 2, 2 + i % 2 * 2);
            edits += edit;
        }
        layout->addWidget(group);
        return group;
    };
    m_areaBox = box(u"範囲"_s, {u"左上"_s, u"右下"_s}, m_area,
                    {settings.left, settings.top, settings.right, settings.bottom},
                    {-farthest, farthest, 1, u"-5000から5000までの数値を入力してください!"_s});
    m_gapBox = box(u"最小間隔"_s, {}, m_gaps, {double(settings.gapX), double(settings.gapY)},
                   {0, farthest, 0, u"0から5000までの整数を入力してください!"_s});
    layout->addWidget(MakeOkCancel(this));
    // Connected only now because UpdateControls uses both groups. The index set above therefore
    // sent no call, and one is made by hand.
    connect(m_style, &QComboBox::currentIndexChanged, this, &CAutoImageLayoutDlg::UpdateControls);
    UpdateControls();
}

void CAutoImageLayoutDlg::UpdateControls()
{
    m_areaBox->setEnabled(m_style->currentIndex() > 0);
    m_gapBox->setEnabled(m_style->currentIndex() > 1);
}

ImageLayoutSettings CAutoImageLayoutDlg::GetSettings() const
{
    return {ImageLayoutStyle(m_style->currentIndex()),
            m_area[0]->GetValue(),
            m_area[1]->GetValue(),
            m_area[2]->GetValue(),
            m_area[3]->GetValue(),
            m_gaps[0]->GetInt(),
            m_gaps[1]->GetInt()};
}

void CAutoImageLayoutDlg::accept()
{
    // Plans expected for each style, by list index; 0 asks nothing. Two floors (index 2) with
    // three plans on the page brings up the question, and declining it keeps the dialog open with
    // its entries.
    constexpr int expected[] = {0, 1, 2, 3, 3, 4};
    const int wanted = expected[m_style->currentIndex()];
    if (wanted && wanted != m_planCount) {
        const QString question =
            wanted < m_planCount
                ? u"リンク縮尺画像が%1枚以上配置されているため、正常にレイアウトされないかもしれませんが、それでもいいですか？"_s
                      .arg(wanted)
                : u"リンク縮尺画像が%1枚しか配置されていないため、正常にレイアウトされないかもしれませんが、それでもいいですか？"_s
                      .arg(m_planCount);
        if (!AskOkCancel(this, question))
            return;
    }
    CDialog2::accept();
}
