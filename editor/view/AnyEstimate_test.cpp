/*
 * Carries out a long random run of edits on an estimate and tests after each one that the board
 * still holds together. The constructor lays out a page with an empty table, a note below it and a
 * page for products, and the list of steps ties a name to each method that changes something. All
 * choices come from one seeded generator, so a seed stands for a run. The state taken before a
 * step is what undo must lead back to, and the table rows must go on matching the product list.
 */
#include "editor/document/ProductList.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/InsertObjects.h"
#include "editor/view/ViewFixture.h"
#include "platform/DropInfo.h"

#include <QRandomGenerator>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

// An estimate in the middle of a day's work: products come and go while somebody writes on its pages.
class AnyEstimate : public DrawViewTest
{
protected:
    // The members below are already set up when this body runs, so the picture path and the
    // estimate can be used here.
    AnyEstimate()
    {
        QImage image(60, 40, QImage::Format_RGB32);
        image.fill(Qt::darkCyan);
        image.save(picture);
        board.DefaultAttributes().undoDepth = 100'000;
        estimate->SetPaper({210, 297}, estimate->GetBackInfo().orientation);
        auto table = MakeEmptyEstimate(estimate, {140, 1020});
        // Read before the table is handed to the page, because the pointer is empty after the
        // move.
        const int bottom = table->GetPositionRef().bottom;
        estimate->Add(std::move(table));
        Write(estimate, {1200, bottom + 50, 1960, bottom + 110});
        products = board.AddPage(u"商品"_s);
    }
    // Gives 0 to below - 1, so below must be at least 1.
    int Pick(int below) { return random.bounded(below); }
    void Write(CDrawDoc *page, const Rect &place)
    {
        auto note = std::make_unique<CDrawEdit>(place, page);
        note->SetText(u"備考"_s);
        view.Select(page->Add(std::move(note)));
    }
    // Replaces the selection even when nothing is picked. The share is drawn once per call: with 1
    // about a quarter of the suitable objects are taken, with 4 all of them, since Pick(4) is
    // always less than 4.
    CDrawObjList PickObjects(CDrawDoc *page, bool (*isMeant)(const CDrawObj *))
    {
        view.SetPage(page);
        CDrawObjList picked;
        for (const int share = 1 + Pick(4); CDrawObj * object : page->GetObjects())
            if (isMeant(object) && Pick(4) < share)
                picked += object;
        view.Select(picked);
        return picked;
    }

    // The running number gives each product its own part number, and the number of a removed
    // product does not come back. CheckRows can therefore tell a missing row from a doubled or
    // misplaced one.
    void AddProducts(int count)
    {
        view.SetPage(products);
        std::vector<CDropInfo> dropped{size_t(count)};
        for (CDropInfo &product : dropped)
            for (const auto &[name, value] : {std::pair{u"No"_s, u"1"_s},
                                              {u"ファイル名"_s, picture},
                                              {u"品番"_s, u"P-%1"_s.arg(next++)},
                                              {u"価格"_s, QString::number(1000 + Pick(2'000'000))}})
                product.AddItem(name, value);
        InsertProducts(view, dropped, {1000, 700});
    }
    void RemoveProducts()
    {
        if (!PickObjects(products, IsImageFrame).isEmpty())
            commands.execute(Cmd::Delete);
    }
    void WriteNote() // on any of its pages, also close below the rows
    {
        // The products page is the upper limit and is not included: with the estimate at index 0
        // and the products at 3, the note goes on page 0, 1 or 2. The products must come after the
        // estimate, or Pick gets no valid range.
        CDrawDoc *page = board.GetPage(board.GetPageIndex(estimate) +
                                       Pick(board.GetPageIndex(products) - board.GetPageIndex(estimate)));
        view.SetPage(page);
        Transaction change(view);
        const auto isTable = [](const CDrawObj *object) { return dynamic_cast<const CTotalTable *>(object); };
        const auto table = std::ranges::find_if(page->GetObjects(), isTable);
        // On a page with a table, half of the notes start 20 units above its bottom and so run
        // into the last row if they also meet it sideways. The others start anywhere from 0 to
        // 2799.
        const int top = table != page->GetObjects().end() && Pick(2) ? (*table)->GetPositionRef().bottom - 20
                                                                     : Pick(2800);
        Write(page, Rect(QPoint(Pick(1600), top), QSize(300, 60)));
        change.commit();
    }
    // Members of a group are left out, so only outermost objects are grouped, and fewer than two
    // of them leave the board as it is.
    void GroupSome()
    {
        if (PickObjects(estimate, [](const CDrawObj *object) { return !object->IsGrouped(); }).size() > 1)
            commands.execute(Cmd::Group);
    }
    // The command is also sent when no group was picked, so it has to cope with an empty
    // selection.
    void Ungroup()
    {
        PickObjects(estimate, [](const CDrawObj *object) { return object->IsGroup() && !object->IsGrouped(); });
        commands.execute(Cmd::Ungroup);
    }
    void ChangeLetters()
    {
        view.SetPage(estimate);
        Transaction change(view);
        PROPINFO letters;
        // From 8 to 15 points. Larger letters can make the rows higher, which puts the page limit
        // in CheckRows to the test.
        letters.pointSize = 8 + Pick(8);
        for (CDrawObj *object : estimate->GetObjects())
            if (dynamic_cast<CTotalTable *>(object))
                object->ApplyTextFormat(letters, &view);
        change.commit();
    }

    // A step may leave no undo entry, one or several, so the way back is counted until the old
    // state appears. Two entries mean two undos and then two redos; a step without effect needs
    // neither. Afterwards the board is in its later state again, from which the next step goes on.
    void CheckUndo(const QByteArray &before)
    {
        const QByteArray after = StateOf(board);
        int back = 0;
        for (; board.Undo().CanUndo() && StateOf(board) != before; ++back)
            commands.execute(undo);
        EXPECT_TRUE(StateOf(board) == before) << "is not undone";
        for (; back > 0; --back)
            commands.execute(redo);
        EXPECT_TRUE(StateOf(board) == after) << "is not done again";
    }
    // Joins the part numbers of all tables in page order and compares them with the product list,
    // so the order counts as well as the content. A table continued on further pages is read as
    // one list.
    void CheckRows() const
    {
        QStringList wanted, listed;
        for (const ListedProduct &product : ListProducts(board))
            wanted += GetProductRow(*product.frame).partNumber;
        for (CDrawDoc *page : board.GetPages())
            for (const CDrawObj *object : page->GetObjects())
                if (const auto *table = dynamic_cast<const CTotalTable *>(object)) {
                    // Row 0 is left out of the comparison, and column 1 is the one held against
                    // the part numbers.
                    for (int row = 1; row < table->GetGridData().rows; ++row)
                        listed += table->GetItemText(row, 1);
                    EXPECT_LE(table->GetPositionRef().bottom, page->GetExtent().height());
                }
        EXPECT_EQ(listed, wanted);
    }
    // Notes are kept by page and id rather than by pointer, so that the sets from before and after
    // a step can be compared. The table is taken 3 units smaller on each side, so a note that only
    // touches its border is not counted.
    QSet<std::pair<const CDrawDoc *, int>> Covered() const // by rows
    {
        QSet<std::pair<const CDrawDoc *, int>> covered;
        for (CDrawDoc *page : board.GetPages())
            for (const CDrawObj *table : page->GetObjects())
                for (const CDrawObj *object : page->GetObjects())
                    if (dynamic_cast<const CTotalTable *>(table) && dynamic_cast<const CDrawEdit *>(object) &&
                        object->GetPositionRef().intersects(table->GetPositionRef().grown(-3)))
                        covered += {page, object->GetId()};
        return covered;
    }

    struct Step
    {
        std::string name;
        std::function<void()> run;
    };
    // Each entry has the same chance. The name is more than a label: the test lets the step called
    // "note" cover something, so renaming it changes what is checked.
    const QList<Step> steps{
        {"few products", [this] { AddProducts(1 + Pick(5)); }},
        {"many products", [this] { AddProducts(20 + Pick(40)); }},
        {"fewer products", [this] { RemoveProducts(); }},
        {"note", [this] { WriteNote(); }},
        {"group", [this] { GroupSome(); }},
        {"ungroup", [this] { Ungroup(); }},
        {"letters", [this] { ChangeLetters(); }},
    };
    // Must stay above the picture path, which is made from it while the members are initialised.
    QTemporaryDir folder;
    const QString picture = folder.filePath(u"a.png"_s);
    CDrawDoc *const estimate = view.GetDocument();
    CDrawDoc *products = nullptr;
    QRandomGenerator random;
    int next = 1;
};

TEST_F(AnyEstimate, ListsAllProductsAndCoversNothingWhateverHappens)
{
    // A variable that is not set reads as 0, so the usual run has seed 0 and 100 steps.
    // ANY_COMMANDS can only lengthen it: 500 gives 500 steps, 20 still gives 100.
    random.seed(quint32(qEnvironmentVariableIntValue("ANY_SEED")));
    const int count = std::max(100, qEnvironmentVariableIntValue("ANY_COMMANDS"));
    std::string done;
    for (int i = 0; i < count && !HasFailure(); ++i) {
        const Step &step = steps[Pick(int(steps.size()))];
        done += step.name + ", ";
        // The trace holds the names of all steps so far. As the loop ends at the first failure,
        // the last name is the step that caused it.
        SCOPED_TRACE(done);
        const QByteArray state = StateOf(board);
        const auto covered = Covered();
        step.run();
        // Only notes that this step newly covered count, so one that was written over a table
        // earlier does not fail each later step.
        EXPECT_TRUE(step.name == "note" || (Covered() - covered).isEmpty());
        CheckRows();
        CheckUndo(state);
    }
}
