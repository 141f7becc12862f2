#include "editor/view/ObjectClipboard.h"

#include "editor/document/InsertClones.h"
#include "editor/document/PageRenderer.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

using namespace Qt::StringLiterals;

namespace {

const QString ownMark = u"application/x-tavlo-objects"_s;
constexpr int pictureSide = 1024; // pixels of the picture for other programs

std::vector<std::unique_ptr<CDrawObj>> &copied()
{
    static std::vector<std::unique_ptr<CDrawObj>> objects;
    return objects;
}

QPointer<CDrawDoc> &copiedFrom()
{
    static QPointer<CDrawDoc> page;
    return page;
}

bool isOurs(const QMimeData *data)
{
    return data && data->hasFormat(ownMark) && !copied().empty();
}

} // namespace

void ObjectClipboard::Copy(const CDrawView &view)
{
    if (view.GetSelection().isEmpty())
        return;
    copied() = CloneObjects(*view.GetDocument(), view.GetSelection());
    copiedFrom() = view.GetDocument();
    QStringList texts;
    for (const auto &object : copied()) {
        if (const QString text = object->GetText(); !text.isEmpty())
            texts += text;
    }
    CDrawObjList objects;
    for (CDrawObj *object : view.GetDocument()->GetObjects()) {
        if (view.IsSelected(object))
            objects.append(object);
    }
    auto *data = new QMimeData;
    data->setData(ownMark, QByteArray::number(qint64(copied().size())));
    const QSize size = objects.GetUnionRect().normalized().size().scaled(pictureSide, pictureSide, Qt::KeepAspectRatio);
    if (const Result<QImage> picture = CreatePageBitmap(*view.GetDocument(), objects, size.expandedTo({1, 1})))
        data->setImageData(*picture);
    if (!texts.isEmpty())
        data->setText(texts.join(u'\n'));
    for (const auto &object : copied())
        object->SetDocument(nullptr); // the board may be closed before the paste
    QGuiApplication::clipboard()->setMimeData(data);
}

bool ObjectClipboard::CanPaste()
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    return isOurs(data) || (data && (data->hasImage() || data->hasText() || data->hasUrls()));
}

void ObjectClipboard::Paste(CDrawView &view)
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    if (isOurs(data)) {
        std::vector<std::unique_ptr<CDrawObj>> clones;
        for (const auto &object : copied())
            clones.push_back(object->Snapshot());
        view.PushUndo();
        view.Select(InsertClones(*view.GetDocument(), std::move(clones), {copiedFrom() == view.GetDocument(), {}, 50}));
    } else if (data && data->hasUrls()) {
        QStringList paths;
        for (const QUrl &url : data->urls())
            paths += url.toLocalFile();
        InsertFiles(view, paths, view.VisibleMiddle());
    } else if (data && data->hasImage()) {
        InsertPicture(view, data->imageData().value<QImage>(), view.VisibleMiddle());
    } else if (data && data->hasText()) {
        InsertText(view, data->text(), view.VisibleMiddle());
    }
}
