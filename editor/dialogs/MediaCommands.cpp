/*
 * Asks for the settings of sounds and movies and puts web movies on the page. The embed code typed
 * into CWebMovieDlg becomes a WebMovie, from which a CMovieObj is built and inserted at once. Its
 * still picture is requested only then and arrives later through the event loop, so the reply
 * handler looks the object up afresh instead of trusting a pointer. The options of a sound or
 * movie already there are changed through ChangeObject once CMediaDlg was accepted.
 */
#include "editor/dialogs/MediaCommands.h"

#include "common/DialogParts.h"
#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/Transaction.h"
#include "editor/show/MMediaObj.h"
#include "editor/show/WebMovie.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/InsertObjects.h"

#include <QGroupBox>
#include <QLabel>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QPlainTextEdit>
#include <QPointer>

using namespace Qt::StringLiterals;

namespace {

constexpr int usualSide = 512;
// An inch is 254 units of a tenth of a millimetre, so the usual 512 pixels become about 1355
// units.
constexpr double unitsPerWebPixel = 254.0 / 96; // web pages have 96 pixels an inch
constexpr int largestThumbnail = 4 << 20;       // bytes
constexpr int patience = 15000;                 // milliseconds

// The movie is there already: its picture comes when the service sends it, or never.
void FetchThumbnail(CDrawView &view, const CMovieObj &movie)
{
    const QString address = WebMovie::GetThumbnailAddress(movie.GetTagText(),
                                                          view.GetBoard().DefaultAttributes().webVideoPictures);
    if (address.isEmpty())
        return;
    auto *network = new QNetworkAccessManager(&view);
    QNetworkRequest request{QUrl(address)};
    request.setTransferTimeout(patience);
    QNetworkReply *reply = network->get(request);
    // The view is the context of the connection: if it goes first, the handler never runs and the
    // network object, its child, goes too. The document is held by a QPointer and the movie by its
    // id, since either may be deleted while the service answers.
    QObject::connect(
        reply, &QNetworkReply::finished, &view,
        [network, reply, page = QPointer(view.GetDocument()), id = movie.GetId(), address = movie.GetTagText()] {
            // The reply belongs to the manager, so this frees both. Deletion waits for the event
            // loop, and the reply can still be read below.
            network->deleteLater();
            auto *shown = page ? dynamic_cast<CMovieObj *>(page->FindObject(id)) : nullptr;
            // The picture is dropped if the movie was deleted or given another address in the
            // meantime, as it would show the wrong film.
            if (reply->error() != QNetworkReply::NoError || reply->size() > largestThumbnail || !shown ||
                shown->GetTagText() != address)
                return;
            if (const Result<QImage> picture = picture::decode(reply->readAll())) {
                shown->SetStill(*picture);
                // The still is set outside ChangeObject, so the change is reported here.
                shown->SetDocModified();
            }
        });
}

void InsertWebMovie(CDrawView &view)
{
    CWebMovieDlg dialog(&view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    const WebMovie web = dialog.GetMovie();
    // Each side falls back by itself: 640 by 0 becomes 640 by 512.
    const QSize pixels(web.size.width() > 0 ? web.size.width() : usualSide,
                       web.size.height() > 0 ? web.size.height() : usualSide);
    const QSize page = view.GetDocument()->GetExtent();
    auto movie = std::make_unique<CMovieObj>(Rect({}, pixels * unitsPerWebPixel), view.GetDocument());
    movie->SetTagText(web.address);
    const QPoint middle(page.width() / 2, page.height() / 2);
    FetchThumbnail(view, static_cast<CMovieObj &>(*InsertObject(view, std::move(movie), middle)));
}

} // namespace

CMediaDlg::CMediaDlg(const CMMediaObj &media, QWidget *parent)
    : QDialog(parent), m_start(new QButtonGroup(this)), m_repeat(new QCheckBox(u"リピート(&R)"_s))
{
    setWindowTitle(u"オプション"_s);
    auto *group = new QGroupBox(u"開始のタイミング"_s);
    group->setLayout(MakeRadioRow(m_start, {{0, u"クリック再生(&C)"_s}, {1, u"自動再生(&A)"_s}}));
    // The button ids are the play modes that GetPlayMode hands back. Modes other than 1 show as
    // starting on a click.
    SelectButton(*m_start, media.GetMediaData().playMode == 1 ? 1 : 0);
    m_repeat->setChecked(media.GetMediaData().repeat);
    MakeColumn(this, {group, m_repeat, MakeOkCancel(this)})->setSizeConstraint(QLayout::SetFixedSize);
}

CWebMovieDlg::CWebMovieDlg(QWidget *parent) : CDialog2(parent), m_code(new QPlainTextEdit)
{
    setWindowTitle(u"Webサイトからビデオを挿入"_s);
    m_code->setTabChangesFocus(true);
    m_code->setMinimumSize(440, 110);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    QPushButton *ok = buttons->button(QDialogButtonBox::Ok);
    ok->setEnabled(false);
    // This only asks for some text; whether the code can be used is decided in accept.
    connect(m_code, &QPlainTextEdit::textChanged, ok, [this, ok] { ok->setEnabled(!m_code->document()->isEmpty()); });
    MakeColumn(this, {new QLabel(u"Webビデオの埋め込みコードを入力してください"_s), m_code, buttons});
    m_code->setFocus();
}

WebMovie CWebMovieDlg::GetMovie() const
{
    return WebMovie::FromEmbedCode(m_code->toPlainText()).value_or(WebMovie());
}

// Keeps the dialog open until the code yields an address, so InsertWebMovie need not test for one
// after exec.
void CWebMovieDlg::accept()
{
    if (GetMovie().address.isEmpty())
        AppMessageBox(this, u"未対応の埋め込みコードです！"_s, QMessageBox::Warning);
    else
        QDialog::accept();
}

void BindMediaCommands(const CommandBinder &binder)
{
    constexpr auto selected = SelectedAs<CMMediaObj>;
    binder.Bind(
        Cmd::VideoOptions,
        [](CDrawView &view) {
            // The dereference relies on the state function below, which reports the command as
            // disabled when no sound or movie is selected.
            CMMediaObj &media = *selected(view);
            CMediaDlg dialog(media, &view);
            if (dialog.exec() != QDialog::Accepted)
                return;
            ChangeObject(view, media, [&] { media.SetOptions(dialog.GetPlayMode(), dialog.GetRepeat()); });
        },
        [](CDrawView &view) {
            const CMMediaObj *media = selected(view);
            return CommandState{.enabled = media != nullptr,
                                .caption = media && media->IsSoundObject() ? u"サウンドオプション(&O)..."_s
                                                                           : QString()};
        });
    binder.Bind(Cmd::WebVideo, InsertWebMovie);
}
