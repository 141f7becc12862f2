/*
 * Turns pages into small pictures and gathers template fields, each as a block of bytes. Both
 * preview functions draw their pages through append and pack the layers at the end; an empty
 * result stands for no picture, whether no page was there or drawing or packing failed.
 */
#include "editor/document/BoardPreview.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "imaging/kvc/Document.h"

using namespace Qt::StringLiterals;

namespace {

constexpr QSize previewSize(320, 320);

// A page that cannot be drawn or converted is left out, and the others still get their layers.
void append(kvc::Document &document, const CDrawDoc &page)
{
    const Result<QImage> image = renderPageInto(page, previewSize);
    if (!image)
        return;
    Result<kvc::Page> added = kvc::pageOf(*image);
    if (!added)
        return;
    added->name = page.IsCoverPage() ? u"表紙_"_s + page.GetName() : page.GetName();
    document.pages.append(*added);
}

} // namespace

QByteArray BuildPreview(const CMultiDoc &board, bool allPages)
{
    kvc::Document document;
    if (const CDrawDoc *first = board.GetFirstShownPage())
        append(document, *first);
    // Master pages have the lowest indexes: with 2 of them among 5 pages, pages 2 to 4 are added.
    if (allPages || board.DefaultAttributes().previewAllPages)
        for (int i = board.GetMasterPageCount(); i < board.GetPageCount(); ++i)
            append(document, *board.GetPage(i));
    return document.pages.isEmpty() ? QByteArray() : kvc::toBytes(document).value_or(QByteArray());
}

QByteArray BuildPagePreview(const CDrawDoc *page)
{
    kvc::Document document;
    if (page)
        append(document, *page);
    return document.pages.isEmpty() ? QByteArray() : kvc::toBytes(document).value_or(QByteArray());
}

QByteArray CollectTemplateInfo(const CMultiDoc &board)
{
    QList<CObjTemplateInfo> fields;
    for (CDrawDoc *page : board.GetPages())
        for (const CDrawObj *object : page->GetObjects())
            if (!object->GetTemplateInfo().values.isEmpty())
                fields.append(object->GetTemplateInfo());
    // Without fields there is no block at all, not one with a count of 0.
    if (fields.isEmpty())
        return {};
    return Archived([&](CArchive &ar) {
        ar << quint32(fields.size());
        for (CObjTemplateInfo &field : fields)
            field.Serialize(ar);
    });
}
