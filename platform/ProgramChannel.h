#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QObject>
#include <QStringList>

#include <functional>
#include <memory>

// What the programs of the suite, and a partner program, ask of each other.
enum class ProgramOrder {
    None = 0,
    AreYouThere = 1,        // the channel itself answers it, with the same
    OpenFiles = 0x402,      // album and retouch program: a second start; arguments are its command line
    ImportPictures = 0x40F, // album program: arguments are a folder of pictures and a file that lists them
    PartnerWindow = 0x40F,  // the editor tells the partner that it is there
    RetouchDone = 0x433,    // the retouch program gives a picture back; argument 0 is its path
    CommandLine = 0x801,    // editor: a second start; arguments are its command line
    Preview = 1034,         // argument 0 is a board; the answer is PreviewAnswer with its preview block
    PreviewAnswer = 1035,
    ShowMaximized = 1036,
    PrintFile = 1037,
    OpenFile = 1038,
    PrinterSetup = 1046,
    CloseAll = 1047,
};

struct ProgramMessage
{
    ProgramOrder order = ProgramOrder::None;
    QStringList arguments = {};
    QByteArray data = {};
    bool fromPartner = false;                                     // came by the line that JoinPartner opened
    std::function<void(const ProgramMessage &answer)> reply = {}; // for answers that take longer than the handler
};

// The words behind the program's name. Paths count from where the user stands, not from where the first instance was
// started.
QStringList CommandLineWords();

// One instance of a program for each user, and what others say to it. Only programs of the same user reach it.
// Messages wait until Ready(), and then come one by one in their order. What a second start has handed over to a
// program that ends before it gets there is started anew. A program that does not answer gets nothing.
class ProgramChannel : public QObject
{
    Q_OBJECT
public:
    // An answer without an order is none, or comes later by reply.
    using Handler = std::function<ProgramMessage(const ProgramMessage &)>;

    explicit ProgramChannel(const QString &program, QObject *parent = nullptr);
    ~ProgramChannel() override;

    // True: this is the first instance, and reachable from now on. False: another one runs and has got the message.
    // An error: another one runs but has not answered within that time; this one does its work beside it.
    Result<bool> Start(const ProgramMessage &ifSecond, int patienceMs = 10000);
    // Start-up is complete: hands over what has come in so far, and everything later as it comes. Command lines that
    // the program has put off are taken from it when it ends, for a new start.
    void Ready(Handler handler, std::function<QList<QStringList>()> takePutOff = {});
    // Nobody reaches this program any more. The answer is what had come in and was not handed over.
    QList<ProgramMessage> Leave();

    // Opens the line to the partner that started this program, tells it that the program is there, and takes its
    // orders from that line.
    Result<> JoinPartner(const QString &partner);
    bool HasPartner() const;
    Result<> TellPartner(const ProgramMessage &message);

    static bool IsProcessRunning(const QString &program);
    // Sends to a running program and waits for its answer, if it gives one within that time.
    static Result<ProgramMessage> Send(const QString &program, const ProgramMessage &message, int waitMs = 0);

signals:
    void partnerLeft();

private:
    struct Private;
    std::unique_ptr<Private> d;
};
