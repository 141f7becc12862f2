/*
 * Loads and stores the show settings of a page by one routine, so the order of the fields is the
 * file format.
 */
#include "editor/show/SlideShowInfo.h"

#include "editor/show/DibEffect.h"
#include "platform/Archive.h"
#include "platform/ColorRef.h"

#include <algorithm>

void CSlideShowInfo::Serialize(CArchive &ar, bool withPicture)
{
    quint32 color = toColorRef(surround);
    ar.Field<qint32>(transition).Field<qint32>(transitionSeconds).Field<quint32>(color);
    surround = fromColorRef(color);
    // Older files lack these fields, so the values from before the call stay.
    if (ar.IsStoring() || ar.Version() >= 537) {
        ar.Field(soundFile);
        ar.Field<qint32>(repeatSound).Field<qint32>(stopPreviousSound).Field<qint32>(advanceOnClick);
        ar.Field<qint32>(advanceAutomatically).Field<qint32>(secondsUntilAdvance);
    }
    if (ar.IsStoring() || ar.Version() >= 538) {
        ar.Field<qint32>(slidePage);
        if (ar.IsLoading())
            slidePicture = ar.ReadBlob();
        else
            ar.WriteBlob(withPicture ? slidePicture : QByteArray());
    }
    // Applies to loading and storing alike: 5000 seconds become 1000.
    if (transition < 0 || transition >= transitionCount)
        transition = 0;
    transitionSeconds = std::clamp(transitionSeconds, 1, longestWait);
    secondsUntilAdvance = std::clamp(secondsUntilAdvance, 0, longestWait);
}
