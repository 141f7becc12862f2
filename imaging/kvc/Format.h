#pragma once

// The numbers of the file format. Little-endian: a header of 32 bytes, an index of records { tag, length, bytes },
// then the streams that the index names. Upper-case tags hold records, lower-case tags hold fields.
namespace kvc {

constexpr QByteArrayView fileMark("KVC\x1a\r\n", 6);
constexpr quint8 minorVersion = 0, majorVersion = 3; // 0 and 2 would mean the forerunners' files
constexpr quint32 headerSize = 32, longestIndex = 64 << 20, mostPages = 65535;
constexpr int longestName = 255, thumbnailSide = 320;

enum LayerFlag { LayerVisible = 1, LayerBackground = 2, LayerLocked = 4 };
enum MaskFlag { MaskInUse = 1, MaskLinked = 2, MaskInverted = 4 };

} // namespace kvc
