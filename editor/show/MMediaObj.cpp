#include "editor/show/MMediaObj.h"

#include "editor/drawobj/BoardContext.h"
#include "platform/Paths.h"

#include <QFile>

namespace {
const ArchiveClass<CMMediaObj> mediaRegistration("CMMediaObj");
const ArchiveClass<CSoundObj> soundRegistration("CSoundObj");
const ArchiveClass<CMovieObj> movieRegistration("CMovieObj");
} // namespace

void CMMediaObj::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    QString oldFileName;
    ar.Field(oldFileName);
    if (!oldFileName.isEmpty())
        SetTagText(oldFileName);
    MediaData &m = m_media;
    if (since(537))
        ar.Field<qint32>(m.playMode).Field<qint32>(m.repeat).Field<qint32>(m.linked).Field(m.albumItemText);
    if (ar.IsLoading() && m.linked)
        SetTagText(BoardContext::ReadPath(ar, GetTagText()));
    if (since(540))
        ar.Blob(m.bytes);
}

bool CMMediaObj::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawObj::CopyAttributesTo(target, attached))
        return false;
    if (auto *media = dynamic_cast<CMMediaObj *>(&target)) {
        media->m_media = m_media;
    }
    return true;
}

bool CMMediaObj::EmbedFile()
{
    QFile file(GetWorkingFilePath());
    if (!file.open(QIODevice::ReadOnly))
        return false;
    m_media.bytes = file.readAll();
    m_media.linked = false;
    return true;
}

void CMMediaObj::Draw(DrawContext &context) const
{
    DrawNamedFrame(context, GetFileName(GetTagText()));
}

CSoundObj::CSoundObj()
{
    SetKind(ObjectKind::Sound);
    SetPrintable(false);
}
