/*
 * Shows short notices and asks the questions that come up when files are registered or cabinets
 * converted. Nothing here changes a cabinet: the questions return the user's answer as a bool, a
 * SameInformation or a PriceKind, and the caller acts on it. AskAboutSameInformation asks in two
 * steps, the second one, choose, only when several items could give way.
 */
#include "album/dialogs/Notice.h"

#include "album/cabinet/KORDIADoc.h"
#include "albumdb/Items.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "imaging/ThumbnailLoader.h"

#include <QFileInfo>
#include <QLabel>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace album {

void ShowNotice(QWidget *owner, const QString &text, const QString &about)
{
    constexpr int shownMs = 1500;
    QWidget *window = owner->window();
    auto *notice = new QLabel(about.isEmpty() ? text : about + u'\n' + text, window);
    notice->setAlignment(Qt::AlignCenter);
    // Clicks go through to whatever the notice covers, so work can go on beneath it.
    notice->setAttribute(Qt::WA_TransparentForMouseEvents);
    notice->setAutoFillBackground(true);
    QPalette colours = notice->palette();
    colours.setColor(QPalette::Window, lookColours().softAccent); // stands out on white paper too
    notice->setPalette(colours);
    notice->setFrameShape(QFrame::StyledPanel);
    notice->setMargin(Space::around);
    // The size must be final before the centre is taken. In a window of 800 x 600 a notice of 200
    // x 40 goes to (399, 299) - (99, 19) = (300, 280).
    notice->adjustSize();
    notice->move(window->rect().center() - notice->rect().center());
    notice->show();
    // With the notice as receiver, the timer comes to nothing if the window is destroyed first and
    // takes its child along.
    QTimer::singleShot(shownMs, notice, &QObject::deleteLater);
}

void TellOfFiles(QWidget *owner, const QString &what, const QStringList &files)
{
    AppMessageBox(owner, what + u"\n\n"_s + files.join(u'\n'), QMessageBox::Warning);
}

void TellFilesAreMissing(QWidget *owner)
{
    AppMessageBox(owner, u"ファイルが存在しません。または、正しいメディアが挿入されていません。"_s,
                  QMessageBox::Warning);
}

namespace {

// "登録": which of several items gives way.
std::optional<ItemId> choose(CKORDIADoc &cabinet, const ItemIds &items, QWidget *owner)
{
    constexpr int pictureSide = 108;
    QDialog dialog(owner);
    dialog.setWindowTitle(u"登録"_s);
    ThumbnailLoader loader(pictureSide * 2);
    cabinet.Work().ServePictures(loader);
    auto *grid = new CThumbnailCtrl;
    grid->SetLoader(&loader);
    grid->SetCellSize({pictureSide, pictureSide});
    grid->SetSpread(true);
    grid->setMinimumSize(420, 300);
    // Added in the order of items, so that an index in the grid is also an index into items.
    for (const ItemId item : items)
        grid->AddItem(
            {.path = WorkCabinet::PictureKey(item),
             .caption = QFileInfo(DB2_getFilenameFromitemIDDbobj(cabinet.Db(), item).value_or({})).fileName()});
    // Something is selected from the start, so OK at once picks the first item.
    grid->SelectItem(0);
    InColumn(&dialog,
             {new QLabel(u"同じ情報をもつファイルが複数存在します。\n差し換えの対象ファイルを選択して下さい。"_s),
              {grid, 1},
              MakeOkCancel(&dialog)});
    if (dialog.exec() != QDialog::Accepted || grid->GetSelectedIndex() < 0)
        return {};
    return items[size_t(grid->GetSelectedIndex())];
}

} // namespace

SameInformation AskAboutSameInformation(CKORDIADoc &cabinet, const QString &file, const ItemIds &others, QWidget *owner)
{
    const auto answer = AppMessageBox(
        owner, u"%1\n\n同じ情報をもつファイルが存在します。\n登録を行いますか？"_s.arg(QFileInfo(file).fileName()),
        QMessageBox::Question, QMessageBox::Yes | QMessageBox::Ignore | QMessageBox::Cancel, QMessageBox::Yes,
        {{QMessageBox::Yes, u"登録(&R)"_s}, {QMessageBox::Ignore, u"差し替え(&E)"_s}});
    // The default value says Register and names no item to replace.
    if (answer == QMessageBox::Yes)
        return {};
    // Ignore is the button labelled 差し替え. What is neither it nor Yes, such as closing the box,
    // cancels.
    if (answer != QMessageBox::Ignore)
        return {SameInformation::Cancel};
    // A single other item needs no second question. Backing out of choose cancels the
    // registration, not just the choice.
    const std::optional<ItemId> item = others.size() == 1 ? others.front() : choose(cabinet, others, owner);
    return item ? SameInformation{SameInformation::Replace, *item} : SameInformation{SameInformation::Cancel};
}

bool AskAboutNewContents(QWidget *owner, int items)
{
    // Enter keeps what was typed.
    return AskYesNo(owner,
                    u"登録済みの%1点は、価格などの商品情報が新しいデータと異なります。\n"
                    u"新しいデータの内容に変更しますか？"_s.arg(items),
                    Reply::No) == Reply::Yes;
}

PriceKind AskPriceKind(QWidget *owner, const QString &cabinet)
{
    QDialog dialog(owner);
    dialog.setWindowTitle(u"MMS価格情報変換 - [%1]"_s.arg(cabinet));
    QButtonGroup choice;
    InColumn(&dialog, {new QLabel(u"キャビネットに含まれる価格情報を、税抜価格と税込価格に変換します。\n"
                                  u"現在の価格にあてはまる項目を選択してください。"_s),
                       MakeRadioRow(&choice,
                                    {{int(PriceKind::WithoutTax), u"税抜価格(&T)"_s},
                                     {int(PriceKind::WithTax), u"税込価格(&A)"_s}},
                                    int(PriceKind::WithTax)),
                       Space::rows, MakeOk(&dialog)});
    dialog.layout()->setSizeConstraint(QLayout::SetFixedSize);
    // The radio ids are the PriceKind values, so the checked one converts straight back.
    return dialog.exec() == QDialog::Accepted ? PriceKind(choice.checkedId()) : PriceKind::Unknown;
}

} // namespace album
