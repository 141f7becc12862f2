#pragma once

#include <QHash>
#include <QString>

namespace dxf {

// The face of texts that name none.
inline const QString plainFace = QStringLiteral("ＭＳ ゴシック");

// A font of this size stands behind every text: larger and smaller ones are it, scaled.
constexpr int fontPixels = 100;

// The room of characters, as parts of the em size. Remembers what it was asked.
class FaceWidths
{
public:
    double widthOf(const QString &face, QStringView text);
    QList<double> ends(const QString &face, QStringView text, double em); // of the characters, from the start

private:
    double widthOf(const QString &face, char32_t character);

    QHash<QString, QHash<char32_t, double>> m_faces;
};

// True for letters, digits and signs that take half of a Japanese character.
bool IsNarrowText(QStringView text);

} // namespace dxf
