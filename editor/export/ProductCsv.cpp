#include "editor/export/ProductCsv.h"

#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/SaveError.h"
#include "editor/dialogs/page/OutputDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/text/PartsTables.h"
#include "platform/Cp932.h"
#include "platform/Paths.h"
#include "platform/Text.h"
#include "platform/WriteFile.h"

#include <QCheckBox>
#include <QDesktopServices>
#include <QDir>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

const QString header = u"部品ID,区分,メーカー名,品番,品名,部屋名,数量,税込単価,税抜単価,税込価格,税抜価格"_s;
const QString openPrice = u"オープン価格"_s;

// Price excluding tax: nothing is known about it when the other one is open.
QString netPrice(const QString &gross, const QString &net, int n)
{
    return gross == openPrice ? openPrice : MultiplyPriceText(net, n);
}

QString productRow(const CImageBalloon &frame, int number)
{
    const CImageGuideInfo &info = frame.GetGuideInfo();
    const auto value = [&](const QString &key, const QString &caption) {
        const QString text = info.GetValue(key);
        return text.isEmpty() ? caption : text;
    };
    QString mark, room;
    int quantity = 1;
    if (const auto *box = dynamic_cast<const CImageGuideBox *>(&frame)) {
        const CEquipInfo &equipment = box->GetEquipInfo();
        mark = equipment.markNumber < 0 ? QString() : QString::number(equipment.markNumber);
        room = equipment.roomName;
        if (const CImageGuideBoxCombine *more = box->GetCombination())
            quantity += int(more->members.size());
    }
    const QString gross = value(u"価格"_s, frame.GetPriceText()), net = value(u"単位"_s, frame.GetUnit());
    QStringList fields{QString::number(number),
                       mark,
                       value(u"メーカー名"_s, frame.GetMakerName()),
                       value(u"品番"_s, frame.GetPartNumber()),
                       value(u"品名"_s, frame.GetProductName()),
                       room,
                       QString::number(quantity),
                       MultiplyPriceText(gross, 1),
                       netPrice(gross, net, 1),
                       MultiplyPriceText(gross, quantity),
                       netPrice(gross, net, quantity)};
    fields.replaceInStrings(u"\""_s, u"\"\""_s);
    QString row = u'"' + fields.join(u"\",\""_s) + u'"';
    return row.remove(u"\n\r"_s).remove(u'\n').replace(u'\r', u' ');
}

// What happens with the table once it is written.
class AfterwardsPanel : public QWidget
{
public:
    AfterwardsPanel() : m_preview(new QCheckBox(u"プレビューを表示"_s)), m_estimate(new QCheckBox(u"見積書を開く"_s))
    {
        auto *column = new QVBoxLayout(this);
        column->addWidget(m_preview);
        column->addWidget(m_estimate);
        column->addStretch();
    }
    bool WithPreview() const { return m_preview->isChecked(); }
    bool WithEstimate() const { return m_estimate->isChecked(); }

private:
    QCheckBox *m_preview, *m_estimate;
};

void openEstimate(const QString &folder, QWidget *parent)
{
    CEstimateDlg dialog(folder, parent);
    if (dialog.exec() != QDialog::Accepted)
        return;
    if (!QDesktopServices::openUrl(QUrl::fromLocalFile(QDir(folder).filePath(dialog.GetTemplateName()))))
        AppMessageBox(parent, u"見積りファイルが起動できません！"_s, QMessageBox::Warning);
}

} // namespace

QString MultiplyPriceText(const QString &price, int n)
{
    if (price.isEmpty() || price == openPrice)
        return price;
    return FormatIntWithCommas(AmountOf(price) * n);
}

QByteArray MakeProductCsv(const CDrawObjList &frames)
{
    QString text = header + u"\r\n"_s;
    int number = 0;
    for (const CDrawObj *object : frames) {
        if (const auto *frame = dynamic_cast<const CImageBalloon *>(object))
            text += productRow(*frame, ++number) + u"\r\n"_s;
    }
    return Cp932::encode(text);
}

void SaveProductCsvWithDialog(const CMultiDoc &board, const CDrawDoc *current, const QString &folder, QWidget *parent)
{
    auto *afterwards = new AfterwardsPanel;
    FileDialogRequest request;
    request.save = true;
    request.title = u"商品情報出力"_s;
    request.folder = folder;
    request.name = QFileInfo(board.GetTitle()).completeBaseName() + u".csv"_s;
    request.filters = u"CSVファイル(*.csv)|*.csv||"_s;
    request.sidePanel = afterwards;
    CFileDlg dialog(parent, request);
    if (dialog.exec() != QDialog::Accepted)
        return;
    const QString path = dialog.GetPathName();
    if (!CanCreateFileInFolder(QFileInfo(path).path())) {
        AppMessageBox(parent, u"このディレクトリに保存するアクセス許可がありません。"_s, QMessageBox::Warning);
        return;
    }
    CDrawObjList frames = board.CollectProductObjects();
    if (board.GetPageCount() - board.GetMasterPageCount() > 1) {
        CSelectDlg pages(parent);
        if (pages.exec() != QDialog::Accepted)
            return;
        if (pages.GetChoice() == CSelectDlg::SelectedPages)
            frames.removeIf([current](const CDrawObj *frame) { return frame->GetDocument() != current; });
    }
    if (frames.isEmpty()) {
        AppMessageBox(parent, u"画像枠が存在しないので、ファイルが作成できません！"_s);
        return;
    }
    const QByteArray csv = MakeProductCsv(frames);
    if (const Result<> written = WriteFile(path, csv); !written) {
        ShowSaveError(parent, written.error(), path);
        return;
    }
    AppMessageBox(parent, u"CSVエクスポートを終了しました"_s);
    if (afterwards->WithPreview())
        CTextPrevDlg(Cp932::decode(csv), u"CSVエクスポート プレビュー"_s, parent).exec();
    if (afterwards->WithEstimate())
        openEstimate(folder.isEmpty() ? QFileInfo(path).path() : folder, parent);
}
