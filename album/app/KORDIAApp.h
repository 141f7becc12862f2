#pragma once

#include "album/cabinet/AlbumOptions.h"
#include "album/cabinet/Clipboard.h"
#include "album/cabinet/InfoBases.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/cabinet/Registration.h"

#include <QPointer>
#include <QTimer>

class CommandRegistry;
struct ProgramMessage;

namespace album {

class CChildFrame;
class CMainFrame;
struct AlbumState;
struct Product;

// The album program: its window, the open cabinets and what happens to their files, the options, and what other
// programs ask of it.
class CKORDIAApp : public QObject
{
    Q_OBJECT
public:
    CKORDIAApp();
    ~CKORDIAApp() override;

    Result<QString> OpenBases(); // before anything else; what the user should know
    void Show();                 // the window, as it was left
    // Work that a crash cut off is offered, then the files open. Without any, the first steps are.
    void Start(const QStringList &files);
    void OfferFirstSteps(); // as long as no cabinet is open and the user wants it
    // What a further start hands over. The offer makes way for it.
    void TakeFiles(const QStringList &paths, const std::function<void(bool opened)> &done = {});
    QList<QStringList> TakeWaiting() { return std::exchange(m_waiting, {}); } // what the user was not free for
    static constexpr QLatin1StringView printSwitch{"/p"}; // among files: what they open is to be printed
    // Cabinets; anything else goes into the album shown. False: nothing could be opened.
    bool OpenFiles(const QStringList &paths);
    void TakeOrder(const ProgramMessage &message); // of another program

    CMainFrame &MainFrame() const { return *m_frame; }
    CommandRegistry &Commands() const { return *m_commands; }
    AlbumOptions &GetOptions() { return m_options; }
    InfoBases &Bases() { return m_bases; }
    Clipboard &GetClipboard() { return m_clipboard; }

    CChildFrame *NewCabinet();
    CChildFrame *OpenSampleCatalogue();
    // Or shows the window that has it open. What the user is to know is told at once, unless somebody collects it.
    CChildFrame *OpenDocumentFile(const QString &path, QStringList *messages = nullptr);
    bool SaveCabinet(CChildFrame &cabinet);
    bool SaveCabinetAs(CChildFrame &cabinet);
    bool MayClose(CChildFrame &cabinet);                       // asks about changes; false: stay
    void ShowFound(CChildFrame &source, const ItemIds &items); // as a cabinet of their own
    CChildFrame *FindOpenCabinet(const QString &fileName) const;

    // Files and folders into an album, with what is known about their products. They are there at once; their pictures
    // follow. False: nothing was registered.
    bool Register(CChildFrame &cabinet, FolderId album, const std::vector<Product> &dropped,
                  std::optional<ItemId> before = {});

    void ShowInfoNames(); // after the information dictionary has changed
    AlbumState GetState() const;
    void SetChoosing(QWidget *window); // waits for a click on an item; most commands wait with it
    // That of common/WhenFree.h, which also waits while an item is to be chosen.
    void RunWhenFree(QObject *owner, std::function<void()> run);
    // Binds a command with its rule. What takes a cabinet works on the active one.
    void Bind(int command, std::function<void()> run);
    void Bind(int command, std::function<void(CChildFrame &)> run);
    void Bind(int command, void (*run)(CKORDIAApp &app, CChildFrame &cabinet));

private:
    void BindDocumentCommands();
    void BindDisplayCommands();
    void RecoverLeftBehind();
    void Recover(const CKORDIADoc::LeftBehind &copy);
    void OpenLastCabinets(const QStringList &last);
    CChildFrame *ShowCabinet(std::unique_ptr<CKORDIADoc> cabinet);
    QString FreeTitle(const QString &title, int &number) const;
    void RememberFile(const QString &path);
    bool Write(CChildFrame &cabinet, const QString &path);
    void ShowStatus();
    void KeepOptions();
    void SetThumbnailSize(int size);
    void SetCaptionItem(const QString &name);

    AlbumOptions m_options;
    QTimer m_keepOptions;
    InfoBases m_bases;
    Clipboard m_clipboard;
    std::unique_ptr<CommandRegistry> m_commands;
    std::unique_ptr<CMainFrame> m_frame;
    QPointer<QDialog> m_firstSteps;
    QPointer<QWidget> m_choosing;
    QList<QStringList> m_waiting;
    int m_untitled = 0, m_searches = 0;
    bool m_ending = false; // every cabinet was asked about already
};

} // namespace album
