#pragma once

#include "imaging/effects/EffectValues.h"
#include "imaging/engine/Element.h"

using effects::FilterType;

// One kind of effect as dialogs know it. The values are those that the retouch program asks for, too.
struct FilterKind
{
    FilterType type;
    QString caption;
    QString stem;    // of the file that keeps its presets
    QString failure; // what is said when a picture cannot have it
    QString plugin;  // the filter of the image engine that looks the same; "" for none
    int number;
    QList<engine::ParamSpec> params;
};

const FilterKind &KindOf(FilterType type);
const QList<FilterKind> &FilterKinds();

// The library that an effect takes its picture from, and the value that names it; "" for those without one.
QString LibraryOf(FilterType type);
QString PictureKeyOf(FilterType type);

QVariantMap DefaultValues(const FilterKind &kind);
// The values in words, for the list of a picture's effects: "明るさ 24  コントラスト 12".
QString SummaryOf(const FilterKind &kind, const QVariantMap &values);
