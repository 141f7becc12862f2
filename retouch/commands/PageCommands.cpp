/*
 * Builds the table of commands that insert, replace, delete, move, rename and mark pages or change
 * their bit depth. A row joins a command id with a test for whether it can run, the work itself
 * and, where needed, the rows of its dialog. The values picked there come back by the names of the
 * rows through c.chosen or c.values, and the work edits the image through c.images(). Pages are
 * addressed by numbers that start at 1 and shift with each insertion or removal, so the order of
 * steps matters in nearly all of the work here.
 */
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"
#include "retouch/commands/ItemNames.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace engine;

// Pages: made, read from files, moved between images, marked.

namespace retouch {

namespace {

int pageCount(const ImageContext &c)
{
    return c.images().GetImageInfo(c.image).pageCount;
}

// Those that are marked, else the one in front.
QList<int> workPages(const ImageContext &c)
{
    // Marks win over the page in front: with pages 2 and 4 marked and page 1 in front, the result
    // is 2 and 4.
    const QList<int> marked = c.images().GetMPPSelectPages(c.image);
    return marked.isEmpty() ? QList<int>{c.images().GetPageNo(c.page)} : marked;
}

// The order of the choices is the order of the array in placeFor; change both together.
ParamSpec positionRow(int value)
{
    return spec::choice(
        u"Position", u"挿入位置(&S)", u"In&sert position", value,
        {{u"前"_s, u"Previous"_s}, {u"後"_s, u"Next"_s}, {u"先頭"_s, u"First"_s}, {u"末尾"_s, u"End"_s}});
}

// Turns the chosen position into the number the new page will have. With page 2 in front of 5
// pages the four choices give 2, 3, 1 and 6. The clamp keeps a value outside the list from reading
// past the array.
int placeFor(const ImageContext &c, int position)
{
    const int front = c.images().GetPageNo(c.page), count = pageCount(c);
    const int places[] = {front, front + 1, 1, count + 1};
    return places[std::clamp(position, 0, 3)];
}

QString nextPageName(const ImageContext &c)
{
    return nextName(c, CqxWinApp::NameKind::Page, pageNames(c.images(), c.image));
}

// insertNewPage reads these rows by name, so the names have to match there. Color format and
// Background color are cast to Content and Background, which ties their ranges to those enums.
// Rows without a caption still carry a value.
QList<ParamSpec> askNewPage(const ImageContext &c, const ParamSet &)
{
    const EngineSettings &settings = c.images().settings();
    return {nameRow(u"ページ名(&N)", u"Page &name", nextPageName(c)),
            spec::whole(u"Width", u"幅(&W)", u"&Width", settings.newImage.width(), 1, settings.largest.width(), u"px"),
            spec::whole(u"Height", u"高さ(&H)", u"&Height", settings.newImage.height(), 1, settings.largest.height(),
                        u"px"),
            spec::number(u"Resolution", u"", u"", settings.defaultResolution, 1, 1e8),
            spec::whole(u"Color format", u"", u"", 0, 0, 3),
            spec::whole(u"Bit-Depth", u"色深度", u"Bit-Depth", 8, 8, 16),
            spec::whole(u"Background color", u"", u"", 0, 0, 2),
            positionRow(1)};
}

Result<> insertNewPage(ImageContext &c)
{
    PageSpec page{c.chosen.text(u"Name"_s), {c.chosen.whole(u"Width"_s), c.chosen.whole(u"Height"_s)}};
    page.pxPerMeter = c.chosen.number(u"Resolution"_s);
    page.content = Content(c.chosen.whole(u"Color format"_s));
    page.depth = c.chosen.whole(u"Bit-Depth"_s);
    page.background = Background(c.chosen.whole(u"Background color"_s));
    page.color = c.images().settings().background;
    // Worked out before the page exists: at the end of 3 pages this gives 4, but once the page is
    // made the count would lead to 5. The same number then brings the new page to the front.
    const int place = placeFor(c, c.chosen.whole(u"Position"_s));
    const auto made = Need(c.images().CreatePage(c.image, page, place));
    Need(FillNewPage(c.engine, made));
    return c.images().SetActivePage(c.image, place);
}

// The pages of a file, as an image that goes when the work is done.
class FilePages
{
public:
    FilePages(ImageContext &c, const QString &path) : m_images(c.images()), m_image(m_images.LoadImageExec(path)) {}
    // An image that failed to load has nothing to delete. The result is dropped because a
    // destructor has no way to hand it on.
    ~FilePages()
    {
        if (m_image)
            (void)m_images.DeleteImage(*m_image);
    }
    // A copy would delete the same image a second time.
    Q_DISABLE_COPY(FilePages)
    const Result<ImageId> &image() const { return m_image; }

private:
    // Has to stay declared before m_image: members are initialized in this order, and loading the
    // image goes through this reference.
    CQXImageManager &m_images;
    Result<ImageId> m_image;
};

// The text can hold several paths, one to a line; insertFromFiles splits it there.
QList<ParamSpec> askFiles(const ImageContext &, const ParamSet &)
{
    return {spec::text(u"file", u"ファイル", u"File"), positionRow(1)};
}

Result<> insertFromFiles(ImageContext &c)
{
    const int first = placeFor(c, c.chosen.whole(u"Position"_s));
    // askFiles has no such row, so the value is read with a row of its own. Its default 0 means
    // all pages of the file.
    const int only = c.values({spec::whole(u"Page number", u"ページ", u"Page", 0, 0, 9999)}).whole(u"Page number"_s);
    int place = first;
    for (const QString &path : c.chosen.text(u"file"_s).split(u'\n', Qt::SkipEmptyParts)) {
        const FilePages file(c, path);
        // The first file that cannot be loaded ends the work. Its name goes before the reason, so
        // that the user can tell which of several files it was.
        if (!file.image()) {
            const Error &error = file.image().error();
            const QString why = error.text.isEmpty() ? c.engine.app().GetErrorText(error.code) : error.text;
            return Error(error.code, QFileInfo(path).fileName() + u'\n' + why);
        }
        const int last = only ? only : c.images().GetImageInfo(*file.image()).pageCount;
        // With 0 and a file of 3 pages this runs from 1 to 3; with 2 it runs for page 2 alone.
        for (int i = std::max(1, only); i <= last; ++i) {
            // Asked anew for each page, so that the names given in earlier rounds count as taken.
            // The place moves on as well: from place 2, files of two pages and one page fill 2, 3
            // and 4 in their order.
            const QString name = nextPageName(c);
            const auto made = Need(c.images().CopyPage(*file.image(), i, c.image, place++));
            Need(c.images().SetPageName(made, name));
        }
    }
    // If the text held no path, nothing was placed and the step counts as cancelled.
    return place > first ? c.images().SetActivePage(c.image, first) : Result<>(ErrorCode::Cancelled);
}

Result<> replaceFromFile(ImageContext &c)
{
    const ParamValues values = c.values(
        {spec::text(u"file", u"ファイル", u"File"), spec::whole(u"Page number", u"ページ", u"Page", 1, 1, 9999)});
    const QString path = values.text(u"file"_s);
    if (path.isEmpty())
        return ErrorCode::Cancelled;
    const FilePages file(c, path);
    if (!file.image())
        return file.image().error();
    // Kept as a number, because the page behind c.page may itself be replaced below.
    const int front = c.images().GetPageNo(c.page);
    for (const int number : workPages(c)) {
        // Read before the old page goes; its name and mark pass to the new one.
        const PageInfo old = c.images().GetPageInfo(c.images().GetPage(c.image, number));
        // The copy takes the number of the old page and pushes that one to number + 1, where it is
        // deleted next. The count is the same after each round, so the remaining numbers still
        // fit, and an image of one page is never left empty.
        const auto made = Need(c.images().CopyPage(*file.image(), values.whole(u"Page number"_s), c.image, number));
        Need(c.images().DeletePage(c.image, number + 1));
        Need(c.images().SetPageName(made, old.name));
        c.images().SetPageMPPSelectState(made, old.batchMarked);
    }
    return c.images().SetActivePage(c.image, front);
}

// One page has to remain: of 3 pages, 2 marked ones may go, but not all 3.
bool canDeletePages(const ImageContext &c)
{
    return pageCount(c) > 1 && workPages(c).size() < pageCount(c);
}

Result<> deletePages(ImageContext &c)
{
    // Deleted from the back, because a removal shifts the pages behind it. With 2 and 4, deleting
    // 2 first would turn page 4 into page 3. This counts on the list being in ascending order.
    const QList<int> pages = workPages(c);
    for (auto number = pages.rbegin(); number != pages.rend(); ++number)
        Need(c.images().DeletePage(c.image, *number));
    return {};
}

QList<ParamSpec> askPageName(const ImageContext &c, const ParamSet &)
{
    return {nameRow(u"ページ名(&N)", u"Page &name", c.images().GetPageInfo(c.page).name)};
}

// ---- To another place, in this image or another one

Place destination(const ImageContext &c, const ParamSet &chosen)
{
    // The dialog, the work, the question in askToEmpty and the lookup of the target image all
    // build the place here from the choices so far, so they agree on image and rows. The test
    // passed in accepts every page.
    Place to{[](PageId) { return true; }};
    to.chooseImage(c, chosen);
    QList<ParamSpec> name;
    // One name cannot serve several marked pages, so the name row is there only when no page is
    // marked.
    if (c.images().GetMPPSelectPages(c.image).isEmpty())
        name = askPageName(c, chosen);
    QList<Caption> pages;
    QStringList taken;
    for (int i = 1; i <= c.images().GetImageInfo(to.image).pageCount; ++i) {
        taken += c.images().GetPageInfo(c.images().GetPage(to.image, i)).name;
        pages += plain(taken.last());
    }
    // One more entry than there are pages. In an image of 3 pages its index is 3, which
    // moveOrCopyPages turns into place 4, behind the last page. It is also the default.
    pages += TextTable::shared().caption(120);
    to.rows += listRow(u"Page", u"移動先(&P)", u"&To Page", int(pages.size()) - 1, pages);
    to.rows += spec::flag(u"Create a copy", u"コピーを作成する(&C)", u"&Create a copy", false);
    if (!name.isEmpty()) {
        // Ticking the copy box changes the proposed name to one for a copy among the names of the
        // target. The flag is read through the rows, so its row has to be added before this.
        if (ParamValues(to.rows, chosen).flag(u"Create a copy"_s))
            name.first().value = copyNameAmong(c, name.first().value.toString(), taken);
        to.rows = name + to.rows;
    }
    return to;
}

Result<> moveOrCopyPages(ImageContext &c)
{
    const Place to = destination(c, c.params);
    const bool copy = c.chosen.flag(u"Create a copy"_s);
    return inImage(c, to.image, copy ? 885 : 887, [&](ImageId image) {
        int place = c.chosen.whole(u"Page"_s) + 1; // before that page
        // Collected before anything moves, since the numbers from workPages go stale with the
        // first move. The current number of each page is looked up again in its round.
        QList<PageId> pages;
        for (const int number : workPages(c))
            pages += c.images().GetPage(c.image, number);
        PageId first = PageId::None;
        for (const PageId page : pages) {
            const int number = c.images().GetPageNo(page);
            PageId placed = page;
            if (copy) {
                placed = Need(c.images().CopyPage(c.image, number, image, place++));
            } else {
                // Moving pages 1 and 2 of 5 before page 4: page 1 goes to 3, then page 2, by now
                // number 1, goes to 3 as well, giving 3, 1, 2, 4, 5. The place stays at 4
                // meanwhile. A page from behind it or from another image opens a gap instead, so
                // the place moves on by one.
                const bool below = image == c.image && number < place; // its own place closes behind it
                Need(c.images().MovePage(c.image, number, image, below ? place - 1 : place));
                placed = c.images().GetPage(image, below ? place - 1 : place);
                place += !below;
            }
            if (first == PageId::None)
                first = placed;
            c.images().SetPageMPPSelectState(placed, false);
            QStringList others = pageNames(c.images(), image);
            // Without its own entry the page would clash with itself. The list starts at 0, page
            // numbers at 1.
            others.removeAt(c.images().GetPageNo(placed) - 1);
            const QString name = pages.size() == 1 ? c.chosen.text(u"Name"_s) : c.images().GetPageInfo(placed).name;
            // In another image the name is made unique there, and several copies within one image
            // get names for copies. Otherwise it is used as it stands.
            const QString free = image != c.image           ? UniqueNameOf(name, others)
                                 : copy && pages.size() > 1 ? copyNameAmong(c, name, others)
                                                            : name;
            Need(c.images().SetPageName(placed, free));
        }
        // Looked up by id, as the number of the first page can change while later ones are placed.
        return c.images().SetActivePage(image, c.images().GetPageNo(first));
    });
}

// Asks before a move that would take the last page out of the image. A copy, a move within the
// image or one that leaves pages behind gives an empty text, which means no question.
QString askToEmpty(const ImageContext &c)
{
    const Place to = destination(c, c.params);
    const bool empties = to.image != c.image && !c.values(to.rows).flag(u"Create a copy"_s) &&
                         workPages(c).size() == pageCount(c);
    return empties ? NumberedText(741) : QString();
}

// ---- Depth

ImageCommand depthCommand(int id, int undoText, int depth)
{
    // Used twice: negated, it bars changing to the depth the page already has, and it is also
    // passed as the last entry, the state of the command. hasPage comes first because the depth is
    // read from a page.
    const auto has = [depth](const ImageContext &c) {
        return hasPage(c) && c.images().GetPageInfo(c.page).format.depth == depth;
    };
    return {id, undoText, [has](const ImageContext &c) { return layers(c) && !has(c); },
            [depth](ImageContext &c) {
                return done(c.images().ChangePageChannelBitDepth(c.image, c.images().GetPageNo(c.page), depth));
            },
            has};
}

// ---- Marks. They leave no undo step.

ImageCommand markCommand(int id, std::function<bool(int number)> takes, MarkMode mode)
{
    // Runs takes over all page numbers and hands the accepted ones to markPages. In 5 pages the
    // odd test gives 1, 3 and 5. DeselectPages accepts none, so it sets an empty list.
    return {id, 0, hasPage, [takes = std::move(takes), mode](ImageContext &c) {
                QList<int> numbers;
                for (int i = 1; i <= pageCount(c); ++i)
                    if (takes(i))
                        numbers += i;
                return markPages(c, numbers, mode);
            }};
}

} // namespace

// The entries go by position: id, undo text, test, work, state, rows, file wish, question and
// target image. Empty braces hold the place of an entry a command does without.
std::vector<ImageCommand> pageCommands()
{
    return {
        {Cmd::InsertNewPage, 854, hasPage, insertNewPage, {}, askNewPage},
        {Cmd::InsertPageFromFile,
         731,
         hasPage,
         insertFromFiles,
         {},
         askFiles,
         {FileWish::Pictures, {u"ページを挿入"_s, u"Insert"_s}}},
        {Cmd::ReplacePageFromFile,
         732,
         hasPage,
         replaceFromFile,
         {},
         askFiles,
         {FileWish::Picture, {u"ページを置換"_s, u"Replace"_s}}},
        {Cmd::DeletePage, 852, canDeletePages, deletePages},
        // The button of the panel deletes what is being edited: the page or its mask.
        {Cmd::RemovePage, 852,
         [](const ImageContext &c) { return editsMask(c, pageMask(c)) ? onePage(c) : canDeletePages(c); },
         [](ImageContext &c) {
             // Has to branch on the same condition as the test above it. Otherwise pages could be
             // deleted without canDeletePages having been asked.
             return editsMask(c, pageMask(c)) ? c.images().DeleteMask(c.page, pageMask(c)) : deletePages(c);
         }},
        {Cmd::MoveOrCopyPages,
         887,
         hasPage,
         moveOrCopyPages,
         {},
         [](const ImageContext &c, const ParamSet &chosen) { return destination(c, chosen).rows; },
         {},
         askToEmpty,
         [](const ImageContext &c) { return destination(c, c.params).image; }},
        {Cmd::PageOption,
         271,
         hasPage,
         [](ImageContext &c) { return c.images().SetPageName(c.page, c.chosen.text(u"Name"_s)); },
         {},
         askPageName},
        depthCommand(Cmd::EightBits, 726, 8),
        depthCommand(Cmd::SixteenBits, 725, 16),
        markCommand(
            Cmd::MPPSelectAllPage, [](int) { return true; }, MarkMode::Set),
        markCommand(
            Cmd::MPPSelectEvenPage, [](int i) { return i % 2 == 0; }, MarkMode::Set),
        markCommand(
            Cmd::MPPSelectOddPage, [](int i) { return i % 2 == 1; }, MarkMode::Set),
        markCommand(
            Cmd::MPPSelectPageInvert, [](int) { return true; }, MarkMode::Invert),
        markCommand(
            Cmd::DeselectPages, [](int) { return false; }, MarkMode::Set),
    };
}

} // namespace retouch
