#pragma once

#include "imaging/engine/ImageManager.h"
#include "imaging/engine/tools/ToolElement.h"

namespace engine {

struct ActionItem;

// What the application offers to formats, commands, filters and tools: their only way to it. Each operation has a plain
// answer of its own, so that the engine works without an application, in tests and on a command line.
class CqxWinApp
{
public:
    virtual ~CqxWinApp() = default;

    // Documents
    virtual bool OpenImageDocument(ImageId) { return true; } // brings its window to the front, the first time a new one
    virtual bool CloseImage(ImageId) { return false; }       // asks when something is unsaved
    virtual QList<ImageId> GetOpenImages() const { return {}; }
    enum class NameKind { Image, Page, Background, Layer, Mask, Copy, QuickMask };
    QString GetDefaultNameTemplate(NameKind kind) const; // with %d or %s
    QString DefaultName(NameKind kind, int number = 1) const;

    // What needs a device or another program
    virtual Result<> PrintPages(ImageId, const ParamSet &) { return ErrorCode::NotInThisBuild; }
    virtual Result<> AddToAlbum(ImageId) { return ErrorCode::NotInThisBuild; }
    virtual bool HasScanner() const { return false; }
    virtual Result<QImage> Scan() { return ErrorCode::NotInThisBuild; }

    // Tools
    virtual void Obey(const ViewWish &) {}                                                // the window in front
    virtual std::optional<TextLayer> EditText(const TextLayer &) { return std::nullopt; } // none: left as it was

    // Actions. A command of the application runs through here; answers are 0, 16 or an error.
    enum class ActionEvent { Ended, Playing, Recording, ItemPlaying, ItemRecorded };
    virtual void OnActionEvent(ActionEvent, int /*item*/) {}
    virtual Result<> ExecuteActionItem(const ActionItem &, const ParamSet &, ImageId)
    {
        return ErrorCode::NotSupported;
    }
    // Steps that work on the image in front: a batch shows its images for them.
    virtual bool NeedsWindow(const ActionItem &) const;
    virtual Result<> AfterDisabled(const ActionItem &) { return ErrorCode::Cancelled; } // success: goes on
    virtual std::optional<ParamSet> AskParams(const Element &, const ParamSet &suggested)
    {
        return suggested;
    } // none: cancelled
    // The progress of a step, shown for as long as somebody has it.
    virtual Progress ShowWork(const QString & /*name*/) { return {}; }
    virtual QString GetCommandKeyword(int /*id*/) const { return {}; } // the word of recorded commands for it
    virtual QString NameOf(const ActionItem &item) const;              // in the language of the user

    virtual QString GetErrorText(int code) const { return TextTable::shared().errorText(code); }

    // What the program can do beyond that, by number.
    virtual int DispatchPluginAPI(int /*id*/, const QVariantList & /*arguments*/, QVariant * /*answer*/) { return 2; }
};

} // namespace engine
