#pragma once

#include "common/NumEdit.h"
#include "editor/equipment/placing/MarkPatterns.h"
#include "editor/frames/EquipInfo.h"
#include "editor/frames/EquipMarks.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QPixmap>
#include <QWidget>

class CImageGuideInfo;
class QLabel;
class QPushButton;
class QScrollArea;

// How the marks of one product are set: by clicks, or along a figure that is drawn on the plan.
enum class PlacingMethod { Points, Line, Rectangle, Ellipse, Rhombus };

// One part of a set: what it is, its room and its mark.
struct EquipSetRow
{
    QString model, room, category;
    int quantity = 1;
    CEquipInfo equipment;
};

// Stands beside the page while products get their marks on a plan. It knows no page: it shows what is being placed, and
// tells what the user wants. Enter and Escape work wherever the focus is.
class CPlacingPanel : public QWidget
{
    Q_OBJECT
public:
    static constexpr int width = 212;

    CPlacingPanel(const CMarkInfoTbl &sizes, const QList<QColor> &colors, const QStringList &rooms);

    // ---- What is being placed: one product, the parts of a set, or marks alone.
    void ShowProduct(const CImageGuideInfo &product, const QPixmap &picture, double taxRate);
    void ShowSet(const QString &model, const QList<EquipSetRow> &parts, const QList<QPixmap> &pictures);
    void ShowMarksAlone();
    void ShowFrames(const QString &title); // marks without a look of their own
    void KeepMarkAndRoom();                // further marks of a frame have its mark and its room

    void SetRoom(const QString &room) { m_room->setCurrentText(room); }
    QString GetRoom() const { return m_room->currentText().trimmed(); }
    void SetQuantity(int quantity, int least); // never less than there are marks
    int GetQuantity() const { return m_quantity->GetInt(); }
    void SetMark(const CEquipInfo &mark);
    const CEquipInfo &GetMark() const { return m_mark; }
    const QList<EquipSetRow> &GetParts() const { return m_parts; }

    PlacingMethod GetMethod() const { return PlacingMethod(m_methods->checkedId()); }
    MarkSpread GetSpread() const;
    void SetAcross(int count) { m_across->SetValueClamped(count); }
    int GetAcross() const { return m_across->GetInt(); }
    int GetDown() const;

    // What can be done now, and what to do next.
    void ShowState(const QString &hint, bool canPlace, bool canFinish, bool canReset);
    void Finish() { emit finishWanted(); } // as if the user had pressed "配置完了"

signals:
    void placeWanted();  // "配置": fixes the marks and goes on
    void finishWanted(); // "配置完了"
    void resetWanted();
    void cancelWanted();
    void methodChanged();
    void arrangementChanged(); // counts, spread, mark: what is drawn on the plan changes
    void quantityChanged();    // by the user

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWidget *MakeProductRow();
    QWidget *MakeArrangement();
    QWidget *MakeButtons();
    void ChangeMark();
    bool AskForMark(CEquipInfo &mark, const QString &category = {});
    void ShowArrangement();

    QWidget *m_productRow, *m_fields, *m_markRow, *m_arrangement, *m_counts;
    QLabel *m_title, *m_picture, *m_name, *m_partNumber, *m_price, *m_hint, *m_markPicture, *m_methodName,
        *m_quantityLabel;
    QLabel *m_downLabel;
    QComboBox *m_room;
    CNumEdit *m_quantity, *m_across, *m_down;
    QButtonGroup *m_methods, *m_spreads;
    QPushButton *m_changeMark, *m_place, *m_finish, *m_reset;
    QScrollArea *m_set;
    const CMarkInfoTbl m_markSizes;
    const QList<QColor> m_markColors;
    const QStringList m_rooms; // to choose from, first none
    CEquipInfo m_mark;
    QList<EquipSetRow> m_parts;
    bool m_listHasKey = false; // an open list got Enter or Escape
};
