#pragma once

#include "editor/commands/Cmd.h"
#include "editor/commands/CommandTable.h"
#include "editor/document/PageSettings.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frame/PropertyChanges.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QToolBar>

#include <map>
#include <memory>

class BackgroundSession;
class CBCGPColorMenuButtonEx;
class CDrawView;
class CFontCombo;
class FontSizeCombo;
class CNumEdit;
class CPaperCombo;
class CommandRegistry;
class EditSession;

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

    // What palettes do to the selection. A shape that cannot change anything is drawn next.
    void TryFromPalette(PaletteKind kind, const QVariant &choice); // invalid: back to what was there
    void ChooseFromPalette(PaletteKind kind, const QVariant &choice);

signals:
    void paletteTornOff(PaletteKind kind);

protected:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    static constexpr double LeastSide = 0.1, LongestSide = 100000; // mm

    void BindCommands();
    void Build(BarKind kind);
    void Arrange();
    QWidget *MakeControl(int id);
    QWidget *MakeNumber(int id);
    QWidget *MakeColor(int id);
    QWidget *MakePaperCombo();
    QWidget *MakeStylePalette();
    void ShowSelection(const PROPINFO &info);
    void ShowSize(const QString &text);
    void ShowPage();

    void Commit(const PROPINFO &attributes);
    void Try(bool on, const PROPINFO &attributes); // off: back to what was there
    void ApplyNumber(int id, double value);
    void ReturnToPage(); // the next keys are for the page
    void ApplyFont(const QString &face);
    void ApplyFontSize();
    void ApplyColor(ColourTarget target, const QColor &color);
    void ApplyPaper();
    void ConnectBackground(CBCGPColorMenuButtonEx &button);

    CommandRegistry &m_commands;
    QPointer<CDrawView> m_view;
    std::unique_ptr<EditSession> m_session;
    std::unique_ptr<BackgroundSession> m_background;
    BarKind m_kind = BarKind::Standard; // none yet
    struct Controls
    {
        QList<QAction *> actions;
        QHash<int, CNumEdit *> numbers;
        QHash<int, CBCGPColorMenuButtonEx *> colors;
        CFontCombo *font = nullptr;
        FontSizeCombo *size = nullptr;
        CPaperCombo *paper = nullptr;
    };
    Controls m_controls;
    std::map<BarKind, Controls> m_built;
    QMetaObject::Connection m_pageChanges;
    int m_steppedNumber = 0; // the control that changed something last
    QElapsedTimer m_sinceStep;
    bool m_filling = false;
};
