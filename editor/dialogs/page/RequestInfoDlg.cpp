/*
 * Edits the picture order of a page as text and can rebuild it from the pictures now linked there.
 * The order is stored in the page settings as Cp932 bytes; the editor shows it without carriage
 * returns, and GetOrder puts them back. EditPictureOrder stores the text only after OK.
 */
#include "editor/dialogs/page/RequestInfoDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/Transaction.h"
#include "editor/image/DrawImage.h"
#include "editor/view/DrawView.h"
#include "platform/Cp932.h"
#include "platform/Paths.h"

#include <QPlainTextEdit>

using namespace Qt::StringLiterals;

namespace {

// Gives the first linked picture whose tag text has this file title, or null when there is none.
const CDrawImage *linkedPicture(const CDrawDoc &page, const QString &title)
{
    for (CDrawObj *object : page.GetObjects()) {
        const CDrawImage *picture = PictureIn(object);
        if (picture && picture->IsLinked() && GetFileTitleOnly(picture->GetTagText()) == title)
            return picture;
    }
    return nullptr;
}

} // namespace

QString BuildImageNeedsText(const CDrawDoc &page, const QString &order)
{
    const QString nameKey = u"出力ファイル名="_s, sizeKey = u"画像サイズ=指定有,"_s;
    QStringList kept, section;
    const CDrawImage *picture = nullptr;
    bool inSection = false;
    // Ends a section, which runs from one line with "[" to the next. It is kept only if its name
    // line led to a linked picture, so a section without a name line goes too. Lines before the
    // first "[" belong to no section and stay.
    const auto close = [&] {
        if (!inSection || picture)
            kept += section;
        section.clear();
        picture = nullptr;
    };
    for (QString line : order.split(u'\n')) {
        if (line.endsWith(u'\r'))
            line.chop(1);
        if (line.startsWith(u'[')) {
            close();
            inSection = true;
        }
        if (line.startsWith(nameKey))
            picture = linkedPicture(page, line.mid(nameKey.size()));
        section += line;
        if (!picture)
            continue;
        // The size line can stand before the name line, so the lines collected so far are gone
        // through again once the picture is known. For a picture of 640 × 480 the line ends in
        // "640,480,", whatever stood there before.
        const QSize size = picture->GetImageFile().GetInfo().size();
        for (QString &each : section)
            if (each.startsWith(sizeKey))
                each = sizeKey + u"%1,%2,"_s.arg(size.width()).arg(size.height());
    }
    // No "[" follows the last section, so it has to be closed here.
    close();
    return kept.join(u"\r\n"_s);
}

CRequestInfoDlg::CRequestInfoDlg(const CDrawDoc &page, QWidget *parent)
    : CDialog2(parent), m_text(new QPlainTextEdit(Cp932::decode(page.Settings().imageOrder).remove(u'\r')))
{
    setWindowTitle(u"画像情報編集"_s);
    m_text->setLineWrapMode(QPlainTextEdit::NoWrap);
    QPushButton *rebuild = MakeButton(u"情報の再作成"_s);
    MakeColumn(this, {{m_text, 1}, InRow({rebuild, {MakeOkCancel(this), 1}})});
    // The page is captured by reference and must outlive the dialog.
    connect(rebuild, &QPushButton::clicked, this, [this, &page] { OnRebuild(page); });
    ResizeWithinScreen(*this, {520, 420});
}

QString CRequestInfoDlg::GetOrder() const
{
    return m_text->toPlainText().replace(u'\n', u"\r\n"_s);
}

void CRequestInfoDlg::OnRebuild(const CDrawDoc &page)
{
    // The rebuilt text starts from the order stored in the page, not from the text in the editor,
    // so unsaved edits are lost; hence the question.
    if (AskBeforeLoss(this,
                      u"このコマンドを使用すると、編集中の要求画像情報は消えてしまいますが、よろしいでしょうか？"_s))
        m_text->setPlainText(BuildImageNeedsText(page, Cp932::decode(page.Settings().imageOrder)).remove(u'\r'));
}

void EditPictureOrder(CDrawView &view)
{
    CDrawDoc &page = *view.GetDocument();
    CRequestInfoDlg dialog(page, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    // Begun after the dialog has been accepted, so that cancelling starts no transaction.
    Transaction change(view);
    page.ChangeSettings([&](PageSettings &settings) { settings.imageOrder = Cp932::encode(dialog.GetOrder()); });
    change.commit();
}
