#pragma once

#include <cstdint>

// What the converter program loads at its start: who it is, how it is set up, its splash window and its version box.
// Plain C functions and records of fixed layout, since that program is built apart. One thread calls all of them.

#pragma pack(push, 1)

// Texts are code page 932 and end with a zero. The caller sets the version first; version 1 ends before version2.
struct AppConfigRecord
{
    std::uint32_t version;
    char productName[64];
    char programVersion[64];
    char reserved1[260];
    std::uint32_t productCode, applicationCode;
    std::uint8_t reserved2[8];
    std::uint8_t settingsKind;
    char settingsPath[260];
    char helpFolder[260]; // empty: the program's
    char helpFile[260];
    char formats[8192]; // plug-ins, with "|" between their names
    char commands[8192];
    char effects[8192];
    char tools[8192];
    char userInterface[8192];
    std::uint16_t startSetting1, startSetting2;
    std::uint8_t padding[3];
    struct
    {
        std::uint32_t setting;
        std::uint8_t reserved[28];
    } version2;
};

struct AppConfigFont
{
    std::int32_t height; // below 0: em size, above: height of the cell, 0: the default
    std::int32_t width, escapement, orientation, weight;
    std::uint8_t italic, underline, strikeOut, charset, precision, clipping, quality, pitch;
    char face[32];
};

#pragma pack(pop)

static_assert(sizeof(AppConfigRecord) == 42188 && sizeof(AppConfigFont) == 60);

extern "C" {

// 0: filled, 1: the version is neither 1 nor 2, 2: there is no record.
std::uint8_t IBCFG_GetAppConfig(AppConfigRecord *record);

// The new window, or 0 when one is open already or none can be shown. The parent is a window of the system, or 0.
std::uintptr_t IBCFG_ShowSplash(std::uintptr_t parent, int flag);
// The text stands in the window when the call returns; null clears it. These answer 1, or 0 without a splash window.
int IBCFG_UpdateSplashProgress(int position, const char *text);
int IBCFG_HideSplash();
// For the splash window and the version box, from the next repaint on. 0: no font can be made of it.
int IBCFG_SetSplashFont(const AppConfigFont *font);
int IBCFG_ShowVersionInfo(std::uintptr_t parent);
}
