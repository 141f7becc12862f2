/*
 * Edits a copy of the album options on four pages; the caller's own stay as they are until it
 * takes GetOptions.
 */
#pragma once

#include "album/cabinet/AlbumOptions.h"
#include "common/FieldPage.h"

namespace album {

class InfoBases;

// "オプション"
class COptionDlg : public FieldSheet
{
    Q_OBJECT
public:
    COptionDlg(const AlbumOptions &options, InfoBases &bases, QWidget *parent = nullptr);
    const AlbumOptions &GetOptions() const { return m_options; } // as the user left them

private:
    void AddGeneralPage(InfoBases &bases);
    void AddSlidePage();
    void AddLoadingPage();
    void AddRegisterPage();

    AlbumOptions m_options;
    // Unpacked forms of options, edited by the pages and written back when they are stored.
    int m_askPattern, m_slideSize;
    bool m_byClick, m_byTime, m_limitsPreviews;
};

} // namespace album
