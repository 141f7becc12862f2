/*
 * Turns the board's product list into a CSV table, a table for the partner's program and an .xlsx
 * estimate filled from a form folder. The three Make functions build bytes in memory and show no
 * dialogs; the two functions with dialogs ask for a path, gather the rows through ListProducts,
 * write the bytes and report failures. The rows written to the CSV are handed on to the estimate,
 * so both describe the same state of the board.
 */
#include "editor/equipment/lists/ProductFiles.h"

#include "common/Messages.h"
#include "common/SaveError.h"
#include "editor/dialogs/page/OutputDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/frames/ImageBalloon.h"
#include "platform/Cp932.h"
#include "platform/Csv.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"
#include "platform/ZipWriter.h"

#include <QBuffer>
#include <QCheckBox>
#include <QDate>
#include <QDesktopServices>
#include <QDir>
#include <QDirIterator>
#include <QRegularExpression>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

QString linesOf(const QList<ListedProduct> &rows, const QList<ProductColumn> &columns,
                QString (*toLine)(const QStringList &))
{
    QString text;
    for (const ListedProduct &row : rows) {
        QStringList fields;
        for (const ProductColumn &column : columns)
            fields += column.text(row);
        text += toLine(fields) + u"\r\n"_s;
    }
    return text;
}

// "" when the user cancelled, or no file can be made there.
QString askForFile(const FileDialogRequest &request, QWidget *parent)
{
    // The check comes after the dialog because the user may have left the proposed folder. A
    // refused folder is reported here and then looks like a cancelled dialog to the callers, which
    // just return.
    const QString path = PromptFileName(parent, request);
    if (path.isEmpty() || CanCreateFileInFolder(QFileInfo(path).path()))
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
    // The boxes write through these pointers while the dialog runs, so the Afterwards must outlive
    // it. The lambda copies the pointer, as the list it comes from is gone once the loop ends.
    for (const auto &[text, choice] :
         {std::pair{u"プレビューを表示"_s, &choices.preview}, {u"見積書を開く"_s, &choices.estimate}}) {
        auto *check = new QCheckBox(text);
        QObject::connect(check, &QCheckBox::toggled, check, [choice = choice](bool on) { *choice = on; });
        column->addWidget(check);
    }
    column->addStretch();
    return panel;
}

void openEstimate(const QString &table, const QString &folder, const EQUIPPLANINFO &plan,
                  const QList<ListedProduct> &rows, QWidget *parent)
{
    const QFileInfoList own = QDir(folder).entryInfoList({u"*.xls"_s}, QDir::Files, QDir::Name);
    const QDir forms(Folders::data(u"estimates"_s));
    CEstimateDlg dialog(forms.entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name) + own, parent);
    if (dialog.exec() != QDialog::Accepted)
        return;
    QString path = dialog.GetTemplate();
    // A directory is a form that still has to be filled; a file is one of the folder's own
    // spreadsheets and is opened as it is.
    if (QFileInfo(path).isDir()) {
        const Result<QByteArray> made = MakeEstimate(path, plan, rows);
        // Beside the table of products. An earlier one may have been worked on and stays.
        const QFileInfo file(table);
        // completeBaseName drops just the last suffix: shop.v2.csv leads to shop.v2_見積書.xlsx.
        path = FreePath(file.path() + u'/' + file.completeBaseName() + u"_見積書.xlsx"_s);
        if (ShowSaveFailure(parent, made ? WriteFile(path, *made) : Result<>(made.error()), path))
            return;
    }
    if (!QDesktopServices::openUrl(QUrl::fromLocalFile(path)))
        AppMessageBox(parent, u"見積りファイルが起動できません！"_s, QMessageBox::Warning);
}

// Control characters go, tabs included, but line feeds stay. The brace is replaced after the
// escaping, since the other way round its ampersand would be escaped again and the cell would show
// the code instead of a brace.
QString toXml(QString text)
{
    text.removeIf([](QChar c) { return (c < u' ' && c != u'\n') || c > u'\uFFFD'; }); // a file with these is damaged
    return text.toHtmlEscaped().replace(u'{', u"&#123;"_s); // a name in braces is none of the form's
}

// The lines of an estimate add up to its sum without tax, which is worked out once.
QList<ListedProduct> withRounding(QList<ListedProduct> rows)
{
    // Example: three lines of 11637 stand against a sum of 34910, so missing ends at -1 and a
    // further line of -1 is added. When lines and sum agree, the rows come back unchanged.
    qint64 missing = AddUp(rows).withoutTax;
    for (const ListedProduct &row : std::as_const(rows))
        missing -= row.price.WithoutTax(row.quantity, row.taxRate);
    if (missing)
        rows += ListedProduct{
            {.number = int(rows.size()) + 1, .name = u"端数調整"_s, .price = {0.0, double(missing), {}}}};
    return rows;
}

QString fillForm(QString text, const EQUIPPLANINFO &plan, const QList<ListedProduct> &rows)
{
    // The lookahead keeps the match within one row. Without it the match would begin at the
    // sheet's first row and everything down to the product row would be repeated for each product.
    static const QRegularExpression productRow(u"<row\\b(?:(?!</row>).)*\\{品番\\}.*?</row>"_s,
                                               QRegularExpression::DotMatchesEverythingOption);
    const QRegularExpressionMatch row = productRow.match(text);
    QString products;
    for (const ListedProduct &product : withRounding(rows)) {
        QString line = row.captured();
        for (const ProductColumn &column : ProductColumns()) {
            const QString name = u'{' + QString::fromUtf16(column.name) + u'}', field = column.text(product);
            bool isNumber = false;
            // A field such as 1,800 becomes the number 1800, while a price in words fails to parse
            // and stays text. Columns of kind Text are left out even when they parse, or a product
            // number 007 would turn into 7.
            const qint64 number = QString(field).remove(u',').toLongLong(&isNumber);
            // The name must fill its inline string cell alone for this to match; then the cell
            // becomes a numeric one and the next replace finds nothing there.
            if (isNumber && column.kind != ProductColumn::Text)
                line.replace(u" t=\"inlineStr\"><is><t>%1</t></is>"_s.arg(name), u"><v>%1</v>"_s.arg(number));
            line.replace(name, toXml(field));
        }
        products += line;
    }
    // The captured offsets belong to the text as it was matched, so this has to come before other
    // replacements. Parts without a product row skip it.
    if (row.hasMatch())
        text.replace(row.capturedStart(), row.capturedLength(), products);
    const QString date = plan.texts.value(EQUIPPLANINFO::Date);
    const ProductTotals sum = AddUp(rows); // previews on telephones and in mails calculate nothing
    // Product texts are already in place by now. Their braces were escaped by toXml, so a product
    // called {件名} is not filled in here.
    for (const auto &[name, value] :
         {std::pair{u"{日付}"_s, date.isEmpty() ? QDate::currentDate().toString(u"yyyy/M/d"_s) : date},
          {u"{件名}"_s, plan.texts.value(EQUIPPLANINFO::Subject)},
          {u"{得意先}"_s, plan.GetCustomer()},
          {u"{自社名}"_s, plan.texts.value(EQUIPPLANINFO::OwnCompany)},
          {u"{担当者}"_s, plan.texts.value(EQUIPPLANINFO::Salesperson)},
          {u"{税込合計}"_s, QString::number(sum.withTax)},
          {u"{税抜合計}"_s, QString::number(sum.withoutTax)},
          {u"{消費税}"_s, QString::number(sum.withTax - sum.withoutTax)}})
        EQUIPPLANINFO::FillField(text, name, toXml(value));
    return text;
}

} // namespace

QByteArray MakeProductCsv(const QList<ListedProduct> &rows)
{
    const QList<ProductColumn> columns(ProductColumns().begin(), ProductColumns().end());
    // The header is joined without quotes, so a column name must not hold a comma or a quotation
    // mark.
    QStringList names;
    for (const ProductColumn &column : columns)
        names += QString::fromUtf16(column.name);
    return EncodeText(names.join(u',') + u"\r\n"_s + linesOf(rows, columns, ToSpreadsheetLine));
}

QByteArray MakeVm5File(const EQUIPPLANINFO &plan, QList<ListedProduct> rows, bool *lost)
{
    for (ListedProduct &row : rows) // there, numbers follow the order of the file
        row.mark = QString::number(row.group);
    const QString mark = ToCsvLine({u"TESSARO-KT4→Vm5"_s, u"1.00.00"_s});
    QList<ProductColumn> columns(ProductColumns().begin(), ProductColumns().end());
    columns.removeIf([](const ProductColumn &column) { return !column.isForPartner; });
    return Cp932::encode(mark + u"\r\n"_s + plan.FormatExportFields() + u"\r\n"_s + linesOf(rows, columns, ToCsvLine),
                         lost);
}

Result<QByteArray> MakeEstimate(const QString &form, const EQUIPPLANINFO &plan, const QList<ListedProduct> &rows)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    ZipWriter workbook(buffer);
    // Hidden files are needed, since _rels/.rels counts as hidden on systems that go by the
    // leading dot, and a workbook does not open without it. Each file is treated as UTF-8 text, so
    // a form must not contain binary parts.
    QDirIterator parts(form, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (parts.hasNext()) {
        const QString path = parts.next();
        const Result<QByteArray> part = ReadFile(path);
        if (!part)
            return part.error();
        const QByteArray text = fillForm(QString::fromUtf8(*part), plan, rows).toUtf8();
        if (const Result<> added = workbook.Add(QDir(form).relativeFilePath(path), text); !added)
            return added.error();
    }
    // A ZIP archive ends with its directory, so the buffer is complete only after Finish.
    if (const Result<> finished = workbook.Finish(); !finished)
        return finished.error();
    return buffer.data();
}

void SaveProductCsvWithDialog(const CMultiDoc &board, const CDrawDoc *current, const QString &folder, QWidget *parent)
{
    Afterwards afterwards;
    FileDialogRequest request = MakeOutputRequest(board, folder, u".csv"_s);
    request.title = u"商品情報出力"_s;
    request.filters = u"CSVファイル(*.csv)|*.csv||"_s;
    request.sidePanel = makePanel(afterwards);
    const QString path = askForFile(request, parent);
    if (path.isEmpty())
        return;
    const CDrawDoc *page = nullptr;
    // With a single page besides the masters there is nothing to choose, and page stays null, just
    // as for the other choice in the dialog.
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
    if (ShowSaveFailure(parent, WriteFile(path, csv), path))
        return;
    AppMessageBox(parent, u"CSVエクスポートを終了しました"_s);
    if (afterwards.preview)
        CTextPrevDlg(DecodeText(csv), u"CSVエクスポート プレビュー"_s, parent).exec();
    if (afterwards.estimate)
        openEstimate(path, folder.isEmpty() ? QFileInfo(path).path() : folder, board.PlanInfo(), rows, parent);
}

void ExportVm5File(const CMultiDoc &board, const QString &folder, QWidget *parent)
{
    FileDialogRequest request = MakeOutputRequest(board, folder, u".rla"_s);
    request.title = u"Vm5出力"_s;
    request.filters = u"Vm5(*.rla)|*.rla||"_s;
    const QString path = askForFile(request, parent);
    if (path.isEmpty())
        return;
    QList<ListedProduct> rows = ListProducts(board);
    rows.removeIf([](const ListedProduct &row) { return !row.frame->IsEquipmentFrame(); });
    if (rows.isEmpty()) {
        AppMessageBox(parent, u"出力する設備画像枠がありません！"_s);
        return;
    }
    bool lost = false;
    // The content is made inside this condition, so lost is set before it is read. After a failed
    // write the user has already had a message, and the one about lost characters is left out.
    if (!ShowSaveFailure(parent, WriteFile(path, MakeVm5File(board.PlanInfo(), rows, &lost)), path) && lost)
        AppMessageBox(parent, u"Vm5で使えない文字は「?」になりました。出力したファイルを確認してください。"_s);
}
