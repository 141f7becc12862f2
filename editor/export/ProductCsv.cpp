#include "editor/export/ProductCsv.h"

#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/SaveError.h"
#include "editor/dialogs/page/OutputDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/frames/ProductText.h"
#include "platform/Cp932.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QCheckBox>
#include <QDesktopServices>
#include <QDir>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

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

QByteArray MakeProductCsv(const CDrawObjList &frames)
{
    QString text = ProductRow::Header() + u"\r\n"_s;
    int number = 0;
    for (const CDrawObj *object : frames) {
        if (const auto *frame = dynamic_cast<const CImageBalloon *>(object))
            text += ToCsvLine(GetProductRow(*frame, ++number).GetFields()) + u"\r\n"_s;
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
