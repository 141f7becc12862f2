#pragma once

#include <QByteArray>
#include <QString>

#include <array>

class CArchive;

// The stored font record, 60 bytes. Its height follows from the point size beside it.
struct LogFont
{
    qint32 height = 0; // 0.1 mm
    qint32 width = 0, escapement = 0, orientation = 0;
    qint32 weight = 0; // 700 bold
    bool italic = false, underline = false, strikeOut = false;
    quint8 charSet = 128;
    std::array<quint8, 4> carried{};
    QString face = QStringLiteral("ＭＳ ゴシック"); // as stored, also when it is not installed

    bool IsBold() const { return weight >= 700; }
    void SetBold(bool on) { weight = on ? 700 : 0; }
    void SetPointSize(double points) { height = qint32(points * 0.3514 * 10); }
    void Serialize(CArchive &ar);
    bool operator==(const LogFont &) const = default;

private:
    QByteArray m_faceBytes; // what the file held behind the name
};

// What every stored style of a text has.
struct LetterStyle
{
    LogFont font;
    qint32 pointSize = 12;
    qint32 charSpacing = 100; // percent
    quint32 color = 0;        // 0x00BBGGRR
    bool operator==(const LetterStyle &) const = default;
};

// The stored style of a text, 152 bytes.
struct TEXTSTYLEINFO : LetterStyle
{
    std::array<quint8, 60> secondFont{}; // carried
    qint32 lineSpacing = 100;            // percent
    qint32 hAlign = 0;                   // 0 left, 1 centre, 2 right
    std::array<qint32, 2> carried{};
    qint32 fitted = 0;

    void Serialize(CArchive &ar);
    bool operator==(const TEXTSTYLEINFO &) const = default;
};

// The style of art texts and of dimension texts, 76 bytes.
struct ShortTextStyle : LetterStyle
{
    ShortTextStyle() { pointSize = 10; }
    quint32 background = 0xFFFFFF;

    void Serialize(CArchive &ar);
    bool operator==(const ShortTextStyle &) const = default;
};
