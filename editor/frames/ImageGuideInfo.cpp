#include "editor/frames/ImageGuideInfo.h"

#include "platform/Archive.h"

namespace {

void serializeTexts(CArchive &ar, QStringList &texts)
{
    qint32 count = qint32(texts.size());
    ar.Field<qint32>(count);
    if (ar.IsLoading()) {
        texts.clear();
        if (ar.CanHold(quint64(count), 1)) // also refuses a negative one
            texts.resize(count);
    }
    for (QString &text : texts)
        ar.Field(text);
}

} // namespace

void CImageGuideInfo::SetValue(const QString &key, const QString &value)
{
    qsizetype index = keys.indexOf(key);
    if (index < 0) {
        index = keys.size();
        keys.append(key);
    }
    while (values.size() < keys.size())
        values.append(QString());
    values[index] = value;
}

void CImageGuideInfo::Serialize(CArchive &ar)
{
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    if (since(517))
        ar.Field<qint32>(kind).Field(albumInfo).Field(albumPath).Field(discInfo);
    if (since(519))
        ar.Field(label);
    if (since(525))
        ar.Field<qint32>(attribute).Field<qint32>(keyId).Field<qint32>(searchType);
    serializeTexts(ar, values);
    if (ar.IsLoading())
        for (QString &value : values)
            value.remove(QChar(7)); // the mark before brackets in drop records
    if (since(522))
        serializeTexts(ar, keys);
    if (since(524))
        serializeTexts(ar, extra);
}
