/*
 * Turns the buttons that were switched on in a show into a separate board for printing. The chosen
 * buttons are collected in page order, cut into runs of one heading with at most eight each, and
 * each run is laid out on a sheet as copies of what the buttons show. The source board is only
 * read. The background goes onto the master page first, and the sheets are tied to that page once
 * they all exist.
 */
#include "editor/show/SlidePrint.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/text/DrawEdit.h"

#include <QFileInfo>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

constexpr int mostOnSheet = 8;
constexpr int gap = 100; // 10 mm

// "リビング/夜" and "リビング／昼" are one heading.
QString headingOf(const CDrawDoc &page)
{
    static const QRegularExpression slash(u"[/／]"_s);
    return page.GetName().section(slash, 0, 0);
}

// Without a file that opens and has a master page, the page stays as it is. Of the source's
// background only the colour is taken over; its objects are moved, not copied, as the opened board
// ends with this function.
void applySlideBackground(CDrawDoc &page, const QString &file)
{
    CMultiDoc board;
    if (!QFileInfo::exists(file) || !board.OnOpenDocument(file) || !board.GetMasterPage(0))
        return;
    CDrawDoc &source = *board.GetMasterPage(0);
    const QSizeF to = page.GetExtent(), from = source.GetExtent();
    if (from.isEmpty())
        return;
    BACKINFO back = page.GetBackInfo();
    back.back.kind = PageBackground::Colour;
    back.color = source.GetBackInfo().color;
    page.SetBackInfo(back);
    // Width and height are scaled separately, so the objects cover the sheet even if its
    // proportions differ. From 2970 to 2100 wide, a left edge of 1000 goes to 707.
    const double x = to.width() / from.width(), y = to.height() / from.height();
    for (std::unique_ptr<CDrawObj> &object : source.TakeObjects()) {
        const Rect place = object->GetPositionRef();
        CDrawObj *added = page.Add(std::move(object));
        added->SetPosition(Rect(int(place.left * x), int(place.top * y), int(place.right * x), int(place.bottom * y)));
    }
}

void addHeading(CDrawDoc &page, const QString &text)
{
    const QSize size = page.GetExtent();
    auto heading = std::make_unique<CDrawEdit>(Rect(0, 0, size.width() * 3 / 4, 2), &page); // in one line
    heading->SetLineOn(false);
    heading->SetFillOn(false);
    LogFont font = heading->GetLogFont();
    font.face = u"HGP創英角ﾎﾟｯﾌﾟ体"_s;
    heading->SetLogFont(font);
    heading->SetFontSize(24);
    heading->SetTextColor(QColor(95, 85, 86));
    heading->SetText(text);
    // Gives the box its real height for the text, so the final position below must read the size
    // after this step. On a sheet of 2100 by 2970 the heading starts at (221, 230).
    heading->Layout();
    heading->SetPosition(
        Rect(QPoint(int(size.width() / 9.5), int(size.height() / 12.9)), heading->GetPositionRef().size()));
    page.Add(std::move(heading));
}

// Needs at least one button, and all of them under one heading, since the first one's page names
// the sheet.
void layoutSheet(CDrawDoc &page, const CDrawObjList &buttons)
{
    addHeading(page, headingOf(*buttons.first()->GetDocument()));
    const int wide = page.GetExtent().width(), high = page.GetExtent().height();
    // Four columns by two rows on a wide sheet, two by four on a high one.
    const int columns = wide >= high ? 4 : 2, rows = mostOnSheet / columns;
    const int marginX = wide / 20, marginY = high / 20, headingRoom = wide / 16;
    // For 2970 by 2100 the margins are 148 and 105 and the heading gets 185. That leaves cells of
    // 543 by 702, so contents get a square of 543.
    const int cellWide = (wide - 2 * marginX - columns * gap - gap) / columns;
    const int cellHigh = (high - headingRoom - 2 * (marginY + rows * gap / 2 + gap / 2)) / rows;
    const int side = std::min(cellWide, cellHigh);
    for (int i = 0; i < buttons.size(); ++i) {
        const CDrawObj *content = dynamic_cast<const CHyperLinkImgBtn &>(*buttons[i]).GetContentObject();
        std::unique_ptr<CDrawObj> picture = content ? content->Clone(&page) : nullptr;
        if (!picture)
            continue; // its place stays empty
        const int column = i % columns, row = i / columns;
        // In the same example the first cell has its middle at (519, 741), and the next column
        // lies 643 further right.
        const QPoint middle(marginX + cellWide / 2 + gap * (column + 1) + cellWide * column,
                            cellHigh / 2 + (cellHigh + gap) * row + marginY + headingRoom + gap);
        auto *text = dynamic_cast<CDrawEdit *>(picture.get());
        const QSize whole = content->GetPositionRef().normalized().size();
        // Pictures fill their place. Texts stay as large as on the button, if they fit.
        const QSize size = text ? whole.boundedTo({side, side}) : whole.scaled(side, side, Qt::KeepAspectRatio);
        if (text)
            text->SetFitMode(TextFit::TextShrinks);
        // Contents that were turned on the button are printed upright.
        picture->SetAngle(0);
        picture->SetPosition(Rect(middle - QPoint(size.width() / 2, size.height() / 2), size));
        page.Add(std::move(picture));
        // Only now does the text have its final place and size. The page owns the object, but the
        // pointer still holds.
        if (text)
            text->Layout();
    }
}

} // namespace

CDrawObjList CollectLoggedButtons(const CMultiDoc &board)
{
    CDrawObjList chosen;
    for (CDrawDoc *page : board.GetPages())
        for (CDrawObj *object : page->GetObjects()) {
            const auto *button = dynamic_cast<const CHyperLinkImgBtn *>(object);
            if (button && button->GetContentObject() && board.SlideLog().HasButtonEntry(*object))
                chosen.append(object);
        }
    return chosen;
}

std::unique_ptr<CMultiDoc> BuildSlidePrintPages(const CMultiDoc &board, const QString &backgroundBoard)
{
    CDrawObjList left = CollectLoggedButtons(board);
    if (left.isEmpty())
        return nullptr;
    auto sheets = std::make_unique<CMultiDoc>(board.DefaultAttributes());
    BACKINFO paper = board.GetTemplateBackInfo();
    paper.grid.printed = false;
    sheets->OnNewDocument(paper);
    // Set before the background and the buttons' contents come in.
    sheets->SetDocumentPath(board.GetPathName()); // linked pictures are found from there
    sheets->SetTitle(QFileInfo(board.GetTitle()).completeBaseName() + u" お選びいただいた商品.dmt"_s);
    applySlideBackground(*sheets->GetMasterPage(0), backgroundBoard);
    CDrawDoc *page = sheets->GetPage(1);
    // A sheet ends at eight buttons or where the heading changes, so neighbouring pages with the
    // same heading share sheets. Nine buttons under one heading and two under the next give sheets
    // of 8, 1 and 2. A page is added only while buttons are left, so no sheet stays empty.
    while (!left.isEmpty()) {
        CDrawObjList onSheet;
        const QString heading = headingOf(*left.first()->GetDocument());
        while (!left.isEmpty() && onSheet.size() < mostOnSheet && headingOf(*left.first()->GetDocument()) == heading)
            onSheet.append(left.takeFirst());
        layoutSheet(*page, onSheet);
        if (!left.isEmpty())
            page = sheets->AddPage(heading, &paper);
    }
    // Starts at 1 because page 0 is the master. The sheets drop their own background so that the
    // master's shows.
    for (int i = 1; i < sheets->GetPageCount(); ++i)
        sheets->GetPage(i)->ChangeSettings([&](PageSettings &settings) {
            settings.masterPage = sheets->GetPage(0)->GetId();
            settings.printed = true;
            settings.back.back.kind = PageBackground::None;
        });
    sheets->SetModifiedFlag(false);
    return sheets;
}
