#pragma once

#include "editor/document/PageSettings.h"
#include "editor/show/InkPenStroke.h"
#include "platform/Rect.h"

#include <QHash>
#include <QImage>
#include <QObject>

#include <memory>
#include <vector>

class CDrawObj;
class CDrawObjList;
class CMultiDoc;
class EditHost;

// A page of a board: the document of its drawing objects, which it owns, and its settings.
// It tells by signal what changed. Painting and saving change nothing here.
class CDrawDoc : public QObject
{
    Q_OBJECT
public:
    explicit CDrawDoc(CMultiDoc *board = nullptr, PageId id = NewPageId(), PageId origin = PageId::None);
    ~CDrawDoc() override;

    PageId GetId() const { return m_id; }         // links and settings name pages by it
    PageId GetOrigin() const { return m_origin; } // the page of which it is a copy
    void SetOrigin(PageId page) { m_origin = page; }
    void LeadTo(PageId former, PageId now); // what led to the one page, which is not here, leads to the other

    // The board that the page belongs to; null for a page of its own.
    CMultiDoc *GetBoard() const { return m_board; }
    void SetBoard(CMultiDoc *board) { m_board = board; }

    // Objects, back to front.
    const CDrawObjList &GetObjects() const;
    CDrawObjList GetSeenObjects() const; // those of the master page behind it, then its own
    // The paper without its margins, and without the logos and page numbers that its master page shows there.
    Rect GetRoom(int besides, int above) const;
    bool IsGround(const Rect &place) const; // of something that lies behind all else
    CDrawObj *FindObject(quint16 id) const; // null for 65535 and for ids that no object has
    // The uppermost at a point; a frame instead of the caption that it owns.
    CDrawObj *ObjectAt(QPoint point, const EditHost *view = nullptr) const;
    quint16 NewObjectId();
    void OnIdChange(const CDrawObj &object); // it will get another one

    CDrawObj *Add(std::unique_ptr<CDrawObj> object); // on top of the others
    CDrawObj *AddHead(std::unique_ptr<CDrawObj> object);
    CDrawObj *InsertAfter(const CDrawObj *reference, std::unique_ptr<CDrawObj> object);
    std::unique_ptr<CDrawObj> Remove(CDrawObj *object); // the caller owns it now
    bool MoveObject(CDrawObj *object, qsizetype index); // to another place in the drawing order
    std::vector<std::unique_ptr<CDrawObj>> TakeObjects();
    void SetObjects(std::vector<std::unique_ptr<CDrawObj>> objects);

    // Settings.
    const PageSettings &Settings() const { return m_settings; }
    void SetSettings(const PageSettings &settings);
    template <class Change>
    void ChangeSettings(const Change &change) // some of them
    {
        PageSettings settings = m_settings;
        change(settings);
        SetSettings(settings);
    }
    const QString &GetName() const { return m_settings.name; }
    void SetName(const QString &name)
    {
        ChangeSettings([&](PageSettings &settings) { settings.name = name; });
    }
    void SetMaster(const CDrawDoc *master) // null: none
    {
        ChangeSettings([=](PageSettings &settings) { settings.masterPage = master ? master->GetId() : PageId::None; });
    }
    PageKind GetKind() const { return m_settings.kind; }
    bool IsMasterPage() const { return m_settings.kind == PageKind::Master; }
    bool IsCoverPage() const { return m_settings.kind == PageKind::Cover; }
    bool IsPageShown() const { return !IsMasterPage() && m_settings.printed && m_settings.slide.slidePage; }
    BACKINFO GetBackInfo() const { return m_settings.back; }
    void SetBackInfo(const BACKINFO &info, bool paperOnly = false);
    // False for a size that no paper has. Another orientation than before turns the size.
    bool SetPaper(QSize mm, int orientation, int paperKind = 0);
    QSize GetExtent() const { return m_settings.back.paper * 10; } // 0.1 mm
    QImage GetBackgroundImage() const;                             // decoded once

    // Groups whose members are being edited one by one. Answers their ids.
    QList<quint16> CloseOpenGroup();
    CDrawObj *GetOpenGroup() const; // the outermost; inner ones open and close with it

    // What was written on the page in a running slide show.
    CInkPenStrokeList &GetInkStrokes() { return m_ink; }
    const CInkPenStrokeList &GetInkStrokes() const { return m_ink; }
    bool ConvertInkToObjects(); // false: some could not, and stay

    // Where a file lies here that objects refer to.
    QString ResolvePath(const QString &path) const;

    // Changed since the last save; the board follows.
    void SetModifiedFlag(bool modified = true);
    bool IsModified() const { return m_modified; }
    // Moved here from another board, and in no file of this one yet.
    bool IsOnlyHere() const { return m_onlyHere; }
    void SetOnlyHere() { m_onlyHere = true; }
    // Grows with every change of what the page shows, its master page and previews included: thumbnails compare it.
    quint64 GetRevision() const;

    // Objects call these when they changed.
    void InvalidateArea(const Rect &area, CDrawObj *object = nullptr); // that looks different there
    void NotifyObjectChanged(CDrawObj *object);

signals:
    void areaChanged(const Rect &area, CDrawObj *object); // draw it again
    void pictureChanged();                                // the revision grew, also because its master page changed
    void objectChanged(CDrawObj *object);                 // its attributes, place or content
    void objectAboutToBeRemoved(CDrawObj *object);        // forget the pointer
    void objectsChanged();                                // added, removed or reordered
    void settingsChanged();

private:
    CDrawObj *Insert(qsizetype index, std::unique_ptr<CDrawObj> object);
    void ForgetIds();
    void Touch();                         // the page was changed
    void RenewPicture();                  // raises the revision and tells so
    QList<CDrawDoc *> PagesShowingThis(); // the page itself, and those behind which it lies as master page

    const PageId m_id;
    PageId m_origin;
    CMultiDoc *m_board;
    PageSettings m_settings;
    CInkPenStrokeList m_ink;
    std::vector<std::unique_ptr<CDrawObj>> m_owned; // the same order as m_objects
    std::unique_ptr<CDrawObjList> m_objects;
    mutable QHash<quint16, CDrawObj *> m_byId; // made when it is asked
    mutable bool m_knowsAllIds = false;
    quint16 m_lastId = 0;
    mutable QByteArray m_decodedFrom; // what m_backgroundImage shows
    mutable QImage m_backgroundImage;
    quint64 m_revision = 0;
    bool m_modified = false, m_onlyHere = false;
};
