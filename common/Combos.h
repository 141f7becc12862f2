#pragma once

#include <QComboBox>

#include <functional>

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
using CActivateComboBox = CComboBox2;

// A combo box of drawings: line styles, arrow heads.
class CImageComboBox : public CComboBox2
{
    Q_OBJECT

public:
    using Painter = std::function<void(QPainter &painter, const QRectF &place, const QColor &ink)>;

    explicit CImageComboBox(QWidget *parent = nullptr);

    void AddDrawing(Painter painter, const QString &name, const QVariant &value = {}); // name: for screen readers
    void Reset();

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    class Delegate;
    void add(const QString &name, const QVariant &value, Painter painter);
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

// Line widths in millimetres, to choose or to type.
class CLineWidthCombo : public CComboBox2
{
    Q_OBJECT

public:
    explicit CLineWidthCombo(QWidget *parent = nullptr);
    void SetWidth(double millimetres);
    double GetWidth() const; // 0 when the text is no width

signals:
    void widthCommitted(double millimetres); // chosen, or typed and confirmed with Enter
};

// The installed fonts, Japanese ones first, under the names that documents give them.
class CFontCombo : public CComboBox2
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
    QString m_lastName;
};
