#pragma once

#include <QByteArrayView>
#include <QString>

// Texts of 8 bits in metafiles: the font's character set says which code page they are in.
namespace GdiCharset {

constexpr int Western = 0;

// Sets that nobody knows are taken for Japanese, as the programs that write our files do.
QString decode(QByteArrayView bytes, int charset);

// How many bytes the character takes that begins with this one.
int bytesOf(uchar first, int charset);

} // namespace GdiCharset
