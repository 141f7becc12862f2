#pragma once

// How all boards are shown. Paper and files do not follow it. Only the printable area outlasts the program.
struct DisplaySwitches
{
    bool fast = false;      // pictures are drawn coarser
    bool cleanCopy = false; // as paper will show it: without grid, guides and what does not print
    bool oleObjects = true; // parts of other programs' documents
    bool printableArea = false;

    static DisplaySwitches &Get();
};
