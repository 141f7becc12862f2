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
    engine::ParamSet params = {};      // what the user chose
    engine::ParamValues chosen = {{}}; // the same for the rows of the command that runs; else their defaults

    engine::CQXImageManager &images() const { return engine.images; }
    engine::ParamValues values(const QList<engine::ParamSpec> &rows) const { return {rows, params}; }
    int activeLayer() const { return images().GetPageInfo(page).activeLayer; }
};

// How a command asks for files instead of rows; they come as its parameter "file", one a line.
struct FileWish
{
    enum Kind { None, Picture, Pictures, LoadMask, SaveMask } kind = None;
    Caption title = {};
};

// A command on an image. Who runs it asks for its parameters, takes the undo step, tells of the change and shows an
// error.
struct ImageCommand
{
    int id;
    int undoText = 0; // its number in the table of texts; 0: leaves no step
    std::function<bool(const ImageContext &)> possible;
    std::function<Result<>(ImageContext &)> run = {};
    std::function<bool(const ImageContext &)> checked = {};
    // The rows of its dialog; what was chosen so far may change those behind it. None: it asks nothing.
    std::function<QList<engine::ParamSpec>(const ImageContext &, const engine::ParamSet &chosen)> ask = {};
    FileWish files = {};
    // A question before it runs, "" for none.
    std::function<QString(const ImageContext &)> question = {};
    // The image that comes to the front afterwards, where it is another one that is open.
    std::function<engine::ImageId(const ImageContext &)> leadsTo = {};
    bool turns = false; // what it turns on or off is its parameter "Use": actions keep which of the two it was
};
const std::vector<ImageCommand> &imageCommands();

// Without parameters it takes the defaults of its rows.
Result<> RunImageCommand(engine::Engine &engine, engine::ImageId image, const ImageCommand &command,
                         const engine::ParamSet &params = {});
ImageContext ContextOf(engine::Engine &engine, engine::ImageId image);
// The first layer of a page that was just made.
Result<> FillNewPage(engine::Engine &engine, engine::PageId page);

} // namespace retouch
