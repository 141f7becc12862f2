/*
 * Turns the bytes of a text DXF into lookup tables and byte offsets, leaving the entities
 * themselves unparsed. read() checks the format, then one reader walks the sections, each section
 * method consuming the pairs up to its ENDSEC. Names are stored and looked up through key(), which
 * decodes them with m_encoding, so the encoding must be settled by the header before tables and
 * blocks are read. Header dimensions likewise serve as defaults for the dimension styles. Once
 * read() returns, the drawing is const, and the pointers and offsets it hands out refer to its own
 * hashes and bytes.
 */
#include "dxfmeta/DrawingFile.h"

#include "platform/Cp932.h"
#include "platform/Each.h"

#include <QStringDecoder>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace dxf {

namespace {

// How many of the dashes are short ones tells the kinds apart, whatever the drawing calls them.
LineClass classOf(const QList<double> &dashes)
{
    // With dashes 12, -3, 0, -3 the longest is 12 and only the 0 is below 6, which makes DashDot;
    // a second dot would make DashDotDot. Without a gap even a list of dashes is Solid, and gaps
    // with nothing but dots between them are Dotted.
    const double longest = dashes.isEmpty() ? 0 : std::ranges::max(dashes);
    const bool hasGap = std::ranges::any_of(dashes, [](double dash) { return dash < 0; });
    if (!hasGap)
        return LineClass::Solid;
    if (longest <= 0)
        return LineClass::Dotted;
    const auto shortOnes = std::ranges::count_if(dashes, [longest](double d) { return d >= 0 && d < longest / 2; });
    return shortOnes == 0 ? LineClass::Dashed : shortOnes == 1 ? LineClass::DashDot : LineClass::DashDotDot;
}

// The character that a code of four hexadecimal digits stands for; \M+ codes name a code page first.
QString characterOf(QStringView digits, bool isMultiByte)
{
    // Empty or non-hexadecimal digits give an empty string, which tells withCharacterCodes to
    // leave the code in the text as it stands.
    bool isNumber = false;
    const uint code = digits.toUInt(&isNumber, 16);
    if (!isNumber)
        return {};
    if (!isMultiByte)
        return QString(QChar(char16_t(code)));
    // The code is split into lead and trail byte: 82A0 becomes 82 and A0, which decode to あ. A
    // zero high byte means a single-byte character, so only the low byte is passed on.
    const char bytes[] = {char(code >> 8), char(code)};
    return Cp932::decode(bytes[0] ? QByteArrayView(bytes, 2) : QByteArrayView(bytes + 1, 1));
}

QString withCharacterCodes(const QString &text)
{
    // Everything before done has already been copied or replaced. In "A\U+00B0C" the backslash is
    // at 1, the digits start three further on and done becomes 8, giving "A°C".
    QString result;
    qsizetype done = 0;
    for (qsizetype at = text.indexOf(u'\\'); at >= 0; at = text.indexOf(u'\\', std::max(at + 1, done))) {
        const QStringView rest = QStringView(text).sliced(at);
        const bool isMultiByte = rest.startsWith(u"\\M+1") || rest.startsWith(u"\\m+1");
        if (!isMultiByte && !rest.startsWith(u"\\U+") && !rest.startsWith(u"\\u+"))
            continue;
        // The 1 after \M+ belongs to the prefix, so the four digits start one place later than
        // after \U+. At the end of the text there may be fewer than four, hence the limits here
        // and at done.
        const qsizetype start = isMultiByte ? 4 : 3;
        const QString character = characterOf(rest.sliced(start, std::min<qsizetype>(4, rest.size() - start)),
                                              isMultiByte);
        if (character.isEmpty())
            continue;
        result += QStringView(text).sliced(done, at - done);
        result += character;
        done = std::min(text.size(), at + start + 4);
    }
    result += QStringView(text).sliced(done);
    return result;
}

QByteArray decoderName(QByteArrayView codePage)
{
    // Only the number after the last underscore counts, so "ANSI_1252" gives 1252. A name without
    // an underscore is taken whole, and one that is no number gives 0.
    const QByteArray name = codePage.toByteArray().trimmed().toUpper();
    const qsizetype digits = name.lastIndexOf('_') + 1;
    const int number = name.sliced(digits).toInt();
    if (name == "UTF-8" || name == "UTF8" || number == 65001)
        return "UTF-8";
    // An empty result stands for code page 932, which is decoded by Cp932 and not by Qt. A missing
    // or unreadable code page ends up here too.
    if (number == 0 || number == 932 || name.startsWith("DOS932"))
        return {};
    switch (number) {
    case 936:
        return "GBK";
    case 949:
        return "EUC-KR";
    case 950:
        return "Big5";
    }
    const QByteArray windows = "windows-" + QByteArray::number(number);
    // Which windows code pages Qt can decode depends on how it was built, so the name is tried
    // first. ISO-8859-1 can decode any byte, so text is never left without a decoder.
    return QStringDecoder(windows.constData()).isValid() ? windows : "ISO-8859-1";
}

} // namespace

int ColorIndexOf(int number)
{
    if (number > 10) {
        // Larger numbers run round the colour circle in tens, and four tens share one table
        // colour, with red at both ends. 150 becomes 15, then (15 - 3) / 4 + 2 = 5, blue; 250
        // becomes 7, which falls to black below.
        number /= 10;
        number = number == 1 || number == 2 || number == 23 || number == 24 ? 1 : (number - 3) / 4 + 2;
    }
    // Yellow (2), white (7) and whatever lies outside the table are drawn black, as they would not
    // show on white paper.
    return number == 2 || number > 6 || number < 0 ? 0 : number;
}

int ColorIndexOfRgb(quint32 color)
{
    const int parts[] = {int(color >> 16 & 255), int(color >> 8 & 255), int(color & 255)};
    const int most = std::ranges::max(parts), least = std::ranges::min(parts);
    // Parts that lie close together have no clear hue, and rounding them to full or none would
    // turn a slight tint into a strong colour.
    if (most - least < 64)
        return 0; // grey
    // Each part becomes 255 or 0, depending on which side of the middle it lies. For 0x2040C0 the
    // middle is 112, so only blue stays and 0x0000FF is found at 5. The detour through
    // ColorIndexOf turns yellow into black here as well.
    quint32 strong = 0;
    for (const int part : parts)
        strong = strong << 8 | (part > (most + least) / 2 ? 255 : 0);
    const auto *found = std::ranges::find(colorTable, strong);
    return found == colorTable.end() ? 0 : ColorIndexOf(int(found - colorTable.begin()));
}

Result<std::shared_ptr<const DrawingFile>> DrawingFile::read(QByteArray bytes)
{
    if (bytes.startsWith("AC10") && bytes.size() > 6 && std::isdigit(uchar(bytes[4])))
        return {ErrorCode::CannotDecode, u"DWG形式の図面は読み込めません。DXF形式で保存し直してください。"_s};
    if (bytes.first(std::min<qsizetype>(bytes.size(), 32)).contains("Binary DXF"))
        return {ErrorCode::CannotDecode, u"バイナリ形式のDXFは読み込めません。テキスト形式で保存し直してください。"_s};
    // The byte order mark would otherwise stand before the first group code and spoil it as a
    // number.
    if (bytes.startsWith("\xEF\xBB\xBF"))
        bytes.remove(0, 3);
    // Files with bare carriage returns have no line feed at all; where there is one, the line ends
    // are left alone.
    if (!bytes.contains('\n'))
        bytes.replace('\r', '\n');
    auto file = std::make_shared<DrawingFile>();
    // Offsets such as m_entitiesAt and Block::start count from the start of these bytes, and the
    // keys of m_blockOfHandle are views that own nothing. So the bytes are altered only before
    // this point.
    file->m_bytes = std::move(bytes);

    file->chooseEncoding({}, {}); // for a drawing without a header

    bool hasSections = false;
    GroupReader reader(file->m_bytes);
    // A section is a pair 0 SECTION followed by a pair 2 with its name. Sections without a method
    // of their own, and the entities, are passed over pair by pair until the next one.
    while (reader.ReadDxfPair()) {
        if (!reader.group().is(0, "SECTION") || !reader.ReadDxfPair() || reader.group().code != 2)
            continue;
        hasSections = true;
        const QByteArrayView name = reader.group().value.trimmed();
        if (name == "HEADER")
            file->ReadHeaderSection(reader);
        else if (name == "TABLES")
            file->ReadTablesSection(reader);
        else if (name == "BLOCKS")
            file->IndexBlocksSection(reader);
        else if (name == "OBJECTS")
            file->readDrawOrder(reader);
        else if (name == "ENTITIES" && file->m_entitiesAt < 0)
            file->m_entitiesAt = reader.position();
    }
    if (!hasSections)
        return {ErrorCode::CannotDecode, u"DXF形式の図面ではありません。"_s};

    // Layers may be read before the line types they name, and inserting into m_lineTypes can move
    // its values. The pointers are therefore taken only when every table is complete.
    for (Layer &layer : file->m_layers)
        layer.lineType = file->lineType(layer.lineTypeName);
    return std::shared_ptr<const DrawingFile>(std::move(file));
}

void DrawingFile::chooseEncoding(QByteArrayView version, QByteArrayView codePage)
{
    constexpr QByteArrayView firstInUtf8 = "AC1021";
    // Versions compare as text: "AC1018" sorts before "AC1021" and keeps its code page, "AC1032"
    // does not. An empty version counts as old.
    const bool isNew = version.startsWith("AC") && !std::ranges::lexicographical_compare(version, firstInUtf8);
    // The guess is checked against the whole file. UTF-8 that is not valid falls back to code page
    // 932, and 932 gives way to UTF-8 if all bytes are valid as such; other code pages stay as
    // named.
    m_encoding = isNew ? "UTF-8" : decoderName(codePage);
    // Some programs write UTF-8 into drawings of older versions, and some the code page into newer ones.
    if (m_encoding == "UTF-8" ? !m_bytes.isValidUtf8() : m_encoding.isEmpty() && m_bytes.isValidUtf8())
        m_encoding = m_encoding.isEmpty() ? "UTF-8" : "";
}

void DrawingFile::ReadHeaderSection(GroupReader &reader)
{
    QByteArrayView variable, version, codePage;
    QPointF corners[4]; // of the limits and the extents
    // Two flags for each corner, x before y, so the y of $EXTMIN, corner 2, is flag 5. A rectangle
    // counts only when all four of its numbers were stated.
    bool isFound[8] = {};
    double dimScale = 0, lineTypeScale = 0;
    while (reader.ReadDxfPair() && !reader.group().is(0, "ENDSEC")) {
        const DxfGroup &group = reader.group();
        // Group 9 names a variable, and the groups after it hold its value, so the name is kept
        // until the next 9.
        if (group.code == 9) {
            variable = group.value.trimmed();
            continue;
        }
        constexpr QByteArrayView cornerNames[] = {"$LIMMIN", "$LIMMAX", "$EXTMIN", "$EXTMAX"};
        for (int i = 0; i < 4; ++i) {
            if (variable != cornerNames[i] || (group.code != 10 && group.code != 20))
                continue;
            (group.code == 10 ? corners[i].rx() : corners[i].ry()) = group.number();
            isFound[2 * i + (group.code == 20)] = true;
        }
        if (variable == "$ACADVER")
            version = group.value.trimmed();
        else if (variable == "$DWGCODEPAGE")
            codePage = group.value;
        else if (variable == "$DIMSCALE")
            dimScale = group.number();
        else if (variable == "$LTSCALE")
            lineTypeScale = group.number();
        else if (variable == "$INSUNITS")
            m_header.unit = group.whole();
        else if (variable == "$PDMODE")
            m_header.pointMode = group.whole();
        else if (variable == "$PDSIZE")
            m_header.pointSize = group.number();
        else if (variable == "$DIMASZ" && group.number() > 0)
            m_header.dimensions.arrowSize = group.number();
        else if (variable == "$DIMTXT" && group.number() > 0)
            m_header.dimensions.textHeight = group.number();
    }
    const auto rect = [&](int first) -> std::optional<QRectF> {
        if (!std::all_of(isFound + 2 * first, isFound + 2 * first + 4, [](bool found) { return found; }))
            return std::nullopt;
        // The corners are taken as stated, so width or height can be negative; isUsable in
        // DrawingPaper.cpp turns such rectangles down.
        return QRectF(corners[first], corners[first + 1]);
    };
    m_header.limits = rect(0);
    m_header.extents = rect(2);
    // A $DIMSCALE of 0 or none leaves both scales at 1, and only then may $LTSCALE stand in: 25
    // gives a drawing scale of 2.5.
    if (dimScale > 0)
        m_header.drawingScale = m_header.dimensions.overallScale = dimScale;
    else if (lineTypeScale > 10) // below, it says nothing about the size on paper
        m_header.drawingScale = lineTypeScale / 10;
    if (lineTypeScale > 0)
        m_header.lineTypeScale = lineTypeScale;
    // Replaces the provisional choice made in read() before the sections, now that version and
    // code page are known.
    chooseEncoding(version, codePage);
}

void DrawingFile::ReadTablesSection(GroupReader &reader)
{
    DxfEntity record;
    while (reader.readEntity(record) && record.name != "ENDSEC") {
        if (record.name == "LAYER")
            ReadLayerRecord(record);
        else if (record.name == "LTYPE")
            readLineType(record);
        else if (record.name == "DIMSTYLE")
            readDimStyle(record);
        else if (record.name == "STYLE")
            readTextStyle(record);
    }
}

void DrawingFile::ReadLayerRecord(const DxfEntity &record)
{
    constexpr int frozen = 1;
    Layer layer;
    layer.name = text(record.text(2));
    // The sign switches the layer and the rest is its colour: -3 is green and off. Without the
    // group it is 7, drawn black.
    const int color = record.whole(62, 7);
    layer.isOff = color < 0;
    // What measures a drawing lies on a layer of this name and is never printed.
    layer.isFrozen = record.whole(70) & frozen || layer.name.compare(u"Defpoints", Qt::CaseInsensitive) == 0;
    // An RGB value counts only where no colour number is given. Limiting the number to -255 first
    // keeps std::abs away from the smallest int, which has no positive counterpart.
    layer.color = record.has(420) && !record.has(62) ? ColorIndexOfRgb(quint32(record.whole(420)))
                                                     : ColorIndexOf(std::abs(std::max(color, -255)));
    layer.lineTypeName = record.text(6);
    // Negative weights are codes for defaults, not widths, and become the thinnest line.
    layer.weight = std::clamp(record.whole(370), 0, 211);
    const QString id = key(record.text(2));
    // The first layer of a name wins, and the list and the hash are filled together so that they
    // agree.
    if (layer.name.isEmpty() || m_layers.contains(id))
        return;
    m_layers.insert(id, layer);
    m_layerList << DxfLayer{layer.name, !layer.isOff && !layer.isFrozen};
}

void DrawingFile::readLineType(const DxfEntity &record)
{
    LineType type;
    // Group 49 comes once for each dash, so all groups are walked and their order is kept.
    for (const DxfGroup &group : record.groups) {
        if (group.code == 49)
            type.dashes << group.number();
    }
    type.lineClass = classOf(type.dashes);
    m_lineTypes.insert(key(record.text(2)), type);
}

void DrawingFile::setDimVariable(DimStyle &style, const DxfGroup &variable) const
{
    // Serves both whole style records and the changes in a single entity; codes not listed are
    // ignored, so callers may pass every group they have.
    const double number = variable.number();
    switch (variable.code) {
    case 6:
        style.arrowBlock = (variable.value.startsWith('_') ? "" : "_") + variable.value.toByteArray();
        break;
    case 341:
        style.arrowHandle = variable.value.toByteArray();
        break;
    case 40:
        style.overallScale = number > 0 ? number : 1;
        break;
    case 41:
        style.arrowSize = number;
        break;
    case 140:
        style.textHeight = number;
        break;
    case 77:
        style.isTextAbove = variable.whole() != 0;
        break;
    }
}

void DrawingFile::readDimStyle(const DxfEntity &record)
{
    DimStyle style = m_header.dimensions;
    // The copied header defaults carry $DIMSCALE, which must not pass into a named style that
    // states no scale itself.
    style.overallScale = 1;
    for (const DxfGroup &group : record.groups)
        setDimVariable(style, group);
    m_dimStyles.insert(key(record.text(2)), style);
}

// A style says so itself, or its font does with an "@" before the name.
void DrawingFile::readTextStyle(const DxfEntity &record)
{
    constexpr int vertical = 4;
    bool isVertical = record.whole(70) & vertical;
    for (const DxfGroup &group : record.groups)
        isVertical |= (group.code == 3 || group.code == 1000) && group.value.startsWith('@');
    if (isVertical)
        m_verticalStyles.insert(key(record.text(2)));
}

bool DrawingFile::isVertical(QByteArrayView textStyle) const
{
    // The test for an empty set spares decoding the name in drawings that have no vertical style.
    return !m_verticalStyles.isEmpty() && m_verticalStyles.contains(key(textStyle));
}

DimStyle DrawingFile::dimStyle(const DxfEntity &entity) const
{
    // A style missing from the table falls back to the header's dimensions, including their
    // $DIMSCALE.
    const auto found = m_dimStyles.constFind(key(entity.text(3)));
    DimStyle style = found == m_dimStyles.cend() ? m_header.dimensions : *found;
    // Changes stand behind the entity's own groups: the number of a variable, then its value.
    bool isInside = false;
    // Below 0 means that the next group is a variable's number, otherwise its value. After the
    // string DSTYLE, 1070 with 40 and then 1040 with 2.0 set overallScale to 2; the braces in
    // group 1002 are skipped.
    int variable = -1;
    for (const DxfGroup &group : entity.groups) {
        if (group.code == 1000)
            isInside = group.value.trimmed() == "DSTYLE";
        else if (!isInside || group.code < 1000 || group.code == 1002)
            continue;
        else if (variable < 0)
            variable = group.whole();
        else
            setDimVariable(style, {std::exchange(variable, -1), group.value});
    }
    return style;
}

void DrawingFile::IndexBlocksSection(GroupReader &reader)
{
    constexpr int elsewhere = 4;
    DxfEntity record;
    for (GroupReader before = reader; reader.ReadDxfPair() && !reader.group().is(0, "ENDSEC"); before = reader) {
        if (!reader.group().is(0, "BLOCK"))
            continue;
        // The BLOCK pair is already consumed, but readEntity has to start with it, so the reader
        // goes back to the copy made before that pair. Afterwards it stands at the first entity of
        // the block.
        reader = before;
        reader.readEntity(record);
        const QString id = key(record.text(2));
        // A repeated name is skipped with its handle, so the first definition stays.
        if (m_blocks.contains(id))
            continue;
        m_blocks.insert(id, {reader.position(), record.point(), bool(record.whole(70) & elsewhere)});
        if (!record.text(330).isEmpty())
            m_blockOfHandle.insert(record.text(330), id);
    }
}

void DrawingFile::readDrawOrder(GroupReader &reader)
{
    bool isTable = false;
    // Each 331 names an entity and the 5 after it its place: 331 with 2F, then 5 with 3A, stores
    // 2F → 3A. The table's own handle is also a group 5, but comes while entity is still 0 and is
    // ignored.
    for (quint64 entity = 0; reader.ReadDxfPair() && !reader.group().is(0, "ENDSEC");) {
        const DxfGroup &group = reader.group();
        if (group.code == 0)
            isTable = group.value == "SORTENTSTABLE";
        else if (isTable && group.code == 331)
            entity = group.handle();
        else if (isTable && group.code == 5 && entity)
            m_places.insert(std::exchange(entity, 0), group.handle());
    }
}

QList<qsizetype> DrawingFile::drawOrder(qsizetype at) const
{
    if (m_places.isEmpty())
        return {};
    struct Place
    {
        quint64 height;
        qsizetype at;
    };
    QList<Place> places;
    bool hasMoved = false;
    GroupReader reader(m_bytes, at);
    // before is the offset ahead of the pair just read, so an entity's place starts at its group 0
    // and a reader set there sees its type first.
    for (qsizetype before = at; reader.ReadDxfPair(); before = reader.position()) {
        const DxfGroup &group = reader.group();
        if (group.code == 0) {
            if (group.value == "ENDSEC" || group.value == "ENDBLK" || group.value == "BLOCK")
                break;
            // What has no handle lies where the entity before it lies; vertices and attributes belong to theirs.
            if (group.value != "VERTEX" && group.value != "ATTRIB" && group.value != "SEQEND")
                places << Place{places.isEmpty() ? 0 : places.last().height, before};
        } else if (group.code == 5 && !places.isEmpty()) {
            const quint64 handle = group.handle();
            const auto moved = m_places.constFind(handle);
            hasMoved |= moved != m_places.cend();
            // An entity that was not moved lies at the height of its own handle. If 20 and 22 have
            // swapped places around 21, the heights are 22, 21, 20 and the drawing order is 22,
            // 21, 20.
            places.last().height = moved == m_places.cend() ? handle : *moved;
        }
    }
    // Where nothing was moved, the file order holds, even if the handles do not ascend.
    if (!hasMoved)
        return {};
    // The sort must be stable, since entities without a handle share the height of the one before
    // them and have to stay behind it.
    std::ranges::stable_sort(places, {}, &Place::height);
    return Each<QList<qsizetype>>(places, &Place::at);
}

QString DrawingFile::text(QByteArrayView value) const
{
    // Plain ASCII without a backslash reads alike in these encodings and holds no character code,
    // so most names need no decoder.
    if (std::ranges::all_of(value, [](char c) { return c > 0 && c != '\\'; }))
        return QString::fromLatin1(value);
    QString decoded;
    if (m_encoding.isEmpty())
        decoded = Cp932::decode(value);
    else if (m_encoding == "UTF-8")
        decoded = QString::fromUtf8(value);
    else
        decoded = QStringDecoder(m_encoding.constData())(value);
    // Codes are sought only after decoding, because in code page 932 the second byte of a
    // character can equal a backslash, as in 表 (95 5C).
    return withCharacterCodes(decoded);
}

const Layer *DrawingFile::layer(QByteArrayView name) const
{
    // The pointer leads into the hash and is good for as long as the drawing lives.
    const auto found = m_layers.constFind(key(name));
    return found == m_layers.cend() ? nullptr : &*found;
}

const LineType *DrawingFile::lineType(QByteArrayView name) const
{
    const auto found = m_lineTypes.constFind(key(name));
    return found == m_lineTypes.cend() ? nullptr : &*found;
}

const DrawingFile::Block *DrawingFile::block(QByteArrayView name) const
{
    const auto found = m_blocks.constFind(key(name));
    // A block kept in another file has no entities here and is treated like an unknown name.
    return found == m_blocks.cend() || found->isElsewhere ? nullptr : &*found;
}

const DrawingFile::Block *DrawingFile::blockOfHandle(QByteArrayView handle) const
{
    const auto found = m_blockOfHandle.constFind(handle);
    // The second lookup needs no test, because IndexBlocksSection stores a handle only after
    // inserting its block. Handles are compared byte by byte, without key(), and blocks from
    // elsewhere are returned too, with isElsewhere set.
    return found == m_blockOfHandle.cend() ? nullptr : &*m_blocks.constFind(*found);
}

} // namespace dxf
