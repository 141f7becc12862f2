/*
 * Puts effects on the selected pictures: single filters from a dialog, graying, frames, and the
 * list of filters a picture already has. TargetOf decides which objects take part, for the
 * enabling conditions as well as for the changes, so others in a mixed selection are passed over.
 * The filter dialogs show their values on the page through an EditSession, while their samples are
 * drawn by closures that hold their own copy of the effect list. Handlers that use the first
 * target do not check for one and rely on the condition they are bound with.
 */
#include "editor/view/EffectCommands.h"

#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/Transaction.h"
#include "editor/image/FrameImage.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/EditSession.h"
#include "filterdlg/FilterDlg.h"
#include "filterdlg/FilterListDlg.h"
#include "filterdlg/FilterPage.h"
#include "filterdlg/FolderImageDlg.h"
#include "imaging/effects/Effects.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace {

// The object and the picture in it are asked separately, and both must agree. Null means that the
// object is left out.
CDrawImage *TargetOf(CDrawObj *object)
{
    CDrawImage *picture = PictureIn(object);
    return picture && object->CanApplyEffect() && picture->CanTakeEffects() ? picture : nullptr;
}

QList<CDrawImage *> Targets(const CDrawView &view)
{
    QList<CDrawImage *> pictures;
    for (CDrawObj *object : view.GetSelection())
        if (CDrawImage *picture = TargetOf(object))
            pictures.append(picture);
    return pictures;
}

// Gives the selected object and not the picture in it, because place, turn and transparency are
// read from the object. There must be a target, as the result of the search is dereferenced
// unchecked.
CDrawObj *FirstTarget(const CDrawView &view)
{
    return *std::ranges::find_if(view.GetSelection(), TargetOf);
}

CommandState HasTargets(CDrawView &view)
{
    // The hint fits only an empty selection; when objects are selected but none takes effects, no
    // reason is given.
    return EnabledIf(!Targets(view).isEmpty(),
                     view.GetSelection().isEmpty() ? u"画像を選択すると使えます。"_s : QString());
}

// The first effect of the type, or null. It still belongs to the list, so the pointer must not be
// used once the list has changed.
const effects::CEffect *FindOf(const effects::CEffectList &list, FilterType type)
{
    for (const auto &effect : list)
        if (effects::typeOf(*effect) == type)
            return effect.get();
    return nullptr;
}

// One effect with these values among the others; none when its picture is "none".
void PutInto(effects::CEffectList &list, FilterType type, const QVariantMap &values, QSize source)
{
    const QString key = PictureKeyOf(type);
    // A type without a picture key can never be "none"; one with a key is, as soon as its value is
    // missing or empty.
    const bool none = !key.isEmpty() && values.value(key).toString().isEmpty();
    std::unique_ptr<effects::CEffect> effect = none ? nullptr : effects::makeEffect(type, values, source);
    // A filter that was switched off stays off when its values are edited. This must be copied
    // before put, after which the former effect may be gone.
    if (const effects::CEffect *before = FindOf(list, type); before && effect)
        effect->off = before->off;
    effects::put(list, type, std::move(effect));
}

// What the page does with an object about its middle.
QTransform TurnOf(const CDrawObj &object)
{
    const QTransform turned = object.GetTransform();
    const Mirrors mirrors = object.GetMirrors();
    // Qt applies the left factor first, so the object is mirrored and then turned. The zeros leave
    // out any shift. With a horizontal mirror and a turn of 90 degrees, the point (1, 0) goes to
    // (-1, 0) and then to (0, -1).
    return QTransform::fromScale(mirrors & Mirror::Horizontal ? -1 : 1, mirrors & Mirror::Vertical ? -1 : 1) *
           QTransform(turned.m11(), turned.m12(), turned.m21(), turned.m22(), 0, 0);
}

// The picture that an object shows, as it stands on the page.
FilterPicture PictureFor(CDrawObj &object, const effects::CEffectList &list, FilterType type)
{
    // The object must be a target, otherwise there is no picture to ask for its view.
    const PictureView view = TargetOf(&object)->GetPictureView();
    FilterPicture picture;
    picture.sides = object.GetPositionRef().normalized().size();
    picture.turn = TurnOf(object);
    picture.opacity = OpacityOf(object.GetTransparency());
    // Looks the object up by its id at each call, so one that is gone gives an empty image instead
    // of a dangling pointer. The page itself has to outlive the closure.
    picture.under = [page = object.GetDocument(), id = object.GetId()](QSize size) {
        const CDrawObj *shown = page->FindObject(id);
        return shown ? RenderUnder(*shown, size).value_or(QImage()) : QImage();
    };
    picture.pixels = view.pixels;
    picture.visible = view.visible;
    picture.mmPerPixel = view.mmPerPixel;
    picture.before = [view, list](QSize size) { return view.Look(size, list); };
    // Starts from the captured list each time: trying 10 and then 20 shows 20 alone, not one on
    // top of the other.
    picture.after = [view, list, type](QSize size, const QVariantMap &values) {
        effects::CEffectList changed = list;
        PutInto(changed, type, values, view.pixels);
        return view.Look(size, changed);
    };
    return picture;
}

void AskForEffect(CDrawView &view, FilterType type)
{
    const QList<CDrawImage *> pictures = Targets(view);
    const CDrawImage &first = *pictures.first();
    // Present values are offered only for a single picture, as several may have different ones.
    const effects::CEffect *present = pictures.size() == 1 ? FindOf(first.GetEffectList(), type) : nullptr;
    EditSession session(view);
    FilterRequest request{type};
    if (present)
        request.values = effects::valuesOf(*present, first.GetEffectSource().GetInfo().size());
    request.picture = PictureFor(*FirstTarget(view), first.GetEffectList(), type);
    // The ground on which the values are chosen in the dialog. ValuesFor gets it together with the
    // ground of each target, since the other selected pictures may have other sizes or visible
    // parts.
    const PictureGround shown{request.picture.pixels, request.picture.visible};
    const auto change = [type, shown](const QVariantMap &values) {
        return [type, shown, values](CDrawObj &object) {
            if (CDrawImage *picture = TargetOf(&object)) {
                // Begins with the picture's own list, so its other effects stay and only the one
                // of this type is replaced.
                effects::CEffectList list = picture->GetEffectList();
                const PictureView view = picture->GetPictureView();
                PutInto(list, type, ValuesFor(type, values, shown, {view.pixels, view.visible}), view.pixels);
                picture->SetEffects(list);
            }
        };
    };
    request.showOnPage = [&](const std::optional<QVariantMap> &values) {
        if (values)
            session.Preview(change(*values));
        else
            session.Cancel();
    };
    const std::optional<QVariantMap> values = DoModalFilterDialog(&view, request);
    if (!values)
        return;
    const auto effect = effects::makeEffect(type, *values, first.GetEffectSource().GetInfo().size());
    const QString key = PictureKeyOf(type);
    // When the picture of the effect was set to "none", the effect is taken out, so there is
    // nothing to check.
    if ((key.isEmpty() || !values->value(key).toString().isEmpty()) && !effect->Check()) {
        view.ShowMessage(KindOf(type).failure);
        return;
    }
    session.Commit([&](CDrawObj &object) {
        change (*values)(object);
        // Only the final change reports itself, not the previews. Without this the transaction
        // would take it for a silent change.
        object.SetDocModified();
    });
    for (const CDrawImage *picture : Targets(view))
        picture->PrepareFinishedPicture();
}

void MakeGray(CDrawView &view)
{
    for (CDrawObj *object : view.GetSelection()) {
        CDrawImage *picture = TargetOf(object);
        if (!picture)
            continue;
        effects::CEffectList list = picture->GetEffectList();
        // All earlier grayscales go first, so using the command twice still leaves just one, at
        // the end of the list.
        while (list.RemoveByClass<effects::CGrayscale>())
            ;
        list.AddTail(std::make_unique<effects::CGrayscale>());
        picture->SetEffects(list);
        object->Invalidate(&view);
        object->SetDocModified();
        picture->PrepareFinishedPicture();
    }
}

// The only selected picture, when it can stand in a frame. Products have frames of their own, and a plan would lose its
// scale.
CDrawImage *ToFrame(const CDrawView &view)
{
    CDrawObj *object = view.GetSingleSelection();
    const CDrawImage *picture = TargetOf(object);
    const bool plain = picture && picture->IsLoaded() && !picture->IsMetafile() && !picture->IsScaleImage() &&
                       !picture->IsImageGuideBox() && !picture->IsImageBalloon() && !picture->IsGroup();
    // The conditions are asked of the picture, but the selected object is returned: it may be a
    // frame already, and ChooseFrame has to know that.
    return plain ? static_cast<CDrawImage *>(object) : nullptr;
}

void ChooseFrame(CDrawView &view)
{
    CDrawImage &object = *ToFrame(view);
    const CDrawImage &picture = *object.GetPictureObject();
    FilterPicture sample;
    // A frame has no filter values, so they are ignored and the sample is the picture with its
    // present effects.
    sample.after = [look = picture.GetPictureView(), list = picture.GetEffectList()](QSize size, const QVariantMap &) {
        return look.Look(size, list);
    };
    const auto *framed = dynamic_cast<const CFrameImage *>(&object);
    CFolderImageDlg dialog(sample, framed ? framed->GetFrameFile() : QString(), &view);
    // Accepting without having changed anything ends here as well, before a transaction is opened.
    if (dialog.exec() != QDialog::Accepted || !dialog.GetChange())
        return;
    Transaction change(view);
    const Result<CDrawImage *> placed = PutIntoFrame(object, *dialog.GetChange());
    if (!placed) {
        change.forget();
        return view.ShowMessage(placed.error().text);
    }
    (*placed)->Invalidate(&view);
    (*placed)->SetDocModified();
    // The object that PutIntoFrame returns need not be the one that was selected, so the selection
    // is set anew.
    view.Select(*placed);
    change.commit();
}

// Also in what is switched off.
bool AreEqual(effects::CEffectList one, effects::CEffectList two)
{
    const auto switchesOf = [](const effects::CEffectList &list) {
        QByteArray switches;
        for (const auto &effect : list)
            switches += char(std::exchange(effect->off, false));
        return switches;
    };
    return switchesOf(one) == switchesOf(two) && one.LookId() == two.LookId();
}

void ShowHistory(CDrawView &view)
{
    CDrawImage *picture = Targets(view).first();
    const PictureView look = picture->GetPictureView();
    EditSession session(view);
    // Replaces the whole list, unlike the change in AskForEffect, which touches one filter in it.
    const auto change = [](const effects::CEffectList &list) {
        return [list](CDrawObj &object) {
            if (CDrawImage *target = TargetOf(&object))
                target->SetEffects(list);
        };
    };
    FilterListRequest request;
    request.picture = GetFileName(picture->GetTagText());
    request.effects = picture->GetEffectList();
    request.ground = {look.pixels, look.visible};
    request.look = [look](QSize size, const effects::CEffectList &list) { return look.Look(size, list); };
    request.showOnPage = [&](const effects::CEffectList &list) { session.Preview(change(list)); };
    // Opens the dialog of one filter from within the list. The given list changes only when that
    // dialog is accepted, and the result tells whether it did. An effect without a filter type
    // cannot be edited.
    request.edit = [&](QWidget *owner, effects::CEffectList &list, int index) {
        const std::optional<FilterType> type = effects::typeOf(*list.GetAt(index));
        if (!type)
            return false;
        FilterRequest one{*type};
        one.values = effects::valuesOf(*list.GetAt(index), look.pixels);
        one.picture = PictureFor(*view.GetSingleSelection(), list, *type);
        one.showOnPage = [&](const std::optional<QVariantMap> &values) {
            // Without values the unchanged copy is shown, so the page goes back to the list as it
            // stands in the outer dialog, and not to the look from before it was opened.
            effects::CEffectList changed = list;
            if (values)
                PutInto(changed, *type, *values, look.pixels);
            session.Preview(change(changed));
        };
        const std::optional<QVariantMap> values = DoModalFilterDialog(owner, one);
        if (values)
            PutInto(list, *type, *values, look.pixels);
        return values.has_value();
    };
    CFilterListDlg dialog(request, &view);
    const bool accepted = dialog.exec() == QDialog::Accepted;
    // Must come before the comparison: while a preview is up, the picture has the previewed list,
    // and a real change would look like none.
    session.Cancel();
    if (!accepted || AreEqual(dialog.GetEffects(), picture->GetEffectList()))
        return;
    session.Commit([&](CDrawObj &object) {
        change(dialog.GetEffects())(object);
        object.SetDocModified();
    });
    picture->PrepareFinishedPicture();
}

CommandState HasHistory(CDrawView &view)
{
    const QList<CDrawImage *> pictures = Targets(view);
    const bool one = view.GetSelection().size() == 1 && pictures.size() == 1;
    // A picture without effects still qualifies when the list dialog holds copies.
    return EnabledIf(one && (pictures.first()->HasEffects() || CFilterListDlg::HasCopies()),
                     one ? u"この画像には、まだフィルタがありません。"_s : u"画像を1つ選択すると使えます。"_s);
}

// Read in both directions: for binding from command to type, and in EffectCommandOf from type to
// command. That search stops at the first match, so a second command for the same type would never
// be found.
constexpr std::pair<int, FilterType> commands[] = {
    {Cmd::BrightnessContrast, FilterType::BrtCnt},
    {Cmd::HueSaturation, FilterType::HSB},
    {Cmd::ColorBalance, FilterType::ClrBlc},
    {Cmd::Sepia, FilterType::Sepia},
    {Cmd::Monotone, FilterType::Monotn},
    {Cmd::Sharpen, FilterType::Sharp},
    {Cmd::Painting, FilterType::Pict},
    {Cmd::Recollection, FilterType::Recoll},
    {Cmd::Illustration, FilterType::Illust},
    {Cmd::WatercolorPlan, FilterType::SPlan},
    {Cmd::WatercolorPlan2, FilterType::SPlan2},
    {Cmd::WatercolorPerspective, FilterType::SPers},
    {Cmd::PencilPlan, FilterType::CPlan},
    {Cmd::PencilPlan2, FilterType::CPlan2},
    {Cmd::PencilPerspective, FilterType::CPers},
    {Cmd::Texture, FilterType::Tex},
    {Cmd::SoftFrame, FilterType::SoftFrame},
    {Cmd::PhotoFrame, FilterType::PhtFrm},
    {Cmd::ExteriorComposite, FilterType::ComClr},
};

} // namespace

int EffectCommandOf(FilterType type)
{
    for (const auto &[command, each] : commands)
        if (each == type)
            return command;
    // Types that are not in the table, such as one without a menu command, give 0.
    return 0;
}

void BindEffectCommands(const CommandBinder &binder)
{
    // The handler runs long after this loop, so it keeps its own copy of the type.
    for (const auto &[command, type] : commands)
        binder.Bind(
            command, [type = type](CDrawView &view) { AskForEffect(view, type); }, HasTargets);
    // MakeGray opens neither a transaction nor an EditSession itself, and is the one handler here
    // that is bound with BindChange.
    binder.BindChange(Cmd::Grayscale, MakeGray, HasTargets);
    binder.Bind(Cmd::FilterHistory, ShowHistory, HasHistory);
    binder.Bind(Cmd::PictureFrame, ChooseFrame,
                Needs(ToFrame, u"写真を1つ選択すると使えます。商品の画像枠と図面には使えません。"_s));
}
