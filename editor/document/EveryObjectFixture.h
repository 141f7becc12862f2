#pragma once

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"

#include <algorithm>

// A board with one object of every class that boards can hold.
class EveryObject
{
public:
    static constexpr int PerPage = 8;

    // By name, so that every run has the same order. Whoever registers a class is in it.
    static const QList<QByteArray> &Classes()
    {
        static const QList<QByteArray> classes = [] {
            QList<QByteArray> names = ArchiveRegistry::Names();
            names.removeIf([](const QByteArray &name) {
                const std::unique_ptr<CObject> made = ArchiveRegistry::Make(name);
                return !dynamic_cast<CDrawObj *>(made.get()) ||
                       name == "CHyperLinkBtnObj"; // old buttons become others when they are read
            });
            std::ranges::sort(names);
            return names;
        }();
        return classes;
    }
    static int Pages() { return int(Classes().size() + PerPage - 1) / PerPage; }
    static QList<QByteArray> OnPage(int page) { return Classes().mid(page * PerPage, PerPage); }

    static std::unique_ptr<CDrawObj> Make(const QByteArray &className, const Rect &place, quint16 id)
    {
        std::unique_ptr<CDrawObj> object(dynamic_cast<CDrawObj *>(ArchiveRegistry::Make(className).release()));
        object->SetId(id);
        object->SetSerialId(id);
        object->SetPosition(place);
        object->SetTransparency(id % 3 * 10);
        object->SetTagText(id % 4 ? QString() : QStringLiteral("絵\\é🏠.png"));
        return object;
    }

    // Each object leads to another page.
    static void Fill(CMultiDoc &board)
    {
        board.OnNewDocument();
        while (board.GetPageCount() < Pages())
            board.AddPage(board.GetNewPageName());
        for (int p = 0; p < Pages(); ++p)
            for (int i = 0; i < OnPage(p).size(); ++i)
                board.GetPage(p)
                    ->Add(Make(OnPage(p)[i], Rect(QPoint(100 + i * 500, 300), {400, 300}), quint16(i + 1)))
                    ->SetHyperLink(std::make_unique<CPageLink>(board.GetPage((p + i) % Pages())->GetId()));
    }
};
