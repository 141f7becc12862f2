#pragma once

#include "platform/FileStamp.h"

#include <QObject>
#include <QPointer>

class CDrawDoc;
class CDrawImage;
class CMultiSplitFrm;

namespace editor {

class CMainFrame;

// The way of a picture to the retouch program and back. It remembers which picture of which board is away, so that the
// right one changes, whatever is in front when the answer comes.
class RetouchTrip : public QObject
{
    Q_OBJECT
public:
    explicit RetouchTrip(CMainFrame &frame) : m_frame(frame) {}

    // program: from the settings; the one that came with the editor when it is not there.
    void Send(CMultiSplitFrm &board, const QString &program);
    void TakeBack();                           // the retouch program has written its answer
    bool IsWaiting() const { return m_waits; } // a picture has come back while the user is busy

    // The one selected picture that can go; null otherwise.
    static CDrawImage *PictureOf(const CMultiSplitFrm &board);

protected:
    // Tests look at what would be started.
    virtual bool Start(const QString &program, const QStringList &arguments);

private:
    // What of a linked file or board is handed over: a copy, never the file itself. "" with a message shown.
    QString HandOver(CDrawImage &picture);
    // What was sent, and not another picture or, unless the user wants to replace it, what others made of the file.
    bool StillShows(const CDrawImage &picture) const;
    bool PutBack(const QString &file);     // false: its place is gone or taken, or cannot be written
    bool SaveForUser(const QString &file); // what no board takes

    CMainFrame &m_frame;
    QPointer<CMultiSplitFrm> m_board;
    QPointer<CDrawDoc> m_page;
    int m_object = 0;
    QString m_source; // the linked file, or what a picture that the board holds was called
    bool m_linked = false;
    FileStamp m_stamp; // of the linked file
    QString m_file;    // that the retouch program works on; "" when none is away
    bool m_waits = false;
};

} // namespace editor
