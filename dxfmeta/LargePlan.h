/*
 * Builds a drawing in memory: a loop formats entities by i % 10, a layer table and the block DOOR
 * are written beside them, and the entities are then put into the finished drawing. Half of them
 * are lines; texts, inserts, circles, arcs and closed rectangles share the other half evenly.
 * Nothing is random, so two calls give the same bytes.
 */
#pragma once

#include "dxfmeta/DxfFixture.h"

// For benchmarks: 100,000 entities of the usual kinds on 20 layers.
inline QByteArray largePlan()
{
    QByteArray entities;
    // asprintf does not convert its arguments, so their types must fit the format: int for %d and
    // %X, double for %f.
    const auto add = [&](const char *format, auto... numbers) {
        entities += groups(QString::asprintf(format, numbers...).toUtf8());
    };
    constexpr int entityCount = 100'000;
    for (int i = 0; i < entityCount; ++i) {
        // At 300 this gives 11100 % 9000 = 2100 and 30300 % 7000 = 2300. The places repeat after
        // 63,000 entities.
        const double x = i * 37 % 9000, y = i * 101 % 7000;
        const int layer = i % 20;
        switch (i % 10) {
        case 0:
            add("0 TEXT|5 %X|100 AcDbEntity|8 L%d|100 AcDbText|10 %f|20 %f|30 0.0|40 50.0|1 %dx%d", i, layer, x, y, i,
                i);
            break;
        case 1:
            add("0 INSERT|5 %X|100 AcDbEntity|8 L%d|100 AcDbBlockReference|2 DOOR|10 %f|20 %f|30 0.0|50 %d", i, layer,
                x, y, i % 360);
            break;
        case 2:
            add("0 CIRCLE|5 %X|100 AcDbEntity|8 L%d|100 AcDbCircle|10 %f|20 %f|30 0.0|40 30.0", i, layer, x, y);
            break;
        case 3:
            add("0 ARC|5 %X|100 AcDbEntity|8 L%d|100 AcDbCircle|10 %f|20 %f|30 0.0|40 80.0|100 AcDbArc|50 0.0|51 90.0",
                i, layer, x, y);
            break;
        case 4:
            add("0 LWPOLYLINE|5 %X|100 AcDbEntity|8 L%d|100 AcDbPolyline|90 4|70 1|43 0.0|10 %f|20 %f|10 %f|20 %f|10 "
                "%f|20 %f|10 %f|20 %f",
                i, layer, x, y, x + 100, y, x + 100, y + 50, x, y + 50);
            break;
        default:
            add("0 LINE|5 %X|100 AcDbEntity|8 L%d|100 AcDbLine|10 %f|20 %f|30 0.0|11 %f|21 %f|31 0.0", i, layer, x, y,
                x + 100, y + 70);
        }
    }
    QByteArray table = "0 TABLE|2 LAYER";
    for (int i = 0; i < 20; ++i)
        table += "|0 LAYER|2 L" + QByteArray::number(i) + "|70 0|62 " + QByteArray::number(i) + "|6 CONTINUOUS|370 25";
    QByteArray drawing = dxf({.entities = "0 POINT|8 0|10 0|20 0",
                              .tables = table + "|0 ENDTAB",
                              .blocks = "0 BLOCK|2 DOOR|70 0|10 0|20 0|0 LINE|8 0|10 0|20 0|11 80|21 0|0 ARC|8 0|10 "
                                        "0|20 0|40 80|50 0|51 90|0 ENDBLK"});
    // The marker is nine characters long with its line break, so the entities land right behind it
    // and before the point.
    drawing.insert(drawing.indexOf("ENTITIES\n") + 9, entities);
    return drawing;
}
