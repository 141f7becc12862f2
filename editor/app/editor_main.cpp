#include "common/Look.h"
#include "editor/app/DrawApp.h"
#include "editor/document/PageSettings.h"
#include "editor/frame/MainFrame.h"

#include <QApplication>

using namespace Qt::StringLiterals;

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    QApplication::setApplicationName(u"TAVLO_P"_s);
    applyLook();
    QApplication::setWindowIcon(Icon(u"program-editor"_s));

    editor::CDrawApp app;
    app.MainFrame().resize(1440, 900);
    app.MainFrame().show();
    for (const QString &path : application.arguments().mid(1))
        app.OpenBoard(path);
    if (!app.MainFrame().GetActiveBoard())
        app.AddNewBoard(BACKINFO(), u"新規画像1"_s);
    return application.exec();
}
