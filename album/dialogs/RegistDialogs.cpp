/*
 * Puts the questions that come up while files are registered, and returns the answers without
 * changing the cabinet. When a file shares its information with registered items, the user
 * registers it, replaces an item or cancels; if replacing could mean several items, a second
 * dialog with their pictures settles which one.
 */
#include "album/dialogs/RegistDialogs.h"

#include "album/cabinet/KORDIADoc.h"
#include "albumdb/Items.h"
#include "common/DialogParts.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "imaging/ThumbnailLoader.h"

#include <QFileInfo>
#include <QLabel>

using namespace Qt::StringLiterals;

namespace album {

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
    // The cells are added in the order of items, without skipping one, so the selected index below
    // is also the index into items. An item whose file name can't be read still gets its cell,
    // with an empty caption.
    for (const ItemId item : items)
        grid->AddItem(
            {.path = WorkCabinet::PictureKey(item),
             .caption = QFileInfo(DB2_getFilenameFromitemIDDbobj(cabinet.Db(), item).value_or({})).fileName()});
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
    // The empty braces stand for Register with no replaced item.
    if (answer == QMessageBox::Yes)
        return {};
    if (answer != QMessageBox::Ignore)
        return {SameInformation::Cancel};
    // With a single other item there is nothing to choose, so it is taken at once. Backing out of
    // the second dialog cancels the whole registration of the file rather than returning to the
    // first question.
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

} // namespace album
