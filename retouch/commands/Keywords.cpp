#include "retouch/commands/Keywords.h"

#include "retouch/commands/Cmd.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

struct Word
{
    int command;
    const char *keyword;
};

// clang-format off
const std::vector<Word> &words()
{
    static const std::vector<Word> table = {
        {Cmd::InsertNewPage, "InsertNewPage"},
        {Cmd::PageOption, "PageOption"},
        {Cmd::DeletePage, "DeletePage"},
        {Cmd::SelectAll, "SelectAll"},
        {Cmd::Deselect, "Disselect"},
        {Cmd::InvertSelection, "InvertSelect"},
        {Cmd::FlattenLayers, "FlattenLayers"},
        {Cmd::AddLayerMask, "AddLayerMask"},
        {Cmd::DeleteLayerMask, "DeleteLayerMask"},
        {Cmd::UseLayerMask, "UseLayerMask"},
        {Cmd::LoadLayerMaskFromMask, "LoadLayerMaskFromMask"},
        {Cmd::SaveLayerMaskToMask, "SaveLayerMaskToMask"},
        {Cmd::DeleteMask, "DeleteMask"},
        {Cmd::ArrangeLayerToTop, "ArrangeLayerToTop"},
        {Cmd::ArrangeLayerToFront, "ArrangeLayerToFront"},
        {Cmd::DeleteLayer, "DeleteLayer"},
        {Cmd::SaveSelAreaToMask, "SaveSelAreaToMask"},
        {Cmd::LoadSelAreaFromMask, "LoadSelAreaFromMask"},
        {Cmd::ArrangeLayerToBottom, "ArrangeLayerToBottom"},
        {Cmd::NewLayer, "NewLayer"},
        {Cmd::ArrangeLayerToBack, "ArrangeLayerToBack"},
        {Cmd::DuplicateLayer, "DuplicateLayer"},
        {Cmd::CutLayer, "CutLayer"},
        {Cmd::MergeVisibleLayers, "MergeVisibleLayers"},
        {Cmd::DuplicateMask, "DuplicateMask"},
        {Cmd::RemoveLayer, "RemoveLayer"},
        {Cmd::RemovePage, "RemovePage"},
        {Cmd::AddMask, "AddMask"},
        {Cmd::EditNormalMode, "EditNormalMode"},
        {Cmd::EditQuickMaskMode, "EditQuickMaskMode"},
        {Cmd::RasterizeTextLayer, "RasterizeTextLayer"},
        {Cmd::NewBGLayer, "NewBGLayer"},
        {Cmd::AddPageMask, "AddPageMask"},
        {Cmd::DeletePageMask, "DeletePageMask"},
        {Cmd::UsePageMask, "UsePageMask"},
        {Cmd::SavePageMaskToMask, "SavePageMaskToMask"},
        {Cmd::LoadPageMaskFromMask, "LoadPageMaskFromMask"},
        {Cmd::MaskLoadFromFile, "MaskLoadFromFile"},
        {Cmd::MaskSaveToFile, "MaskSaveToFile"},
        {Cmd::MPPSelectAllPage, "MPPSelectAllPage"},
        {Cmd::MPPSelectEvenPage, "MPPSelectEvenPage"},
        {Cmd::MPPSelectOddPage, "MPPSelectOddPage"},
        {Cmd::MPPSelectPageInvert, "MPPSelectPageInvert"},
        {Cmd::DeselectPages, "MPPDisselect"},
        {Cmd::LayerOption, "LayerOption"},
        {Cmd::MaskOption, "MaskOption"},
        {Cmd::MoveOrCopyPages, "MPPBulkParameterMode"},
        {Cmd::ReplacePageFromFile, "ReplacePageFromFile"},
        {Cmd::InsertPageFromFile, "InsertPageFromFile"},
        {Cmd::MaskModifyExpand, "MaskModifyExpand"},
        {Cmd::MaskModifyShrink, "MaskModifyShrink"},
        {Cmd::EightBits, "EightBits"},
        {Cmd::SixteenBits, "SixteenBits"},
        {Cmd::Copy, "CopyImage"},
        {Cmd::Cut, "CutImage"},
        {Cmd::Paste, "PasteImage"},
        {Cmd::New, "CreateNewImage"},
        {Cmd::Open, "OpenImage"},
        {Cmd::Save, "SaveAsImage"},
        {Cmd::SaveAs, "SaveAsImage"},
        {Cmd::Close, "CloseImage"},
        {Cmd::CloseAll, "CloseAll"},
        {Cmd::Undo, "Undo"},
        {Cmd::Redo, "Redo"},
        {Cmd::DeleteHistory, "DeleteHistory"},
        {Cmd::DuplicateImage, "DuplicateImage"},
        {Cmd::PasteNewImage, "PasteNewImage"},
        {Cmd::ChangeActiveImage, "ChangeActiveImage"},
        {Cmd::UnitPixel, "ChangeLengthUnit"},
        {Cmd::ChangeAppOption, "ChangeAppOption"},
        {Cmd::ChangePaintColor, "ChangePaintColor"},
        {Cmd::ChangeBackColor, "ChangeBackColor"},
        {Cmd::InitPaintColor, "InitPaintColor"},
        {Cmd::FlipPaintColor, "FlipPaintColor"},
        {Cmd::MaskEditStateTransparent, "MaskEditStateTransparent"},
        {Cmd::MaskEditStateGray, "MaskEditStateGray"},
        {Cmd::MaskEditStateHide, "MaskEditStateHide"},
        {Cmd::AddGuide, "AddGuide"},
        {Cmd::GuideOption, "GuideOption"},
        {Cmd::DeleteGuide, "DeleteGuide"},
        {Cmd::ChangeActivePage, "ChangeActivePage"},
        {Cmd::ChangeActiveLayer, "ChangeActiveLayer"},
        {Cmd::ChangeActiveMask, "ChangeActiveMask"},
        {Cmd::MovePage, "MovePage"},
        {Cmd::MoveLayer, "MoveLayer"},
        {Cmd::MoveMask, "MoveMask"},
        {Cmd::LinkLayer, "LinkLayer"},
        {Cmd::LinkLayerMask, "LinkLayerMask"},
        {Cmd::RenamePage, "RenamePage"},
        {Cmd::ChangeLayerVisible, "ChangeLayerVisible"},
        {Cmd::ChangeActiveChannel, "ChangeActiveChannel"},
        {Cmd::ChangeChannelVisible, "ChangeChannelVisible"},
        {Cmd::SelectPage, "SelectPage"},
        {Cmd::ChannelSeparate, "ChannelSeparate"},
        {Cmd::ChannelIntegrate, "ChannelIntegrate"},
    };
    return table;
}
// clang-format on

} // namespace

QString KeywordOf(int command)
{
    for (const Word &word : words())
        if (word.command == command)
            return QString::fromLatin1(word.keyword);
    return {};
}

const ImageCommand *CommandOf(const QString &keyword)
{
    for (const Word &word : words())
        if (keyword == QLatin1String(word.keyword))
            for (const ImageCommand &command : imageCommands())
                if (command.id == word.command)
                    return &command;
    return nullptr;
}

static bool namesAnImage(const ParamSpec &row)
{
    return row.isList &&
           (row.key == u"Image"_s || row.key == u"Red"_s || row.key == u"Green"_s || row.key == u"Blue"_s);
}

ParamSet ForAction(const ImageCommand &command, const ImageContext &context)
{
    ParamSet kept = context.params;
    if (!command.ask)
        return kept;
    for (const ParamSpec &row : command.ask(context, context.params)) {
        if (!row.isList)
            continue;
        kept.params.removeIf([&](const Param &param) { return param.name == row.key && param.value == row.value; });
        for (Param &param : kept.params)
            if (param.name == row.key && namesAnImage(row))
                param = {row.key, ParamType::Text, row.choices.value(param.value.toInt()).in()};
    }
    return kept;
}

Result<ParamSet> FromAction(const ImageCommand &command, const ImageContext &context)
{
    ParamSet params = context.params;
    for (Param &param : params.params) {
        if (param.type != ParamType::Text || !command.ask)
            continue;
        for (const ParamSpec &row : command.ask(context, params)) {
            if (row.key != param.name || !namesAnImage(row))
                continue;
            const QString name = param.value.toString();
            const Caption aNewOne = TextTable::shared().caption(117);
            qsizetype place = 0;
            while (place < row.choices.size() && row.choices[place].in().compare(name, Qt::CaseInsensitive) != 0)
                ++place;
            if (place == row.choices.size() && (row.choices.isEmpty() || row.choices.last() != aNewOne))
                return Error(EngineError::NoSuchObject); // it is not open
            param = {row.key, ParamType::Int32, int(std::min(place, row.choices.size() - 1))};
            break;
        }
    }
    return params;
}

} // namespace retouch
