#pragma once

#include "imaging/engine/ImageManager.h"

namespace engine {

// What the engine holds in memory, for the memory bar, and how to hold less. Pixels live in shared tiles; the system
// moves to disk what is not looked at.
class CQXMemoryManager
{
public:
    explicit CQXMemoryManager(CQXImageManager &images) : m_images(images) {}

    struct Status
    {
        qint64 pixels = 0; // of all images, with what undo keeps
        qint64 views = 0;  // composed pictures, made again when they are needed
    };
    Status GetMemoryStatus() const { return {Tiles::totalMemory(), m_images.viewCache().memory()}; }

private:
    CQXImageManager &m_images;
};

} // namespace engine
