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
    int name = 0; // the number of its text; 0: as in the menu
};

// clang-format off
const std::vector<Word> &words()
{
    static const std::vector<Word> table = {
        {Cmd::InsertNewPage, "InsertNewPage", 377},
        {Cmd::PageOption, "PageOption", 420},
        {Cmd::DeletePage, "DeletePage", 368},
        {Cmd::SelectAll, "SelectAll", 641},
        {Cmd::Deselect, "Disselect", 643},
        {Cmd::InvertSelection, "InvertSelect", 645},
        {Cmd::FlattenLayers, "FlattenLayers", 497},
        {Cmd::AddLayerMask, "AddLayerMask", 564},
        {Cmd::DeleteLayerMask, "DeleteLayerMask", 566},
        {Cmd::UseLayerMask, "UseLayerMask", 582},
        {Cmd::LoadLayerMaskFromMask, "LoadLayerMaskFromMask", 568},
        {Cmd::SaveLayerMaskToMask, "SaveLayerMaskToMask", 575},
        {Cmd::DeleteMask, "DeleteMask", 612},
        {Cmd::ArrangeLayerToTop, "ArrangeLayerToTop"},
        {Cmd::ArrangeLayerToFront, "ArrangeLayerToFront"},
        {Cmd::DeleteLayer, "DeleteLayer", 495},
        {Cmd::SaveSelAreaToMask, "SaveSelAreaToMask", 663},
        {Cmd::LoadSelAreaFromMask, "LoadSelAreaFromMask", 647},
        {Cmd::ArrangeLayerToBottom, "ArrangeLayerToBottom"},
        {Cmd::NewLayer, "NewLayer", 585},
        {Cmd::ArrangeLayerToBack, "ArrangeLayerToBack"},
        {Cmd::DuplicateLayer, "DuplicateLayer", 487},
        {Cmd::CutLayer, "CutLayer", 485},
        {Cmd::MergeVisibleLayers, "MergeVisibleLayers", 561},
        {Cmd::DuplicateMask, "DuplicateMask", 609},
        {Cmd::RemoveLayer, "RemoveLayer", 495},
        {Cmd::RemovePage, "RemovePage", 368},
        {Cmd::AddMask, "AddMask", 606},
        {Cmd::EditNormalMode, "EditNormalMode", 708},
        {Cmd::EditQuickMaskMode, "EditQuickMaskMode", 710},
        {Cmd::RasterizeTextLayer, "RasterizeTextLayer", 596},
        {Cmd::NewBGLayer, "NewBGLayer", 586},
        {Cmd::AddPageMask, "AddPageMask", 389},
        {Cmd::DeletePageMask, "DeletePageMask", 391},
        {Cmd::UsePageMask, "UsePageMask", 407},
        {Cmd::SavePageMaskToMask, "SavePageMaskToMask", 400},
        {Cmd::LoadPageMaskFromMask, "LoadPageMaskFromMask", 393},
        {Cmd::MaskLoadFromFile, "MaskLoadFromFile", 620},
        {Cmd::MaskSaveToFile, "MaskSaveToFile", 623},
        {Cmd::MPPSelectAllPage, "MPPSelectAllPage", 360},
        {Cmd::MPPSelectEvenPage, "MPPSelectEvenPage", 362},
        {Cmd::MPPSelectOddPage, "MPPSelectOddPage", 366},
        {Cmd::MPPSelectPageInvert, "MPPSelectPageInvert", 364},
        {Cmd::DeselectPages, "MPPDisselect", 358},
        {Cmd::LayerOption, "LayerOption", 591},
        {Cmd::MaskOption, "MaskOption", 626},
        {Cmd::MoveOrCopyPages, "MPPBulkParameterMode", 410},
        {Cmd::BatchPages, "MoveOrCopyPage", 417},
        {Cmd::ReplacePageFromFile, "ReplacePageFromFile", 423},
        {Cmd::InsertPageFromFile, "InsertPageFromFile", 370},
        {Cmd::MaskModifyExpand, "MaskModifyExpand", 654},
        {Cmd::MaskModifyShrink, "MaskModifyShrink", 657},
        {Cmd::EightBits, "EightBits", 476},
        {Cmd::SixteenBits, "SixteenBits", 474},
        {Cmd::Copy, "CopyImage", 352},
        {Cmd::Cut, "CutImage", 354},
        {Cmd::Paste, "PasteImage", 427},
        {Cmd::New, "CreateNewImage", 439},
        {Cmd::Open, "OpenImage", 450},
        {Cmd::Save, "SaveAsImage", 454},
        {Cmd::SaveAs, "SaveAsImage", 454},
        {Cmd::Close, "CloseImage", 437},
        {Cmd::CloseAll, "CloseAll", 723},
        {Cmd::Undo, "Undo", 434},
        {Cmd::Redo, "Redo", 431},
        {Cmd::DeleteHistory, "DeleteHistory", 670},
        {Cmd::DuplicateImage, "DuplicateImage", 356},
        {Cmd::PasteNewImage, "PasteNewImage", 429},
        {Cmd::ChangeActiveImage, "ChangeActiveImage", 321},
        {Cmd::UnitPixel, "ChangeLengthUnit", 720},
        {Cmd::ChangeAppOption, "ChangeAppOption", 672},
        {Cmd::ChangePaintColor, "ChangePaintColor", 705},
        {Cmd::ChangeBackColor, "ChangeBackColor", 702},
        {Cmd::InitPaintColor, "InitPaintColor", 714},
        {Cmd::FlipPaintColor, "FlipPaintColor", 712},
        {Cmd::MaskEditStateTransparent, "MaskEditStateTransparent", 618},
        {Cmd::MaskEditStateGray, "MaskEditStateGray", 614},
        {Cmd::MaskEditStateHide, "MaskEditStateHide", 616},
        {Cmd::AddGuide, "AddGuide", 459},
        {Cmd::GuideOption, "GuideOption", 468},
        {Cmd::DeleteGuide, "DeleteGuide", 465},
        {Cmd::ChangeActivePage, "ChangeActivePage", 330},
        {Cmd::ChangeActiveLayer, "ChangeActiveLayer", 324},
        {Cmd::ChangeActiveMask, "ChangeActiveMask", 327},
        {Cmd::MovePage, "MovePage", 635},
        {Cmd::MoveLayer, "MoveLayer", 629},
        {Cmd::MoveMask, "MoveMask", 632},
        {Cmd::LinkLayer, "LinkLayer", 599},
        {Cmd::LinkLayerMask, "LinkLayerMask", 601},
        {Cmd::RenamePage, "RenamePage", 638},
        {Cmd::ChangeLayerVisible, "ChangeLayerVisible", 482},
        {Cmd::ChangeActiveChannel, "ChangeActiveChannel", 333},
        {Cmd::ChangeChannelVisible, "ChangeChannelVisible", 338},
        {Cmd::SelectPage, "SelectPage", 660},
        {Cmd::ChannelSeparate, "ChannelSeparate", 350},
        {Cmd::ChannelIntegrate, "ChannelIntegrate", 342},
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

QString ActionNameOf(const QString &keyword)
{
    for (const Word &word : words())
        if (keyword == QLatin1String(word.keyword))
            return NumberedText(word.name);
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
        // What was proposed will be again, but another image than the one in front is meant by its name.
        const bool another = row.key == u"Image"_s && row.choices.value(row.value.toInt()).in() !=
                                                          context.images().GetImageDocTitle(context.image);
        kept.params.removeIf(
            [&](const Param &param) { return param.name == row.key && param.value == row.value && !another; });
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
