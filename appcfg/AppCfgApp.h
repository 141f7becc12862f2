#pragma once

#include <QFont>
#include <QString>

#include <memory>

class CSplashDlg;

// What the functions of the library share.
class CibAppCfgApp
{
public:
    static CibAppCfgApp &Get();
    // Windows need an application object: the caller's, or one of our own when it has none. False: the caller has one
    // that knows no windows.
    bool CanShowWindows();

    QString versionText;                // of the converter; empty until its record is filled
    std::unique_ptr<CSplashDlg> splash; // while it is open
    QFont font;                         // of both windows

private:
    CibAppCfgApp();
    ~CibAppCfgApp();
};

// The version that a program file for Windows states about itself, as "5.0.1.0"; empty when it states none.
QString ReadFileVersion(const QString &path);
