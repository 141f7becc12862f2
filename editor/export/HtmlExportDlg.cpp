/*
 * Asks for the target device and the extra formats of a web export; the widgets themselves hold
 * the answers until GetOptions reads them.
 */
#include "editor/export/HtmlExportDlg.h"

#include "common/DialogParts.h"

#include <QCheckBox>
#include <QGroupBox>

using namespace Qt::StringLiterals;

CHTMLExportDlg::CHTMLExportDlg(QWidget *parent)
    : QDialog(parent), m_iPad(new QRadioButton(u"iPad(&I)"_s)),
      m_otherFormats(new QCheckBox(u"FireFox用の動画・音声を保存(&F)"_s)),
      m_originalSize(new QCheckBox(u"オリジナルサイズ(&O)"_s))
{
    setWindowTitle(u"HTML保存設定"_s);
    auto *devices = new QGroupBox(u"表示デバイス"_s);
    auto *computer = new QRadioButton(u"PC/Android Tablet(&P)"_s);
    computer->setChecked(true);
    auto *note = new QLabel(u"他のタブレットでは、正しく表示\nできない場合があります。"_s);
    note->setEnabled(false);
    InColumn(devices, {computer, m_iPad, note});
    m_originalSize->setChecked(true);
    connect(m_iPad, &QRadioButton::toggled, m_originalSize, &QWidget::setDisabled); // it has a size of its own
    MakeColumn(this, {devices, m_otherFormats, m_originalSize, MakeOkCancel(this)});
}

HtmlOptions CHTMLExportDlg::GetOptions() const
{
    // The order must match the fields of HtmlOptions. A disabled m_originalSize still gives its
    // tick, so with iPad chosen both may be true; KeepsOriginalSize settles that in favour of
    // iPad.
    return {m_iPad->isChecked(), m_otherFormats->isChecked(), m_originalSize->isChecked()};
}
