#pragma once

#include "imaging/engine/ParamSpecs.h"
#include "retouch/commands/ImageCommands.h"

// What the tables of commands share.
namespace retouch {

// ---- Rules. They only read.
inline bool hasPage(const ImageContext &c)
{
    return c.page != engine::PageId::None;
}
inline bool onePage(const ImageContext &c) // and no pages are marked for a batch
{
    return hasPage(c) && c.images().GetMPPSelectPages(c.image).isEmpty();
}
inline bool selection(const ImageContext &c)
{
    return onePage(c) && c.images().IsSelectionEnable(c.page);
}
inline bool layers(const ImageContext &c)
{
    return onePage(c) && c.images().IsPageMultiLayerEnable(c.page);
}
// Commands on several pages do not see a quick mask: marking ends its mode, as a step of its own.
Result<> markPages(ImageContext &c, const QList<int> &numbers, engine::MarkMode mode);
int layerMask(const ImageContext &c); // of the active layer; 0 for none
int pageMask(const ImageContext &c);
bool editsMask(const ImageContext &c, int mask); // is it what the edits go to?

Result<> editMask(ImageContext &c, engine::LayerId mask); // the edits go there from now on

template <class T>
Result<> done(const Result<T> &result)
{
    return result ? Result<>() : Result<>(result.error());
}

// A row that asks for a name. The label has its access key; a name that files could not have is refused for pages and
// masks.
inline constexpr int longestName = 127;
engine::ParamSpec nameRow(const char16_t *japanese, const char16_t *english, const QString &value, bool asFile = true);

inline Caption plain(const QString &text) // the same in every language
{
    return {text, text};
}

// A row that chooses among what happens to be there.
engine::ParamSpec listRow(const char16_t *key, const char16_t *japanese, const char16_t *english, int value,
                          const QList<Caption> &choices);

// The open images and, where a batch works on it without a window, the one of the command.
QList<engine::ImageId> imagesToChoose(const ImageContext &c);

// Rows that lead to another place: an open image that has such pages, one of these, and new ones.
struct Place
{
    std::function<bool(engine::PageId)> fits;
    bool orNew = true;
    QList<engine::ParamSpec> rows = {};
    engine::ImageId image = engine::ImageId::None; // None: a new one
    engine::PageId page = engine::PageId::None;

    void chooseImage(const ImageContext &c, const engine::ParamSet &chosen);
    void choosePage(const ImageContext &c, const engine::ParamSet &chosen);

private:
    QList<engine::PageId> pagesOf(const engine::CQXImageManager &images, engine::ImageId of) const;
};
QList<int> storedMasks(const engine::CQXImageManager &images, engine::PageId page);
engine::ParamSpec operationRow();
engine::ParamSpec blendRow(); // how a layer lies over those below; the panel sets it, no dialog

// Runs a change of an image: of another one than that in front as a step of its own there. A new one (None) gets its
// window afterwards; a failure leaves none behind.
Result<> inImage(ImageContext &c, engine::ImageId image, int undoText,
                 const std::function<Result<>(engine::ImageId)> &change);

// Names for new things, after those of their kind that are there.
QStringList pageNames(const engine::CQXImageManager &images, engine::ImageId image);
QStringList layerNames(const engine::CQXImageManager &images, engine::PageId page);
QStringList maskNames(const engine::CQXImageManager &images, engine::PageId page);
QString nextName(const ImageContext &c, engine::CqxWinApp::NameKind kind, const QStringList &names);
QString copyName(const ImageContext &c, const QString &name, const QStringList &names);
// The name itself while it is free, then "name のコピー", "name のコピー 2" and so on.
QString copyNameAmong(const ImageContext &c, const QString &name, const QStringList &taken);
// An empty page of the colours and the size of the one in front, at the end of another image.
Result<engine::PageId> addPageLike(ImageContext &c, engine::ImageId image, engine::Background background);

std::vector<ImageCommand> layerCommands(); // that lead to other places
std::vector<ImageCommand> pageCommands();
std::vector<ImageCommand> maskCommands();
std::vector<ImageCommand> guideCommands();
std::vector<ImageCommand> listCommands(); // what clicks in lists do

} // namespace retouch
