#pragma once

#include "common/NumberLine.h"

#include <QComboBox>

#include <functional>

class NumberLine;
class QLineEdit;

// A combo box whose list is as wide as its longest entry and tells which entry is pointed at, for live previews.
class CComboBox2 : public QComboBox
{
    Q_OBJECT

public:
    explicit CComboBox2(QWidget *parent = nullptr);
    void showPopup() override;

signals:
    void itemHovered(int index);
    void hoverEnded(); // the list closed; a choice is told after this

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
};

// A combo box of drawings: line styles, arrow heads.
class CImageComboBox : public CComboBox2
{
    Q_OBJECT

public:
    using Painter = std::function<void(QPainter &painter, const QRectF &place, const QColor &ink)>;

    explicit CImageComboBox(QWidget *parent = nullptr);

    void AddDrawing(Painter painter, const QString &name, const QVariant &value = {}); // name: for screen readers

    QSize sizeHint() const override { return {96, 26}; }
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    class Delegate;
    void paintItem(QPainter &painter, int index, const QRect &place, const QColor &ink) const;
    QList<Painter> m_items;
};

// Solid, dashed, dotted, dash-dotted, dash-dot-dotted; the value is the style's index.
class CLineStyleCombo : public CImageComboBox
{
public:
    explicit CLineStyleCombo(QWidget *parent = nullptr);
};

// Round and flat ends of lines.
class CLineTermCombo : public CImageComboBox
{
public:
    explicit CLineTermCombo(QWidget *parent = nullptr);
};

// What a line begins or finishes with: nothing, open arrow, barbed arrow, triangle, rhombus, dot.
class CTermCombo : public CImageComboBox
{
public:
    enum End { Start, Finish };
    explicit CTermCombo(End end, QWidget *parent = nullptr);
};

// A list into which one can type as well. What is typed counts: nothing completes it. All other lists that can be
// edited derive from this one.
class CTypedCombo : public CComboBox2
{
    Q_OBJECT

public:
    explicit CTypedCombo(QWidget *parent = nullptr);

protected:
    CTypedCombo(QLineEdit *line, QWidget *parent);
};

// Numbers to choose or to type.
class CNumberCombo : public CTypedCombo
{
    Q_OBJECT

public:
    CNumberCombo(const NumberRule &rule, const QStringList &numbers, QWidget *parent = nullptr);
    void SetValue(std::optional<double> value);
    void SetText(const QString &text);      // "12+": the smallest of several
    std::optional<double> GetValue() const; // none while it shows no number

signals:
    void valueCommitted(double value); // chosen, or typed and confirmed

private:
    NumberLine *m_line;
};

// Line widths in millimetres.
class CLineWidthCombo : public CNumberCombo
{
    Q_OBJECT

public:
    explicit CLineWidthCombo(QWidget *parent = nullptr);
};

// The installed fonts, Japanese ones first, under the names that documents give them.
class CFontCombo : public CTypedCombo
{
    Q_OBJECT

public:
    explicit CFontCombo(QWidget *parent = nullptr);
    static const QStringList &FontNames();

    // A document may name a face that this machine lacks; it stays selectable while it is shown.
    void SetFontName(const QString &name);
    QString GetFontName() const { return currentText(); }

signals:
    void fontChosen(const QString &name);
    void fontHovered(const QString &name); // "" when the preview ends

protected:
    void focusOutEvent(QFocusEvent *event) override;

private:
    void TakeTyped();

    QString m_lastName;
};
