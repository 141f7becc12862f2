#pragma once

#include "imaging/engine/Engine.h"

#include <vector>

namespace retouch {

// What a command of the program works on: the page in front and where its edits go.
struct ImageContext
{
    engine::Engine &engine;
    engine::ImageId image;
    engine::PageId page;
    engine::Target target;

    engine::CQXImageManager &images() const { return engine.images; }
    int activeLayer() const { return images().GetPageInfo(page).activeLayer; }
};

// A command that changes an image without asking anything. Who runs it takes the undo step, tells of the change and
// shows an error.
struct ImageCommand
{
    int id;
    int undoText = 0; // its number in the table of texts; 0: leaves no step
    std::function<bool(const ImageContext &)> possible;
    std::function<Result<>(ImageContext &)> run = {};
    std::function<bool(const ImageContext &)> checked = {};
};
const std::vector<ImageCommand> &imageCommands();

Result<> RunImageCommand(engine::Engine &engine, engine::ImageId image, const ImageCommand &command);
ImageContext ContextOf(engine::Engine &engine, engine::ImageId image);
// The first layer of a page that was just made.
Result<> FillNewPage(engine::Engine &engine, engine::PageId page);

} // namespace retouch
