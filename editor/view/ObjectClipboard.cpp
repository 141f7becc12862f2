/*
 * Copies and pastes objects between boards of the running program, and exchanges pictures,
 * drawings, files and text with other programs. The copied objects themselves stay in memory here;
 * the system's clipboard gets a mark, a picture and, where they apply, a metafile and the texts.
 * Paste first decides what the clipboard offers, then either inserts fresh clones of the kept
 * objects or hands the foreign data to the matching insert function.
 */
#include "editor/view/ObjectClipboard.h"

#include "editor/document/InsertClones.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/show/SoundMng.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "platform/DropInfo.h"
#include "platform/DroppedFiles.h"
#include "platform/Metafile.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

using namespace Qt::StringLiterals;

namespace {

// The data under this mark is just the number of objects, so it is of use only together with the
// list below.
const QString ownMark = u"application/x-tavlo-objects"_s;

std::vector<std::unique_ptr<CDrawObj>> &copied()
{
    static std::vector<std::unique_ptr<CDrawObj>> objects;
    return objects;
}

// For other programs: fit to be printed in a letter, and small things to be enlarged there.
QSize pictureSize(QSize place)
{
    constexpr int dpi = 200, least = 1024, most = 4096;
    // Places are in tenths of a millimetre, 254 to the inch. A place of 2540 by 1270 becomes 2000
    // by 1000 pixels; one of 1000 by 500 would give 787 and is raised to 1024 by 512. A very thin
    // one keeps at least one pixel.
    const int side = std::clamp(std::max(place.width(), place.height()) * dpi / 254, least, most);
    return place.scaled(side, side, Qt::KeepAspectRatio).expandedTo({1, 1});
}

// What their board knows about them.
struct Surroundings
{
    // Becomes null when the board is closed, and then no page counts as the same one.
    QPointer<CDrawDoc> page;
    QList<QList<quint16>> exclusiveButtons;
    CSoundMng sounds;
};

Surroundings &copiedFrom()
{
    static Surroundings surroundings;
    return surroundings;
}

// What lies on the clipboard. Other programs take its place when they copy; without anything that can be used, the
// objects that were copied last are still there.
enum class Content { Nothing, Objects, Files, Drawing, Picture, Text };

Content contentOf(const QMimeData *data)
{
    // The mark alone is not enough: with no objects kept here, the data is treated like that of
    // any other program.
    const bool ours = data && data->hasFormat(ownMark) && !copied().empty();
    if (data && !ours) {
        // The order decides when several forms are offered: files come before a drawing, a drawing
        // before a picture, and text last.
        if (!FilesOf(*data).isEmpty())
            return Content::Files;
        if (!DrawingOf(*data).isNull())
            return Content::Drawing;
        if (data->hasImage())
            return Content::Picture;
        if (!TextOf(*data).isEmpty())
            return Content::Text;
    }
    return copied().empty() ? Content::Nothing : Content::Objects;
}

} // namespace

void ObjectClipboard::Copy(const CDrawView &view, const std::function<bool()> &remove)
{
    if (view.GetSelection().isEmpty())
        return;
    std::vector<std::unique_ptr<CDrawObj>> clones = CloneObjects(view.GetSelection());
    QStringList texts;
    for (const auto &object : clones)
        if (const QString text = object->GetText(); !text.isEmpty())
            texts += text;
    const CDrawObjList objects = WithAllThatBelongs(view.GetSelection()); // members of groups draw themselves
    auto data = std::make_unique<QMimeData>();
    data->setData(ownMark, QByteArray::number(qint64(clones.size())));
    const QSize place = objects.GetUnionRect().normalized().size().expandedTo({1, 1});
    if (const Result<QImage> picture = CreatePageBitmap(*view.GetDocument(), objects, pictureSize(place)))
        data->setImageData(*picture);
    if (objects.All(&CDrawObj::IsMetafile))
        data->setData(u"image/x-emf"_s, RecordObjects(*view.GetDocument(), objects).emf());
    if (!texts.isEmpty())
        data->setText(texts.join(u'\n'));
    for (const auto &object : clones)
        object->SetDocument(nullptr); // the board may be closed before the paste
    // Runs after the clones and the picture are made, since cutting takes the originals away. If
    // it fails, both the kept objects and the system's clipboard stay as they were.
    if (remove && !remove())
        return;
    // The kept objects change before the clipboard does, so whoever is told of the new clipboard
    // already finds them.
    copied() = std::move(clones);
    copiedFrom() = {view.GetDocument(), view.GetDocument()->Settings().exclusiveButtons, view.GetBoard().Sounds()};
    // The clipboard takes ownership of the data.
    QGuiApplication::clipboard()->setMimeData(data.release());
}

bool ObjectClipboard::CanPaste()
{
    static const auto offersContent = ClipboardQuestion(
        [](const QMimeData &data) { return contentOf(&data) != Content::Nothing; });
    return !copied().empty() || offersContent();
}

void ObjectClipboard::Paste(CDrawView &view)
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    switch (contentOf(data)) {
    case Content::Nothing:
        break;
    case Content::Objects: {
        std::vector<std::unique_ptr<CDrawObj>> clones;
        // Cloned again for each paste, so the same objects can be pasted many times.
        for (const auto &object : copied())
            clones.push_back(object->Snapshot());
        Transaction change(view);
        const Surroundings &from = copiedFrom();
        view.Select(
            InsertClones(*view.GetDocument(), std::move(clones),
                         {.samePage = from.page == view.GetDocument(), .exclusiveButtons = from.exclusiveButtons}));
        // Sounds belong to the board, so those the objects may refer to are brought along in the
        // same step.
        view.GetBoard().Sounds().TakeFrom(from.sounds);
        change.commit();
        break;
    }
    case Content::Files:
        if (HasDropText(*data)) // copied in an album: products with their data
            view.PutOnPage(*data);
        else
            InsertFiles(view, FilesOf(*data), view.FreeMiddle());
        break;
    case Content::Drawing:
        InsertDrawing(view, DrawingOf(*data), view.FreeMiddle());
        break;
    case Content::Picture:
        InsertPicture(view, data->imageData().value<QImage>(), view.FreeMiddle());
        break;
    case Content::Text:
        InsertText(view, TextOf(*data), view.FreeMiddle());
        break;
    }
}
