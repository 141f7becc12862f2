/*
 * Runs finding, asking and scanning in turn against a shell script that copies one picture for
 * each page; the later steps use the device id that the first one found.
 */
#include "common/ScanDlg.h"
#include "platform/WriteFile.h"

#include <QFile>
#include <QImage>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

// Beside a program that answers like that of the system: a feeder with two sheets.
TEST(Scanner, ReadsOneSheetOrAllOfTheFeederAndReplacesNothing)
{
    const QTemporaryDir folder;
    QImage sheet(30, 40, QImage::Format_RGB32);
    sheet.fill(Qt::red);
    ASSERT_TRUE(sheet.save(folder.filePath(u"sheet.png"_s)));
    // With -f it lists one device as id and name, with -A it prints the options; other calls copy
    // the picture to the names that the --batch pattern gives, two of them unless --batch-count=1
    // is there.
    const QByteArray script = R"sh(#!/bin/sh
count=2
for word; do case $word in
    -f) echo 'net:x|Maker 300'; exit ;;
    -A) printf '  --mode Gray|Color [Color]\n  --source Flatbed|ADF [Flatbed]\n'; exit ;;
    --batch-count=1) count=1 ;;
    --batch=*) names=${word#--batch=} ;;
esac; done
for i in $(seq $count); do cp "$(dirname "$0")/sheet.png" "$(printf "$names" $i)"; done
)sh";
    const QString program = folder.filePath(u"scanimage"_s);
    ASSERT_TRUE(WriteFile(program, script));
    ASSERT_TRUE(QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
    const QByteArray path = qgetenv("PATH");
    // In front, so that this scanimage is found first. The rest of the path stays, since the
    // script itself needs seq, cp and dirname.
    qputenv("PATH", QFile::encodeName(folder.path()) + ':' + path);
    const GoOn goOn = [] { return true; };
    const auto devices = FindScanners(goOn);
    ASSERT_TRUE(devices && devices->size() == 1);
    EXPECT_EQ(devices->front().name, u"Maker 300"_s);
    const auto options = AskScanner(devices->front().id, goOn);
    ASSERT_TRUE(options);
    EXPECT_EQ(options->modes, QStringList({u"Color"_s, u"Gray"_s}));
    ScanRequest request{devices->front().id, u"Color"_s, u"ADF"_s, 300, folder.path(), u"png"_s};
    EXPECT_EQ(ScanPages(request, goOn)->size(), 2);
    request.onePage = true;
    // Two pages lie in the folder by now, so the next one must get a new name.
    EXPECT_EQ(*ScanPages(request, goOn), QStringList(folder.filePath(u"Img000002.png"_s)));
    qputenv("PATH", path);
}
