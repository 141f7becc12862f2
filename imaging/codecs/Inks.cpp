/*
 * Turns four-ink pixels into screen colours in place, with rows spread over threads. A profile
 * that opens and really describes CMYK is applied through one Little CMS transform, made
 * beforehand and shared by the threads; otherwise each ink is simply combined with black.
 */
#include "imaging/codecs/Inks.h"

#include "imaging/Parallel.h"

#include <lcms2.h>
#include <memory>

namespace picture {

namespace {

using Profile = std::unique_ptr<void, decltype(&cmsCloseProfile)>;
using Transform = std::unique_ptr<void, decltype(&cmsDeleteTransform)>;

Transform transformOf(const Inks &inks)
{
    const Profile from(inks.profile.isEmpty()
                           ? nullptr
                           : cmsOpenProfileFromMem(inks.profile.constData(), cmsUInt32Number(inks.profile.size())),
                       &cmsCloseProfile);
    if (!from || cmsGetColorSpace(from.get()) != cmsSigCmykData)
        return Transform(nullptr, &cmsDeleteTransform);
    // Both profiles may be closed on return, as the finished transform no longer needs them.
    const Profile screen(cmsCreate_sRGBProfile(), &cmsCloseProfile);
    // Without its cache, several threads may use it.
    return Transform(cmsCreateTransform(from.get(), inks.inverted ? TYPE_CMYK_8_REV : TYPE_CMYK_8, screen.get(),
                                        TYPE_BGRA_8, INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_NOCACHE),
                     &cmsDeleteTransform);
}

} // namespace

void Inks::toColors(QImage &image) const
{
    const Transform transform = transformOf(*this);
    const int width = image.width(), flip = inverted ? 0 : 255;
    parallelRows(image, [&](int, uchar *line) {
        if (transform)
            cmsDoTransform(transform.get(), line, line, cmsUInt32Number(width));
        for (int x = 0; x < width; ++x, line += 4) {
            // Light passes the ink and then the black. Ink 55 and black 127 let through 200 and
            // 128, so (200 × 128 + 127) / 255 = 100. Inverted bytes are light already and stay
            // unflipped.
            const auto light = [&](int i) { return ((line[i] ^ flip) * (line[3] ^ flip) + 127) / 255; };
            // The transform leaves the fourth byte alone, which would still hold the black ink.
            if (transform)
                line[3] = 255;
            else
                *reinterpret_cast<QRgb *>(line) = qRgb(light(0), light(1), light(2));
        }
    });
    image.reinterpretAsFormat(QImage::Format_RGB32);
}

} // namespace picture
