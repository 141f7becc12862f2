/*
 * Asks whether a slide show runs through all pages or through a range counted from 1. The
 * constructor turns the given numbers into a range that fits the page count, and accept refuses a
 * start after the end.
 */
#include "editor/dialogs/page/SlideSettingDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"

#include <QGroupBox>
#include <QLabel>

using namespace Qt::StringLiterals;

static CNumEdit *makeNumber(int last)
{
    return new CNumEdit({1, double(last), 0, u"1から%1までの整数を入力してください!"_s.arg(last)});
}

CSlideSettingDlg::CSlideSettingDlg(int start, int end, int pageCount, QWidget *parent)
    : CDialog2(parent), m_all(new QRadioButton(u"すべて(&A)"_s)), m_start(makeNumber(pageCount)),
      m_end(makeNumber(pageCount))
{
    setWindowTitle(u"スライドの設定"_s);
    auto *some = new QRadioButton(u"スライド指定(&F):"_s);
    // Both values must be allPages; with only one of them the range is chosen.
    const bool all = start == allPages && end == allPages;
    (all ? m_all : some)->setChecked(true);
    const bool startFits = start >= 1 && start <= pageCount;
    m_start->SetValue(startFits ? start : 1);
    // The end is kept only along with a fitting start. With 10 pages, 3 to 12 becomes 3 to 10, and
    // 12 to 5 becomes 1 to 10.
    m_end->SetValue(startFits && end >= start && end <= pageCount ? end : pageCount);

    auto *row = InRow({some}, Space::rows);
    auto *from = new QLabel(u"から"_s);
    for (QWidget *widget : std::initializer_list<QWidget *>{m_start, from, m_end}) {
        widget->setEnabled(!all);
        connect(some, &QRadioButton::toggled, widget, &QWidget::setEnabled);
        row->addWidget(widget);
    }
    // clicked comes from the user only, so setting the button in code does not move the focus.
    connect(some, &QRadioButton::clicked, m_start, qOverload<>(&QWidget::setFocus));
    auto *group = new QGroupBox(u"スライドの表示"_s);
    InColumn(group, {m_all, row});
    MakeColumn(this, {group, MakeOkCancel(this)})->setSizeConstraint(QLayout::SetFixedSize);
}

void CSlideSettingDlg::accept()
{
    // With all pages chosen both are -1 and pass. Equal numbers pass too and show a single page.
    if (GetStart() > GetEnd()) {
        AppMessageBox(this, u"開始ページには、終了ページ以前の番号を指定してください。"_s, QMessageBox::Warning);
        m_start->setFocus();
        return;
    }
    CDialog2::accept();
}
