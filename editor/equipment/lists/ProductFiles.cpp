#include "editor/equipment/lists/ProductFiles.h"

#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/SaveError.h"
#include "editor/dialogs/page/OutputDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/frames/ImageBalloon.h"
#include "platform/Cp932.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QCheckBox>
#include <QDesktopServices>
#include <QDir>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

QString linesOf(const QList<ListedProduct> &rows, QString (*toLine)(const QStringList &))
{
    QString text;
    for (const ListedProduct &row : rows)
        text += toLine(row.GetFields()) + u"\r\n"_s;
    return text;
}

// Where the user wants a file of the board; "" when there is none, or none can be made there.
QString askForFile(const CMultiDoc &board, FileDialogRequest request, const QString &extension, QWidget *parent)
{
    request.save = true;
    request.name = QFileInfo(board.GetTitle()).completeBaseName() + extension;
    CFileDlg dialog(parent, request);
    if (dialog.exec() != QDialog::Accepted)
        return {};
    const QString path = dialog.GetPathName();
    if (CanCreateFileInFolder(QFileInfo(path).path()))
        return path;
    AppMessageBox(parent, u"このディレクトリに保存するアクセス許可がありません。"_s, QMessageBox::Warning);
    return {};
}

// What happens with the table once it is written.
struct Afterwards
{
    bool preview = false, estimate = false;
};

// At the side of the file dialog, which takes it along when it goes.
QWidget *makePanel(Afterwards &choices)
{
    auto *panel = new QWidget;
    auto *column = new QVBoxLayout(panel);
    for (const auto &[text, choice] :
         {std::pair{u"プレビューを表示"_s, &choices.preview}, {u"見積書を開く"_s, &choices.estimate}}) {
        auto *check = new QCheckBox(text);
        QObject::connect(check, &QCheckBox::toggled, check, [choice = choice](bool on) { *choice = on; });
        column->addWidget(check);
    }
    column->addStretch();
    return panel;
}

void openEstimate(const QString &folder, QWidget *parent)
{
    CEstimateDlg dialog(folder, parent);
    if (dialog.exec() != QDialog::Accepted)
        return;
    if (!QDesktopServices::openUrl(QUrl::fromLocalFile(QDir(folder).filePath(dialog.GetTemplateName()))))
        AppMessageBox(parent, u"見積りファイルが起動できません！"_s, QMessageBox::Warning);
}

} // namespace

QByteArray MakeProductCsv(const QList<ListedProduct> &rows)
{
    return EncodeText(ProductRow::Header() + u"\r\n"_s + linesOf(rows, ToSpreadsheetLine));
}

QByteArray MakeVm5File(const EQUIPPLANINFO &plan, const QList<ListedProduct> &rows)
{
    const QString mark = ToCsvLine({u"TESSARO-KT4→Vm5"_s, u"1.00.00"_s});
    return Cp932::encode(mark + u"\r\n"_s + plan.FormatExportFields() + u"\r\n"_s + linesOf(rows, ToCsvLine));
}

void SaveProductCsvWithDialog(const CMultiDoc &board, const CDrawDoc *current, const QString &folder, QWidget *parent)
{
    Afterwards afterwards;
    FileDialogRequest request;
    request.title = u"商品情報出力"_s;
    request.folder = folder;
    request.filters = u"CSVファイル(*.csv)|*.csv||"_s;
    request.sidePanel = makePanel(afterwards);
    const QString path = askForFile(board, request, u".csv"_s, parent);
    if (path.isEmpty())
        return;
    const CDrawDoc *page = nullptr;
    if (board.GetPageCount() - board.GetMasterPageCount() > 1) {
        CSelectDlg pages(parent);
        if (pages.exec() != QDialog::Accepted)
            return;
        if (pages.GetChoice() == CSelectDlg::SelectedPages)
            page = current;
    }
    const QList<ListedProduct> rows = ListProducts(board, page);
    if (rows.isEmpty()) {
        AppMessageBox(parent, u"画像枠が存在しないので、ファイルが作成できません！"_s);
        return;
    }
    const QByteArray csv = MakeProductCsv(rows);
    if (const Result<> written = WriteFile(path, csv); !written) {
        ShowSaveError(parent, written.error(), path);
        return;
    }
    AppMessageBox(parent, u"CSVエクスポートを終了しました"_s);
    if (afterwards.preview)
        CTextPrevDlg(DecodeText(csv), u"CSVエクスポート プレビュー"_s, parent).exec();
    if (afterwards.estimate)
        openEstimate(folder.isEmpty() ? QFileInfo(path).path() : folder, parent);
}

void ExportVm5File(const CMultiDoc &board, const QString &folder, QWidget *parent)
{
    FileDialogRequest request;
    request.title = u"Vm5出力"_s;
    request.folder = folder;
    request.filters = u"Vm5(*.rla)|*.rla||"_s;
    const QString path = askForFile(board, request, u".rla"_s, parent);
    if (path.isEmpty())
        return;
    QList<ListedProduct> rows = ListProducts(board);
    rows.removeIf([](const ListedProduct &row) { return !row.frame->IsEquipmentFrame(); });
    if (rows.isEmpty()) {
        AppMessageBox(parent, u"出力する設備画像枠がありません！"_s);
        return;
    }
    if (const Result<> written = WriteFile(path, MakeVm5File(board.PlanInfo(), rows)); !written)
        ShowSaveError(parent, written.error(), path);
}
