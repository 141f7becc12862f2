/*
 * Edits the line that leads from a frame: a property page with fields, a live preview of them, and
 * the command that opens the page for the first selected object. Values enter through
 * LoadProperties and leave through StoreProperties, where an empty optional stands for a value on
 * which the objects differ and a field without a choice leaves the given value alone. The preview
 * calls the same StoreProperties on a blank PROPINFO, so it draws what the fields say at that
 * moment. ShowLeaderOptions counts on HasLeaderOptions having been true.
 */
#include "editor/dialogs/GuideOptionDlg.h"

#include "common/Combos.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "editor/dialogs/properties/ObjPropertySheet.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/text/DrawBalloon.h"
#include "editor/view/CommandBinder.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPainter>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

// A frame on the left, the place that it tells about on the right.
CImageComboBox *makeKinds()
{
    auto *combo = new CImageComboBox;
    const auto add = [combo](const QString &name, const QList<QPointF> &way) {
        // The drawing takes its own copy of the points, because the list passed to add lives only
        // as long as that call.
        combo->AddDrawing(
            [way](QPainter &painter, const QRectF &place, const QColor &ink) {
                QPolygonF line;
                // Points are fractions of the place: in one of 100 by 40, {0.9, 0.8} lies 90 to
                // the right of and 32 below its top left corner.
                for (const QPointF &point : way)
                    line += place.topLeft() + QPointF(point.x() * place.width(), point.y() * place.height());
                painter.setRenderHint(QPainter::Antialiasing);
                painter.setPen(QPen(ink, 1.5));
                painter.drawPolyline(line);
                painter.setBrush(ink);
                painter.drawEllipse(line.last(), 2, 2);
            },
            name);
    };
    // The order is part of the data: the index in this list is stored as leader.kind, and
    // UpdateControlStates takes index 0 for the straight line.
    add(u"直線"_s, {{0.1, 0.2}, {0.9, 0.8}});
    add(u"折れ線"_s, {{0.1, 0.2}, {0.9, 0.2}, {0.9, 0.8}});
    add(u"二つ折れ線"_s, {{0.1, 0.2}, {0.5, 0.2}, {0.5, 0.8}, {0.9, 0.8}});
    return combo;
}

CNumberCombo *makeAngles()
{
    return new CNumberCombo({.minimum = 1,
                             .maximum = 90,
                             .decimals = 1,
                             .message = u"1から90までの数値を入力してください!"_s,
                             .unit = u"度"_s},
                            {u"15"_s, u"30"_s, u"45"_s, u"60"_s, u"75"_s, u"90"_s});
}

} // namespace

// The frame itself with its line and mark, as the page would make them.
class LeaderPreview : public QWidget
{
public:
    explicit LeaderPreview(std::shared_ptr<CDrawObj> frame) : m_frame(std::move(frame))
    {
        setMinimumHeight(48); // on small screens
        setMaximumHeight(sizeHint().height());
    }
    QSize sizeHint() const override { return {0, 84}; }
    void Show(const PROPINFO &values)
    {
        m_values = values;
        // Several signals may report one edit; Qt merges pending updates, so this usually costs
        // one painting.
        update();
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        constexpr int margin = 30, side = 240; // board units
        // The height covers 240 + 2 * 30 = 300 board units. At a height of 84 the scale is 0.28,
        // and a width of 280 is then about 1000 units long.
        const double scale = height() / double(side + 2 * margin);
        const int length = int(width() / scale);
        // Each painting changes a fresh copy, so the sample stays as it was and nothing adds up
        // from one painting to the next. The cast below relies on the dialog making a preview only
        // for a sample that is a CImageGuideBox.
        const std::unique_ptr<CDrawObj> copy = m_frame->Snapshot();
        auto &frame = static_cast<CImageGuideBox &>(*copy);
        frame.SetDocument(nullptr);
        // Removing index 1 again and again keeps the mark at index 0.
        while (frame.GetMarkCount() > 1)
            frame.RemoveMark(1);
        // Fits the frame into a square of 240 and centres it vertically: 400 by 200 becomes 240 by
        // 120 with its top at 30 + (240 - 120) / 2 = 90.
        const QSize size = frame.GetPositionRef().normalized().size().scaled(side, side, Qt::KeepAspectRatio);
        frame.SetPosition(Rect(QPoint(margin, margin + (side - size.height()) / 2), size));
        // With a length of 1000 the anchor is at (700, 210), to the right of the frame, which ends
        // at 270 or before.
        frame.SetAnchor({length * 7 / 10, margin + side * 3 / 4});
        LeaderShape bent = frame.GetLeaderShape();
        bent.side = Side::Right;
        bent.attachment = 20;
        frame.SetLeaderShape(bent);
        // The values of the fields go on last, over the shape that was just set.
        frame.SetPropData(m_values);

        QPainter painter(this);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        painter.fillRect(rect(), Qt::white);
        painter.setPen(lookColours().line);
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
        painter.scale(scale, scale);
        DrawContext context(painter, DrawContext::Purpose::Thumbnail);
        frame.Draw(context);
    }

private:
    std::shared_ptr<CDrawObj> m_frame;
    PROPINFO m_values;
};

CGuideOptionDlg::CGuideOptionDlg(const ObjPageOptions &options, QWidget *parent)
    : CObjLinePage(WithoutTransparency(options), parent), m_gap(MakeNumber(0, 1000, u"mm"_s)),
      m_radius(MakeNumber(0, 100, u"mm"_s)), m_kind(makeKinds()), m_angle(makeAngles()), m_position(new QComboBox),
      m_fixed(new QCheckBox(u"始点を固定する(&K)"_s))
{
    HideLineEnds();
    // The percentage travels as item data, so loading and storing use 0, 50 or 100 and not the
    // index.
    for (const auto &[text, percent] : {std::pair{u"上"_s, 0}, {u"中央"_s, 50}, {u"下"_s, 100}})
        m_position->addItem(text, percent);
    for (QWidget *field : std::initializer_list<QWidget *>{m_gap, m_radius, m_kind, m_angle, m_position})
        field->setFixedWidth(140);
    AddDetail(u"間隔(&M):"_s, m_gap);
    AddDetail(u"タイプ(&T):"_s, m_kind);
    AddDetail(u"角の角度(&A):"_s, m_angle, u"度"_s);
    AddDetail(u"角の丸さ(&R):"_s, m_radius);
    AddDetail(u"位置(&P):"_s, m_position);
    AddDetail(QString(), m_fixed);
    connect(m_kind, &QComboBox::currentIndexChanged, this, &CGuideOptionDlg::UpdateControlStates);
    // Without a single frame as sample m_preview stays null. Returning here also skips the
    // connections below, which are what calls UpdatePreview, so that method needs no check of its
    // own.
    if (!dynamic_cast<CImageGuideBox *>(options.sample.get()) || options.sample->IsGroup())
        return;
    m_preview = new LeaderPreview(options.sample);
    static_cast<QVBoxLayout *>(layout())->insertWidget(0, m_preview);
    connect(this, &CObjLinePage::changed, this, &CGuideOptionDlg::UpdatePreview);
    connect(m_fixed, &QCheckBox::toggled, this, &CGuideOptionDlg::UpdatePreview);
    // This has to follow the AddDetail calls, since findChildren returns only widgets that are
    // already below this page. It also reaches fields that the base class made.
    for (QComboBox *combo : findChildren<QComboBox *>()) {
        connect(combo, &QComboBox::currentIndexChanged, this, &CGuideOptionDlg::UpdatePreview);
        connect(combo, &QComboBox::editTextChanged, this, &CGuideOptionDlg::UpdatePreview);
    }
    for (const QLineEdit *edit : findChildren<QLineEdit *>())
        connect(edit, &QLineEdit::textChanged, this, &CGuideOptionDlg::UpdatePreview);
}

void CGuideOptionDlg::UpdatePreview()
{
    PROPINFO values;
    StoreProperties(values);
    m_preview->Show(values);
}

void CGuideOptionDlg::LoadProperties(const PROPINFO &info)
{
    const PROPINFO::LeaderFields &leader = info.leader;
    CObjLinePage::LoadProperties(info.GetLeader());
    ShowNumber(m_gap, leader.gap);
    ShowNumber(m_radius, leader.cornerRadius);
    // An empty kind gives -1, which shows no choice at all instead of a wrong one. The position
    // below does the same, also for a percentage that is not in the list.
    m_kind->setCurrentIndex(leader.kind.value_or(-1));
    m_angle->SetValue(leader.angle);
    m_position->setCurrentIndex(leader.position ? m_position->findData(*leader.position) : -1);
    ShowCheck(m_fixed, leader.startFixed);
    // Objects without the Leader part have only the distance to edit.
    if (!(info.parts & PROPINFO::Leader)) {
        ShowOnlyDetail(m_gap);
        m_gap->setFocus();
    }
    // Needed although the signal of m_kind is connected: a combo box stands at index 0 after its
    // first item, so loading kind 0 changes nothing and emits nothing.
    UpdateControlStates();
}

void CGuideOptionDlg::StoreProperties(PROPINFO &info) const
{
    // The base page works on a PROPINFO of its own for the line, so the line is taken out, edited
    // and put back before the other leader fields are written.
    PROPINFO line = info.GetLeader();
    CObjLinePage::StoreProperties(line);
    info.SetLeader(line);
    PROPINFO::LeaderFields &leader = info.leader;
    TakeNumber(m_gap, leader.gap);
    TakeNumber(m_radius, leader.cornerRadius);
    if (const std::optional<double> angle = m_angle->GetValue())
        leader.angle = angle;
    // An index of -1 means that nothing was chosen, so the kind in info stays. Objects that
    // differed can thus keep their own kinds; angle, position and the check box follow the same
    // rule.
    if (m_kind->currentIndex() >= 0)
        leader.kind = m_kind->currentIndex();
    if (m_position->currentIndex() >= 0)
        leader.position = m_position->currentData().toInt();
    if (m_fixed->checkState() != Qt::PartiallyChecked)
        leader.startFixed = m_fixed->isChecked();
}

// A straight line has no corners.
void CGuideOptionDlg::UpdateControlStates()
{
    // With no kind chosen the index is -1 and both fields stay enabled, as some of the objects may
    // have corners.
    for (QWidget *field : std::initializer_list<QWidget *>{m_angle, m_radius})
        field->setEnabled(m_kind->currentIndex() != 0);
}

// ---- The command

bool HasLeaderOptions(const CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    if (selection.isEmpty() || selection.first()->IsProtected())
        return false;
    // A callout answers for itself; a frame counts only while it has a leader line.
    if (const auto *callout = dynamic_cast<const CDrawBalloon *>(selection.first()))
        return callout->HasLeaderOptions();
    const auto *frame = dynamic_cast<const CImageGuideBox *>(selection.first());
    return frame && frame->GetLeaderLine();
}

void ShowLeaderOptions(CDrawView &view)
{
    CDrawObj *object = view.GetSelection().first();
    PROPINFO info;
    object->GetPropData(info);
    CObjPropertySheet sheet(u"引出線"_s, &view);
    ObjPageOptions options;
    // The page gets a snapshot, so its preview never works on the object in the document.
    options.sample = object->Snapshot();
    sheet.AddPages(ObjPage::Leader, info, options);
    if (const std::optional<PROPINFO> changes = sheet.Ask())
        ChangeObject(view, *object, [&] { object->SetPropData(*changes); });
}
