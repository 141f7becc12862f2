#pragma once

#include "album/print/Catalogue.h"
#include "common/Dialog2.h"

#include <functional>
#include <optional>

class QGridLayout;

namespace album {

// "ページ設定": how a catalogue is printed.
class CPageSettingsDlg : public CDialog2
{
    Q_OBJECT
public:
    // caption: what stands under the pictures.
    CPageSettingsDlg(const PrinterItemSetting &setting, const CataloguePaper &paper, const QString &caption,
                     QWidget *parent = nullptr);

    const PrinterItemSetting &GetSetting() const { return m_setting; }
    void accept() override;

private:
    void AddText(QGridLayout &grid, const QString &title, PrinterItemSetting::Text &text, int *position);
    void AddFrame(QGridLayout &grid, const QString &title, bool &shown, QColor &color);
    QWidget *MakeNumber(int &value, CataloguePaper::Range range, const QString &unit = QStringLiteral("mm"));

    const CataloguePaper m_paper;
    PrinterItemSetting m_setting;
};

// "印刷選択": only the selected items, or the album? None: the user cancelled.
std::optional<bool> AskSelectedOnly(bool proposed, QWidget *owner);

} // namespace album
