/*
 * Carries one picture from the board's editor through this program and back again. Begin notes the
 * kind and the file, Take ties the opened image to them and remembers its state, and Save writes
 * the picture while the trip goes on. End asks the user, writes the picture if it is taken, then
 * the answer, and tells the editor last. The trip counts as running until m_kind and m_image are
 * None again; KeepHere sets them so as well, but leaves the image open as unsaved.
 */
#include "retouch/app/BoardTrip.h"

#include "common/Messages.h"
#include "common/StatusProgress.h"
#include "platform/ProgramChannel.h"
#include "platform/RetouchAnswer.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

void BoardTrip::Begin(Kind kind, const QString &file)
{
    // A Begin during a running trip is ignored, so its file and kind stay those that End has to
    // answer.
    if (m_kind != Kind::None)
        return;
    m_kind = kind;
    m_file = file;
}

void BoardTrip::Take(ImageId image)
{
    CQXImageManager &images = m_app.GetEngine().images;
    (void)images.SetActivePage(image, m_page);
    // The path stays empty and the suffix goes: "a.b.png" gives the name "a.b".
    images.SetImageFile(image, {}, QFileInfo(m_file).completeBaseName());
    m_image = image;
    // Read after the page and the name are set, so that these two calls do not count as a change
    // by the user.
    m_before = images.GetImageState(image).picture;
}

bool BoardTrip::IsChanged() const
{
    const ImageState now = m_app.GetEngine().images.GetImageState(m_image);
    // An image without pages counts as unchanged, and End then asks nothing.
    return !now.pages.isEmpty() && now.picture != m_before;
}

QString BoardTrip::Losses() const
{
    const CQXImageManager &images = m_app.GetEngine().images;
    const FormatElement *format = m_app.GetEngine().plugins.formats().forSaving(m_file);
    const QStringList lost = images.GetLosses(format, m_image);
    return lost.isEmpty()
               ? lossOfInks(m_file)
               : InLanguage(u"ボードの画像は %1 のため、次の内容が失われます。\n・%2\n\n"
                            u"残したい場合は、キャンセルして「名前を付けて保存」で別のファイルにも保存してください。",
                            u"The picture of the board is a %1 file, which cannot hold all of the image.\n- %2\n\n"
                            u"To keep it, cancel, then use Save As for another file, too.")
                     .arg(format->name.in(), lost.join(InLanguage(u"\n・", u"\n- ")));
}

Result<> BoardTrip::Write() const
{
    Engine &engine = m_app.GetEngine();
    StatusWork work(m_app.MainFrame().Progress(), InLanguage(u"保存しています", u"Saving"));
    // An embedded picture has its own writer, which gets no progress callback here.
    if (m_kind == Kind::Embedded)
        return engine.images.SaveEmbeddedImageToKVC(m_image, m_file);
    const auto saved = engine.images.SaveImageExtOptions(m_image, m_file, {}, {{}, m_file},
                                                         [&work](int percent) { return work.Set(percent); });
    return saved ? Result<>() : saved.error();
}

bool BoardTrip::Save()
{
    (void)m_app.GetEngine().events.SettleTool();
    if (const QString lost = Losses(); !lost.isEmpty() && !AskBeforeLoss(&m_app.MainFrame(), lost))
        return false;
    if (const Result<> written = Write(); !written) {
        Tell(written.error());
        return false;
    }
    // m_before stays as it came, so End still asks about a picture that Save has already written.
    m_app.GetEngine().undo.NotifyModifiedStateUpdate(m_image, true);
    return true;
}

void BoardTrip::ShowImage() const
{
    if (!m_app.GetOpenImages().contains(m_image))
        m_app.ShowImage(m_image);
}

bool BoardTrip::End()
{
    if (m_kind == Kind::None)
        return true;
    (void)m_app.GetEngine().events.SettleTool();
    QString question = NumberedText(161);
    if (m_kind == Kind::Linked)
        question += InLanguage(u"\nリンク先の画像ファイルも置き換わります。", u"\nIt replaces the linked file, too.");
    if (const QString lost = Losses(); !lost.isEmpty())
        question += u"\n\n"_s + lost;
    // An unchanged picture is answered with No, without a question.
    const Reply answer = IsChanged() ? AskYesNoCancel(&m_app.MainFrame(), question) : Reply::No;
    if (answer == Reply::Cancel) {
        ShowImage();
        return false;
    }
    const bool taken = answer == Reply::Yes;
    // Checked after the question, as the editor may have gone while it stood open.
    if (taken && (!QFileInfo::exists(m_file) || RetouchAnswer::IsSenderGone(m_file))) {
        KeepHere(ErrorCode::NoSuchFile);
        return false;
    }
    Result<> told = taken ? Write() : Result<>();
    // The answer follows only a picture that was written; after a No it goes out alone, with taken
    // false.
    if (told)
        told = RetouchAnswer{m_file, taken}.Write();
    if (!told && taken) { // a full disk, for one: the user can make room and try again
        Tell(told.error());
        ShowImage();
        return false;
    }
    // Sent last, when the files are complete. After a No, a failed message does not keep the trip
    // open.
    const auto sent = ProgramChannel::Send(u"editor"_s, {ProgramOrder::RetouchDone, {m_file}});
    if (!sent && taken) {
        KeepHere(sent.error());
        return false;
    }
    m_kind = Kind::None;
    m_image = ImageId::None;
    return true;
}

// The board cannot take its picture any more: it goes on as an image of this program that nothing has saved yet.
void BoardTrip::KeepHere(const Error &error)
{
    ShowImage();
    m_app.GetEngine().undo.NotifyModifiedStateUpdate(m_image, false);
    m_kind = Kind::None;
    m_image = ImageId::None;
    m_app.Commands().refresh();
    Tell(error);
}

// Without the place of its file, which says nothing to the user.
void BoardTrip::Tell(const Error &error) const
{
    const QString full = error.is(ErrorCode::DiskFull)
                             ? InLanguage(u"ディスクの空き容量が不足しています。\n", u"The disk is full.\n")
                             : QString();
    ShowError(&m_app.MainFrame(),
              Error(error.code,
                    full + InLanguage(u"画像をプレゼンテーションボードに反映できませんでした。\n必要な場合は、別の名前"
                                      u"で保存してください。",
                                      u"The presentation board could not take the image.\nSave it under another name "
                                      "if you need it.")));
}

} // namespace retouch
