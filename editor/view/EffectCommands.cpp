#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/image/DrawImage.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/EditSession.h"
#include "filterdlg/FilterDlg.h"
#include "filterdlg/FilterListDlg.h"
#include "imaging/effects/Effects.h"
#include "platform/Paths.h"

#include <QApplication>

using namespace Qt::StringLiterals;

namespace {

CDrawImage *TargetOf(CDrawObj *object)
{
    auto *picture = dynamic_cast<CDrawImage *>(object);
    return picture && picture->CanTakeEffects() ? picture : nullptr;
}

QList<CDrawImage *> Targets(const CDrawView &view)
{
    QList<CDrawImage *> pictures;
    for (CDrawObj *object : view.GetSelection())
        if (CDrawImage *picture = TargetOf(object))
            pictures.append(picture);
    return pictures;
}

CommandState HasTargets(CDrawView &view)
{
    return EnabledIf(!Targets(view).isEmpty(),
                     view.GetSelection().isEmpty() ? u"画像を選択すると使えます。"_s : QString());
}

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
    const bool none = !key.isEmpty() && values.value(key).toString().isEmpty();
    std::unique_ptr<effects::CEffect> effect = none ? nullptr : effects::makeEffect(type, values, source);
    if (const effects::CEffect *before = FindOf(list, type); before && effect)
        effect->off = before->off;
    effects::put(list, type, std::move(effect));
}

FilterPicture PictureFor(const CDrawImage &image, const effects::CEffectList &list, FilterType type)
{
    const PictureView view = image.GetPictureView();
    FilterPicture picture;
    picture.pixels = view.pixels;
    picture.visible = view.visible;
    picture.mmPerPixel = view.mmPerPixel;
    picture.before = [view, list](QSize size) { return view.Look(size, list); };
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
    const effects::CEffect *present = pictures.size() == 1 ? FindOf(first.GetEffectList(), type) : nullptr;
    const auto change = [type](const QVariantMap &values) {
        return [type, values](CDrawObj &object) {
            if (CDrawImage *picture = TargetOf(&object)) {
                effects::CEffectList list = picture->GetEffectList();
                PutInto(list, type, values, picture->GetEffectSource().GetInfo().size());
                picture->SetEffects(list);
            }
        };
    };
    EditSession session(view);
    FilterRequest request{type};
    if (present)
        request.values = effects::valuesOf(*present, first.GetEffectSource().GetInfo().size());
    request.picture = PictureFor(first, first.GetEffectList(), type);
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
    if ((key.isEmpty() || !values->value(key).toString().isEmpty()) && !effect->Check()) {
        view.ShowMessage(KindOf(type).failure);
        return;
    }
    session.Commit([&](CDrawObj &object) {
        change (*values)(object);
        object.SetDocModified();
    });
    for (const CDrawImage *picture : Targets(view))
        picture->PrepareFinishedPicture();
}

void MakeGray(CDrawView &view)
{
    for (CDrawImage *picture : Targets(view)) {
        effects::CEffectList list = picture->GetEffectList();
        while (list.RemoveByClass<effects::CGrayscale>())
            ;
        list.AddTail(std::make_unique<effects::CGrayscale>());
        picture->SetEffects(list);
        picture->Invalidate(&view);
        picture->SetDocModified();
        picture->PrepareFinishedPicture();
    }
}

void ShowHistory(CDrawView &view)
{
    CDrawImage *picture = Targets(view).first();
    const PictureView look = picture->GetPictureView();
    EditSession session(view);
    const auto change = [](const effects::CEffectList &list) {
        return [list](CDrawObj &object) {
            if (CDrawImage *target = TargetOf(&object))
                target->SetEffects(list);
        };
    };
    FilterListRequest request;
    request.picture = GetFileName(picture->GetTagText());
    request.effects = picture->GetEffectList();
    request.look = [look](QSize size, const effects::CEffectList &list) { return look.Look(size, list); };
    request.showOnPage = [&](const effects::CEffectList &list) { session.Preview(change(list)); };
    request.edit = [&](QWidget *owner, effects::CEffectList &list, int index) {
        const std::optional<FilterType> type = effects::typeOf(*list.GetAt(index));
        if (!type)
            return false;
        FilterRequest one{*type};
        one.values = effects::valuesOf(*list.GetAt(index), look.pixels);
        one.picture = PictureFor(*picture, list, *type);
        one.showOnPage = [&](const std::optional<QVariantMap> &values) {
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
    session.Cancel();
    if (!accepted || dialog.GetEffects().LookId() == picture->GetEffectList().LookId())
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
    return EnabledIf(one && (pictures.first()->HasEffects() || CFilterListDlg::HasCopies()),
                     one ? u"この画像には、まだフィルタがありません。"_s : u"画像を1つ選択すると使えます。"_s);
}

} // namespace

void BindEffectCommands(const CommandBinder &binder)
{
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
    for (const auto &[command, type] : commands)
        binder.Bind(
            command, [type = type](CDrawView &view) { AskForEffect(view, type); }, HasTargets);
    binder.BindChange(Cmd::Grayscale, MakeGray, HasTargets);
    binder.Bind(Cmd::FilterHistory, ShowHistory, HasHistory);
}
