#include "editor/export/HtmlExportDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

CHTMLExportDlg::CHTMLExportDlg(QWidget *parent)
    : QDialog(parent), m_iPad(new QRadioButton(u"iPad(&I)"_s)),
      m_otherFormats(new QCheckBox(u"FireFox用の動画・音声を保存(&F)"_s)),
      m_originalSize(new QCheckBox(u"オリジナルサイズ(&O)"_s))
{
    setWindowTitle(u"HTML保存設定"_s);
    auto *devices = new QGroupBox(u"表示デバイス"_s);
    auto *choice = new QVBoxLayout(devices);
    auto *computer = new QRadioButton(u"PC/Android Tablet(&P)"_s);
    computer->setChecked(true);
    choice->addWidget(computer);
    choice->addWidget(m_iPad);
    auto *note = new QLabel(u"他のタブレットでは、正しく表示\nできない場合があります。"_s);
    note->setEnabled(false);
    choice->addWidget(note);
    m_originalSize->setChecked(true);
    connect(m_iPad, &QRadioButton::toggled, m_originalSize, &QWidget::setDisabled); // it has a size of its own
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    layout->setSpacing(Space::around / 2);
    layout->addWidget(devices);
    layout->addWidget(m_otherFormats);
    layout->addWidget(m_originalSize);
    layout->addSpacing(Space::around / 2);
    layout->addWidget(MakeOkCancel(this));
}

HtmlOptions CHTMLExportDlg::GetOptions() const
{
    return {m_iPad->isChecked(), m_otherFormats->isChecked(), m_originalSize->isChecked()};
}
