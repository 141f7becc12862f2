/*
 * Plays somebody who works with products on a board, once with random steps and once with a fixed
 * list whose sums are known. Drops, clicks and keys are sent to the view as events, so they take
 * the way real input takes. After each step the random test goes back and forth through undo, then
 * checks the objects of the pages and compares the sums in lists, files, texts and tables. The
 * fixed list is also held against the status bar and an exported PDF. One board is open at a time:
 * Show() sets the frame that the helpers work on, and Close() deletes it.
 */
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "editor/app/DrawApp.h"
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/lists/EquipInfoDlg.h"
#include "editor/equipment/lists/ProductFiles.h"
#include "editor/export/PageExport.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/StatusBar.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/ViewFixture.h"
#include "platform/Cp932.h"
#include "platform/Csv.h"
#include "platform/Folders.h"
#include "platform/Text.h"
#include "platform/UnzipFixture.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QDialog>
#include <QHash>
#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QMouseEvent>
#include <QPdfDocument>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A board with a plan, and somebody who does anything with products there.
class AnyProduct : public testing::Test
{
protected:
    AnyProduct()
    {
        app.GetOptions().options.startDialog = false;
        app.MainFrame().resize(1200, 800);
        app.MainFrame().show();
        QImage image(60, 40, QImage::Format_RGB32);
        image.fill(Qt::darkCyan);
        image.save(picture);
        // Very wide, very tall, square and tiny photographs, since frames take their shape from
        // them. The size makes the file name, so each is a file of its own.
        for (const QSize size : {QSize(160, 30), QSize(30, 160), QSize(80, 80), QSize(3, 2)}) {
            photographs += folder.filePath(u"%1x%2.png"_s.arg(size.width()).arg(size.height()));
            image.scaled(size).save(photographs.last());
        }
        // The timer also fires inside the loop of a modal dialog. The first line edit is filled if
        // it is empty, so that a dialog asking for a name gets one before it is accepted.
        QObject::connect(&answers, &QTimer::timeout, [] {
            if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget())) {
                if (auto *text = dialog->findChild<QLineEdit *>(); text && text->text().isEmpty())
                    text->setText(u"居間"_s);
                dialog->accept();
            }
        });
        answers.start(0);
    }

    // ---- The board

    CDrawView &View() const { return frame->GetView(); }
    CMultiDoc &Board() const { return frame->GetBoard(); }
    const CDrawObjList &Objects() const { return View().GetDocument()->GetObjects(); }

    void Show(CMultiSplitFrm *opened)
    {
        frame = opened;
        // New and reopened boards both pass through here. The depth is far beyond what a test
        // uses, so that no step drops out of the undo list while CheckUndo() still needs it.
        Board().DefaultAttributes().undoDepth = 100'000;
        frame->SwitchToPage(Board().FindNormalPage(0));
    }
    // Opens a board with a plan on its page. The master page gets a text and a table that follow
    // the products, which CheckSums() later compares with the frames.
    void Begin()
    {
        BACKINFO paper;
        paper.paper = {420, 297};
        Show(app.AddNewBoard(paper, u"案"_s));
        // Otherwise the first paste would depend on an earlier seed or on another program, and a
        // seed could not be repeated.
        QApplication::clipboard()->clear();
        CDrawDoc &page = *View().GetDocument();
        auto plan = std::make_unique<CDrawImage>(Rect(), &page);
        ASSERT_TRUE(plan->PlacePictureFile(picture, {}, false));
        plan->SetPosition({1070, 430, 3130, 1920});
        page.Add(std::move(plan));
        CDrawDoc &master = *Board().GetMasterPage(0); // out of the way
        auto sum = std::make_unique<CDrawEdit>(Rect(200, 100, 900, 200), &master);
        sum->SetText(u"合計 0円"_s);
        sum->FollowProducts(CDrawEdit::SumWithTax);
        master.Add(std::move(sum));
        auto table = std::make_unique<CTotalTable>(Rect(200, 300, 1000, 400), &master);
        table->FollowProducts();
        master.Add(std::move(table));
        RenewFields(page);
    }
    void Close()
    {
        // Reset before deleting, as the changes are not to be kept. The frame pointer is not
        // cleared, so nothing may use the view until Show() has set it again.
        Board().SetModifiedFlag(false);
        delete frame->parentWidget();
    }
    // Always writes to the same name, which Reopen() relies on when it loads the file again.
    QByteArray Save() const
    {
        QFile file(folder.filePath(u"board.dmt"_s));
        EXPECT_TRUE(Board().OnSaveDocument(file.fileName()));
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return file.readAll();
    }

    // ---- What somebody does

    int Pick(int below) { return random.bounded(below); }
    QPoint PickPoint() { return QPoint{Pick(4200), Pick(2970)}; }
    // Begin() puts the plan at 1070 to 3130 across and 430 to 1920 down, so these points lie at
    // least 30 units inside it. PickPoint() covers the whole paper, ten units to a millimetre.
    QPoint PickOnPlan() { return QPoint{1100 + Pick(2000), 460 + Pick(1400)}; }

    void Run(int command) { app.Commands().execute(command); }
    void Mouse(QEvent::Type type, QPoint doc)
    {
        QWidget *port = View().viewport();
        const QPointF at = View().DocToClient(doc);
        // As in real events, a move names no button of its own but has the left one held, and at a
        // release none is held any more.
        const bool moves = type == QEvent::MouseMove, released = type == QEvent::MouseButtonRelease;
        QMouseEvent event(type, at, port->mapToGlobal(at), moves ? Qt::NoButton : Qt::LeftButton,
                          released ? Qt::NoButton : Qt::LeftButton, {});
        // Each event is a second later than the last, so that two clicks in a row are not close
        // enough in time to be a double click.
        event.setTimestamp(time += 1000);
        QCoreApplication::sendEvent(port, &event);
    }
    // The move through the middle makes it a gradual drag. With both points alike it is a plain
    // click, and that is how marks are set and selected.
    void Drag(QPoint from, QPoint to)
    {
        Mouse(QEvent::MouseButtonPress, from);
        Mouse(QEvent::MouseMove, (from + to) / 2);
        Mouse(QEvent::MouseMove, to);
        Mouse(QEvent::MouseButtonRelease, to);
    }
    // Goes to the view itself, while the mouse events go to its viewport. The text is what gets
    // typed; keys such as Escape need none.
    void Key(int key, const QString &text = {})
    {
        QKeyEvent press(QEvent::KeyPress, key, {}, text);
        press.setTimestamp(time += 1000);
        QCoreApplication::sendEvent(&View(), &press);
    }
    void Drop(int products, QPoint at)
    {
        CDropInfo records;
        for (int i = 0; i < products; ++i) {
            // The kind decides name, number and price together, so the same number always comes
            // with the same price. Photograph and quantity vary on their own. The prices are
            // plain, with a comma, with currency signs, open, and missing.
            const int kind = Pick(5);
            records.AddItem(u"No"_s, u"1"_s);
            records.AddItem(u"ファイル名"_s, photographs[Pick(int(photographs.size()))]);
            records.AddItem(u"品名"_s, u"ペンダント%1"_s.arg(kind));
            records.AddItem(u"品番"_s, u"BR-%1"_s.arg(kind));
            records.AddItem(u"価格"_s, QStringList{u"38500"_s, u"1,980"_s, u"￥990円"_s, u"オープン価格"_s, {}}[kind]);
            records.AddItem(u"数量"_s, QString::number(1 + Pick(3)));
        }
        Drop(records, at);
    }
    void Drop(const CDropInfo &records, QPoint at)
    {
        QMimeData data;
        data.setData(u"application/x-board-items"_s, records.GetText().toUtf8());
        const QPointF client = View().DocToClient(at);
        // A drop target first has to accept the entering drag, so enter, move and drop are sent in
        // the order in which Qt delivers them.
        QDragEnterEvent enter(client.toPoint(), Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(View().viewport(), &enter);
        QDragMoveEvent move(client.toPoint(), Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(View().viewport(), &move);
        QDropEvent drop(client, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(View().viewport(), &drop);
    }
    // Another product in the place of one: its photograph has its own shape and is as large, and nothing covers it.
    void Swap(QPoint at)
    {
        struct Before
        {
            QString file;
            QSize size;
            bool covered;
        };
        const auto isCovered = [](const CDrawPart &frame) {
            // The outline is taken in by one unit on each side, so a caption that just touches the
            // photograph does not count as covering it.
            const QRectF seen = frame.GetOutlineBounds().adjusted(1, 1, -1, -1);
            const QList<CDrawObj *> captions = frame.GetAttachedObjects();
            return std::any_of(captions.begin(), captions.end(), [&](const CDrawObj *caption) {
                return caption->GetPositionRef().normalized().toRectF().intersects(seen);
            });
        };
        // Kept by id and by value, because the drop may change or replace the objects.
        QHash<int, Before> frames;
        for (const CDrawObj *object : Objects())
            if (IsImageFrame(object)) {
                const auto &frame = static_cast<const CImageGuideBox &>(*object);
                frames[frame.GetId()] = {frame.GetTagText(), frame.GetPositionRef().normalized().size(),
                                         isCovered(frame)};
            }
        Drop(1, at);
        // After a drop the view may wait for marks to be set; Escape ends that.
        Key(Qt::Key_Escape);
        for (const CDrawObj *object : Objects()) {
            const Before before = frames.value(object->GetId());
            // For a frame that was not there before, the hash gives an empty entry. Such frames
            // are passed over, and so are those that still show the same file.
            if (!IsImageFrame(object) || before.file.isEmpty() || before.file == object->GetTagText())
                continue;
            const auto &frame = static_cast<const CImageGuideBox &>(*object);
            // The new photograph has to fit a square as wide as the old frame's longer side: in a
            // frame of 400 by 300, one of 160 by 30 becomes 400 by 75. One unit is allowed for
            // rounding.
            const int side = std::max(before.size.width(), before.size.height());
            const QSizeF now = frame.GetPositionRef().size();
            const QSizeF usual = QSizeF(frame.GetCrop().size()).scaled(side, side, Qt::KeepAspectRatio);
            EXPECT_NEAR(now.width(), usual.width(), 1);
            EXPECT_NEAR(now.height(), usual.height(), 1);
            // Captions that lay across the old photograph already are not held against the swap.
            EXPECT_TRUE(before.covered || !isCovered(frame)) << "captions across the photograph";
        }
    }
    // One to three clicks on the plan, each a drag without a distance, and Return to finish.
    void Mark()
    {
        for (int i = 1 + Pick(3); i > 0; --i) {
            const QPoint at = PickOnPlan();
            Drag(at, at);
        }
        Key(Qt::Key_Return);
        Key(Qt::Key_Escape); // none of them was on the plan
    }
    // A random object of the page on view that meets the rule, or null if there is none. Callers
    // have to expect the null.
    template <class Rule>
    CDrawObj *PickObject(const Rule &rule)
    {
        CDrawObjList found = Objects();
        found.removeIf([&](const CDrawObj *object) { return !rule(object); });
        return found.isEmpty() ? nullptr : found[Pick(int(found.size()))];
    }
    // Chooses among shown frames and groups that are not themselves in a group. The same one may
    // come up twice, so fewer than asked for can end up selected, or none.
    void Select(int count)
    {
        View().ClearSelection();
        for (; count > 0; --count)
            if (CDrawObj *object = PickObject([](const CDrawObj *o) {
                    return !o->IsGroupMember() && o->IsShown() && (o->IsImageGuideBox() || o->IsGroup());
                }))
                View().Select(object, true);
    }
    // Accepts null, as its callers pass on whatever was picked or selected.
    void DragObject(CDrawObj *object)
    {
        if (!object)
            return;
        View().Select(object);
        // Handle 0 stands for the body. Of the other handles half are passed over for the centre,
        // so moving comes up more often than resizing.
        const int handle = Pick(1 + object->GetLastHandle());
        const QPoint from = handle && Pick(2) ? object->GetHandle(handle) : object->GetPositionRef().center();
        Drag(from, Pick(2) ? PickOnPlan() : PickPoint());
    }
    // One of the marks of a frame, as it stands on the plan.
    std::optional<QPoint> PickMark()
    {
        // Without a shown frame there is no mark, and the steps that use this do nothing.
        const auto *frame = static_cast<const CImageGuideBox *>(
            PickObject([](const CDrawObj *o) { return IsEquipImageFrame(o) && o->IsShown(); }));
        return frame ? std::optional(frame->GetMarkPosition(Pick(frame->GetMarkCount()))) : std::nullopt;
    }
    int PickCommand()
    {
        constexpr int ids[] = {Cmd::Cut,        Cmd::Copy,           Cmd::Delete,         Cmd::Duplicate,
                               Cmd::Lock,       Cmd::UnlockAll,      Cmd::Hide,           Cmd::ShowAllHidden,
                               Cmd::AlignLeft,  Cmd::DistributeLeft, Cmd::FlipHorizontal, Cmd::BringToFront,
                               Cmd::SendToBack, Cmd::RotateLeft,     Cmd::FlipVertical,   Cmd::LayOutEquipmentFrames};
        return ids[Pick(int(std::size(ids)))];
    }
    // Any shown object with an owner will do, so a name may become a number and a price a long
    // text. Selecting the whole text first makes the typing replace it; the long one forces the
    // caption to grow.
    void Type()
    {
        CDrawObj *caption = PickObject([](const CDrawObj *o) { return o->HasOwner() && o->IsShown(); });
        if (!caption)
            return;
        View().Select(caption);
        View().TypeInto(*caption, caption->GetPositionRef().center());
        Run(Cmd::SelectAll);
        Key(0, Pick(2) ? QString::number(1 + Pick(5000)) : u"吹き抜けのための大きなペンダント照明"_s);
        View().EndEditing();
    }
    // What is loaded and saved again has to be the same to the byte. The undo list ends with the
    // old board, which is why CheckUndo() is not run after this step.
    void Reopen()
    {
        const QByteArray saved = Save();
        Close();
        Show(app.OpenDocumentFile(folder.filePath(u"board.dmt"_s)));
        EXPECT_EQ(Save(), saved);
    }

    // The name goes into the trace, so that a failure tells the whole way that led to it.
    struct Step
    {
        std::string name;
        std::function<void()> run;
    };
    // The commas run the calls of a step from left to right. The functions hold just a pointer to
    // the fixture and run later, so they may use members that are declared further down.
    const QList<Step> steps{
        {"place", [this] { Drop(1, PickOnPlan()), Mark(); }},
        {"place set", [this] { Drop(2 + Pick(2), PickOnPlan()), Mark(); }},
        {"drop", [this] { Drop(1 + Pick(2), PickPoint()), Key(Qt::Key_Escape); }},
        {"swap",
         [this] {
             // Dropping onto the middle of a frame aims at that frame.
             if (const CDrawObj *frame = PickObject(IsImageFrame))
                 Swap(frame->GetPositionRef().center());
         }},
        {"mark", [this] { Select(1), Run(Cmd::EquipmentMark), Mark(); }},
        {"drag", [this] { Select(1), DragObject(View().GetSingleSelection()); }},
        {"drag mark",
         [this] {
             // The click selects the mark, and the second drag then moves it. The step below
             // deletes it in the same way.
             if (const std::optional<QPoint> at = PickMark())
                 Drag(*at, *at), Drag(*at, PickOnPlan());
         }},
        {"remove mark",
         [this] {
             if (const std::optional<QPoint> at = PickMark())
                 Drag(*at, *at), Run(Cmd::Delete);
         }},
        {"type", [this] { Type(); }},
        {"delete", [this] { Select(1), Run(Cmd::Delete); }},
        {"duplicate", [this] { Select(1 + Pick(2)), Run(Cmd::Duplicate); }},
        {"copy", [this] { Select(1 + Pick(2)), Run(Cmd::Copy); }},
        {"paste", [this] { Run(Cmd::Paste); }},
        {"group", [this] { Select(2 + Pick(2)), Run(Cmd::Group); }},
        {"ungroup", [this] { Select(1), Run(Cmd::Ungroup); }},
        {"ungroup all", [this] { Select(1), Run(Cmd::UngroupAll); }},
        {"combine", [this] { Select(1), Run(Cmd::DissolveFrames), Run(Cmd::CombineFrames); }},
        {"dissolve", [this] { Select(1), Run(Cmd::DissolveFrames); }},
        {"quantity", [this] { Select(1), Run(Cmd::AddQuantity); }},
        {"sets", [this] { Select(1), Run(Cmd::AddProductSet); }},
        {"room", [this] { Select(1), Run(Cmd::EditRoomName); }},
        {"arrange marks", [this] { Select(1), Run(Cmd::ArrangeMarks); }},
        {"repair", [this] { Run(Cmd::RepairEquipmentLayout); }},
        {"add page", [this] { Run(Cmd::AddPage); }},
        {"delete page", [this] { Run(Cmd::DeletePage); }},
        {"turn page", [this] { frame->SwitchToPage(Board().FindNormalPage(0) + Pick(Board().GetNormalPageCount())); }},
        {"plan", [this] { DragObject(PickObject(IsPlan)); }},
        {"all", [this] { Run(Cmd::SelectAll), Run(PickCommand()); }},
        {"any", [this] { Select(1 + Pick(3)), Run(PickCommand()); }},
        {"undo", [this] { Run(Cmd::Undo); }},
        {"redo", [this] { Run(Cmd::Redo); }},
        {"reopen", [this] { Reopen(); }},
    };

    // ---- What holds at any time

    void CheckObjects(const CDrawDoc &page) const
    {
        for (CDrawObj *object : page.GetObjects()) {
            if (object->HasOwner()) {
                // The tie has to hold from both sides: the caption names a part as its owner, and
                // that part, which may not be a group, finds it among its captions.
                const auto *owner = dynamic_cast<const CDrawPart *>(object->GetRelatedObject());
                EXPECT_TRUE(owner && !owner->IsGroup() && owner->FindCaption(*object))
                    << "belongs to nobody: " << object->GetText().toStdString();
            }
            if (auto *group = dynamic_cast<CImageGroup *>(object); group && !group->IsOpen() && !group->IsRotated()) {
                const Rect place = group->GetPositionRef();
                // Fitting a group that fits already changes nothing. Open groups and rotated ones
                // are left out of the comparison.
                group->FitToMembers();
                EXPECT_EQ(group->GetPositionRef(), place) << "a group that does not fit its members";
            }
            const auto *frame = IsImageFrame(object) ? static_cast<const CImageGuideBox *>(object) : nullptr;
            if (!frame || !HasProduct(*frame) || frame->IsMarkOnlyFrame())
                continue;
            const CDrawPart::PartData &data = frame->GetPartData();
            // Each text that is switched on in the mask and not empty needs a caption that belongs
            // to this frame and says the same. Texts that are off or empty need none.
            for (const CaptionKind &kind : CaptionKinds())
                if (data.displayMask & kind.bit && !(data.*kind.text).isEmpty()) {
                    const CDrawEdit *caption = frame->GetCaption(kind.line);
                    EXPECT_TRUE(caption && caption->GetOwnerId() == frame->GetId() &&
                                caption->GetText() == data.*kind.text)
                        << "misses " << (data.*kind.text).toStdString();
                }
        }
    }
    // What the captions of all frames say together is what every list says.
    void CheckSums() const
    {
        CDrawObjList objects;
        for (CDrawDoc *page : Board().GetPages())
            objects += page->GetObjects();
        // Added up straight from the frames and not taken from ListProducts(), so that the lists
        // are held against something independent. Frames that consist of marks alone do not count.
        ProductTotals shown;
        for (const CDrawObj *object : objects)
            if (const auto *frame = IsImageFrame(object) ? static_cast<const CImageGuideBox *>(object) : nullptr;
                frame && HasProduct(*frame) && !frame->IsMarkOnlyFrame()) {
                shown.quantity += PiecesOf(frame->GetPartData().other);
                shown.withTax += AmountOf(frame->GetPriceText());
            }
        const QList<ListedProduct> rows = ListProducts(Board());
        EXPECT_EQ(AddUp(rows).quantity, shown.quantity);
        EXPECT_EQ(AddUp(rows).withTax, shown.withTax);

        CEquipInfoDlg window;
        window.ShowDocument(&View());
        auto *pages = window.findChild<QComboBox *>();
        // The last entry stands for all pages. Setting the index from code does not emit
        // activated(), so the signal is sent by hand.
        pages->setCurrentIndex(pages->count() - 1); // all of them
        emit pages->activated(pages->currentIndex());
        EXPECT_EQ(window.findChild<CEquipInfoList *>()->GetRowCount(), rows.size());

        qint64 inFile = 0;
        for (const QStringList &row : ParseCsv(DecodeText(MakeProductCsv(rows)))) // the titles are no number
            inFile += row.value(9).remove(u',').toLongLong();
        EXPECT_EQ(inFile, shown.withTax);

        const Result<QByteArray> estimate = MakeEstimate(Folders::data(u"estimates/見積書"_s), {}, rows);
        // The estimate is a zipped workbook whose first sheet has to contain both sums as cell
        // values. If it could not be made, the sheet is empty and both checks fail.
        const QByteArray sheet = estimate ? Unzip(*estimate)[u"xl/worksheets/sheet1.xml"_s] : QByteArray();
        EXPECT_TRUE(sheet.contains("<v>" + QByteArray::number(shown.withTax) + "</v>"));
        EXPECT_TRUE(sheet.contains("<v>" + QByteArray::number(AddUp(rows).withoutTax) + "</v>"));

        for (const CDrawObj *object : objects) {
            const auto *text = dynamic_cast<const CDrawEdit *>(object);
            // The word for the sum and the space behind it are three characters; the amount starts
            // after them. Texts that do not follow the products, or start differently, are passed
            // over.
            EXPECT_TRUE(!text || !text->FollowsProducts() || !text->GetText().startsWith(u"合計"_s) ||
                        AmountOf(text->GetText().mid(3)) == shown.withTax)
                << text->GetText().toStdString();
            const auto *table = dynamic_cast<const CTotalTable *>(object);
            qint64 inTable = 0;
            // Row 0 holds the titles, and a height of -1 tells that there is no further row.
            // Column 5 has the amounts.
            for (int row = 1; table && table->GetRowHeight(row) != -1; ++row)
                inTable += AmountOf(table->GetItemText(row, 5));
            EXPECT_TRUE(!table || inTable == shown.withTax) << inTable << " in the table";
        }
    }
    // What the customer gets to see, too.
    void CheckPaper(const ProductTotals &expected)
    {
        // Lets pending events run, so that displays which are renewed later have caught up.
        QCoreApplication::processEvents();
        // The lists are compared with the expected totals first; CheckSums() then ties everything
        // else to them.
        EXPECT_EQ(AddUp(ListProducts(Board())), expected);
        CheckSums();
        const QString yen = FormatIntWithCommas(expected.withTax);
        QStringList inStatusBar;
        for (const QLabel *label : app.MainFrame().findChild<CStatusBarEx *>()->findChildren<QLabel *>())
            inStatusBar += label->text();
        EXPECT_TRUE(inStatusBar.contains(yen + u'円')) << inStatusBar.join(u'|').toStdString();
        const QString path = folder.filePath(u"a.pdf"_s);
        ASSERT_TRUE(ExportPdf({View().GetDocument()}, path, {}));
        QPdfDocument pdf;
        ASSERT_EQ(pdf.load(path), QPdfDocument::Error::None);
        // The PDF may break lines within a sum, so the breaks are taken out before searching.
        const QString text = pdf.getAllText(0).text().remove(u'\r').remove(u'\n');
        for (const qint64 sum : {expected.withTax, expected.withoutTax, expected.withTax - expected.withoutTax})
            EXPECT_TRUE(text.contains(FormatIntWithCommas(sum))) << sum << " is missing in " << text.toStdString();
    }
    // Goes back until the earlier state is reached or nothing is left to undo, then redoes just as
    // many steps. A step that changed nothing needs no undo at all, and older entries in the list
    // stay untouched.
    void CheckUndo(const QByteArray &before)
    {
        const QByteArray after = StateOf(Board());
        int back = 0;
        for (; Board().Undo().CanUndo() && StateOf(Board()) != before; ++back)
            Run(Cmd::Undo);
        EXPECT_TRUE(StateOf(Board()) == before) << "is not undone";
        for (; back > 0; --back)
            Run(Cmd::Redo);
        EXPECT_TRUE(StateOf(Board()) == after) << "is not done again";
    }

    // The order of these members matters: the picture's path needs the folder, and as members are
    // destroyed from the last to the first, the timer goes before the program, and the program
    // before the folder.
    QTemporaryDir folder;
    const QString picture = folder.filePath(u"picture.png"_s);
    QStringList photographs; // of products, in all shapes
    const MessageAnswers messages;
    editor::CDrawApp app;
    CMultiSplitFrm *frame = nullptr;
    QTimer answers;
    QRandomGenerator random;
    quint64 time = 1000;
};

} // namespace

TEST_F(AnyProduct, KeepsItsCaptionsItsMarksAndItsPriceWhateverHappens)
{
    // An unset variable counts as 0, so there are at least 60 steps and two seeds; the variables
    // can raise this but not lower it. With ANY_SEED at 2 the run starts with seed 3.
    const int count = std::max(60, qEnvironmentVariableIntValue("ANY_COMMANDS"));
    const int seeds = std::max(2, qEnvironmentVariableIntValue("ANY_SEEDS"));
    const int before = qEnvironmentVariableIntValue("ANY_SEED"); // those that ran already
    for (int seed = before + 1; seed <= before + seeds; ++seed) {
        // Seeded afresh for each board, so a failing seed can be repeated without those before it.
        random.seed(quint32(seed));
        Begin();
        std::string done = std::to_string(seed) + ":";
        // Stops at the first failure, because what follows on a damaged board would say little.
        for (int i = 0; i < count && !HasFailure(); ++i) {
            const Step &step = steps[Pick(int(steps.size()))];
            done += " " + step.name + ",";
            SCOPED_TRACE(done);
            const QByteArray state = StateOf(Board());
            step.run();
            // Typing that is still open has to be finished before the states are compared.
            View().EndEditing();
            QCoreApplication::processEvents();
            // Undo and redo move within the list themselves, and reopening starts a new one, so
            // going back from them would prove nothing.
            if (step.name != "undo" && step.name != "redo" && step.name != "reopen")
                CheckUndo(state);
            // Looks at all pages, as a step may also change those that are not on view.
            for (int page = 0; page < Board().GetPageCount(); ++page)
                CheckObjects(*Board().GetPage(page));
            CheckSums();
        }
        Close();
    }
}

// Two colours of a sofa with one photograph, two makers with the number 100, a set, a discount and an open price, with
// what a customer thinks better of.
TEST_F(AnyProduct, CostsTheSameEverywhereUntilTheEstimateIsSigned)
{
    struct Item
    {
        QString name, number, maker, price;
        int pieces = 1;
    };
    // Drops the products as one set of records, sets a mark with a click at the same point and
    // finishes with Return.
    const auto place = [this](const QList<Item> &items, QPoint at) {
        CDropInfo records;
        for (const Item &item : items)
            for (const auto &[tag, value] : {std::pair{u"No"_s, u"1"_s},
                                             {u"ファイル名"_s, photographs.first()},
                                             {u"品名"_s, item.name},
                                             {u"品番"_s, item.number},
                                             {u"メーカー名"_s, item.maker},
                                             {u"税込価格"_s, item.price},
                                             {u"数量"_s, QString::number(item.pieces)}})
                records.AddItem(tag, value);
        Drop(records, at);
        Drag(at, at);
        Key(Qt::Key_Return);
    };
    // Searches by name, as two products share a number. While two lamps are there it would return
    // either of them, so it is used for the lamp after the second one is gone again.
    const auto find = [this](const QString &name) {
        return static_cast<CImageGuideBox *>(PickObject([&](const CDrawObj *object) {
            return IsImageFrame(object) && static_cast<const CImageGuideBox *>(object)->GetProductName() == name;
        }));
    };
    const auto type = [&](const QString &name, const QString &price) {
        CDrawEdit *caption = find(name)->GetCaption(CaptionLine::Price);
        View().Select(caption);
        View().TypeInto(*caption, caption->GetPositionRef().center());
        Run(Cmd::SelectAll);
        // The old text is selected as a whole: Backspace leaves the price empty, other text
        // replaces it.
        price.isEmpty() ? Key(Qt::Key_Backspace) : Key(0, price);
        View().EndEditing();
    };
    const auto chooseChairs = [&](int pieces) { // in the set
        // The usual timer would accept the dialog before the number is entered, so it pauses. The
        // single shot fires once the command has opened its dialog; the last number field belongs
        // to the chairs, the second product of the set.
        answers.stop();
        QTimer::singleShot(0, &View(), [pieces] {
            QWidget *dialog = QApplication::activeModalWidget();
            dialog->findChildren<CNumEdit *>().last()->SetValue(pieces);
            static_cast<QDialog *>(dialog)->accept();
        });
        View().Select(find(u"食卓椅子"_s)->GetTopGroup());
        Run(Cmd::AddQuantity);
        answers.start(0);
    };
    const auto hidePrice = [&](const QString &name) {
        QString told;
        // The connection ends with this object, so the view no longer writes to the text once the
        // function has returned.
        const QObject listener;
        QObject::connect(&View(), &CDrawView::statusText, &listener, [&](const QString &text) { told = text; });
        View().Select(find(name)->GetCaption(CaptionLine::Price));
        Run(Cmd::Delete);
        // Deleting a price caption hides the price but leaves it in the total, and the status text
        // has to say so.
        EXPECT_TRUE(told.contains(u"合計には含まれます"_s)) << told.toStdString();
    };
    const Item lamp{u"ランプ"_s, u"100"_s, u"北町照明"_s, u"11003"_s};
    // Pieces and yen are the totals of the whole board after the step, with tax. Each step builds
    // on those before it, so none can be moved or left out without working out the rest anew.
    const struct
    {
        const char *name;
        std::function<void()> run;
        int pieces;
        qint64 yen;
    } changes[] = {
        {"a sofa",
         [&] {
             place({{u"ソファ 緑"_s, u"SF-1"_s, u"工房"_s, u"268001"_s}}, {1300, 600});
         },
         1, 268'001},
        {"in blue",
         [&] {
             // Same number, maker and photograph as the green one, but another price. If the lists
             // merged the two, the sum would come out wrong.
             place({{u"ソファ 青"_s, u"SF-1"_s, u"工房"_s, u"278001"_s}}, {1500, 600});
         },
         2, 546'002},
        {"a lamp",
         [&] {
             place({lamp}, {1700, 600});
         },
         3, 557'005},
        {"a chair with its number",
         [&] {
             // Has the lamp's number but another maker, so the number alone may not decide what
             // belongs together.
             place({{u"椅子"_s, u"100"_s, u"工房"_s, u"99000"_s}}, {1900, 600});
         },
         4, 656'005},
        {"a set",
         [&] {
             // 118,000 and four times 42,801 make 289,204, which takes 656,005 to 945,209. The
             // pieces go up by five.
             place({{u"机"_s, u"TB"_s, u"工房"_s, u"118000"_s}, {u"食卓椅子"_s, u"CH"_s, u"工房"_s, u"42801"_s, 4}},
                   {2200, 900});
         },
         9, 945'209},
        {"an open price",
         [&] {
             // An open price has no amount: the piece counts, the sum stays.
             place({{u"棚"_s, u"SH"_s, u"工房"_s, u"オープン価格"_s}}, {2500, 900});
         },
         10, 945'209},
        {"the lamp again",
         [&] {
             // The same lamp a second time adds another 11,003. The undo that follows has to take
             // the whole drop back.
             place({lamp}, {1700, 1200});
         },
         11, 956'212},
        {"not again", [&] { Run(Cmd::Undo); }, 10, 945'209},
        {"a discount", [&] { type(u"椅子"_s, u"特価 90,001円"_s); }, 10, 936'210},
        {"a price taken off", [&] { type(u"ソファ 青"_s, {}); }, 10, 658'209},
        {"after all", [&] { Run(Cmd::Undo); }, 10, 936'210},
        {"six chairs", [&] { chooseChairs(6); }, 12, 1'021'812},
        {"three chairs", [&] { chooseChairs(3); }, 9, 893'409},
        {"not", [&] { Run(Cmd::Undo), Run(Cmd::Undo); }, 10, 936'210},
        {"a hidden price", [&] { hidePrice(u"ソファ 緑"_s); }, 10, 936'210},
        {"no lamp", [&] { View().Select(find(lamp.name)), Run(Cmd::Delete); }, 9, 925'207},
        {"reopened", [&] { Reopen(); }, 9, 925'207},
        {"one sofa", [&] { View().Select(find(u"ソファ 緑"_s)), Run(Cmd::Delete); }, 8, 657'206},
    };
    // The prices include the tax, so the rate leaves the totals alone and shifts just the part
    // that is tax.
    for (const int rate : {10, 8}) {
        Begin();
        Board().DefaultAttributes().taxRate = rate;
        CDrawDoc &master = *Board().GetMasterPage(0);
        auto taxes = std::make_unique<CDrawEdit>(Rect(200, 200, 900, 300), &master);
        taxes->SetText(u"0 0"_s);
        // One text with two numbers, the sum without tax and the tax itself; CheckPaper() looks
        // for both in the PDF.
        taxes->FollowProducts(CDrawEdit::SumWithoutTax | CDrawEdit::SumOfTax);
        master.Add(std::move(taxes));
        for (const auto &[name, run, pieces, yen] : changes) {
            SCOPED_TRACE(name);
            run();
            // The sum without tax is rounded up: 268,001 at 10 percent is 243,637.27 and becomes
            // 243,638. Adding 99 + rate before dividing by 100 + rate does this in whole numbers.
            CheckPaper({pieces, yen, (yen * 100 + 99 + rate) / (100 + rate)});
        }
        // The rate belongs to the board and not to a page, so the change is recorded for the whole
        // board.
        Transaction change(&View(), UndoScope::Board);
        Board().DefaultAttributes().taxRate = 7.8;
        change.commit();
        // 657,206 divided by 1.078 is a little over 609,653 and is rounded up as before. The
        // formula above takes whole rates, so the result is written out here.
        CheckPaper({8, 657'206, 609'654});
        CheckObjects(*View().GetDocument());
        Close();
    }
}
