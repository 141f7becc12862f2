#pragma once

#include "common/Dialog2.h"
#include "dxfmeta/kvDxtoMe.h"

#include <QTimer>
#include <QWidget>

class CDIBCtrl;
class CNumberCombo;
class QLabel;
class QListWidget;

// What users choose when a CAD drawing comes in.

// A list of things to show, each with a check mark; a double click changes it too.
class CheckListPage : public QWidget
{
    Q_OBJECT

public:
    explicit CheckListPage(const QStringList &names, QWidget *parent = nullptr);
    QList<int> UncheckedRows() const;

signals:
    void changed();

private:
    void CheckAll(bool checked);

    QListWidget *m_list;
};

// The layers and the kinds of lines that are drawn, with the drawing as it becomes.
class CCheckDlg : public QDialog
{
    Q_OBJECT

public:
    explicit CCheckDlg(const DxfDrawing &drawing, const DxfOptions &options = {}, QWidget *parent = nullptr);
    QStringList HiddenLayers() const; // without those that the drawing itself hides
    QList<LineClass> HiddenLines() const;

private:
    void ShowPreview();

    const DxfDrawing m_drawing;
    const DxfOptions m_options; // how it is drawn otherwise
    QStringList m_offered;
    CheckListPage *m_layerPage, *m_linePage;
    CDIBCtrl *m_preview;
    QTimer m_later; // a row of clicks makes one preview
    int m_request = 0;
};

// The scale of a drawing that is larger than the page.
class CSizeDlg : public CDialog2
{
    Q_OBJECT

public:
    CSizeDlg(const DxfDrawing &drawing, const DxfOptions &options, double usualScale, QWidget *parent = nullptr);
    int Scale() const; // 1 : n

private:
    void ShowSize();

    const DxfDrawing m_drawing;
    const DxfOptions m_options; // how it is drawn otherwise
    CNumberCombo *m_scale;
    QLabel *m_width, *m_height, *m_paper;
};

// What a drawing comes to.
struct DrawingPlace
{
    QSizeF page;             // mm
    double usualScale = 100; // 1 : n, of the plan there
};

// Reads a drawing and asks for its scale when it is larger than the page, and for its layers when that is wanted. A
// user who closes a dialog gives the error "cancelled". The options are those to begin with, and then what was chosen.
Result<Metafile> OpenCadDrawing(QWidget *parent, const QString &path, const DrawingPlace &place, bool asksForLayers,
                                DxfOptions &options);
