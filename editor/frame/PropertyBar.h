#pragma once

#include "editor/drawobj/PropInfo.h"
#include "editor/frame/MenuTable.h"

#include <QPointer>
#include <QToolBar>

#include <memory>

class CBCGPColorMenuButtonEx;
class CDrawView;
class CFontCombo;
class CNumEdit;
class CommandRegistry;
class EditSession;
class QComboBox;

// The bar below the tool bar: what the selection can use, with its values. Its contents change with the kind of the
// selection: page, one shape, one picture, one group, several objects.
class CPropertyBar : public QToolBar
{
    Q_OBJECT
public:
    explicit CPropertyBar(CommandRegistry &commands);
    ~CPropertyBar() override;

    // The view whose selection the bar shows; null empties it.
    void SetView(CDrawView *view);
    void Refresh();
    BarKind GetKind() const { return m_kind; }

signals:
    void propertiesWanted();

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void Build(BarKind kind);
    QWidget *MakeControl(int id);
    QWidget *MakeNumber(int id);
    QWidget *MakeColor(int id);
    QWidget *MakePaperCombo();
    void ShowSelection(const PROPINFO &info);
    void ShowPage();

    void Commit(const PROPINFO &attributes);
    void Preview(const PROPINFO &attributes);
    void ApplyNumber(int id, double value);
    void ApplyColor(ColourTarget target, const QColor &color, bool preview);
    void ApplyNone(ColourTarget target);
    void ApplyPaper();

    CommandRegistry &m_commands;
    QPointer<CDrawView> m_view;
    std::unique_ptr<EditSession> m_session;
    BarKind m_kind = BarKind::Standard; // none yet
    QHash<int, CNumEdit *> m_numbers;
    QHash<int, CBCGPColorMenuButtonEx *> m_colors;
    QPointer<CFontCombo> m_font;
    QPointer<QComboBox> m_size, m_paper;
    bool m_filling = false;
};
