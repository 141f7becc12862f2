/*
 * Gives each test its own app with open databases and a temporary folder, plus helpers that make
 * picture files, wait for work done in the event loop, and read what the view holds. A test
 * usually makes pictures, registers them, and waits with until before it looks at shown or
 * shownAlbum.
 */
#pragma once

#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/browse/ChildFrame.h"
#include "albumdb/kvDBase2.h"
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"

#include <QElapsedTimer>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// The whole program without a display, with a folder for the user's files.
struct AlbumTest : testing::Test
{
    // Declared before app, so it is destroyed after it: the files are still there while the
    // program shuts down.
    QTemporaryDir folder;
    album::CKORDIAApp app;

    void SetUp() override
    {
        QCoreApplication::setApplicationVersion(QStringLiteral("10.0.0")); // cabinets note it
        ASSERT_TRUE(app.OpenBases());
        app.GetOptions().askPattern = false;
    }
    QString path(const QString &name) const { return folder.filePath(name); }

    // The name may contain folders, as in "sub/a.png", because they are made first. Its suffix
    // decides the format.
    QString picture(const QString &name, const QColor &colour = Qt::red) const
    {
        QImage image(60, 40, QImage::Format_RGB32);
        image.fill(colour);
        QDir().mkpath(QFileInfo(path(name)).path());
        EXPECT_TRUE(image.save(path(name)));
        return path(name);
    }

    // Lets the program go on until something is true.
    static bool until(const std::function<bool()> &reached, int patienceMs = 10'000)
    {
        QElapsedTimer since;
        for (since.start(); !reached() && since.elapsed() < patienceMs;) {
            QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
            // processEvents alone leaves objects waiting that were given to deleteLater, so their
            // deletion is forced here.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
        // Asked once more, so a condition that comes true in the last pass still counts although
        // the time is up.
        return reached();
    }

    // What the grid shows: "a.png b.png".
    static QString shown(const album::CChildFrame &cabinet)
    {
        QStringList names;
        for (const ItemRecord &item : cabinet.GetView().GetItems())
            names += item.fileName();
        return names.join(u' ');
    }
    static FolderId shownAlbum(const album::CChildFrame &cabinet) { return cabinet.GetView().GetPlace().album; }
};
