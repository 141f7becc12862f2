// Shows every control that the programs share, to look at them and to try them.
//   gallery                       opens the window
//   gallery --shot FILE [LOOK]    writes a picture of each page (FILE gets the page's number) and ends
#include "common/ColorButton.h"
#include "common/Combos.h"
#include "common/Dialog2.h"
#include "common/DialogParts.h"
#include "common/Edits.h"
#include "common/FileDialog.h"
#include "common/ListCtrlEx.h"
#include "common/Look.h"
#include "common/Messages.h"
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

// Lays the parts in one row on a fresh page. The layout makes the page their parent, so they are
// deleted with it; the page itself has no parent until the caller puts it into a layout, a tab or
// a group.
QWidget *beside(const QList<QWidget *> &parts)
{
    auto *page = new QWidget;
    auto *row = new QHBoxLayout(page);
    row->setContentsMargins({});
    row->setSpacing(Space::around);
    for (QWidget *part : parts)
        row->addWidget(part);
    return page;
}

// Returns the widget with its own type, so that a new one can be disabled in the middle of a list
// of fields.
template <class Widget>
Widget *disabled(Widget *widget)
{
    widget->setEnabled(false);
    return widget;
}

// What the look draws of Qt's own controls.
QWidget *standardPage()
{
    auto *combo = new QComboBox;
    combo->addItems({u"PDF に保存"_s, u"営業部 A3 カラー"_s});
    auto *paper = new CTypedCombo;
    paper->addItem(u"A3 297.0 × 420.0 [mm]"_s);
    auto *wide = new QRadioButton(u"横(&L)"_s);
    wide->setChecked(true);
    auto *slider = new QSlider(Qt::Horizontal);
    slider->setValue(40);
    auto *bar = new QProgressBar;
    bar->setValue(62);
    auto *boxes = new QWidget;
    MakeColumn(boxes);
    // Setting PartiallyChecked also makes that box a three-state one, so that clicks can bring the
    // third state back.
    for (const auto &[state, text] :
         {std::pair(Qt::Checked, u"縦横比を固定する(&K)"_s), std::pair(Qt::Unchecked, u"影を付ける(&S)"_s),
          std::pair(Qt::PartiallyChecked, u"印刷しない(&P)"_s)}) {
        auto *box = new QCheckBox(text);
        box->setCheckState(state);
        boxes->layout()->addWidget(box);
    }
    boxes->layout()->addWidget(disabled(new QCheckBox(u"選択できない項目"_s)));
    auto *tabs = new QTabWidget;
    tabs->addTab(boxes, u"表示"_s);
    tabs->addTab(new QWidget, u"線と塗り"_s);

    auto *tree = new QTreeWidget;
    tree->setHeaderLabels({u"品名"_s, u"品番"_s});
    auto *cabinet = new QTreeWidgetItem(tree, {u"住宅設備 2027"_s});
    cabinet->setIcon(0, Icon(u"cabinet"_s));
    for (const QString &name : {u"照明"_s, u"キッチン"_s, u"外構"_s})
        (new QTreeWidgetItem(cabinet, {name, u"LP-2045W"_s}))->setIcon(0, Icon(u"album"_s));
    tree->expandAll();
    // Selects the first product, so that the page shows a marked row without a click. The items
    // have to exist by then, as child(0) is null in an empty branch.
    tree->setCurrentItem(cabinet->child(0));
    auto *area = new QMdiArea;
    // The colour is taken from the look in force while the page is built, so applyLook has to run
    // before this page exists; main keeps to that order.
    area->setBackground(lookColours().desk);
    for (const QString &title : {u"外観イメージ.kvc"_s, u"リビング照明プラン.dmt"_s}) {
        // addSubWindow wraps the editor in a frame and returns the frame; the title and the icon
        // below belong to that frame, not to the text field.
        auto *window = area->addSubWindow(new QPlainTextEdit(u"床はナチュラルオーク、壁は白のクロス。"_s));
        window->setWindowTitle(title);
        window->setWindowIcon(Icon(u"program-editor"_s));
    }

    auto *page = new QWidget;
    MakeColumn(
        page, {beside({MakeFieldGroup(u"作成サイズ"_s, {{u"ファイル名(&N):"_s, new QLineEdit(u"新規画像"_s)},
                                                        {u"プリンタ名(&P):"_s, combo},
                                                        {u"用紙(&A):"_s, paper},
                                                        {u"用紙方向:"_s, beside({new QRadioButton(u"縦(&T)"_s), wide})},
                                                        {u"幅:"_s, new QDoubleSpinBox},
                                                        {u"高さ:"_s, disabled(new QDoubleSpinBox)},
                                                        {u"透明度:"_s, slider},
                                                        {u"進行:"_s, bar}}),
                       tabs}),
               beside({tree, area})});
    return page;
}

// A save dialog with options at its side, and an open dialog with a preview.
FileDialogRequest saveRequest()
{
    FileDialogRequest request;
    request.save = true;
    request.title = u"画像として保存"_s;
    request.folder = Folders::data();
    request.name = u"リビング照明プラン"_s;
    // Names and patterns alternate between bars, semicolons part the patterns of one entry, and
    // two bars end the list.
    request.filters = u"PNG(*.png)|*.png|JPEG(*.jpg)|*.jpg;*.jpeg|PDF(*.pdf)|*.pdf||"_s;
    // Each call makes a new panel, because a widget can sit in one parent only and the request is
    // asked for both by a button and by main.
    auto *panel = new QGroupBox(u"画像"_s);
    auto *form = new QFormLayout(panel);
    auto *resolution = new CNumEdit({36, 1200}, u"dpi"_s);
    resolution->SetValue(150);
    form->addRow(u"解像度(&R):"_s, resolution);
    // The two radio buttons share the panel as parent, so Qt lets just one of them be on; neither
    // is at the start.
    form->addRow(new QRadioButton(u"非可逆(&L)"_s));
    form->addRow(new QRadioButton(u"可逆(&K)"_s));
    request.sidePanel = panel;
    return request;
}

FileDialogRequest openRequest()
{
    FileDialogRequest request{.title = u"画像を開く"_s, .folder = Folders::data(u"icons"_s)};
    request.filters = u"利用可能なすべての形式(*.svg,*.png,*.jpg)|*.svg;*.png;*.jpg||"_s;
    // The size is read from the head of the file and fitted into the space before the picture is
    // decoded: 320 × 240 in a space of 200 × 200 gives 200 × 150. A file that can't be read ends
    // as a null image.
    request.preview = [](const QString &path, QSize size) {
        QImageReader reader(path);
        reader.setScaledSize(reader.size().scaled(size, Qt::KeepAspectRatio));
        return reader.read();
    };
    return request;
}

// Builds the fields, the colour controls and a column of buttons that try out dialogs and
// progress. The progress is used at a later click, not here, so it has to live as long as the
// page.
QWidget *editPage(StatusProgress *progress)
{
    const auto number = [](double value, const NumberRule &limits, const QString &unit) {
        auto *edit = new CNumEdit(limits, unit);
        edit->SetValue(value);
        return edit;
    };
    auto *differ = number(0, {0, 2000, 1}, u"mm"_s);
    // Clearing has to follow the helper, which sets a value in each field it makes; the other way
    // round the 0 would stand there again.
    differ->Clear();
    auto *name = new CQXCharEdit;
    name->SetFileName(true);
    auto *check = new QPushButton(u"入力の確認"_s);
    auto *numbers = MakeFieldGroup(u"数値と名前"_s, {{u"幅(&W):"_s, number(420, {1, 2000, 1}, u"mm"_s)},
                                                     {u"線の太さ(&L):"_s, number(0.75, {0, 24, 2}, u"mm"_s)},
                                                     {u"角度(&A):"_s, number(-15, {-360, 360, 1}, u"°"_s)},
                                                     {u"透明度(&T):"_s, disabled(number(30, {0, 100}, u"%"_s))},
                                                     {u"高さ(&H):"_s, differ},
                                                     {u"名前(&N):"_s, name},
                                                     {{}, check}});
    // The name is checked only when the numbers have passed, and the message comes only after
    // both. The pointers are copied into the action, as it runs long after this function has
    // returned, and the connection ends with the group.
    QObject::connect(check, &QPushButton::clicked, numbers, [=] {
        if (SettleNumbers(*numbers) && name->Validate())
            AppMessageBox(numbers, u"入力は正しいです。"_s);
    });

    auto *fill = new CColorItemButton;
    fill->SetDocumentColors({QColor(0x2f, 0x48, 0x58), QColor(0xd9, 0x82, 0x2b), QColor(0xfa, 0xf8, 0xf4)});
    auto *mixed = new CColorItemButton;
    mixed->SetMixed(true);
    auto *grid = new CColorPopupEx(numbers); // as it opens, for the eye
    grid->AddEntry(u"塗りつぶしなし"_s);
    grid->SetColor(QColor(0, 0xFF, 0));
    // Without the flags of a popup the grid becomes an ordinary child that a layout can place.
    // Mouse events pass through it, so it can be looked at but not used.
    grid->setWindowFlags(Qt::Widget);
    grid->setAttribute(Qt::WA_TransparentForMouseEvents);
    auto *colors = MakeFieldGroup(u"色"_s, {{u"塗りつぶし(&F):"_s, fill},
                                            {u"線（混在）:"_s, mixed},
                                            {u"影（使用不可）:"_s, disabled(new CColorItemButton)},
                                            {{}, grid}});
    // Changing the flags of a window hides it, so the grid has to be shown again, here after the
    // group has taken it in.
    grid->show();

    auto *page = new QGroupBox(u"処理とメッセージ"_s);
    auto *work = MakeColumn(page);
    // This helper may capture by reference, as it is called only while the page is built. The
    // actions handed to it run later and therefore capture page and progress by value. With page
    // as context, no action runs once the page is gone.
    const auto button = [&](const QString &text, auto action) {
        auto *made = new QPushButton(text);
        QObject::connect(made, &QPushButton::clicked, page, action);
        work->addWidget(made);
    };
    button(u"処理中ウィンドウ(&P)"_s, [page] {
        CProgressDlg dialog(page->window(), u"データを保存中"_s);
        dialog.Start();
        // Runs for about 2.4 seconds, 60 steps of 40 ms, unless the dialog's call returns false
        // and ends it early. The sleep holds up the thread of the windows, so nothing is handled
        // during it.
        for (int i = 0; i < 60 && dialog(i, 60); ++i)
            QThread::msleep(40);
    });
    button(u"ステータスバーの進行(&S)"_s, [progress] {
        // The work is a local object, so it is destroyed at the end of the click, whether all 50
        // steps ran or Set returned false before.
        StatusWork work(*progress, u"画像を登録中"_s, 50);
        for (int i = 0; i < 50 && work.Set(i); ++i)
            QThread::msleep(40);
    });
    button(u"メッセージ(&M)"_s, [page] { ShowError(page, ErrorCode::CannotWrite); });
    // The program's own file serves as one that surely exists. The answer is dropped and nothing
    // gets written here.
    button(u"上書きの確認(&O)"_s, [page] { ConfirmOverwrite(page, QCoreApplication::applicationFilePath()); });
    button(u"保存の確認(&V)"_s, [page] { AskToSave(page, u"リビング照明プラン.dmt"_s); });
    button(u"保存ダイアログ(&D)"_s, [page] { PromptFileName(page, saveRequest()); });
    button(u"開くダイアログ(&E)"_s, [page] { PromptFileName(page, openRequest()); });
    button(u"フォルダの選択(&F)"_s,
           [page] { BrowseForFolder(page, {}, {}, u"キャビネットを作成するフォルダを選択してください。"_s); });
    work->addStretch();
    return beside({numbers, colors, page});
}

// Makes a test picture whose colour depends on the number. The hue is number * 36, so numbers have
// to stay within 0 to 9: 9 gives 324, while 10 would give 360, which is no valid hue. Numbers 4
// and 9 come out upright, 320 × 400, to try other proportions.
QImage sample(int number)
{
    QImage image(320, number % 5 == 4 ? 400 : 240, QImage::Format_RGB32);
    image.fill(QColor::fromHsv(number * 36, 60, 220));
    // The painter is a temporary that ends with this statement, so nothing paints on the image any
    // more when it is returned.
    QPainter(&image).fillRect(80, 90, 160, 60, Qt::white);
    return image;
}

QWidget *listPage()
{
    auto *grid = new CThumbnailCtrl;
    grid->SetRearrangeable(true);
    grid->setSelectionMode(QAbstractItemView::ExtendedSelection);
    // Ten items, numbered 0 to 9 as sample needs it. The fourth has a long name to try the label
    // with; the others run from LP-2045 to LP-2054.
    for (int i = 0; i < 10; ++i)
        grid->AddItem({{}, i == 3 ? u"キッチンライト KL-902 昼白色.jpg"_s : u"LP-%1"_s.arg(2045 + i), sample(i), i});
    grid->SelectItem(1);

    auto *list = new CListCtrlEx;
    list->SetColumns({u"発注"_s, u"品名"_s, u"部屋"_s, u"数量"_s, u"納期"_s});
    using Kind = CListCtrlEx::Kind;
    // The kinds stand in the order of the headings, and column counts along from 0, so both lists
    // have to be changed together.
    for (int column = 0; const Kind kind : {Kind::Check, Kind::Text, Kind::List, Kind::Text, Kind::Date})
        list->SetColumnKind(column++, kind);
    list->SetColumnSort(1, CListCtrlEx::Sort::Text);
    // As text, "10" would come before "2".
    list->SetColumnSort(3, CListCtrlEx::Sort::Integer);
    // The same choices for any cell, so both arguments are left unused.
    list->SetChoices([](int, int) { return QStringList{u"リビング"_s, u"ダイニング"_s, u"キッチン"_s, u"寝室"_s}; });
    for (const QString &name : {u"ペンダントライト"_s, u"ダウンライト"_s, u"シャンデリア"_s})
        list->SetCheck(list->AddRow({{}, name, u"リビング"_s, u"2"_s, u"2027/01/20"_s}), 0, true);
    list->SelectItem(1);

    auto *width = new CLineWidthCombo;
    width->SetValue(0.75);
    QList<QWidget *> heads, choices;
    for (const auto end : {CTermCombo::Start, CTermCombo::Finish}) {
        heads << new CTermCombo(end);
        // The list holds plain widgets, because beside takes those, so the type has to be restored
        // for the call.
        static_cast<CTermCombo *>(heads.last())->setCurrentIndex(3);
    }
    // A button group is exclusive by default, so choosing one swatch releases the others. It
    // doesn't own the buttons; the list is its parent and deletes it.
    auto *exclusive = new QButtonGroup(list);
    for (int i = 0; i < 4; ++i) {
        auto *choice = new CBmpStatic;
        // The first swatch shows a colour and the other three show pictures; the second one starts
        // as the chosen one.
        i == 0 ? choice->SetColor(QColor(0x2f, 0x6f, 0x8f)) : choice->SetBitmap(sample(i));
        choice->SetState(i == 1);
        exclusive->addButton(choice);
        choices << choice;
    }
    auto *right = new QWidget;
    MakeColumn(right, {list, MakeFieldGroup(u"線と塗り"_s,
                                            {{u"書体(&F):"_s, new CFontCombo},
                                             {u"線:"_s, beside({width, new CLineStyleCombo, new CLineTermCombo})},
                                             {u"矢印:"_s, beside(heads)},
                                             {u"塗り:"_s, beside(choices)}})});
    return beside({grid, right});
}

// Every icon at the three sizes that the programs use, with its name.
QListWidget *iconPage()
{
    auto *list = new QListWidget;
    list->setViewMode(QListView::IconMode);
    list->setResizeMode(QListView::Adjust);
    list->setIconSize({100, 32});
    list->setGridSize({124, 62});
    for (const QFileInfo &file : QDir(Folders::data(u"icons"_s)).entryInfoList({u"*.svg"_s})) {
        // One strip for each icon: 32 pixels wide at 0, 20 at 44 and 16 at 76, with gaps of 12
        // between them. Each gets the full height of 32, in which QIcon centres it.
        QPixmap sizes(100, 32);
        // A new pixmap has undefined contents, so it is cleared before anything is painted.
        sizes.fill(Qt::transparent);
        QPainter p(&sizes);
        for (const auto &[x, size] : {std::pair(0, 32), std::pair(44, 20), std::pair(76, 16)})
            Icon(file.completeBaseName()).paint(&p, x, 0, size, 32);
        // The painter has to let go of the pixmap before the list item takes it over.
        p.end();
        new QListWidgetItem(sizes, file.completeBaseName(), list);
    }
    return list;
}

// The main window, built completely in its constructor. It reads the current look and makes all
// pages there, so a QApplication has to exist and the look has to be applied before. The pages
// stay reachable from outside because main steps through them for the pictures.
class Gallery : public QMainWindow
{
public:
    Gallery()
    {
        setWindowTitle(u"部品一覧"_s);
        auto *view = menuBar()->addMenu(u"表示(&V)"_s);
        auto *group = new QActionGroup(this);
        for (int i = 0; i < lookCount; ++i) {
            QAction *action = view->addAction(u"外観 &%1"_s.arg(i + 1));
            // The group allows one tick at a time. The entries count from 1 and the looks from 0,
            // so "外観 1" is Look(0).
            action->setCheckable(true);
            action->setChecked(Look(i) == currentLook());
            group->addAction(action);
            // triggered comes from the user's choice and not from setChecked, so ticking the
            // current look doesn't apply it again. The index is copied, as the loop is over when
            // the action runs.
            connect(action, &QAction::triggered, this, [i] { applyLook(Look(i)); });
        }
        auto *bar = addToolBar(u"標準"_s);
        bar->addAction(Icon(u"open"_s), u"開く"_s);
        bar->addWidget(new QLabel(u"位置"_s));
        bar->addWidget(new QDoubleSpinBox);
        auto *dock = new QDockWidget(u"ページ"_s);
        dock->setWidget(new QListWidget);
        addDockWidget(Qt::LeftDockWidgetArea, dock);
        m_pages = new QTabWidget;
        m_pages->addTab(standardPage(), u"標準の部品"_s);
        // statusBar() creates the bar at its first call, so the progress can be attached to it
        // before any message is shown.
        m_pages->addTab(editPage(new StatusProgress(statusBar())), u"入力と色"_s);
        m_pages->addTab(listPage(), u"一覧と選択"_s);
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
    // The look is the third argument and counts from 0, with 5 when it is absent. Text that is no
    // number becomes 0, and numbers out of range go to the nearest end, so 99 picks the last look.
    applyLook(Look(std::clamp(words.value(3, u"5"_s).toInt(), 0, lookCount - 1)));
    Gallery window;
    window.show();
    if (words.value(1) != u"--shot")
        return app.exec();
    const QFileInfo file(words.value(2, u"gallery.png"_s));
    // The event loop doesn't run in this mode, so events are handled by hand after each change of
    // page, or the layout and painting would lag behind. "out/a.png" gives out/a1.png, out/a2.png
    // and so on; the ending is .png whatever FILE has.
    for (int i = 0; i < window.m_pages->count(); ++i) {
        window.m_pages->setCurrentIndex(i);
        QCoreApplication::processEvents();
        window.grab().save(file.path() + u'/' + file.completeBaseName() + QString::number(i + 1) + u".png"_s);
    }
    // Uses show, which returns at once, where exec would wait for a user. The 200 ms let the
    // window be laid out and painted before it is grabbed. The name is added with a hyphen:
    // a-save.png.
    const auto shoot = [&](QWidget *widget, const QString &name) {
        widget->show();
        QTest::qWait(200);
        widget->grab().save(file.path() + u'/' + file.completeBaseName() + u'-' + name + u".png"_s);
        widget->close();
    };
    // These dialogs, like the ones below, lie on the stack with the window as parent. They are
    // declared after it and so destroyed before it; otherwise the window would delete them as its
    // children.
    CFileDlg save(&window, saveRequest()), open(&window, openRequest());
    shoot(&save, u"save"_s);
    // A file is selected before the picture is taken so that the preview has one to show. The name
    // counts within the icons folder that openRequest sets.
    open.selectFile(u"album.svg"_s);
    shoot(&open, u"open"_s);
    CProgressDlg progress(&window, u"データを保存中"_s);
    // Sets the state to 40 of 100 before the dialog is shown, so the picture has a bar that is
    // partly filled.
    progress(40, 100);
    shoot(&progress, u"progress"_s);
    // Code 14 has to have a message, as the result is dereferenced at once. The number stands
    // again in the text, so change both together.
    QMessageBox box(QMessageBox::Warning, u"部品一覧"_s, GetMessageByCode(14)->text + u"\n\n(コード : 14)"_s,
                    QMessageBox::Ok | QMessageBox::Cancel, &window);
    shoot(&box, u"message"_s);
    QMenu menu(&window);
    // The empty actions are there because this menu is only drawn; the shortcuts matter for how
    // they look beside the text.
    menu.addAction(Icon(u"new"_s), u"新規作成(&N)..."_s, QKeySequence::New, &window, [] {});
    menu.addAction(Icon(u"open"_s), u"開く(&O)..."_s, QKeySequence::Open, &window, [] {});
    menu.addSeparator();
    QAction *ticked = menu.addAction(u"ルーラー(&R)"_s);
    ticked->setCheckable(true);
    ticked->setChecked(true);
    menu.addAction(u"印刷(&P)..."_s)->setEnabled(false);
    menu.addMenu(u"整列(&A)"_s)->setIcon(Icon(u"align-left"_s));
    // Highlights this entry as if the mouse were on it, so the picture shows a marked row that is
    // also ticked.
    menu.setActiveAction(ticked);
    shoot(&menu, u"menu"_s);
    return 0;
}
