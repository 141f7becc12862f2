#pragma once

#include "filterdlg/FilterKinds.h"
#include "filterdlg/PreviewPane.h"

#include <QWidget>

#include <memory>

class ParamPage;
class PictureStrip;

// The values of one kind of effect as controls.
class FilterPage : public QWidget
{
    Q_OBJECT
public:
    explicit FilterPage(const FilterKind &kind) : m_kind(kind) {}

    virtual QVariantMap GetValues() const = 0;
    virtual void SetValues(const QVariantMap &values) = 0;
    virtual QString WhyNotReady() const { return {}; } // for OK; "" when it is

    // What stands below the values, across the whole dialog, or beside the presets.
    virtual QWidget *GetStrip() { return nullptr; }
    virtual QWidget *GetSwitch() { return nullptr; }
    // What can be moved in the preview, in shares of the picture.
    virtual std::optional<QRectF> GetBox() const { return {}; }
    virtual bool KeepsShape() const { return false; }
    virtual void MoveBox(const QRectF &) {}

signals:
    void changed();    // by the user or from outside
    void boxChanged(); // it came, went or has another place

protected:
    const FilterKind &m_kind;
};

// A row for each value, with the pictures of a library below where the effect works with one.
class ParamFilterPage : public FilterPage
{
    Q_OBJECT
public:
    ParamFilterPage(const FilterKind &kind, const FilterPicture &picture);
    QVariantMap GetValues() const override;
    void SetValues(const QVariantMap &values) override;
    QString WhyNotReady() const override;
    QWidget *GetStrip() override;

private:
    void MakeStrip(const FilterPicture &picture);

    ParamPage *m_page;
    PictureStrip *m_strip = nullptr;
    QVariantMap m_values; // also those without a control
};

// What an effect lies on: a picture, and the part of it that is seen, in shares of it.
struct PictureGround
{
    QSize pixels;
    QRectF visible{0, 0, 1, 1};
    bool operator==(const PictureGround &) const = default;
};
// The same effect for another picture: what was put somewhere on the one lies there on the other, too.
QVariantMap ValuesFor(FilterType type, const QVariantMap &values, const PictureGround &from, const PictureGround &to);

std::unique_ptr<FilterPage> MakeFilterPage(FilterType type, const FilterPicture &picture);

// Lists whose rows hold pictures and words of their own mark them softly.
void SoftenSelection(QWidget &list);

// A small copy of the picture without the effect that is chosen, made when it is first asked for; for any thread.
std::function<QImage()> SampleOf(const FilterPicture &picture, QSize size);
