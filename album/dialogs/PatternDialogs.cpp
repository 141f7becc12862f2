/*
 * Chooses, applies and edits patterns, the named lists of information items or categories that a
 * cabinet takes over. Both kinds share a selecting and an editing dialog; the PatternKind picks
 * the databases and the texts. The free functions compare the cabinet with a pattern, ask before
 * filled-in information is deleted, and then hand the database the complete list of wanted items,
 * so that leaving one out is what removes it. CCreateInfoPatternDlg works on m_patterns in memory,
 * row for row the same as its name list, and writes it in accept.
 */
#include "album/dialogs/PatternDialogs.h"

#include "album/cabinet/InfoBases.h"
#include "album/cabinet/InfoKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/dialogs/ItemChooser.h"
#include "album/dialogs/NameRules.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "common/DialogParts.h"
#include "common/ListCtrlEx.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "platform/CompareKey.h"
#include "platform/Each.h"

#include <QListWidget>

using namespace Qt::StringLiterals;

namespace album {

namespace {

const QString noPattern = u"パターンなし"_s;
const QString noFurtherItems = u"ほかに項目はありません。\n新しい項目は「情報」→「情報辞書」で作成できます。"_s;
const QString noFurtherCategories =
    u"ほかにカテゴリはありません。\n新しいカテゴリは「情報」→「カテゴリ辞書」で作成できます。"_s;
const QString standardPattern = u"標準パターン"_s; // always there

InfoDatabase patternsOf(PatternKind kind)
{
    return kind == PatternKind::Information ? InfoDatabase::InformationPatterns : InfoDatabase::CategoryPatterns;
}

std::vector<PatternItem> dictionaryItems(InfoBases &bases, PatternKind kind)
{
    std::vector<PatternItem> items;
    const auto entries = LoadDictionary(
        bases[kind == PatternKind::Information ? InfoDatabase::Information : InfoDatabase::Categories]);
    if (entries) {
        for (const DictionaryItemRecord &entry : *entries)
            items.push_back({entry.name, entry.attribute, false});
    }
    return items;
}

// Categories that only patterns know come into the dictionary: taken out of a pattern, they can be put back.
void completeCategories(InfoBases &bases)
{
    auto known = LoadDictionary(bases[InfoDatabase::Categories]);
    const auto patterns = LoadPatterns(bases[InfoDatabase::CategoryPatterns]);
    // Both lists must have been read: the dictionary is saved as a whole below.
    if (!known || !patterns)
        return;
    const size_t before = known->size();
    for (const PatternRecord &pattern : *patterns) {
        for (const PatternItem &item : pattern.items) {
            // The test runs against the growing list, so a category found in several patterns is
            // added once: with A known and patterns of A, B and B, C, the dictionary becomes A, B,
            // C.
            if (std::ranges::none_of(
                    *known, [&item](const DictionaryItemRecord &entry) { return SameText(entry.name, item.name); }))
                known->push_back({.name = item.name});
        }
    }
    if (known->size() > before)
        (void)SaveDictionary(bases[InfoDatabase::Categories], *known);
}

// Keeps the order of items. Names alone decide, compared by SameText; a different attribute makes
// no difference.
std::vector<PatternItem> without(std::vector<PatternItem> items, const std::vector<PatternItem> &others)
{
    std::erase_if(items, [&others](const PatternItem &item) {
        return std::ranges::any_of(others,
                                   [&item](const PatternItem &other) { return SameText(other.name, item.name); });
    });
    return items;
}

std::vector<InfoItemRecord> asInfoItems(const std::vector<PatternItem> &items)
{
    return Each<std::vector<InfoItemRecord>>(items, [](const PatternItem &item) {
        return InfoItemRecord{{}, item.name, item.attribute};
    });
}

} // namespace

// ---- Choosing

CInfoPatternSelectDlg::CInfoPatternSelectDlg(InfoBases &bases, PatternKind kind, const QString &current,
                                             bool newCabinet, QWidget *parent)
    : QDialog(parent), m_patterns(LoadPatterns(bases[patternsOf(kind)]).value_or({})), m_names(new QListWidget),
      m_items(new QListWidget)
{
    const bool information = kind == PatternKind::Information;
    setWindowTitle((information ? u"情報パターン"_s : u"カテゴリパターン"_s) + (newCabinet ? u"選択"_s : u"変更"_s));
    auto *columns = new QHBoxLayout;
    for (const auto &[title, list] :
         {std::pair<QString, QListWidget *>{information ? u"情報パターン(&P):"_s : u"カテゴリパターン(&P):"_s, m_names},
          {information ? u"情報項目:"_s : u"カテゴリ項目:"_s, m_items}}) {
        list->setMinimumSize(220, 240);
        columns->addLayout(InColumn({MakeLabel(title, list), list}, Space::inside));
    }
    m_items->setSelectionMode(QAbstractItemView::NoSelection);
    InColumn(this, {columns, MakeOkCancel(this)});

    // Rows follow m_patterns. noPattern comes after them, so with three patterns it is row 3,
    // beyond the end of m_patterns, which GetPattern and ShowItems take as no pattern.
    for (const PatternRecord &pattern : m_patterns)
        m_names->addItem(pattern.PatternName);
    if (information)
        m_names->addItem(noPattern);
    // Connected before the first row is set below, so that its items are shown too.
    connect(m_names, &QListWidget::currentRowChanged, this, &CInfoPatternSelectDlg::ShowItems);
    connect(m_names, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
    const QList<QListWidgetItem *> found = m_names->findItems(current, Qt::MatchExactly);
    // Without a match the last row is taken: noPattern for information, the last pattern for
    // categories, and -1, no row, when the list is empty.
    m_names->setCurrentRow(found.isEmpty() ? m_names->count() - 1 : m_names->row(found.last()));
}

QString CInfoPatternSelectDlg::GetPattern() const
{
    const int row = m_names->currentRow();
    return row < 0 || row >= int(m_patterns.size()) ? QString() : m_patterns[size_t(row)].PatternName;
}

void CInfoPatternSelectDlg::ShowItems()
{
    m_items->clear();
    const int row = m_names->currentRow();
    if (row < 0 || row >= int(m_patterns.size()))
        return;
    for (const PatternItem &item : m_patterns[size_t(row)].items)
        new QListWidgetItem(Icon(InfoKindOf(item.attribute).icon), item.name, m_items);
}

// What would go with these information items.
static int CountValues(CKdDatabase &db, const std::vector<InfoItemRecord> &infos)
{
    auto items = Each<ItemIds>(AllFileItems(db).value_or({}), &ItemRecord::itemID);
    int count = 0;
    for (const InfoItemRecord &info : infos) {
        // Counts filled-in contents over all files, one for each file and item: two files with a
        // price, one of them also with a size, make 3 for these two items.
        for (const auto &[item, contents] : DB2_GetInfoItemConS(db, items, info.InfoName).value_or({}))
            count += !contents.isEmpty();
    }
    return count;
}

// True only when the change was written. Cancelling either question, having nothing to do and a
// failure all give false.
bool ChangeInfoPattern(CKORDIADoc &cabinet, QWidget *owner)
{
    CKdDatabase &db = cabinet.Db();
    const QString current = DB2_GetPattern(db).value_or({});
    CInfoPatternSelectDlg dialog(cabinet.Bases(), PatternKind::Information, current, false, owner);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    const QString chosen = dialog.GetPattern();
    const std::vector<InfoItemRecord> pattern = asInfoItems(cabinet.Bases().Pattern(chosen));
    const std::vector<InfoItemRecord> present = DB2_GetInfoItemAttr(db).value_or({});
    std::vector<InfoItemRecord> others = present;
    std::erase_if(others, [&pattern](const InfoItemRecord &item) {
        return std::ranges::any_of(
            pattern, [&item](const InfoItemRecord &other) { return SameText(other.InfoName, item.InfoName); });
    });
    bool remove = false;
    if (!others.empty()) {
        const int values = CountValues(db, others);
        QString question = u"新しい情報パターンに登録されていない情報項目を削除しますか？"_s;
        if (values)
            question += u"\n削除すると、入力済みの%1個の情報が失われます。"_s.arg(values);
        const Reply answer = AskYesNoCancel(owner, question, Reply::No);
        if (answer == Reply::Cancel)
            return false;
        remove = answer == Reply::Yes;
    }
    if (chosen.isEmpty() && !remove)
        return false; // nothing to add, nothing to take away
    const Result<> changed = Change(db, [&] {
        // Pattern items come first, kept ones after them. With the pattern A, B and the cabinet's
        // B, C, others is C: the result is A, B, C, or A, B when C may go.
        std::vector<InfoItemRecord> wanted = pattern;
        if (!remove)
            wanted.insert(wanted.end(), others.begin(), others.end());
        Need(DB2_EditInfoItem(db, wanted));
        // The name goes with the items: EditAdditionalItems uses it to tell the pattern's items
        // from the additional ones.
        Need(DB2_SetPattern(db, chosen));
    });
    return !ShowFailure(owner, changed);
}

bool ChangeCategoryPattern(CKORDIADoc &cabinet, QWidget *owner)
{
    CKdDatabase &db = cabinet.Db();
    CInfoPatternSelectDlg dialog(cabinet.Bases(), PatternKind::Category, DB2_GetPatternCate(db).value_or({}), false,
                                 owner);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    const Result<> changed = Change(db, [&] {
        // No question is asked here. The dialog has no noPattern row for categories, so the name
        // is empty only when there are no patterns at all.
        Need(DB2_EditCategory(db, cabinet.Bases().CategoryPattern(dialog.GetPattern())));
        Need(DB2_SetPatternCate(db, dialog.GetPattern()));
    });
    return !ShowFailure(owner, changed);
}

// Brings the categories in line when the pattern has been edited since the cabinet took it over.
Result<> FollowCategoryPattern(CKORDIADoc &cabinet)
{
    CKdDatabase &db = cabinet.Db();
    return Answer([&] {
        const QStringList wanted = cabinet.Bases().CategoryPattern(Need(DB2_GetPatternCate(db)));
        QStringList present;
        for (const CategoryRecord &category : Need(DB2_GetCategoryItem(db))) {
            // Only flagged categories are compared with the pattern; the others do not make a
            // difference.
            if (category.PatternFlag)
                present += category.CateName;
        }
        // The comparison minds the order too, so a rearranged pattern is written again. A
        // read-only cabinet is left as it is, and so is one whose pattern yields no categories.
        if (!wanted.isEmpty() && wanted != present && !cabinet.IsReadOnly())
            Need(DB2_EditCategory(db, wanted));
    });
}

// ---- Items beside the pattern

bool EditAdditionalItems(CKORDIADoc &cabinet, QWidget *owner)
{
    CKdDatabase &db = cabinet.Db();
    const Result<std::vector<InfoItemRecord>> present = DB2_GetInfoItemAttr(db);
    if (ShowFailure(owner, present))
        return false;
    auto items = Each<std::vector<PatternItem>>(*present, [](const InfoItemRecord &item) {
        return PatternItem{item.InfoName, item.Attribute, false};
    });
    const std::vector<PatternItem> additional = without(items,
                                                        cabinet.Bases().Pattern(DB2_GetPattern(db).value_or({})));
    // Taking the additional items away again leaves the pattern's items that the cabinet has: with
    // A, B, C in the cabinet and the pattern A, B, D, additional is C and this is A, B.
    const std::vector<PatternItem> ofPattern = without(items, additional);

    QDialog dialog(owner);
    dialog.setWindowTitle(u"情報項目編集"_s);
    auto *chooser = new ItemChooser(u"追加項目(&I):"_s, false, noFurtherItems);
    chooser->SetItems(additional, without(dictionaryItems(cabinet.Bases(), PatternKind::Information), items));
    InColumn(&dialog, {chooser, MakeOkCancel(&dialog)});
    const auto mayLeaveOut = [&](const std::vector<PatternItem> &removed) {
        const int values = CountValues(db, asInfoItems(removed));
        return values == 0 ||
               AskYesNo(&dialog,
                        u"外した情報項目を削除しますか？\n削除すると、入力済みの%1個の情報が失われます。"_s.arg(values),
                        Reply::No) == Reply::Yes;
    };
    std::vector<PatternItem> chosen;
    // Dialog and chooser live outside the loop, so a No brings them back as the user left them.
    // Cancel leaves before anything is written.
    do {
        if (dialog.exec() != QDialog::Accepted)
            return false;
        // What was additional and is no longer chosen has been removed: from C, E to C, F that is
        // E. The new F needs no question.
        chosen = chooser->GetChosen();
    } while (!mayLeaveOut(without(additional, chosen)));

    // The pattern's items must be in the list as well, or they would be deleted.
    std::vector<PatternItem> wanted = ofPattern;
    wanted.insert(wanted.end(), chosen.begin(), chosen.end());
    const Result<> changed = DB2_EditInfoItem(db, asInfoItems(wanted));
    return !ShowFailure(owner, changed);
}

// ---- Making patterns

CCreateInfoPatternDlg::CCreateInfoPatternDlg(InfoBases &bases, PatternKind kind, QWidget *parent)
    : CDialog2(parent), m_database(bases[patternsOf(kind)]), m_kind(kind), m_names(new CListCtrlEx),
      m_delete(new QPushButton(u"削除(&D)"_s)), m_rename(new QPushButton(u"変更(&M)"_s))
{
    const bool information = kind == PatternKind::Information;
    // Must come before the dictionary is read into m_dictionary, which would otherwise miss the
    // added categories.
    if (!information)
        completeCategories(bases);
    m_dictionary = dictionaryItems(bases, kind);
    setWindowTitle(information ? u"情報パターン作成"_s : u"カテゴリパターン作成"_s);
    m_items = new ItemChooser(information ? u"情報項目(&I):"_s : u"カテゴリ項目(&I):"_s, true,
                              information ? noFurtherItems : noFurtherCategories);
    m_names->setMinimumSize(200, 240);
    m_names->SetColumns({{}});
    m_names->SetColumnKind(0, CListCtrlEx::Kind::Text);
    m_names->SetColumnTextLimit(0, longestItemName);
    m_names->setHeaderHidden(true);
    m_names->setSelectionMode(QAbstractItemView::SingleSelection);
    auto *create = new QPushButton(u"新規(&N)"_s);
    auto *columns = InRow(
        {InColumn({MakeLabel(information ? u"情報パターン(&P):"_s : u"カテゴリパターン(&P):"_s, m_names),
                   {m_names, 1},
                   InRow({create, m_delete, m_rename}, Space::inside)},
                  Space::inside),
         {m_items, 1}},
        Space::around);
    InColumn(this, {columns, MakeOkCancel(this)});

    const Result<std::vector<PatternRecord>> patternsThere = LoadPatterns(m_database);
    if (!ShowFailure(parent, patternsThere))
        m_saved = m_patterns = *patternsThere;
    // Rows are added in the order of m_patterns; from here on a row number serves as index into
    // it.
    for (const PatternRecord &pattern : m_patterns) {
        QTreeWidgetItem *item = m_names->topLevelItem(m_names->AddRow({pattern.PatternName}));
        item->setFlags(item->flags().setFlag(Qt::ItemIsEditable, pattern.PatternName != standardPattern));
    }
    connect(create, &QPushButton::clicked, this, &CCreateInfoPatternDlg::New);
    connect(m_delete, &QPushButton::clicked, this, &CCreateInfoPatternDlg::Delete);
    connect(m_rename, &QPushButton::clicked, this, [this] { m_names->editItem(m_names->currentItem()); });
    connect(m_names, &CListCtrlEx::currentItemChanged, this, [this] { Show(Current()); });
    connect(m_names, &CListCtrlEx::cellEdited, this, [this](int row, int, const QString &text) { Rename(row, text); });
    // Changes in the chooser go straight into the current pattern. m_showing is set while Show
    // fills the lists, when nothing has been edited.
    connect(m_items, &ItemChooser::changed, this, [this] {
        if (!m_showing && Current() >= 0)
            m_patterns[size_t(Current())].items = m_items->GetChosen();
    });
    m_names->SelectItem(0);
}

int CCreateInfoPatternDlg::Current() const
{
    return m_names->currentIndex().row();
}

void CCreateInfoPatternDlg::Show(int row)
{
    const bool any = row >= 0 && row < int(m_patterns.size());
    // The standard pattern can neither be deleted nor renamed, but its items stay editable.
    const bool own = any && m_patterns[size_t(row)].PatternName != standardPattern;
    m_delete->setEnabled(own);
    m_rename->setEnabled(own);
    m_items->setEnabled(any);
    const std::vector<PatternItem> items = any ? m_patterns[size_t(row)].items : std::vector<PatternItem>();
    m_showing = true;
    m_items->SetItems(items, any ? without(m_dictionary, items) : std::vector<PatternItem>());
    m_showing = false;
}

void CCreateInfoPatternDlg::New()
{
    // The pattern must exist before its row: selecting the row below calls Show, which reads
    // m_patterns. It starts without items, which accept does not let pass.
    m_patterns.push_back(
        {0, MakeFreeName(u"新しいパターン"_s, Each<QStringList>(m_patterns, &PatternRecord::PatternName)), {}});
    m_names->SelectItem(m_names->AddRow({m_patterns.back().PatternName}));
    m_names->editItem(m_names->currentItem());
}

void CCreateInfoPatternDlg::Delete()
{
    const int row = Current();
    // Relies on a valid row: Show enables the button only for one.
    if (AskYesNo(this, u"[%1]を削除しますか？"_s.arg(m_patterns[size_t(row)].PatternName)) != Reply::Yes)
        return;
    m_patterns.erase(m_patterns.begin() + row);
    delete m_names->takeTopLevelItem(row);
    // The current row can change while the old row is still being taken, when its number does not
    // yet fit m_patterns; this shows the pattern that is finally current.
    Show(Current());
}

void CCreateInfoPatternDlg::Rename(int row, const QString &text)
{
    PatternRecord &pattern = m_patterns[size_t(row)];
    const QString name = text.left(longestItemName);
    QStringList others;
    for (const PatternRecord &other : m_patterns) {
        // Compared by address, so that just this record is left out, not another that happens to
        // have the same name.
        if (&other != &pattern)
            others += other.PatternName;
    }
    if (name != pattern.PatternName &&
        CheckName(this, name, others, u"指定されたパターン名はすでに存在します。別の名前を指定してください。"_s))
        pattern.PatternName = name;
    // Puts the stored name back into the cell after a refusal, and shows the shortened one after a
    // cut.
    m_names->SetText(row, 0, pattern.PatternName);
}

void CCreateInfoPatternDlg::accept()
{
    m_names->setFocus(); // ends the typing of a name
    const auto empty = std::ranges::find_if(m_patterns,
                                            [](const PatternRecord &pattern) { return pattern.items.empty(); });
    if (empty != m_patterns.end()) {
        // Position in m_patterns and row are the same, so the user lands on the pattern that needs
        // items.
        m_names->SelectItem(int(empty - m_patterns.begin()));
        AppMessageBox(this,
                      (m_kind == PatternKind::Information ? u"[%1]に、項目を一つ以上設定してください。"_s
                                                          : u"[%1]に、カテゴリを一つ以上設定してください。"_s)
                          .arg(empty->PatternName),
                      QMessageBox::Warning);
        return;
    }
    if (!ShowFailure(this, SavePatterns(m_database, m_patterns)))
        QDialog::accept();
}

} // namespace album
