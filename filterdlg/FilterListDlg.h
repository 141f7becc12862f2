#pragma once

#include "filterdlg/FilterPage.h"
#include "imaging/effects/Effect.h"

#include <QDialog>

class QListWidget;
class QPushButton;
class QToolButton;

struct FilterListRequest
{
    QString picture; // its name
    effects::CEffectList effects;
    PictureGround ground = {};
    std::function<QImage(QSize size, const effects::CEffectList &effects)> look; // on any thread
    std::function<void(const effects::CEffectList &effects)> showOnPage;
    // Asks for the values of one effect. False when nothing was changed.
    std::function<bool(QWidget *owner, effects::CEffectList &effects, int index)> edit;
};

// The effects of a picture in the order of work, each with the picture up to it. They are switched off and on, changed,
// removed, and carried to other pictures; the page follows at once.
class CFilterListDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CFilterListDlg(const FilterListRequest &request, QWidget *owner = nullptr);

    const effects::CEffectList &GetEffects() const { return m_effects; }
    static bool HasCopies(); // of effects, for another picture

private:
    void Fill(int select = -1);
    void Changed(int select = -1);
    void ShowPictures();
    void UpdateButtons();
    QList<int> Marked() const;
    void Edit(int index);
    void Copy();
    void Paste();
    void Remove();
    void RemoveAll();

    FilterListRequest m_request;
    effects::CEffectList m_effects;
    QListWidget *m_list;
    QToolButton *m_copy, *m_paste, *m_remove;
    QPushButton *m_clear;
    int m_round = 0; // of pictures
};
