#pragma once

#include "imaging/engine/Types.h"
#include "platform/Result.h"

#include <QString>

namespace retouch {

class CFOTENZAApp;

// A picture of a board on its way through this program, the counterpart of the editor's RetouchTrip. Its image has no
// file here: that of the editor goes away with the trip, so that nothing may lead there. It is written once more when
// the program ends, with what the screen shows.
class BoardTrip
{
public:
    enum class Kind { None, Linked, Embedded };

    explicit BoardTrip(CFOTENZAApp &app) : m_app(app) {}

    void Begin(Kind kind, const QString &file);
    void SetPage(int page) { m_page = page; } // that the board shows
    bool Brings(const QString &file) const { return m_kind != Kind::None && m_file == file; }
    void Take(engine::ImageId image); // what the file shows
    bool Holds(engine::ImageId image) const { return m_image != engine::ImageId::None && m_image == image; }
    const QString &File() const { return m_file; }
    bool IsChanged() const; // the board can get something new

    bool Save(); // Ctrl+S; false: told why
    bool End();  // asks, and tells the editor. False: the user stays
private:
    QString Losses() const; // what the board's kind of file cannot hold
    Result<> Write() const;
    void ShowImage() const;
    void KeepHere(const Error &error);
    void Tell(const Error &error) const;

    CFOTENZAApp &m_app;
    Kind m_kind = Kind::None;
    QString m_file;
    int m_page = 1;
    engine::ImageId m_image = engine::ImageId::None;
    quint64 m_before = 0; // the picture as it came
};

} // namespace retouch
