/*
 * Keeps one program name for the whole process and builds the head of a version box with it. Until
 * a name is set, or after an empty one, the application's name stands in.
 */
#include "common/ProgramTitle.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QLabel>

namespace {

QString programName;

} // namespace

void SetProgramName(const QString &name)
{
    programName = name;
}

QString ProgramName()
{
    return programName.isEmpty() ? QCoreApplication::applicationName() : programName;
}

QHBoxLayout *MakeProgramTitle(const QString &icon, const QStringList &lines)
{
    auto *picture = new QLabel;
    picture->setPixmap(Icon(icon).pixmap(64));
    auto *name = new QLabel(ProgramName());
    QFont large = name->font();
    large.setPixelSize(20);
    name->setFont(large);
    auto *texts = InColumn({name}, Space::inside);
    for (const QString &line : lines)
        texts->addWidget(new QLabel(line));
    // Takes up the spare height, so that the lines stay together at the top.
    texts->addStretch();
    return InRow({picture, {texts, 1}}, Space::around);
}
