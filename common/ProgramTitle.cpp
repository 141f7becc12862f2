#include "common/ProgramTitle.h"

#include "common/Look.h"

#include <QBoxLayout>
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
    auto *texts = new QVBoxLayout;
    texts->setSpacing(Space::inside);
    texts->addWidget(name);
    for (const QString &line : lines)
        texts->addWidget(new QLabel(line));
    texts->addStretch();
    auto *row = new QHBoxLayout;
    row->setSpacing(Space::around);
    row->addWidget(picture);
    row->addLayout(texts, 1);
    return row;
}
