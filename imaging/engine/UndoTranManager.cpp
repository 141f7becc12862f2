/*
 * Keeps the history of each image as whole states that share their tiles, and moves the image
 * between them. BeginTransaction notes the current state, and the commit that closes the outermost
 * transaction puts it on the undo list. Undo and redo go through travel, which swaps states
 * between the two lists, and like a rollback it ends in restore. That puts the state in place,
 * keeps what belongs to the view and reports the differences. Both lists have the step nearest to
 * now at their end, and trim shortens them by number and by memory.
 */
#include "imaging/engine/UndoTranManager.h"

namespace engine {

using EngineError::NoSuchObject;

CQXUndoTranManager::CQXUndoTranManager(CQXImageManager &images, QObject *parent)
    : QObject(parent), m_images(images), m_store(images.store())
{
    // The hook holds this object, so the store must not call it once the manager is gone. The id
    // it passes has to be that of an existing image.
    m_store.onLooseEdit = [this](ImageId image) { tell(*m_store.image(image)); };
}

// Only sets the limits; histories are shortened at the next commit that adds to one. A depth of 0
// means that no steps are kept.
void CQXUndoTranManager::InitManager(int depthLimit, qint64 memoryLimit)
{
    m_depth = depthLimit;
    m_memory = memoryLimit;
}

// Transactions nest, and every one needs its own commit or rollback. The counters noted here tell
// later, without comparing pixels, whether anything was changed.
Result<> CQXUndoTranManager::BeginTransaction(ImageId id, const QString &name, bool byHand)
{
    ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    image->open.append({name, image->now, image->changes, image->paramChanges, byHand});
    return {};
}

Result<> CQXUndoTranManager::CommitTransaction(ImageId id)
{
    ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    if (image->open.isEmpty())
        return ErrorCode::BadArgument;
    // Asked before the entry is taken off the list, because RollbackTransaction takes it off
    // itself. The rollback also sets the change counter back, and the redo steps survive.
    if (image->open.size() == 1 && image->now.looksLike(image->open.first().state))
        return RollbackTransaction(id); // done, but nothing to undo and nothing to save
    const ImageRecord::Open begun = image->open.takeLast();
    // An inner commit only drops its entry: its changes belong to the outer transaction, which
    // still holds the earlier state. An outermost one with an unmoved counter leaves no step.
    if (!image->open.isEmpty() || image->changes == begun.changes)
        return {};
    // The redo steps lead on from a state that has just been changed, so they go even when no undo
    // step is kept.
    image->redo.clear();
    // A step holds the state before the change; the state after it is now, or the state of the
    // next step.
    if (m_depth > 0)
        image->undo.append({begun.name, begun.state, begun.byHand});
    // Shortened before the signal, so that whoever listens finds the list as it will stay.
    trim(*image);
    tell(*image);
    emit historyChanged(id);
    return {};
}

// Goes back to the start of the innermost transaction only; outer ones stay open with what they
// had done before it.
Result<> CQXUndoTranManager::RollbackTransaction(ImageId id)
{
    ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    if (image->open.isEmpty())
        return ErrorCode::BadArgument;
    const ImageRecord::Open begun = image->open.takeLast();
    if (image->changes != begun.changes || image->paramChanges != begun.paramChanges) {
        restore(*image, begun.state);
        image->changes = begun.changes;
    }
    tell(*image);
    return {};
}

// Answers the depth of nesting less one: -1 with none open or no such image, 0 with one, 1 with
// one inside it.
int CQXUndoTranManager::GetTransactionState(ImageId id) const
{
    const ImageRecord *image = m_store.image(id);
    return image ? int(image->open.size()) - 1 : -1;
}

// Bit 1 stands for undo and bit 2 for redo, so 3 means both. It looks at the lists alone: with a
// transaction open, travel still answers Busy.
int CQXUndoTranManager::CanUNDO(ImageId id) const
{
    const ImageRecord *image = m_store.image(id);
    return image ? (image->undo.isEmpty() ? 0 : 1) | (image->redo.isEmpty() ? 0 : 2) : 0;
}

Result<> CQXUndoTranManager::travel(ImageId id, int steps, bool back)
{
    ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    auto &from = back ? image->undo : image->redo;
    auto &to = back ? image->redo : image->undo;
    if (steps < 1 || steps > from.size())
        return ErrorCode::BadArgument;
    if (!image->open.isEmpty())
        return Error(EngineError::Busy);
    ImageState state = image->now;
    // Each step gives up its state and takes the one that was current into the other list. With
    // undo A, B and now C, two steps back leave redo C, B and the state A, so that the next redo
    // leads to B.
    for (int i = 0; i < steps; ++i) {
        const ImageRecord::Step step = from.takeLast();
        to.append({step.name, std::exchange(state, step.state), step.byHand});
    }
    // Only the last state is put in place, so states passed on the way cause no notifications.
    restore(*image, state);
    tell(*image);
    emit historyChanged(id);
    return {};
}

void CQXUndoTranManager::ClearUNDO(ImageId id)
{
    if (ImageRecord *image = m_store.image(id)) {
        image->undo.clear();
        image->redo.clear();
        emit historyChanged(id);
    }
}

// The nearest step comes first, so the name at index n is reached with n + 1 steps.
QStringList CQXUndoTranManager::StepNames(ImageId id, bool redo) const
{
    QStringList names;
    if (const ImageRecord *image = m_store.image(id))
        for (const auto &step : redo ? image->redo : image->undo)
            names.prepend(step.name);
    return names;
}

bool CQXUndoTranManager::IsStepByHand(ImageId id, bool redo) const
{
    const ImageRecord *image = m_store.image(id);
    const auto *steps = !image ? nullptr : redo ? &image->redo : &image->undo;
    return steps && !steps->isEmpty() && steps->last().byHand;
}

// What one state holds beyond another: the tiles that differ.
static qint64 costOf(const ImageState &state, const ImageState &next)
{
    // Tiles shared with the next state cost nothing. A page or layer that the next state lacks
    // counts in full, and a page that both states share is skipped outright.
    qint64 sum = 0;
    const auto add = [&](const QList<LayerRef> &list, const Page *later) {
        for (const LayerRef &layer : list) {
            const Layer *same = later ? later->find(layer->id) : nullptr;
            sum += layer->pixels.memory(same ? &same->pixels : nullptr);
        }
    };
    for (const PageRef &page : state.pages) {
        const Page *later = next.find(page->id);
        if (later == page.constData())
            continue;
        add(page->layers, later);
        add(page->masks, later);
    }
    return sum;
}

qint64 CQXUndoTranManager::HistoryMemory(ImageId id) const
{
    qint64 sum = 0;
    if (const ImageRecord *image = m_store.image(id)) {
        for (const auto *steps : {&image->undo, &image->redo}) {
            // Both lists are walked from now outwards, each state measured against its neighbour
            // nearer to now. With undo A, B and now C this adds B against C and A against B, so
            // shared tiles are not counted again.
            const ImageState *next = &image->now;
            for (auto step = steps->rbegin(); step != steps->rend(); ++step) {
                sum += costOf(step->state, *next);
                next = &step->state;
            }
        }
    }
    return sum;
}

void CQXUndoTranManager::trim(ImageRecord &image)
{
    while (image.undo.size() > m_depth)
        image.undo.removeFirst();
    // All images share the memory: the one whose history holds most gives steps. The last one always stays.
    while (Tiles::totalMemory() > m_memory) {
        qint64 sum = 0, most = 0;
        ImageRecord *largest = nullptr;
        for (const ImageId id : m_images.GetImages()) {
            const qint64 bytes = HistoryMemory(id);
            ImageRecord *each = m_store.image(id);
            sum += bytes;
            // An image with a single step is passed over, and so is a history that holds no bytes
            // of its own.
            if (bytes > most && each->undo.size() + each->redo.size() > 1)
                largest = each, most = bytes;
        }
        // When the histories fit the limit by themselves, the rest is held elsewhere and dropping
        // steps would not help. Otherwise each round drops one step, so the loop ends.
        if (sum <= m_memory || !largest)
            return;
        (largest->redo.isEmpty() ? largest->undo : largest->redo).removeFirst(); // the farthest from now
    }
}

// Visibility, active pages and layers, channels and marks are as they were last, where their owners still exist.
// A file that holds the state as it was may differ now: answers in what.
static std::optional<ImageStore::Change> carryOver(const ImageState &from, ImageState &to)
{
    std::optional<ImageStore::Change> differs;
    for (PageRef &page : to.pages) {
        // Read through as_const because plain access to a shared pointer makes a copy of the page.
        // The comparison by address below would then find every page different.
        const Page *last = from.find(std::as_const(page)->id);
        if (!last || last == std::as_const(page).constData())
            continue;
        // This stays the stored page after the writes below: they go to a copy, as the caller
        // still holds the state.
        const Page &old = *std::as_const(page);
        const bool layerGone = last->activeLayer != LayerId::None && old.layerIndex(last->activeLayer) < 0;
        LayerId active = last->activeLayer;
        if (layerGone) {
            // The layer at the same position takes over, or the topmost index if there are fewer:
            // index 3 with two layers left gives 1. Without layers it is -1, hence None.
            const int near = std::min<int>(last->layerIndex(active), old.layers.size() - 1);
            active = near >= 0 ? old.layers.at(near)->id : LayerId::None;
        }
        if (old.layerIndex(old.activeLayer) >= 0 && last->layerIndex(old.activeLayer) < 0)
            active = old.activeLayer; // it comes back as it went: the next stroke is for it
        page->activeLayer = active;
        // A mask that this state brings back is edited again. Otherwise the last target stays if
        // the page still has it.
        const bool maskReturns = old.maskIndex(old.target) >= 0 && last->maskIndex(old.target) < 0;
        page->target = maskReturns ? old.target : old.find(last->target) ? last->target : LayerId::None;
        // The weaker answer is given only while there is none, so it never replaces a Picture
        // found on an earlier page.
        if (!differs && (old.shownChannels != last->shownChannels || old.activeChannels != last->activeChannels))
            differs = ImageStore::Aids;
        page->shownChannels = last->shownChannels;
        page->activeChannels = last->activeChannels;
        page->batchMarked = last->batchMarked;
        for (int i = 0; i < std::as_const(page)->layers.size(); ++i) {
            const Layer &layer = *std::as_const(page)->layers.at(i);
            const int was = last->layerIndex(layer.id);
            // Only layers whose flag differs are written. The others stay shared, and restore can
            // skip them by address.
            if (was >= 0 && last->layers.at(was)->visible != layer.visible) {
                page->layers[i]->visible = !layer.visible;
                differs = ImageStore::Picture;
            }
        }
    }
    return differs;
}

// The former state is kept until the end, since the active page and all notifications are worked
// out from the difference between the two.
void CQXUndoTranManager::restore(ImageRecord &image, const ImageState &state)
{
    const ImageState before = std::exchange(image.now, state);
    if (const auto differs = carryOver(before, image.now))
        m_store.kept(image, *differs);
    if (!image.now.find(image.activePage)) {
        int near = 0;
        while (near < before.pages.size() && before.pages.at(near)->id != image.activePage)
            ++near;
        // The page that now has the same position becomes active, or the last one: with the third
        // of three gone, the second. With no pages left it is -1, hence None.
        near = std::min<int>(near, image.now.pages.size() - 1);
        image.activePage = near >= 0 ? image.now.pages.at(near)->id : PageId::None;
        (void)m_images.LoadPageBody(image.activePage);
    }

    // Tell what differs.
    bool samePages = before.pages.size() == image.now.pages.size();
    for (qsizetype i = 0; samePages && i < before.pages.size(); ++i)
        samePages = before.pages.at(i)->id == image.now.pages.at(i)->id;
    if (!samePages)
        m_images.NotifyImageUpdate(image.id);
    for (const PageRef &page : std::as_const(image.now.pages)) {
        const Page *old = before.find(page->id);
        if (!old || old == page.constData())
            continue;
        // Differences that reach beyond single layers are told as one page update. Once past this,
        // both pages have equally many layers and masks, which the loops by index below depend on.
        bool whole = old->size != page->size || old->pxPerMeter != page->pxPerMeter ||
                     old->layers.size() != page->layers.size() || old->masks.size() != page->masks.size() ||
                     old->content != page->content || old->depth != page->depth || old->floating != page->floating ||
                     old->guides != page->guides || old->name != page->name || old->palette != page->palette;
        for (qsizetype i = 0; !whole && i < page->layers.size(); ++i)
            whole = old->layers.at(i)->id != page->layers.at(i)->id;
        if (whole) {
            m_images.NotifyPageUpdate(page->id);
            continue;
        }
        for (qsizetype i = 0; i < page->layers.size(); ++i) {
            const Layer &was = *old->layers.at(i), &is = *page->layers.at(i);
            if (&was == &is)
                continue;
            // A moved or differently blended layer changes both where it was and where it is: 40
            // by 30 pixels going from (10, 10) to (30, 10) give 60 by 30 at (10, 10). Otherwise
            // the differing tiles are enough, shifted from the layer to the page.
            const QRect changed = was.offset != is.offset || was.opacity != is.opacity || was.blend != is.blend
                                      ? was.placement() | is.placement()
                                      : was.pixels.differing(is.pixels).translated(is.offset);
            if (!changed.isEmpty())
                m_images.NotifyLayerUpdate(is.id, changed);
            m_images.NotifyLayerInfoUpdate(is.id);
        }
        // Mask 0 is also reported when only the page's selected state changed, although its own
        // data is the same.
        for (qsizetype i = 0; i < page->masks.size(); ++i)
            if (old->masks.at(i).constData() != page->masks.at(i).constData() ||
                (i == 0 && old->selected != page->selected))
                m_images.NotifyMaskUpdate(page->id, int(i));
    }
}

void CQXUndoTranManager::NotifyModifiedStateUpdate(ImageId id, bool saved)
{
    if (ImageRecord *image = m_store.image(id)) {
        image->setSaved(saved);
        tell(*image);
    }
}

bool CQXUndoTranManager::IsModified(ImageId id) const
{
    const ImageRecord *image = m_store.image(id);
    return image && image->isModified();
}

// Signals only a change from what was last told, so it may be called after any step. The new value
// is stored before the signal goes out, so a receiver that leads back here does not set it off
// again.
void CQXUndoTranManager::tell(ImageRecord &image)
{
    const bool modified = image.isModified();
    if (std::exchange(image.toldModified, modified) != modified)
        emit modifiedChanged(image.id, modified);
}

} // namespace engine
