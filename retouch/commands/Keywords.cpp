#include "retouch/commands/Keywords.h"

#include "retouch/commands/Cmd.h"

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

} // namespace retouch
