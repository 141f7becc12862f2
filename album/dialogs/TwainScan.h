#pragma once

#include "album/sources/Scanner.h"
#include "common/Dialog2.h"

class CNumEdit;
class QComboBox;

namespace album {

// "新規スキャン": which scanner, and how it reads.
class CTwainScan : public CDialog2
{
    Q_OBJECT
public:
    CTwainScan(const std::vector<ScannerDevice> &devices, const QString &chosen, QWidget *parent = nullptr);

    ScanRequest GetRequest() const; // without its folder and format

private:
    void ShowOptions();

    QComboBox *m_devices, *m_modes, *m_sources;
    CNumEdit *m_resolution;
};

} // namespace album
