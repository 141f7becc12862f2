/*
 * Carries the user's settings from dialogs and menus to the engine, the status bar and the open
 * windows. The options dialog and the menus for units and colour panes prepare a changed copy of
 * the options and hand it to ApplyOptions, which stores, saves and spreads it, so all of them take
 * the same path. Message texts are built for the language in force, which is why a change of
 * language builds them again. The first dialog of a session stores its one setting itself, as no
 * window depends on it.
 */
#include "common/FirstOperationDlg.h"
#include "common/Help.h"
#include "common/Messages.h"
#include "common/SystemInfoDlg.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/app/StatusBar.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/dialogs/AboutDlg.h"
#include "retouch/dialogs/OptionDlg.h"

using namespace Qt::StringLiterals;
using namespace engine;

// What the user sets, and how it reaches the engine and the windows.

namespace retouch {

// Errors are told in the program's own words, in its language.
void CFOTENZAApp::TellMessages()
{
    // The texts are taken in the language of the moment, so this has to run again after
    // SetLanguage. An insert replaces an earlier one with the same code, so the order of the steps
    // below decides which text wins.
    QHash<int, AppMessage> messages;
    for (const int code : TextTable::shared().errorCodes()) {
        // Both ends of the range count: 9000 and 9010 are critical, 9011 is not.
        const bool stops = (code >= 9000 && code <= 9010) || code == 9013;
        messages.insert(code, {stops                               ? QMessageBox::Critical
                               : code == EngineError::PagesSkipped ? QMessageBox::Information
                                                                   : QMessageBox::Warning,
                               TextTable::shared().errorText(code)});
    }
    // An empty message replaces whatever the text table gave for these two codes.
    for (const int silent : {int(EngineError::NothingVisible), int(EngineError::EmptyArea)})
        messages.insert(silent, {});
    // Files fail with the codes of the whole suite.
    const std::pair<ErrorCode, Caption> files[] = {
        {ErrorCode::CannotOpen,
         {u"ファイルを開けませんでした。\n移動または削除されていないか、確かめてください。"_s,
          u"The file could not be opened."_s}},
        {ErrorCode::CannotDecode, {u"画像を読み込むことができませんでした。"_s, u"The picture could not be read."_s}},
        {ErrorCode::CannotWrite,
         {u"ファイルに書き込むことができませんでした。\n書き込み禁止になっているか、使用中の可能性があります。"_s,
          u"The file could not be written.\nIt may be write-protected or in use."_s}},
        {ErrorCode::NotInThisBuild, {u"この機能は利用できません。"_s, u"This function is not available."_s}},
        {ErrorCode::NotSupported, {u"対応していないファイル形式です。"_s, u"This kind of file is not supported."_s}},
        {ErrorCode::DiskFull,
         {u"ディスクの空き容量が不足しています。\n不要なファイルを削除してから、もう一度実行してください。"_s,
          u"There is not enough free space on the disk."_s}}};
    // Coming last, these texts win over the table's where a code occurs in both.
    for (const auto &[code, text] : files)
        messages.insert(int(code), {QMessageBox::Warning, text.in()});
    SetProgramMessages(messages);
}

// An empty text counts as no text, so the codes silenced in TellMessages get the wording of the
// base class here, as unknown codes do.
QString CFOTENZAApp::GetErrorText(int code) const
{
    const auto message = GetMessageByCode(code);
    return message && !message->text.isEmpty() ? message->text : CqxWinApp::GetErrorText(code);
}

void CFOTENZAApp::ApplyOptions(const AppOptions &options)
{
    // A language that is not set counts as the present one. So this is true only when
    // options.language holds a value, and it may be dereferenced below.
    const bool newLanguage = options.language.value_or(GetLanguage()) != GetLanguage();
    m_options = options;
    m_options.GiveTo(m_engine.images.settings());
    m_options.Save();
    if (newLanguage) {
        // The language changes first, because TellMessages picks its texts by it.
        SetLanguage(*options.language);
        TellMessages();
        QMetaObject::invokeMethod(this, &CFOTENZAApp::RenewWindow, Qt::QueuedConnection); // its dialog is still open
    }
    m_frame->StatusPanes().SetOptions(m_options);
    // Both updates go out on each call, whether or not the unit or the view settings differ from
    // before.
    m_engine.events.NotifyUpdate(Update::LengthUnit);
    m_engine.events.NotifyUpdate(Update::ViewSettings);
    for (CFOTENZAView *view : m_frame->GetViews()) {
        view->viewport()->update();
        view->UpdateRulers();
    }
    m_commands->refresh();
}

// Gives a null image for a page that cannot be read or is too large, but only while the limit is
// on. The longer side decides: with a limit of 5000, a page of 6000 by 100 gets no thumbnail, and
// one of exactly 5000 does.
QImage CFOTENZAApp::ThumbnailOf(const QString &path, QSize size) const
{
    if (m_options.limitThumbnails) {
        const auto page = m_engine.images.GetPageInfoFromFile(path, 1);
        if (!page || std::max(page->size.width(), page->size.height()) > m_options.largestThumbnail)
            return {};
    }
    return m_engine.images.GetImageThumbNailFromFile(path, 1, size);
}

// Does nothing when the user has switched the dialog off or an image is already in front, for
// instance one opened at the start.
void CFOTENZAApp::ChooseFirstOperation()
{
    if (!m_options.firstOperation || m_frame->GetActiveView())
        return;
    CFirstOperationDlg dialog({{Cmd::New, u"new"_s, InLanguage(u"新しく画像を作成する(&N)", u"Create a &new image")},
                               {Cmd::Open, u"open"_s, InLanguage(u"既存の画像を開く(&O)", u"&Open existing image")}},
                              m_options.recentFiles, m_frame.get());
    dialog.exec();
    // Kept however the dialog was closed, so that switching it off counts even when nothing is
    // chosen.
    m_options.firstOperation = dialog.ShowAtStart();
    m_options.Save();
    // A choice of 0 means that no command was picked; then the dialog's files, if it has some, are
    // opened.
    if (dialog.GetChoice())
        m_commands->execute(dialog.GetChoice());
    else
        (void)m_files.Open(dialog.GetFiles());
}

void CFOTENZAApp::BindOptions()
{
    m_commands->bind(Cmd::ChangeAppOption, [this] {
        COptionDlg dialog(m_options, m_frame.get());
        if (dialog.exec() != QDialog::Accepted)
            return;
        // ApplyOptions overwrites m_options, so the former state is copied first; the recorded
        // step holds the difference between the two.
        const AppOptions before = m_options;
        ApplyOptions(dialog.GetOptions());
        Record(Cmd::ChangeAppOption, m_options.ChangesFrom(before), true);
    });
    m_commands->bind(
        Cmd::BatchPages,
        [this] {
            m_sameParams = !m_sameParams;
            // Recorded after the switch, so the step carries the new state as 1 or 0.
            Record(Cmd::BatchPages, {{}, {{u"Enabled"_s, ParamType::Int32, int(m_sameParams)}}});
            m_commands->refresh();
        },
        [this] {
            return ::CommandState{true, m_sameParams};
        });
    m_commands->bind(Cmd::Help, [this] { OpenHelp(m_frame.get(), HelpPage()); });
    m_commands->bind(Cmd::SystemInformation, [this] { CSystemInfoDlg(m_frame.get()).exec(); });
    m_commands->bind(Cmd::About, [this] { CAboutDlg(m_frame.get()).exec(); });
    m_commands->bind(Cmd::Batch, [this] { RunBatch(); });
    for (const auto &[command, unit] : {std::pair{Cmd::UnitPixel, LengthUnit::Pixel},
                                        {Cmd::UnitCentimetre, LengthUnit::Centimetre},
                                        {Cmd::UnitMillimetre, LengthUnit::Millimetre},
                                        {Cmd::UnitInch, LengthUnit::Inch},
                                        {Cmd::UnitPoint, LengthUnit::Point},
                                        {Cmd::UnitMicrometre, LengthUnit::Micrometre},
                                        {Cmd::UnitQ, LengthUnit::Q}})
        m_commands->bind(
            command,
            [this, unit = unit] {
                // The whole set is copied and one value changed, so the other options pass through
                // ApplyOptions as they were.
                AppOptions options = m_options;
                options.lengthUnit = int(unit);
                ApplyOptions(options);
            },
            [this, unit = unit] {
                return ::CommandState{true, m_options.Unit() == unit};
            });
    for (const auto &[command, kind] : {std::pair{Cmd::PaneColorFormat, PixelColorInfo::ImageMode},
                                        {Cmd::PaneRgb, PixelColorInfo::Rgb},
                                        {Cmd::PaneOpacity, PixelColorInfo::Transparency},
                                        {Cmd::PaneBlack, PixelColorInfo::BlackLevel},
                                        {Cmd::PaneHsb, PixelColorInfo::Hsb},
                                        {Cmd::PaneHidden, PixelColorInfo::Hidden}})
        m_commands->bind(
            command,
            [this, kind = kind] {
                AppOptions options = m_options;
                // The pane is asked for when the command runs, not when it is bound, so one set of
                // commands serves whichever pane the menu belongs to.
                options.colorInfo[m_frame->StatusPanes().MenuPane()] = int(kind);
                ApplyOptions(options);
            },
            [this, kind = kind] {
                return ::CommandState{true, m_options.colorInfo[m_frame->StatusPanes().MenuPane()] == int(kind)};
            });
}

} // namespace retouch
