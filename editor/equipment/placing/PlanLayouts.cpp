/*
 * Turns the layout table inside a plan's picture file into frames on the page. ReadLayout scales
 * the pixel position of each usable row to page units and returns points; PlaceFrames makes a
 * frame for each point, joins those that share a spot and then looks for free room. The two steps
 * meet only in CPointDataList, so points from another source can take the same path. The dialogs
 * at the end supply the layout index and the sides value that these functions take.
 */
#include "editor/equipment/placing/PlanLayouts.h"

#include "common/DialogParts.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/EquipSets.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/FramesAroundPlan.h"
#include "editor/equipment/placing/ProductMarks.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/frames/TextGuideBox.h"
#include "editor/image/FrameImage.h"
#include "platform/Csv.h"

#include <map>
#include <span>

using namespace Qt::StringLiterals;

namespace {

// Serves both as the id of a radio button and as the sides value that PlaceFrames compares with;
// the other id is 0.
constexpr int aboveAndBelow = 10; // sides of a plan

// Another kind of picture and a file that fails to open both give nullopt, which the callers
// answer with an empty list. The file is opened again on each call.
std::optional<KvcFile> openPlan(const CDrawImage &plan)
{
    if (plan.GetImageFile().GetKind() != PictureKind::Kvc)
        return std::nullopt;
    const QByteArray bytes = plan.GetImageFile().GetFileData();
    // Bytes held by the image come first; the working path is read only when there are none.
    Result<KvcFile> file = bytes.isEmpty() ? KvcFile::open(plan.GetWorkingFilePath()) : KvcFile::open(bytes);
    return file ? std::optional(std::move(*file)) : std::nullopt;
}

// The caller owns the result. It is not on the page yet and has neither link nor anchor.
std::unique_ptr<CImageGuideBox> makeFrame(CDrawDoc &page, kvc::LayoutKind kind, const CPointData &point)
{
    const CProfileInfo &options = page.GetBoard()->DefaultAttributes();
    const FrameDefaults &defaults = kind == kvc::LayoutKind::TextFrames ? options.textFrame : options.equipmentFrame;
    // A default width of 60 at a frame scale of 1 gives 600 page units.
    const double scale = GetFrameScale(page) * 10;
    const Rect place(point.at, QSize(int(defaults.width * scale), int(defaults.height * scale)));
    if (kind == kvc::LayoutKind::TextFrames) {
        // As high as its text: the line leads to that, and not into the empty paper below it.
        constexpr int least = 20;
        auto frame = std::make_unique<CTextGuideBox>(Rect(point.at, QSize(place.width(), least)), &page);
        frame->InitDefaults(options);
        frame->SetGuideInfo(point.product);
        // An empty text must not be set, as it would wipe out the text the frame has by default.
        if (const QString text = point.product.GetText(); !text.isEmpty())
            frame->GetTextBox().SetText(text);
        frame->GetTextBox().GrowToText();
        frame->Layout();
        return frame;
    }
    if (const QString file = point.product.GetValue(u"ファイル名"); !file.isEmpty()) {
        CDropInfo picture;
        picture.AddItem(u"ファイル名"_s, file);
        if (auto made = MakeProductFrame(page, picture, point.at, FrameKind::Equipment)) {
            (*made)->SetProduct(point.product); // as if it had none
            return std::move(*made);
        }
    }
    // Also reached when the named picture could not be made into a frame, so a point never goes
    // without one.
    auto frame = std::make_unique<CImageGuideBox>(place, &page);
    frame->InitDefaults(options);
    frame->SetFrameKind(FrameKind::Equipment);
    frame->ApplyFrameProfile(defaults);
    frame->SetFillColor(QColor(0xEC, 0xEF, 0xF3)); // until it has a picture
    frame->SetDisplayMask(options.equipmentDisplay);
    frame->SetProduct(point.product);
    return frame;
}

} // namespace

QStringList GetLayoutNames(const CDrawImage &plan, kvc::LayoutKind kind)
{
    const std::optional<KvcFile> file = openPlan(plan);
    return file ? file->layouts(plan.GetPage(), kind) : QStringList();
}

CPointDataList ReadLayout(const CDrawImage &plan, kvc::LayoutKind kind, int index)
{
    const std::optional<KvcFile> file = openPlan(plan);
    if (!file)
        return {};
    const CsvTable table = ParseCsv(file->layoutCsv(plan.GetPage(), kind, index), u',');
    const QSizeF pixels = plan.GetImageFile().GetInfo().size();
    const QRectF whole = plan.GetWholeRect();
    // Guards the divisions by the pixel size below, and subspan(1), which needs at least the
    // header row.
    if (pixels.isEmpty() || table.empty())
        return {};
    CPointDataList points;
    for (const QStringList &row : std::span(table).subspan(1)) {
        if (row.size() < 4)
            continue;
        CPointData point;
        point.product.keys = table[0];
        point.product.values = row;
        // A row may still be shorter or longer than the header. Padding or cutting it gives each
        // key exactly one value.
        point.product.values.resize(table[0].size());
        point.product.kind = 1;
        // Positions are taken as a share of the picture: x = 300 of 400 pixels is 0.75, which on a
        // rectangle from 1000 to 3000 gives 2500. A cell that is no number counts as 0.
        const double x = point.product.GetValue(ProductKey::PositionX).toDouble() / pixels.width();
        const double y = point.product.GetValue(ProductKey::PositionY).toDouble() / pixels.height();
        const QPointF at(whole.left() + x * whole.width(), whole.top() + y * whole.height());
        // Rounds to whole units. PlaceFrames compares spots for equality, so rows that round to
        // the same point belong together.
        point.at = plan.GetTransform().map(at).toPoint();
        points.append(point);
    }
    return points;
}

CDrawImage &TakeFromFrame(CDrawImage &plan, CPointDataList *clicked)
{
    // Must be read before PutIntoFrame changes the picture; SpotAfter needs the old and the new
    // rectangle to carry the clicked points over.
    const Rect before = plan.GetPictureObject()->GetPositionRef().normalized();
    CDrawImage &picture = **PutIntoFrame(plan, {});
    if (clicked)
        for (CPointData &point : *clicked)
            point.at = SpotAfter(point.at, before, picture.GetPositionRef().normalized());
    return picture;
}

// Returns the single frames in the order of the points, even those that ended up in a set or
// group.
CDrawObjList PlaceFrames(CDrawImage &plan, kvc::LayoutKind kind, const CPointDataList &points, std::optional<int> sides)
{
    CDrawDoc &page = *plan.GetDocument();
    const CProfileInfo &options = page.GetBoard()->DefaultAttributes();
    CDrawObjList frames;
    // Keyed by x and then y, so with sides the spots are placed from left to right and not in the
    // order of the points.
    std::map<std::pair<int, int>, CDrawObjList> spots;
    for (const CPointData &point : points) {
        std::unique_ptr<CImageGuideBox> made = makeFrame(page, kind, point);
        made->SetLinkId(plan.GetSerialId());
        if (kind == kvc::LayoutKind::EquipmentFrames) {
            const CDrawObjList &before = spots[{point.at.x(), point.at.y()}]; // what shares a spot shares its mark
            CEquipInfo look = sides && !before.isEmpty() ? static_cast<CImageGuideBox *>(before.first())->GetEquipInfo()
                                                         : MakeMark(page, &plan);
            // The room comes from the frame's own product, even where the mark is copied from the
            // first frame of the spot.
            look.roomName = made->GetGuideInfo().GetText();
            made->SetEquipInfo(look);
        }
        // The page takes over the frame here and made is empty afterwards, so go on with the
        // returned pointer.
        CImageGuideBox *frame = AddProductFrame(page, std::move(made));
        frame->SetAnchor(point.at);
        frames.append(frame);
        spots[{point.at.x(), point.at.y()}].append(frame);
    }
    // Without sides each frame is placed by itself, and the loop over the spots ends at once.
    CDrawObjList placed = sides ? CDrawObjList() : frames;
    for (const auto &[spot, together] : spots) {
        if (!sides)
            break;
        if (together.size() < 2) {
            placed.append(together.first());
        } else if (kind == kvc::LayoutKind::EquipmentFrames) {
            // The gap is at least 10 units: a margin of 3 gives 30, one of 0.5 would give 5 and is
            // raised.
            LayOutInRows(together, page.GetExtent().width(), std::max(10, int(options.groupFrame.margin * 10)));
            placed.append(MakeSetOnPlan(plan, together, {spot.first, spot.second}));
        } else {
            CImageGroup *group = GroupObjects(page, together, options);
            group->SetLinkId(plan.GetSerialId());
            group->SetAnchor({spot.first, spot.second});
            placed.append(group);
        }
    }
    // An empty optional equals no number, so both missing sides and 0 leave the choice to the
    // page.
    const FreeSearch area = sides == aboveAndBelow ? FreeSearch::AboveAndBelow : GetFrameSides(page);
    const bool together = sides && kind == kvc::LayoutKind::EquipmentFrames;
    // Taking the frame out first means that placed holds just those still waiting when it is
    // passed on. The cast is unchecked, so whatever goes into the list must be a CImageGuideBox.
    // For equipment with sides, loaded frames are skipped here and left to ArrangeLinkedFrames.
    while (!placed.isEmpty())
        if (auto &frame = static_cast<CImageGuideBox &>(*placed.takeFirst()); !together || !frame.IsLoaded())
            PlaceFrameNearMark(frame, plan, area, placed);
    if (together)
        ArrangeLinkedFrames(plan, area);
    return frames;
}

CLayoutAreaDlg::CLayoutAreaDlg(const QStringList &layouts, QWidget *parent)
    : QDialog(parent), m_layouts(new QComboBox), m_area(new QButtonGroup(this))
{
    setWindowTitle(u"レイアウト範囲選択"_s);
    m_layouts->addItems(layouts);
    QFormLayout *form = MakeForm(this);
    form->addRow(u"パターン:"_s, m_layouts);
    // With a single layout there is nothing to choose; the hidden box still has index 0 for
    // GetLayout.
    form->setRowVisible(m_layouts, layouts.size() > 1);
    form->addRow(MakeRadioRow(m_area, {{0, u"周囲"_s}, {aboveAndBelow, u"上下"_s}}));
    // One button has to be checked from the start, or GetSides would return -1.
    m_area->button(0)->setChecked(true);
}

void CLayoutAreaDlg::Choose(int layout, int sides)
{
    m_layouts->setCurrentIndex(std::clamp(layout, 0, m_layouts->count() - 1));
    // Any value other than 0 selects above and below, so 5 comes back from GetSides as 10.
    m_area->button(sides != 0 ? aboveAndBelow : 0)->setChecked(true);
}

COccurSelectDlg::COccurSelectDlg(QWidget *parent) : QDialog(parent), m_choice(new QButtonGroup(this))
{
    setWindowTitle(u"自動レイアウト"_s);
    MakeForm(this)->addRow(MakeRadioRow(m_choice, {{Anew, u"再レイアウト"_s}, {Add, u"追加"_s}}));
    // The ids are the values of Choice. With a button checked from the start, GetChoice never
    // casts the -1 that stands for none.
    m_choice->button(Add)->setChecked(true);
    m_choice->button(Add)->setFocus(); // for the arrow keys
}
