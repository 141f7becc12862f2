/*
 * Reads and writes small linked text files without changing their encoding. Bytes are decoded to
 * text whose lines end with a line feed. Write first reads the file again and compares it with
 * what the board has shown, then encodes the new text as the old one was, and touches the file
 * only when all checks have passed.
 */
#include "editor/text/LinkedText.h"

#include "platform/Cp932.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QFile>
#include <QFileInfo>
#include <QStringConverter>

using namespace Qt::StringLiterals;

namespace {

const QString tooLong = u"文字数が制限を超えているため、挿入できません！"_s;

struct Encoding
{
    std::optional<QStringConverter::Encoding> unicode; // none: code page 932
    bool mark = false;                                 // the file begins with a byte order mark

    QString Decode(const QByteArray &bytes) const
    {
        return unicode ? QString(QStringDecoder(*unicode)(bytes)) : Cp932::decode(bytes);
    }
};

Encoding encodingOf(const QByteArray &bytes)
{
    if (const auto marked = QStringConverter::encodingForData(bytes))
        return {marked, true};
    // Plain ASCII reads the same as UTF-8 and proves nothing, so it falls through to code page
    // 932. The error flag is valid only after the decoding above it.
    QStringDecoder utf8(QStringDecoder::Utf8);
    const QString decoded = utf8(bytes);
    const bool ascii = std::ranges::all_of(bytes, [](char c) { return quint8(c) < 0x80; });
    if (!ascii && !decoded.isEmpty() && !utf8.hasError())
        return {QStringConverter::Utf8, false};
    return {};
}

QString decode(const QByteArray &bytes)
{
    QString text = encodingOf(bytes).Decode(bytes);
    // The pair must go first: replacing single carriage returns before it would make two line
    // feeds out of each CR LF.
    return text.remove(QChar(0x1A)).replace(u"\r\n"_s, u"\n"_s).replace(u'\r', u'\n');
}

// A board can name any file: secrets, and devices that never end.
Result<QByteArray> bytesOf(const QString &path)
{
    QFile file(path);
    // The extension is tested before anything is opened.
    if (!IsTextFileExt(path) || !OpenToRead(file))
        return Error(ErrorCode::CannotOpen);
    // One byte more than allowed is enough to tell that a file is too long: 3000 bytes pass, 3001
    // don't.
    const QByteArray bytes = file.read(LinkedText::MaxBytes + 1);
    if (bytes.size() > LinkedText::MaxBytes)
        return Error(ErrorCode::NotSupported, tooLong);
    if (file.error() != QFile::NoError)
        return Error(ErrorCode::CannotDecode, u"ファイルのオープンの失敗しました！"_s);
    return bytes;
}

} // namespace

bool LinkedText::IsTextFile(const QString &path)
{
    return IsTextFileExt(path) && QFileInfo(path).isFile();
}

Result<QString> LinkedText::Read(const QString &path)
{
    const Result<QByteArray> bytes = bytesOf(path);
    return bytes ? Result<QString>(decode(*bytes)) : bytes.error();
}

Result<> LinkedText::Write(const QString &path, const QString &text, const QStringList &shown)
{
    const auto failed = [&](const QString &reason) {
        return Error(ErrorCode::CannotWrite, u"%1 [%2]"_s.arg(reason, path));
    };
    if (!QFileInfo::exists(path))
        return failed(u"リンク先のテキストファイルがありません！"_s);
    const Result<QByteArray> old = bytesOf(path);
    // Both sides are compared with line feeds only. A file that can't be read, or an empty list,
    // ends here too.
    if (!old || !shown.contains(decode(*old)))
        return failed(u"リンク先のテキストファイルの内容がボードの表示と違うため、上書きしませんでした。"
                      u"入力した文章はボードに残っています。"_s);
    if (IsWriteProtected(path))
        return failed(u"リンク先のテキストファイルが読み込み専用です！"_s);

    const Encoding encoding = encodingOf(*old);
    // Decoded without changing the line ends, since these are what is looked for. A file of a
    // single line, or with any carriage return, gets CR LF.
    const QString before = encoding.Decode(*old);
    const bool plainEnds = before.contains(u'\n') && !before.contains(u'\r');
    const QString lines = plainEnds ? text : QString(text).replace(u'\n', u"\r\n"_s);
    QByteArray bytes;
    bool lost = false;
    if (encoding.unicode) {
        const auto flag = encoding.mark ? QStringConverter::Flag::WriteBom : QStringConverter::Flag::Default;
        bytes = QStringEncoder(*encoding.unicode, flag)(lines);
    } else {
        bytes = Cp932::encode(lines, &lost);
    }
    // The limit counts encoded bytes, with the mark and the added carriage returns: 1500 kana just
    // fit in code page 932, but only 1000 in UTF-8 without a mark.
    if (bytes.size() > MaxBytes)
        return Error(ErrorCode::NotSupported, tooLong);
    if (lost || !WriteFile(path, bytes))
        return failed(u"リンク先のテキストファイルの更新に失敗しました！"_s);
    return {};
}
