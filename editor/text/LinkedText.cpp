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
};

Encoding encodingOf(const QByteArray &bytes)
{
    if (const auto marked = QStringConverter::encodingForData(bytes))
        return {marked, true};
    QStringDecoder utf8(QStringDecoder::Utf8);
    const QString decoded = utf8(bytes);
    const bool ascii = std::all_of(bytes.begin(), bytes.end(), [](char c) { return quint8(c) < 0x80; });
    if (!ascii && !decoded.isEmpty() && !utf8.hasError())
        return {QStringConverter::Utf8, false};
    return {};
}

QString decode(const QByteArray &bytes, const Encoding &encoding)
{
    return encoding.unicode ? QString(QStringDecoder(*encoding.unicode)(bytes)) : Cp932::decode(bytes);
}

} // namespace

Result<QString> LinkedText::Read(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Error(ErrorCode::CannotOpen);
    if (file.size() > MaxBytes)
        return Error(ErrorCode::NotSupported, tooLong);
    const QByteArray bytes = file.readAll();
    if (bytes.size() != file.size())
        return Error(ErrorCode::CannotDecode, u"ファイルのオープンの失敗しました！"_s);
    QString text = decode(bytes, encodingOf(bytes));
    return text.remove(QChar(0x1A)).replace(u"\r\n"_s, u"\n"_s).replace(u'\r', u'\n');
}

Result<> LinkedText::Write(const QString &path, const QString &text)
{
    const auto failed = [&](const QString &reason) {
        return Error(ErrorCode::CannotWrite, u"%1 [%2]"_s.arg(reason, path));
    };
    QFile old(path);
    if (!old.exists())
        return failed(u"リンク先のテキストファイルがありません！"_s);
    if (IsWriteProtected(path))
        return failed(u"リンク先のテキストファイルが読み込み専用です！"_s);
    const QString update = u"リンク先のテキストファイルの更新に失敗しました！"_s;
    if (!old.open(QIODevice::ReadOnly))
        return failed(update);
    const Encoding encoding = encodingOf(old.read(MaxBytes));
    old.close();

    const QString lines = QString(text).replace(u'\n', u"\r\n"_s);
    QByteArray bytes;
    bool lost = false;
    if (encoding.unicode) {
        const auto flag = encoding.mark ? QStringConverter::Flag::WriteBom : QStringConverter::Flag::Default;
        bytes = QStringEncoder(*encoding.unicode, flag)(lines);
    } else {
        bytes = Cp932::encode(lines, &lost);
    }
    if (bytes.size() > MaxBytes)
        return Error(ErrorCode::NotSupported, tooLong);
    if (lost || !WriteFile(path, bytes))
        return failed(update);
    return {};
}
