#pragma once

#include "common/FieldPage.h"
#include "editor/document/ProfileInfo.h"

// The options of the program, or of one board.
class CProfileDlg : public FieldSheet
{
public:
    CProfileDlg(const CProfileInfo &options, QWidget *parent);
    const CProfileInfo &GetOptions() const { return m_options; } // after OK

private:
    void AddBasicPage();
    void AddInsertPage();
    void AddEditPage();
    void AddAutoLayoutPage();
    void AddOtherPage();

    CProfileInfo m_options;
};
