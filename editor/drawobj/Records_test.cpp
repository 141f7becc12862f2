#include "editor/drawobj/MeasureInfo.h"
#include "editor/drawobj/ObjectStyle.h"
#include "platform/Archive.h"

#include <QBuffer>

#include <gtest/gtest.h>

namespace {

// Reads the bytes 1, 2, 3 ... as a record and writes it again: nothing may be lost, known or not.
template <class Record>
void expectKeepsBytes(int size)
{
    QByteArray bytes(size, '\0');
    for (int i = 0; i < size; ++i)
        bytes[i] = char(i % 100 + 1);
    Record record;
    CArchive in(bytes);
    record.Serialize(in);
    EXPECT_TRUE(in.ok());
    EXPECT_EQ(in.BytesLeft(), 0);

    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    CArchive out(&buffer);
    record.Serialize(out);
    ASSERT_TRUE(out.Close());
    EXPECT_EQ(buffer.data().toHex(' '), bytes.toHex(' '));
}

TEST(ObjectRecords, KeepEveryByte)
{
    expectKeepsBytes<LogPen>(16);
    expectKeepsBytes<LogBrush>(12);
    expectKeepsBytes<LineEnd>(40);
    expectKeepsBytes<CShadowData>(42);
    expectKeepsBytes<CSideInfo>(40);
}

} // namespace
