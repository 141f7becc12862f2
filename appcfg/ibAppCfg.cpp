/*
 * Answers the plain C calls through which the converter gets its settings record, its start window
 * and its version box. The calls share the one CibAppCfgApp: filling the record leaves the version
 * text there for the box, and the font set here is the one both windows paint with. Calls that
 * make a window or a font first ask CanShowWindows, which creates an application object when there
 * is none, and skip their work when it refuses.
 */
#include "appcfg/ibAppCfg.h"

#include "appcfg/AppCfgApp.h"
#include "appcfg/SplashDlg.h"
#include "platform/Cp932.h"
#include "platform/FontSubstitution.h"

#include <QStandardPaths>
#include <QWindow>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr char effects[] =
    "qxESepia|qxEMonotone|qxEGamma|qxEToneCurve|qxEBrightnessContrast|qxEAutoContrast|qxEColorBalance|qxEHSB|"
    "qxENegative|qxEPosterization|qxESolarization|qxERGBMaxMin|qxERGBMove|qxESharpen|qxEBlur|qxENoise|qxEMosaic|"
    "qxEEmboss|qxERelief|qxEBlind|qxEMesh|qxEOutline|qxEEdge|qxECustom|qxEPainting|qxERecollect|qxEIllust|"
    "qxEWaterColor|qxEColoredPencil|qxEPhotoFrame|qxETexture";

// Into a field of zeros, whose last byte stays one.
template <size_t size>
void put(char (&field)[size], QByteArrayView text)
{
    // A longer text is cut: a field of 64 takes 63 characters. No end is written, so the field
    // must have been cleared before.
    std::copy_n(text.data(), std::min(size_t(text.size()), size - 1), field);
}

// Beside the program that loaded us, then where the system looks for programs.
QString findConverter()
{
    const QString name = u"DRAVO_C.EXE"_s;
    // The program's folder is known only through an application object; without one, just the
    // search path is left.
    const QString beside = QCoreApplication::instance() ? QCoreApplication::applicationDirPath() + u'/' + name
                                                        : QString();
    return QFile::exists(beside) ? beside : QStandardPaths::findExecutable(name);
}

// A closed window is merely hidden and its object stays in the application object, so being
// visible is what counts as open.
CSplashDlg *openSplash()
{
    CSplashDlg *splash = CibAppCfgApp::Get().splash.get();
    return splash && splash->isVisible() ? splash : nullptr;
}

} // namespace

std::uint8_t IBCFG_GetAppConfig(AppConfigRecord *record)
{
    if (!record)
        return 2;
    if (record->version != 1 && record->version != 2)
        return 1;
    // A caller with version 1 owns only 42156 bytes; clearing all 42188 would write past its
    // record. The clearing starts behind the version, which is still needed below.
    const size_t size = record->version == 1 ? offsetof(AppConfigRecord, version2) : sizeof *record;
    std::memset(reinterpret_cast<char *>(record) + sizeof record->version, 0, size - sizeof record->version);
    put(record->productName, "Quillex The Converter");
    record->productCode = 20;
    record->applicationCode = 3;
    record->settingsKind = 1;
    put(record->settingsPath, "Belcor\\DRAVO_C\\5.00");
    put(record->helpFile, "Converter.chm");
    CibAppCfgApp &app = CibAppCfgApp::Get();
    // Looked up anew at each call, and kept because the version box shows it later.
    app.versionText = ReadFileVersion(findConverter());
    put(record->programVersion, app.versionText.toLatin1());
    put(record->formats, "qxFKVC|qxFComRaster");
    put(record->commands, "qxCColorMode|qxCCanvasSize|qxCResizeResolution|qxCPageRotate|qxCPageInvert");
    put(record->effects, effects);
    record->startSetting1 = 1;
    record->startSetting2 = 0x0101;
    if (record->version == 2)
        record->version2.setting = 1;
    return 0;
}

std::uintptr_t IBCFG_ShowSplash(std::uintptr_t parent, int)
{
    CibAppCfgApp &app = CibAppCfgApp::Get();
    if (openSplash() || !app.CanShowWindows())
        return 0;
    app.splash = std::make_unique<CSplashDlg>(); // one whose window the system took away makes way
    // Asking for the id creates the system window; until then windowHandle() is null and no owner
    // could be set.
    const WId window = app.splash->winId();
    if (QWindow *owner = parent ? QWindow::fromWinId(WId(parent)) : nullptr) {
        app.splash->windowHandle()->setTransientParent(owner);
        // The wrapper around the foreign window belongs to us and goes once the splash is
        // destroyed.
        QObject::connect(app.splash.get(), &QObject::destroyed, owner, &QObject::deleteLater);
    }
    app.splash->show();
    app.splash->SetProgress({});
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    return std::uintptr_t(window);
}

int IBCFG_UpdateSplashProgress(int, const char *text)
{
    CSplashDlg *splash = openSplash();
    if (!splash)
        return 0;
    splash->SetProgress(Cp932::decode(text));
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    return 1;
}

int IBCFG_HideSplash()
{
    // The answer must be taken before the reset, which also drops the object of a window that was
    // closed already.
    const bool open = openSplash();
    CibAppCfgApp::Get().splash.reset();
    return open;
}

int IBCFG_SetSplashFont(const AppConfigFont *font)
{
    CibAppCfgApp &app = CibAppCfgApp::Get();
    if (!font || !app.CanShowWindows())
        return 0;
    // A name that fills all 32 bytes has no zero at its end, so the length is bounded by the
    // field.
    const QString face = Cp932::decode(QByteArrayView(font->face, qstrnlen(font->face, sizeof font->face)));
    constexpr int usual = 12, largest = 1000;
    // A height of -24 gives an em of 24, and -5000 is held to 1000. The conversion to double comes
    // before the sign changes, since the lowest 32-bit number has no positive counterpart. A
    // height of 0 gives an em below 1 and so the usual 12.
    const double em = font->height > 0 ? emSizeOfCell(face, std::min(font->height, largest))
                                       : std::min(-double(font->height), double(largest));
    QFont made = substitutedFont(face, em < 1 ? usual : qRound(em));
    constexpr int bold = 600;
    made.setBold(font->weight >= bold);
    made.setItalic(font->italic);
    made.setUnderline(font->underline);
    made.setStrikeOut(font->strikeOut);
    app.font = made;
    return 1;
}

int IBCFG_ShowVersionInfo(std::uintptr_t)
{
    // The box lives only during exec, which returns when it is closed. The answer is 1 with or
    // without a box.
    if (CibAppCfgApp::Get().CanShowWindows())
        CAboutBoxDlg().exec();
    return 1;
}
