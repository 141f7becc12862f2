#pragma once

#include <QByteArray>
#include <QString>

// Code page 932, the text form of boards, object files and old settings.
namespace Cp932 {

// What text becomes. Characters that only look different there (−, 〜, —, ‖) take their counterpart;
// one that has none becomes "?" and sets lost.
QByteArray encode(QStringView text, bool *lost = nullptr);

// Whether every character has a code. Look-alikes do not count as lost.
bool canEncode(QStringView text);

// Every byte string gives a text; what is no character becomes U+FFFD.
QString decode(QByteArrayView bytes);

// text cut so that its code has at most maxBytes bytes, never through a character.
QByteArray encodeCut(QStringView text, int maxBytes, bool *lost = nullptr);

} // namespace Cp932

// The text of a file, or of its beginning: by its mark, as UTF-8 where it is that, else as code page 932.
QString DecodeText(const QByteArray &bytes);
// A text for a file that others read as well: in code page 932, or as marked UTF-8 when a character has no code there.
QByteArray EncodeText(const QString &text);
