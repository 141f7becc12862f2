#pragma once

#include "editor/app/CommandLine.h"
#include "editor/app/Options.h"
#include "editor/app/Recovery.h"
#include "editor/app/RetouchTrip.h"
#include "editor/frame/PageCommands.h"
#include "platform/ProgramChannel.h"

#include <QObject>
#include <QPointer>
#include <QTimer>

#include <memory>

class CFirstOperationDlg;
class CMultiDoc;
class CMultiSplitFrm;
class CPrintPreview;
class CommandRegistry;
struct BACKINFO;

namespace editor {

class CMainFrame;
class SlideShow;

// What a board can be saved as. All but the first write a copy.
enum class SaveType { Board, Template, Slide, TemplateDesign, SlidePack };

// The editor as a program: its window, the open boards and what happens to their files, the options, and what other
// programs ask of it.
class CDrawApp : public QObject
{
    Q_OBJECT
public:
    CDrawApp();
    ~CDrawApp() override;

    CMainFrame &MainFrame() const { return *m_frame; }
    CommandRegistry &Commands() const { return *m_commands; }
    Options &GetOptions() { return m_options; }

    void Show(); // the window, as it was left
    // The window, boards left by a crash, then what the command line asks for.
    void Start(const CommandLine &line);
    void OfferStart();                                   // the start dialog, as long as no board is open
    void WorkBesidePartner() { m_besidePartner = true; } // another program began this one and places its window
    // What a further start hands over, as soon as the user is free for it. The start dialog makes way.
    void TakeCommandLine(const QStringList &arguments);
    QList<QStringList> TakeWaiting() { return std::exchange(m_waiting, {}); } // that the user was not free for
    void CarryOut(const CommandLine &line);
    void TakeRetouched() { m_retouch->TakeBack(); } // the retouch program has done its work
    // What the program that began this one asks for; orders of others are none. Previews are answered at once, all else
    // is done in its order, as soon as the user is in no dialog.
    ProgramMessage TakePartnerOrder(const ProgramMessage &order);
    void LeavePartner(); // it has ended: a hidden window comes back, or the program ends too

    CMultiSplitFrm *NewBoard(); // asks for paper and background; null when cancelled
    CMultiSplitFrm *AddNewBoard(const BACKINFO &paper, const QString &title);
    // Opens a board or template, or shows the window that has it open. Null, with a message shown, when it cannot.
    CMultiSplitFrm *OpenDocumentFile(const QString &path);
    void OpenFiles(const QStringList &paths); // boards, and what is put on the one in front together
    // A template as a new board without a name of its own.
    CMultiSplitFrm *ReadTemplate(const QString &path);
    bool SaveBoard(CMultiSplitFrm &board);
    bool SaveBoardAs(CMultiSplitFrm &board, SaveType type = SaveType::Board);
    bool MayClose(CMultiSplitFrm &board); // asks about changes; false: stay
    void GiveUp(CMultiDoc &board);        // it closes now, and what was not saved goes
    void KeepWork();                      // at once, for the next start: nobody can be asked any more

private:
    void BindCommands();
    void BindFileCommands(const BoardBinder &boards);
    void BindOutputCommands(const BoardBinder &boards);
    void BindHelpCommands();
    void BindFileBar();
    void BindSlideShow();
    void RunSlideFile(const QString &path) { RunBoard(path, true); } // and closes it afterwards
    // The board stays open, unless the program only shows.
    void ShowLinkedBoard(const QString &path) { RunBoard(path, m_onlyShows); }
    void RunBoard(const QString &path, bool closes);
    std::array<std::pair<int, bool *>, 3> ShownBars();
    void EditOptions();
    void GiveUserOptions();   // to the open boards
    void TakeWindowOptions(); // what the user did to bars and keys
    void SaveOptions();
    void StartBackupTimer();
    void RecoverBackups();
    void WriteBackups();
    void TellOfBackup(const Result<> &written);
    void ShowPreview();
    void TellPrinted(const QString &text);
    bool MustOthersWait() const; // the user is in the middle of something
    void LineUp(const ProgramMessage &partnerOrder);
    bool MustPartnerWait();
    void CarryOutPartnerOrder(const ProgramMessage &order);
    void ClosePartnerBoards();
    void Tell(const QString &text);

    QList<CMultiDoc *> OpenBoards() const;
    std::unique_ptr<CMultiDoc> MakeBoard() const;                // one that knows the program's path mapping
    CMultiSplitFrm *ShowBoard(std::unique_ptr<CMultiDoc> board); // in a window, with the user's options
    std::unique_ptr<CMultiDoc> ReadBoard(const QString &path);   // null, with a message shown, when it cannot be read
    QString AskForBoard(const QString &title, const QString &filters, FolderOf folder);
    QString AskForTemplateDesign();
    void PutOnBoard(const QStringList &paths); // what is no board
    QString AskForTemplate(const QString &title = {});
    QString TemplateFolder() const; // the user's, or that of the program while his has none
    void ChooseTemplateDesign(CMultiSplitFrm &board);
    void CreateMyTemplate(); // from pages of others
    // The reason when another open board has that path; "" when none has.
    QString WhyNotUsable(const QString &path, const CMultiDoc *own, const QString &reason) const;
    void RememberFolder(FolderOf saved, FolderOf opened, const QString &path);
    bool WriteBoard(CMultiSplitFrm &board, const QString &path, bool embed = false);
    bool WriteCopy(CMultiSplitFrm &board, const QString &path, bool pack);
    bool ExportBoard(CMultiSplitFrm &board, const QString &path); // as slides or web pages

    Options m_options;
    std::unique_ptr<CommandRegistry> m_commands;
    std::unique_ptr<CMainFrame> m_frame;
    std::unique_ptr<RetouchTrip> m_retouch;
    std::unique_ptr<SlideShow> m_show;
    QPointer<CMultiSplitFrm> m_slideFile; // which goes with its show
    Recovery m_recovery;
    QTimer m_backupTimer;
    bool m_backupFailed = false; // the last one, and the user knows
    QPointer<CPrintPreview> m_preview;
    QPointer<CFirstOperationDlg> m_startDialog;
    QList<QStringList> m_waiting; // what other starts have handed over
    bool m_onlyShows = false;     // the program was started for a slide file, and ends with its show
    bool m_ending = false;        // every board was asked about already
    bool m_besidePartner = false;
    QList<ProgramMessage> m_partnerOrders;           // still to be done
    QList<QPointer<CMultiSplitFrm>> m_partnerBoards; // which it opened
    bool m_partnerWaits = false;                     // until the user has printed what it showed
};

} // namespace editor
