/*
 * Checks the archive's byte layout and its refusal of damaged input, then the code page 932
 * conversion. The archive tests write with Archived() and read the bytes back through a second
 * CArchive, or feed it damaged bytes in hex. Two small registered classes, a text record and one
 * that also holds an object, let objects be made again from their stored names.
 */
#include "platform/Archive.h"
#include "platform/Cp932.h"

#include <QTemporaryFile>

#include <gtest/gtest.h>

namespace {

struct Note : CObject
{
    QString text;
    std::unique_ptr<CObject> inner;
    bool nested = false;
    const char *ClassName() const override { return nested ? "TestBox" : "TestNote"; }
    void Serialize(CArchive &ar) override
    {
        ar.Field(text);
        if (!nested)
            return;
        if (ar.IsLoading())
            inner = ar.ReadObject();
        else
            ar.WriteObject(inner.get());
    }
};
// Only the flag sets it apart from Note, but that changes both class name and record. The
// constructor must set it, since a registered maker passes no arguments.
struct Box : Note
{
    Box() { nested = true; }
};
const ArchiveClass<Note> note("TestNote");
const ArchiveClass<Box> box("TestBox");

} // namespace

TEST(Archive, WritesClassesAndObjectsFromOneCounter)
{
    Note first, second, strange;
    first.text = "3";
    second.text = "10000";
    strange.text = u"é"_qs;
    Box around;
    around.text = "b";
    around.inner = std::make_unique<Note>();
    const QByteArray bytes = Archived([&](CArchive &ar) {
        ar.WriteCount(5);
        for (Note *object : std::initializer_list<Note *>{&first, &second, &around, &strange})
            ar.WriteObject(object);
        ar << quint16(2); // names the first object again
    });
    // Classes and objects share one numbering from 1: TestNote is 1, first 2, second 3, TestBox 4,
    // around 5, its inner note 6. So 01 80 names class 1 again, the top bit marking a class, and
    // the closing 02 00 is the first object. "é" has no code in page 932 and goes as UTF-16 behind
    // FF FE FF.
    EXPECT_EQ(bytes.toHex(' ').toUpper(),
              "05 00 FF FF 00 00 08 00 54 65 73 74 4E 6F 74 65 01 33 01 80 05 31 30 30 30 30 "
              "FF FF 00 00 07 00 54 65 73 74 42 6F 78 01 62 01 80 00 01 80 FF FE FF 01 E9 00 02 00");

    CArchive ar(bytes);
    ASSERT_EQ(ar.ReadCount(2), 5u);
    QStringList texts;
    for (int i = 0; i < 5; ++i) {
        // Each object dies at the end of its turn, so the fifth has to be made anew from the first
        // one's stored record.
        auto object = ar.ReadObjectAs<Note>();
        ASSERT_TRUE(object);
        texts += object->text;
    }
    EXPECT_EQ(texts, QStringList({"3", "10000", "b", u"é"_qs, "3"}));
    EXPECT_TRUE(ar.ok());
    EXPECT_EQ(ar.BytesLeft(), 0);
}

TEST(Archive, KeepsTextsOfEveryLengthAndScript)
{
    for (const int length : {0, 254, 255, 65533, 65534, 70000}) {
        for (const QString &unit : {u"a"_qs, u"あ"_qs, u"é"_qs, u"😀"_qs}) {
            const QString text = unit.repeated(length / 2);
            CArchive ar(Archived([&](CArchive &out) { out << text; }));
            QString back;
            ar >> back;
            EXPECT_EQ(back, text) << length;
            EXPECT_EQ(ar.BytesLeft(), 0);
        }
    }
}

TEST(Archive, ReadsFilesLikeBytes)
{
    const QByteArray small = "a few", large(300'000, 'p');
    QTemporaryFile file;
    ASSERT_TRUE(file.open());
    file.write(Archived([&](CArchive &ar) {
        for (const QByteArray &blob : {small, large, small})
            ar.WriteBlob(blob);
    }));
    // Before this the last bytes may still wait in the file's write buffer, where the archive
    // would miss them.
    ASSERT_TRUE(file.flush());
    QByteArrayList read;
    {
        CArchive ar(file);
        for (int i = 0; i < 3; ++i)
            read += ar.ReadBlob();
        EXPECT_TRUE(ar.ok());
        EXPECT_EQ(ar.BytesLeft(), 0);
    }
    EXPECT_EQ(read, (QByteArrayList{small, large, small})); // also when the archive is gone
}

TEST(Archive, RefusesWhatTheFileCannotHold)
{
    const QByteArray damaged[] = {
        QByteArray::fromHex("FFFFFFFFFFFFFFFF"), // a text of 4 GB
        QByteArray::fromHex("FFFEFFFFFFFF7F"),   // UTF-16, cut
        QByteArray::fromHex("05616263"),         // shorter than it says
        {},
    };
    for (const QByteArray &bytes : damaged) {
        CArchive ar(bytes);
        QString text;
        ar >> text;
        EXPECT_FALSE(ar.ok()) << bytes.toHex().constData();
    }
    // FFFF sends the count on to 32 bits, here 0x7FFFFFFF; the single byte left cannot hold that
    // many of 4 bytes.
    CArchive count(QByteArray::fromHex("FFFFFFFFFF7F00"));
    EXPECT_EQ(count.ReadCount(4), 0u);
    EXPECT_FALSE(count.ok());
    // An object inside itself, an unknown class, a class where an object must stand.
    for (const char *hex : {"FFFF00000700546573744F6F78", "FFFF0000070054657374426F780162FFFF0100", "0180", "0100",
                            "FFFF0000070054657374426F7801620200"}) {
        // In the last one the class is 1 and the box 2, so 0200 names the box that is still being
        // read.
        CArchive ar(QByteArray::fromHex(hex));
        EXPECT_FALSE(ar.ReadObject() && ar.ok()) << hex;
    }
}

TEST(Cp932, MapsAsTheOldProgramsDid)
{
    struct Case
    {
        QString text;
        const char *hex;
        bool lost;
    };
    for (const auto &[text, hex, lost] : {
             Case{u"表〜−①ｱ\\"_qs, "955c8160817c8740b15c", false}, // look-alikes take their counterpart
             Case{u"～－"_qs, "8160817c", false},
             Case{u"纊∵"_qs, "fa5c81e6", false},
             Case{u"a😀é"_qs, "613f3f", true},
         }) {
        bool wasLost = false;
        EXPECT_EQ(Cp932::encode(text, &wasLost).toHex(), hex);
        EXPECT_EQ(wasLost, lost);
        EXPECT_EQ(Cp932::canEncode(text), !lost);
    }
    EXPECT_EQ(Cp932::decode("\x81\x60\x82"), u"～\uFFFD"_qs);
    EXPECT_EQ(Cp932::encodeCut(u"あいう"_qs, 5).toHex(), "82a082a2");
    QByteArray every;
    for (int i = 0; i < 256; ++i)
        every += char(i);
    // Bytes that stand alone (00 to 80, A0 to DF, FD to FF) must survive the round trip; lead
    // bytes are left out because they would claim the next byte.
    EXPECT_EQ(Cp932::encode(Cp932::decode(every.left(0x81) + every.mid(0xA0, 0x40) + every.mid(0xFD))),
              every.left(0x81) + every.mid(0xA0, 0x40) + every.mid(0xFD));
}
