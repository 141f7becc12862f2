#include "editor/frames/ProductFrames.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "imaging/Picture.h"
#include "platform/DropInfo.h"
#include "platform/DroppedFiles.h"
#include "platform/Metafile.h"
#include "platform/Paths.h"

#include <QDragEnterEvent>
#include <QMimeData>

using namespace Qt::StringLiterals;

// What is dragged into a page: records of the own programs, files, pictures and texts of others.

namespace {

QStringList filesOf(const QMimeData &data)
{
    QStringList paths = FilesOf(data);
    if (paths.isEmpty() && HasDropText(data)) { // of a program that gives no more
        const CDropInfo drop(DropTextOf(data));
        if (const QString path = drop.GetFile(); !path.isEmpty())
            paths += path;
    }
    return paths;
}

// The record that an object understands. Only one thing at a time can go into an object.
CDropInfo recordOf(const QMimeData &data)
{
    if (HasDropText(data))
        return CDropInfo(DropTextOf(data));
    CDropInfo drop;
    const QStringList files = filesOf(data);
    if (files.size() == 1) {
        drop.AddItem(u"No"_s, u"1"_s);
        drop.AddItem(u"ファイル名"_s, files.first());
        drop.AddItem(u"用紙解像度に合わせる"_s, u"FALSE"_s);
    }
    return drop;
}

// Plans come as what they are, whatever an album knows about them. One photograph without product data among others
// doesn't take them theirs.
std::vector<CDropInfo> productsOf(const QMimeData &data)
{
    std::vector<CDropInfo> records = SplitDropRecords(DropTextOf(data));
    const auto isPicture = [](const CDropInfo &record) {
        const QString path = record.GetFile();
        return !record.HasScale() && (IsImageFileExt(path) || IsMetafileExt(path) || IsCadFileExt(path));
    };
    if (!std::ranges::any_of(records, IsProductRecord) || !std::ranges::all_of(records, isPicture))
        records.clear();
    return records;
}

bool havePictures(const std::vector<CDropInfo> &products)
{
    return !products.empty() &&
           std::ranges::all_of(products, [](const CDropInfo &product) { return IsImageFileExt(product.GetFile()); });
}

bool canTake(const QMimeData &data)
{
    return HasDropText(data) || data.hasUrls() || data.hasImage() || data.hasText() || !DrawingOf(data).isNull();
}

} // namespace

CDrawObj *CDrawView::DropTargetAt(QPoint at, const CDropInfo &drop) const
{
    CDrawObj *object = ObjectAt(at);
    const QString path = drop.GetFile();
    const auto find = [this](auto &&fits) -> CDrawObj * {
        const CDrawObjList &objects = m_page->GetObjects();
        const auto found = std::find_if(objects.crbegin(), objects.crend(), fits);
        return found == objects.crend() ? nullptr : *found;
    };
    CDrawObj *member = nullptr; // it takes the place of the one in the group
    if (object && object->IsGroup())
        member = find([&](const CDrawObj *o) {
            return (IsProductRecord(drop) ? o->IsImageGuideBox() : IsPlan(o)) && o->IsGrouped() &&
                   o->GetTopGroup() == object && o->IsShown() && o->GetPositionRef().normalized().contains(at) &&
                   o->IsAcceptedFile(path);
        });
    const auto takes = [&](const CDrawObj *o) {
        const bool quickText = o->IsTextObject() && !drop.GetValue(u"クイックテキスト"_s).isNull();
        return quickText || o->IsAcceptedFile(path);
    };
    // A product or newer drawing that is dropped on a plan belongs there, also where marks and lines of others lie, or
    // what was drawn on it.
    const bool isBeside = object && object->IsImageGuideBox() && !object->GetPositionRef().normalized().contains(at);
    if (m_productPlacer && object && !member && (isBeside || !takes(object)) &&
        (IsProductRecord(drop) || IsCadFileExt(path) || IsMetafileExt(path)))
        if (CDrawObj *plan = find([&](const CDrawObj *o) {
                return IsPlan(o) && o->CanBeHit() && o->IsShown() && o->HitInside(at, this);
            }))
            object = plan;
    if (!object || !object->IsEditable())
        return nullptr;
    if (member)
        return member;
    if (m_productPlacer && IsPlan(object) && IsProductRecord(drop) && IsImageFileExt(path))
        return object;
    return takes(object) ? object : nullptr;
}

void CDrawView::dragEnterEvent(QDragEnterEvent *event)
{
    if (m_page && canTake(*event->mimeData()))
        event->acceptProposedAction();
}

void CDrawView::dragMoveEvent(QDragMoveEvent *event)
{
    if (!m_page)
        return;
    const QMimeData &data = *event->mimeData();
    const bool beside = event->modifiers() & Qt::ControlModifier;
    CDrawObj *target = beside ? nullptr : DropTargetAt(m_transform.toDoc(event->position()), recordOf(data));
    const bool marksThem = m_productPlacer && IsPlan(target) && havePictures(productsOf(data));
    if (target && !marksThem && SplitDropRecords(DropTextOf(data)).size() > 1)
        target = nullptr; // it would take the first and lose the others
    if (target != std::exchange(m_dropTarget, target))
        viewport()->update();
    event->setDropAction(target ? Qt::LinkAction : Qt::CopyAction);
    event->accept();
}

void CDrawView::dragLeaveEvent(QDragLeaveEvent *)
{
    m_dropTarget = nullptr;
    viewport()->update();
}

void CDrawView::dropEvent(QDropEvent *event)
{
    const QMimeData &data = *event->mimeData();
    const QPoint at = m_transform.toDoc(event->position());
    CDrawObj *target = std::exchange(m_dropTarget, nullptr);
    viewport()->update();
    if (!m_page || !canTake(data))
        return;
    event->setDropAction(Qt::CopyAction); // a text that was moved here would vanish from where it came
    event->accept();
    activateWindow();
    setFocus(); // the keys are for what has come
    EndEditing();
    const std::vector<CDropInfo> products = productsOf(data);
    if (target && !(event->modifiers() & Qt::ControlModifier)) {
        if (m_productPlacer && IsPlan(target) && havePictures(products))
            return m_productPlacer(*this, *target, products);
        return DropInto(*target, recordOf(data));
    }
    if (!products.empty())
        return InsertProducts(*this, products, at);
    QStringList boards, others;
    for (const QString &path : filesOf(data))
        (IsBoardFileExt(path) ? boards : others) += path;
    if (!others.isEmpty())
        InsertFiles(*this, others, at, std::max(recordOf(data).GetScale(), 0.0));
    if (!boards.isEmpty())
        emit boardsDropped(boards);
    if (!boards.isEmpty() || !others.isEmpty())
        return;
    if (const Metafile drawing = DrawingOf(data); !drawing.isNull())
        InsertDrawing(*this, drawing, at);
    else if (data.hasImage())
        InsertPicture(*this, data.imageData().value<QImage>(), at);
    else if (data.hasText() && !HasDropText(data))
        InsertText(*this, TextOf(data), at);
}

// One thing for another: a picture, a text, the members of a group. What is refused goes nowhere else.
void CDrawView::DropInto(CDrawObj &target, const CDropInfo &drop)
{
    Transaction change(this);
    if (!target.AcceptDrop(drop, this))
        return change.forget();
    SelectWhole(target);
    change.commit();
}

void CDrawView::ReplaceFromDropText(const QString &records)
{
    const CDropInfo drop(records);
    CDrawObj *object = GetSingleSelection(), *plan = PlanIn(object);
    if (plan && plan->IsAcceptedFile(drop.GetFile()))
        object = plan;
    if (!object || !object->IsEditable() || !object->IsAcceptedFile(drop.GetFile()))
        return ShowMessage(u"差し替えできません"_s);
    DropInto(*object, drop);
}

void CDrawView::PutOnPage(const QMimeData &data)
{
    m_dropTarget = nullptr;
    QDropEvent drop(DocToClient(FreeMiddle()), Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    dropEvent(&drop);
}
