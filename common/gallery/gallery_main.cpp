// Shows every control that the programs share, to look at them and to try them.
//   gallery                       opens the window
//   gallery --shot FILE [LOOK]    writes a picture of each page (FILE gets the page's number) and ends
#include "common/ColorButton.h"
#include "common/Combos.h"
#include "common/Dialog2.h"
#include "common/FileDialog.h"
#include "common/ListCtrlEx.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NameEdit.h"
#include "common/NumEdit.h"
#include "common/PictureBox.h"
#include "common/ProgressDlg.h"
#include "common/StatusProgress.h"
#include "common/ThumbnailCtrl.h"
#include "platform/Folders.h"

#include <QApplication>
#include <QTest>
#include <QtWidgets>

using namespace Qt::StringLiterals;

namespace {

QWidget *standardPage()
{
    auto *page = new QWidget;
    auto *grid = new QHBoxLayout(page);
    auto *left = new QGroupBox(u"作成サイズ"_s);
    auto *form = new QFormLayout(left);
    form->addRow(u"ファイル名(&N):"_s, new QLineEdit(u"新規画像"_s));
    auto *printers = new QComboBox;
    printers->addItems({u"PDF に保存"_s, u"営業部 A3 カラー"_s});
    form->addRow(u"プリンタ名(&P):"_s, printers);
    auto *paper = new CTypedCombo;
    paper->addItem(u"A3 297.0 × 420.0 [mm]"_s);
    form->addRow(u"用紙(&A):"_s, paper);
    auto *row = new QHBoxLayout;
    auto *tall = new QRadioButton(u"縦(&T)"_s);
    auto *wide = new QRadioButton(u"横(&L)"_s);
    wide->setChecked(true);
    row->addWidget(tall);
    row->addWidget(wide);
    row->addStretch();
    form->addRow(u"用紙方向:"_s, row);
    auto *width = new QDoubleSpinBox;
    width->setRange(0, 2000);
    width->setValue(420);
    width->setSuffix(u" mm"_s);
    form->addRow(u"幅:"_s, width);
    auto *off = new QDoubleSpinBox;
    off->setEnabled(false);
    form->addRow(u"高さ:"_s, off);
    auto *slider = new QSlider(Qt::Horizontal);
    slider->setValue(40);
    form->addRow(u"透明度:"_s, slider);
    auto *bar = new QProgressBar;
    bar->setValue(62);
    form->addRow(u"進行:"_s, bar);
    grid->addWidget(left, 1);

    auto *right = new QVBoxLayout;
    auto *tabs = new QTabWidget;
    auto *first = new QWidget;
    auto *boxes = new QVBoxLayout(first);
    for (int i = 0; i < 3; ++i) {
        auto *box = new QCheckBox(QStringList{u"縦横比を固定する(&K)"_s, u"影を付ける(&S)"_s, u"印刷しない(&P)"_s}[i]);
        box->setTristate(i == 2);
        box->setCheckState(Qt::CheckState(i == 0 ? 2 : i == 1 ? 0 : 1));
        boxes->addWidget(box);
    }
    auto *disabled = new QCheckBox(u"選択できない項目"_s);
    disabled->setEnabled(false);
    boxes->addWidget(disabled);
    boxes->addStretch();
    tabs->addTab(first, u"表示"_s);
    tabs->addTab(new QWidget, u"線と塗り"_s);
    tabs->addTab(new QWidget, u"文字"_s);
    right->addWidget(tabs);
    auto *table = new QTableWidget(4, 3);
    table->setHorizontalHeaderLabels({u"品名"_s, u"品番"_s, u"価格"_s});
    table->verticalHeader()->hide();
    for (int r = 0; r < 4; ++r)
        for (int c = 0; c < 3; ++c)
            table->setItem(r, c,
                           new QTableWidgetItem(QStringList{u"ペンダントライト"_s, u"LP-2045W"_s, u"￥38,500"_s}[c]));
    table->setCurrentCell(1, 0);
    right->addWidget(table);
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel | QDialogButtonBox::Apply);
    right->addWidget(buttons);
    grid->addLayout(right, 1);
    return page;
}

QGroupBox *group(const QString &title, QLayout *content)
{
    auto *box = new QGroupBox(title);
    box->setLayout(content);
    return box;
}

// A save dialog with options at its side, and an open dialog with a preview.
FileDialogRequest saveRequest()
{
    FileDialogRequest request;
    request.save = true;
    request.title = u"画像として保存"_s;
    request.folder = Folders::data();
    request.name = u"リビング照明プラン"_s;
    request.filters = u"PNG(*.png)|*.png|JPEG(*.jpg)|*.jpg;*.jpeg|PDF(*.pdf)|*.pdf||"_s;
    auto *panel = new QGroupBox(u"画像"_s);
    auto *form = new QFormLayout(panel);
    auto *resolution = new CNumEdit({36, 1200}, u"dpi"_s);
    resolution->SetValue(150);
    form->addRow(u"解像度(&R):"_s, resolution);
    form->addRow(new QRadioButton(u"非可逆(&L)"_s));
    form->addRow(new QRadioButton(u"可逆(&K)"_s));
    request.sidePanel = panel;
    return request;
}

FileDialogRequest openRequest()
{
    FileDialogRequest request;
    request.title = u"画像を開く"_s;
    request.folder = Folders::data(u"icons"_s);
    request.filters = u"利用可能なすべての形式(*.svg,*.png,*.jpg)|*.svg;*.png;*.jpg||"_s;
    request.preview = [](const QString &path, QSize size) {
        QImageReader reader(path);
        reader.setScaledSize(reader.size().scaled(size, Qt::KeepAspectRatio));
        return reader.read();
    };
    return request;
}

QWidget *editPage(StatusProgress *progress)
{
    auto *page = new QWidget;
    auto *columns = new QHBoxLayout(page);
    columns->setSpacing(Space::around);

    auto *numbers = new QFormLayout;
    const auto number = [&](const QString &label, double value, double low, double high, int decimals,
                            const QString &unit) {
        auto *edit = new CNumEdit({low, high, decimals}, unit);
        edit->SetStep(decimals ? 0.5 : 1);
        edit->SetValue(value);
        numbers->addRow(label, edit);
        return edit;
    };
    number(u"幅(&W):"_s, 420, 1, 2000, 1, u"mm"_s);
    number(u"線の太さ(&L):"_s, 0.75, 0, 24, 2, u"mm"_s);
    number(u"角度(&A):"_s, -15, -360, 360, 1, u"°"_s);
    number(u"数量(&Q):"_s, 12, 0, 999, 0, u"個"_s);
    number(u"透明度(&T):"_s, 30, 0, 100, 0, u"%"_s)->setEnabled(false);
    auto *differ = number(u"高さ(&H):"_s, 0, 0, 2000, 1, u"mm"_s);
    differ->Clear();
    auto *name = new CQXCharEdit;
    name->SetFileName(true);
    name->setPlaceholderText(u"ファイル名に使える文字"_s);
    numbers->addRow(u"名前(&N):"_s, name);
    auto *check = new QPushButton(u"入力の確認"_s);
    QObject::connect(check, &QPushButton::clicked, page, [=] {
        if (SettleNumbers(*page) && name->Validate())
            AppMessageBox(page, u"入力は正しいです。"_s);
    });
    numbers->addRow(QString(), check);
    columns->addWidget(group(u"数値と名前"_s, numbers));

    auto *colors = new QFormLayout;
    auto *fill = new CColorItemButton;
    fill->SetDocumentColors({QColor(0x2f, 0x48, 0x58), QColor(0xd9, 0x82, 0x2b), QColor(0xfa, 0xf8, 0xf4)});
    colors->addRow(u"塗りつぶし(&F):"_s, fill);
    auto *mixed = new CColorItemButton;
    mixed->SetMixed(true);
    colors->addRow(u"線（混在）:"_s, mixed);
    auto *off = new CColorItemButton;
    off->setEnabled(false);
    colors->addRow(u"影（使用不可）:"_s, off);
    auto *grid = new CColorPopupEx(page); // as it opens, for the eye
    grid->AddEntry(u"塗りつぶしなし"_s);
    grid->SetColor(QColor(0, 0xFF, 0));
    grid->setWindowFlags(Qt::Widget);
    grid->setAttribute(Qt::WA_TransparentForMouseEvents);
    colors->addRow(grid);
    grid->show();
    columns->addWidget(group(u"色"_s, colors));

    auto *work = new QVBoxLayout;
    const auto button = [&](const QString &text, auto action) {
        auto *made = new QPushButton(text);
        QObject::connect(made, &QPushButton::clicked, page, action);
        work->addWidget(made);
    };
    button(u"処理中ウィンドウ(&P)"_s, [page] {
        CProgressDlg dialog(page->window(), u"データを保存中"_s);
        dialog.Start();
        for (int i = 0; i < 60 && dialog(i, 60); ++i)
            QThread::msleep(40);
    });
    button(u"ステータスバーの進行(&S)"_s, [progress] {
        StatusWork work(*progress, u"画像を登録中"_s, 50);
        for (int i = 0; i < 50 && work.Set(i); ++i)
            QThread::msleep(40);
    });
    button(u"メッセージ(&M)"_s, [page] { ShowError(page, ErrorCode::CannotWrite); });
    button(u"上書きの確認(&O)"_s, [page] { ConfirmOverwrite(page, QCoreApplication::applicationFilePath()); });
    button(u"保存の確認(&V)"_s, [page] { AskToSave(page, u"リビング照明プラン.dmt"_s); });
    button(u"保存ダイアログ(&D)"_s, [page] { PromptFileName(page, saveRequest()); });
    button(u"開くダイアログ(&E)"_s, [page] { PromptFileName(page, openRequest()); });
    button(u"フォルダの選択(&F)"_s,
           [page] { BrowseForFolder(page, {}, {}, u"キャビネットを作成するフォルダを選択してください。"_s); });
    work->addStretch();
    columns->addWidget(group(u"処理とメッセージ"_s, work));
    return page;
}

// A picture of a lamp before a wall, in the colours of a catalogue.
QImage sample(int number)
{
    static const QRgb walls[][2] = {
        {0xffe9dfd2, 0xffc9a97c}, {0xffd9e4ec, 0xff92b3c4}, {0xffe6dad5, 0xffb8a090}, {0xffe0e6dc, 0xffa4b493}};
    const auto &[light, dark] = walls[number % 4];
    QImage image(320, number % 5 == 4 ? 400 : 240, QImage::Format_RGB32);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    QLinearGradient wall(0, 0, image.width(), image.height());
    wall.setColorAt(0, QColor(light));
    wall.setColorAt(1, QColor(dark));
    p.fillRect(image.rect(), wall);
    p.setPen(QPen(QColor(60, 50, 40, 180), 5));
    p.drawLine(160, 0, 160, 90);
    p.setPen(Qt::NoPen);
    p.setBrush(QColor(255, 250, 240, 200));
    if (number % 3 == 0)
        p.drawEllipse(QPoint(160, 120), 80, 34);
    else if (number % 3 == 1)
        p.drawRoundedRect(80, 90, 160, 60, 20, 20);
    else
        p.drawPolygon(QPolygon({{110, 90}, {210, 90}, {250, 160}, {70, 160}}));
    return image;
}

QWidget *listPage()
{
    auto *page = new QWidget;
    auto *columns = new QHBoxLayout(page);
    columns->setSpacing(Space::around);

    auto *grid = new CThumbnailCtrl;
    grid->SetRearrangeable(true);
    grid->setSelectionMode(QAbstractItemView::ExtendedSelection);
    const QStringList names = {u"LP-2045W"_s, u"DL-118"_s, u"CH-730"_s, u"キッチンライト KL-902 昼白色.jpg"_s,
                               u"BR-310"_s,   u"SP-55"_s,  u"ST-12"_s,  u"FL-808"_s,
                               u"LP-2050"_s,  u"DL-220"_s};
    for (int i = 0; i < names.size(); ++i)
        grid->AddItem({{}, names[i], sample(i), i});
    grid->SelectItem(1);
    columns->addWidget(grid, 3);

    auto *right = new QVBoxLayout;
    auto *list = new CListCtrlEx;
    list->SetColumns({u"発注"_s, u"品名"_s, u"部屋"_s, u"数量"_s, u"納期"_s});
    list->SetColumnKind(0, CListCtrlEx::Kind::Check);
    list->SetColumnKind(1, CListCtrlEx::Kind::Text);
    list->SetColumnKind(2, CListCtrlEx::Kind::List);
    list->SetColumnKind(3, CListCtrlEx::Kind::Text);
    list->SetColumnKind(4, CListCtrlEx::Kind::Date);
    list->SetColumnSort(1, CListCtrlEx::Sort::Text);
    list->SetColumnSort(3, CListCtrlEx::Sort::Integer);
    list->SetChoices([](int, int) { return QStringList{u"リビング"_s, u"ダイニング"_s, u"キッチン"_s, u"寝室"_s}; });
    list->AddRow({{}, u"ペンダントライト"_s, u"リビング"_s, u"2"_s, u"2027/01/20"_s});
    list->AddRow({{}, u"ダウンライト"_s, u"リビング"_s, u"16"_s, u"2027/01/20"_s});
    list->AddRow({{}, u"シャンデリア"_s, u"ダイニング"_s, u"1"_s, u"2027/02/03"_s});
    list->AddRow({{}, u"キッチンライト"_s, u"キッチン"_s, u"1"_s, {}});
    for (int row = 0; row < 4; ++row)
        list->SetCheck(row, 0, row < 2);
    for (const auto &[column, width] : {std::pair(0, 44), std::pair(1, 130), std::pair(2, 90), std::pair(3, 56)})
        list->setColumnWidth(column, width);
    list->SelectItem(1);
    right->addWidget(list, 2);

    auto *form = new QFormLayout;
    form->addRow(u"書体(&F):"_s, new CFontCombo);
    auto *lines = new QHBoxLayout;
    auto *width = new CLineWidthCombo;
    width->SetValue(0.75);
    lines->addWidget(width);
    lines->addWidget(new CLineStyleCombo);
    auto *ends = new CLineTermCombo;
    lines->addWidget(ends);
    form->addRow(u"線:"_s, lines);
    auto *heads = new QHBoxLayout;
    for (const auto end : {CTermCombo::Start, CTermCombo::Finish}) {
        auto *combo = new CTermCombo(end);
        combo->setCurrentIndex(end == CTermCombo::Start ? 5 : 3);
        heads->addWidget(combo);
    }
    heads->addStretch();
    form->addRow(u"矢印:"_s, heads);
    auto *choices = new QHBoxLayout;
    auto *group = new QButtonGroup(page);
    for (int i = 0; i < 4; ++i) {
        auto *choice = new CBmpStatic;
        i == 0 ? choice->SetColor(QColor(0x2f, 0x6f, 0x8f)) : choice->SetBitmap(sample(i));
        choice->SetState(i == 1);
        group->addButton(choice);
        choices->addWidget(choice);
    }
    choices->addStretch();
    form->addRow(u"塗り:"_s, choices);
    right->addLayout(form);
    columns->addLayout(right, 4);
    return page;
}

// Every icon at the three sizes that the programs use, with its name.
class IconSheet : public QWidget
{
public:
    IconSheet()
    {
        for (const QFileInfo &icon : QDir(Folders::data(u"icons"_s)).entryInfoList({u"*.svg"_s}))
            m_names << icon.completeBaseName();
        setMinimumSize(cellWidth * columns, cellHeight * int((m_names.size() + columns - 1) / columns));
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter p(this);
        for (int i = 0; i < m_names.size(); ++i) {
            const QPoint at(i % columns * cellWidth, i / columns * cellHeight);
            const QIcon icon = Icon(m_names[i]);
            icon.paint(&p, {at + QPoint(8, 4), QSize(32, 32)});
            icon.paint(&p, {at + QPoint(48, 10), QSize(20, 20)});
            icon.paint(&p, {at + QPoint(76, 12), QSize(16, 16)});
            p.setPen(lookColours().softText);
            p.drawText(QRect(at + QPoint(6, 38), QSize(cellWidth - 8, 16)), Qt::AlignLeft,
                       p.fontMetrics().elidedText(m_names[i], Qt::ElideMiddle, cellWidth - 10));
        }
    }

private:
    static constexpr int cellWidth = 124, cellHeight = 62, columns = 12;
    QStringList m_names;
};

QWidget *iconPage()
{
    auto *area = new QScrollArea;
    area->setWidget(new IconSheet);
    return area;
}

// Windows in a window, a tree and texts.
QWidget *windowPage()
{
    auto *page = new QWidget;
    auto *columns = new QHBoxLayout(page);
    columns->setSpacing(Space::around);
    auto *tree = new QTreeWidget;
    tree->setHeaderHidden(true);
    auto *cabinet = new QTreeWidgetItem(tree, {u"住宅設備 2027"_s});
    cabinet->setIcon(0, Icon(u"cabinet"_s));
    for (const QString &name : {u"照明"_s, u"キッチン"_s, u"外構"_s}) {
        auto *album = new QTreeWidgetItem(cabinet, {name});
        album->setIcon(0, Icon(u"album"_s));
        for (const QString &part : {u"ペンダント"_s, u"ダウンライト"_s})
            if (name == u"照明")
                new QTreeWidgetItem(album, {part});
    }
    auto *dustbin = new QTreeWidgetItem(tree, {u"ゴミ箱"_s});
    dustbin->setIcon(0, Icon(u"dustbin"_s));
    tree->expandAll();
    tree->setCurrentItem(cabinet->child(0));
    columns->addWidget(tree, 1);

    auto *area = new QMdiArea;
    area->setBackground(lookColours().desk);
    for (const QString &title : {u"外観イメージ.kvc"_s, u"リビング照明プラン.dmt"_s}) {
        auto *text = new QPlainTextEdit(
            u"床はナチュラルオーク、壁は白のクロス。\n照明は電球色でそろえ、\nダイニングはペンダントライトを中心に。"_s);
        auto *window = area->addSubWindow(text);
        window->setWindowTitle(title);
        window->setWindowIcon(Icon(u"program-editor"_s));
        window->resize(340, 200);
    }
    columns->addWidget(area, 3);
    return page;
}

class Gallery : public QMainWindow
{
public:
    Gallery()
    {
        setWindowTitle(u"部品一覧"_s);
        auto *file = menuBar()->addMenu(u"ファイル(&F)"_s);
        file->addAction(Icon(u"open"_s), u"開く(&O)..."_s, QKeySequence::Open, this, [] {});
        auto *view = menuBar()->addMenu(u"表示(&V)"_s);
        auto *group = new QActionGroup(this);
        for (int i = 0; i < lookCount; ++i) {
            QAction *action = view->addAction(u"外観 &%1"_s.arg(i + 1));
            action->setCheckable(true);
            action->setChecked(Look(i) == currentLook());
            group->addAction(action);
            connect(action, &QAction::triggered, this, [i] { applyLook(Look(i)); });
        }
        auto *bar = addToolBar(u"標準"_s);
        bar->addAction(Icon(u"open"_s), u"開く"_s);
        bar->addSeparator();
        bar->addWidget(new QLabel(u"位置"_s));
        bar->addWidget(new QDoubleSpinBox);
        auto *dock = new QDockWidget(u"ページ"_s);
        auto *pages = new QListWidget;
        pages->addItems({u"1 照明プラン"_s, u"2 仕様一覧"_s, u"3 外観イメージ"_s});
        pages->setCurrentRow(0);
        dock->setWidget(pages);
        addDockWidget(Qt::LeftDockWidgetArea, dock);
        m_pages = new QTabWidget;
        m_pages->addTab(standardPage(), u"標準の部品"_s);
        m_pages->addTab(editPage(new StatusProgress(statusBar())), u"入力と色"_s);
        m_pages->addTab(listPage(), u"一覧と選択"_s);
        m_pages->addTab(windowPage(), u"ウィンドウと木"_s);
        m_pages->addTab(iconPage(), u"アイコン"_s);
        setCentralWidget(m_pages);
        statusBar()->showMessage(u"部品を選んで試してください"_s);
        resize(1100, 680);
    }
    QTabWidget *m_pages;
};

} // namespace

int main(int argc, char **argv)
{
    QApplication app(argc, argv);
    const QStringList words = app.arguments();
    applyLook(Look(std::clamp(words.value(3, u"5"_s).toInt(), 0, lookCount - 1)));
    Gallery window;
    window.show();
    if (words.value(1) != u"--shot")
        return app.exec();
    const QFileInfo file(words.value(2, u"gallery.png"_s));
    for (int i = 0; i < window.m_pages->count(); ++i) {
        window.m_pages->setCurrentIndex(i);
        QCoreApplication::processEvents();
        window.grab().save(file.path() + u'/' + file.completeBaseName() + QString::number(i + 1) + u".png"_s);
    }
    const auto shoot = [&](QWidget *widget, const QString &name) {
        widget->show();
        QTest::qWait(200);
        widget->grab().save(file.path() + u'/' + file.completeBaseName() + u'-' + name + u".png"_s);
        widget->close();
    };
    CFileDlg save(&window, saveRequest()), open(&window, openRequest());
    shoot(&save, u"save"_s);
    open.selectFile(u"album.svg"_s);
    shoot(&open, u"open"_s);
    CProgressDlg progress(&window, u"データを保存中"_s);
    progress(40, 100);
    shoot(&progress, u"progress"_s);
    QMessageBox box(QMessageBox::Warning, u"部品一覧"_s, GetMessageByCode(14)->text + u"\n\n(コード : 14)"_s,
                    QMessageBox::Ok | QMessageBox::Cancel, &window);
    shoot(&box, u"message"_s);
    QMenu menu(&window);
    menu.addAction(Icon(u"new"_s), u"新規作成(&N)..."_s, QKeySequence::New, &window, [] {});
    menu.addAction(Icon(u"open"_s), u"開く(&O)..."_s, QKeySequence::Open, &window, [] {});
    menu.addSeparator();
    QAction *ticked = menu.addAction(u"ルーラー(&R)"_s);
    ticked->setCheckable(true);
    ticked->setChecked(true);
    menu.addAction(u"印刷(&P)..."_s)->setEnabled(false);
    menu.addMenu(u"整列(&A)"_s)->setIcon(Icon(u"align-left"_s));
    menu.setActiveAction(ticked);
    shoot(&menu, u"menu"_s);
    IconSheet icons;
    icons.resize(icons.minimumSize());
    icons.grab().save(file.path() + u'/' + file.completeBaseName() + u"-icons.png"_s);
    return 0;
}
