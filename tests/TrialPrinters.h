/*
 * Runs a small print server in a thread of its own and points the CUPS library at it for the life
 * of one object. Serve reads a request as HTTP and gets the reply from Definition, if a printer's
 * PPD file is wanted, or from Answer for queries and jobs in IPP. The server's thread adds to the
 * list of jobs and TakeJobs empties it, both under one mutex. The constructor returns once the
 * server's port is known; the destructor ends the thread first and then takes the library's
 * setting back.
 */
#pragma once

#include <QDataStream>
#include <QHash>
#include <QLibrary>
#include <QSize>
#include <QTcpServer>
#include <QTcpSocket>
#include <QThread>

#include <atomic>
#include <mutex>
#include <semaphore>

// Printers that exist for one test only: a small print server, which the toolkit finds as it finds any other. It keeps
// what was printed. "Home" has A4, A5 and B5, "Office" also A3 and B4; both propose A4, "Big" is like "Office" and
// proposes A3. "Bypass" takes A4 and sheets of any size up to that of A3. 4.2 mm of each edge stay white, as on most
// printers.
class TrialPrinters
{
public:
    struct Job
    {
        QByteArray printer, media;
        QByteArray pdf;
    };

    explicit TrialPrinters(const QByteArray &usual) : m_usual(usual)
    {
        std::binary_semaphore started(0);
        m_thread.reset(QThread::create([&] {
            // Made inside the thread, for a Qt socket belongs to the thread that makes it.
            QTcpServer server;
            // No port is given, so the system picks a free one and several tests can run side by
            // side.
            server.listen(QHostAddress::LocalHost);
            m_port = server.serverPort();
            started.release();
            while (!m_done) {
                // The short wait lets the loop look at m_done about every 50 ms while nobody
                // calls.
                if (!server.waitForNewConnection(50))
                    continue;
                const std::unique_ptr<QTcpSocket> client(server.nextPendingConnection());
                Serve(*client);
            }
        }));
        m_thread->start();
        // Once this returns m_port is set, which the address below needs.
        started.acquire();
        LookAt("127.0.0.1:" + QByteArray::number(m_port));
    }
    ~TrialPrinters()
    {
        // The thread has to be through before the members that it uses go away.
        m_done = true;
        m_thread->wait();
        LookAt({}); // as before
    }

    void SetUsual(const QByteArray &printer) { m_usual = printer; } // the system's one
    void Refuse() { m_refuses = true; }                             // every job from now on
    QList<Job> TakeJobs()
    {
        const std::lock_guard lock(m_mutex);
        // The list is left empty, so a job is handed out once.
        return std::exchange(m_jobs, {});
    }

private:
    struct Printer
    {
        QByteArray name;
        QList<QByteArray> papers; // it proposes the first one
        bool takesAnySize = false;
    };
    static void LookAt(const QByteArray &server)
    {
        using SetServer = void (*)(const char *);
        // Looked up at run time, so a test need not be linked with CUPS; without the library
        // nothing is done. An empty name becomes null, by which CUPS goes back to its default
        // server.
        if (const auto set = reinterpret_cast<SetServer>(QLibrary::resolve(QStringLiteral("cups"), 2, "cupsSetServer")))
            set(server.isEmpty() ? nullptr : server.constData());
    }
    // One attribute as IPP writes it: the tag, then name and value, each behind its length in two
    // bytes, the high one first. Number("job-id", 1) gives, in hex, 21, 00 06, the six letters, 00
    // 04 and 00 00 00 01, which makes 15 bytes.
    static QByteArray Text(char tag, const QByteArray &name, const QByteArray &value)
    {
        QByteArray made(1, tag);
        for (const QByteArray &part : {name, value})
            made += char(part.size() >> 8) + QByteArray(1, char(part.size())) + part;
        return made;
    }
    static QByteArray Number(const QByteArray &name, int value)
    {
        QByteArray bytes;
        QDataStream(&bytes, QIODevice::WriteOnly) << qint32(value);
        return Text(0x21, name, bytes);
    }
    QByteArray Describe(const Printer &printer) const
    {
        constexpr int colours = 0xC; // and black
        // The name stands last in the path, where Answer finds it again when a request is for this
        // printer.
        const QByteArray uri = "ipp://127.0.0.1:" + QByteArray::number(m_port) + "/printers/" + printer.name;
        return '\x04' + Text(0x42, "printer-name", printer.name) + Text(0x45, "printer-uri-supported", uri) +
               Number("printer-state", 3) + Number("printer-type", colours) +
               Text(0x41, "printer-make-and-model", printer.name) + Text(0x41, "printer-info", printer.name);
    }

    static QByteArray Definition(const Printer &printer) // as PPD files have it
    {
        // A paper that m_printers names needs its size here, for the hash gives an invalid size
        // for one that it lacks.
        static const QHash<QByteArray, QSize> sizes = {{"A3", {842, 1191}},
                                                       {"A4", {595, 842}},
                                                       {"A5", {420, 595}},
                                                       {"B4", {729, 1032}},
                                                       {"B5", {516, 729}}}; // points
        const QByteArray first = printer.papers.first();
        QByteArray text =
            "*PPD-Adobe: \"4.3\"\n*FormatVersion: \"4.3\"\n*FileVersion: \"1.0\"\n*LanguageVersion: English\n"
            "*LanguageEncoding: ISOLatin1\n*PCFileName: \"X.PPD\"\n*Manufacturer: \"Trial\"\n"
            "*Product: \"(X)\"\n*ModelName: \"X\"\n*ShortNickName: \"X\"\n*NickName: \"X\"\n"
            "*PSVersion: \"(3010.000) 0\"\n*LanguageLevel: \"3\"\n*ColorDevice: True\n"
            "*cupsFilter: \"application/pdf 0 -\"\n";
        for (const QByteArray key : {"PageSize", "PageRegion"}) {
            text += "*OpenUI *" + key + ": PickOne\n*OrderDependency: 10 AnySetup *" + key + "\n*Default" + key + ": " +
                    first + "\n";
            for (const QByteArray &paper : printer.papers)
                text += "*" + key + " " + paper + "/" + paper + ": \"\"\n";
            text += "*CloseUI: *" + key + "\n";
        }
        text += "*DefaultImageableArea: " + first + "\n*DefaultPaperDimension: " + first + "\n";
        for (const QByteArray &paper : printer.papers) {
            // The white edge is 12 points: 12 / 72 x 25.4 = 4.2 mm. For A4 the printable area
            // becomes "12 12 583 830".
            const int w = sizes[paper].width(), h = sizes[paper].height();
            text += "*ImageableArea " + paper + ": \"12 12 " + QByteArray::number(w - 12) + " " +
                    QByteArray::number(h - 12) + "\"\n*PaperDimension " + paper + ": \"" + QByteArray::number(w) + " " +
                    QByteArray::number(h) + "\"\n";
        }
        // Width and height start at 200 points and end at 842 and 1191, the size of A3 in the
        // table above.
        if (printer.takesAnySize)
            text += "*HWMargins: 12 12 12 12\n*VariablePaperSize: True\n*CustomPageSize True: \"\"\n"
                    "*ParamCustomPageSize Width: 1 points 200 842\n*ParamCustomPageSize Height: 2 points 200 1191\n"
                    "*ParamCustomPageSize WidthOffset: 3 points 0 0\n"
                    "*ParamCustomPageSize HeightOffset: 4 points 0 0\n*ParamCustomPageSize Orientation: 5 int 0 0\n";
        return text + "*DefaultFont: Courier\n*Font Courier: Standard \"(002.004S)\" Standard ROM\n";
    }

    // Handles one request for each connection: headers, body by length or in chunks, answer, end.
    void Serve(QTcpSocket &client)
    {
        // Waits up to 5 s at a time for more bytes. When the client falls silent or is gone,
        // `line` and `read` below give an empty array, by which the loops that use them come to an
        // end.
        const auto wait = [&client](auto &&enough) {
            while (!enough())
                if (!client.waitForReadyRead(5000))
                    return false;
            return true;
        };
        const auto line = [&]() -> QByteArray {
            return wait([&] { return client.canReadLine(); }) ? client.readLine().trimmed() : QByteArray();
        };
        const auto read = [&](qint64 size) {
            return wait([&] { return client.bytesAvailable() >= size; }) ? client.read(size) : QByteArray();
        };
        const QByteArray request = line();
        qint64 length = 0;
        bool chunked = false;
        // An empty line ends the headers. Their names may come in capitals or not, so they are
        // compared in lower case.
        for (QByteArray header = line().toLower(); !header.isEmpty(); header = line().toLower()) {
            if (header.startsWith("content-length:"))
                length = header.mid(15).trimmed().toLongLong();
            chunked |= header.startsWith("transfer-encoding:");
            // A client that sends this may hold its body back until it is told to go on.
            if (header.startsWith("expect:"))
                client.write("HTTP/1.1 100 Continue\r\n\r\n");
        }
        QByteArray body = read(length), answer;
        while (chunked) {
            // A chunk begins with its size in hex, "1a" for 26 bytes, and ends with a line break,
            // which the next call of line() takes away. The chunk of size 0 is the last one; a
            // failed read looks the same and ends the loop too.
            const QByteArray part = read(line().toLongLong(nullptr, 16));
            line();
            body += part;
            chunked = !part.isEmpty();
        }
        QByteArray type = "application/ipp";
        if (request.startsWith("GET")) {
            type = "application/vnd.cups-ppd";
            // A name that no printer has leaves the answer empty, which goes out as 404.
            for (const Printer &printer : m_printers)
                if (request.contains("/" + printer.name + ".ppd"))
                    answer = Definition(printer);
        } else {
            answer = Answer(body);
        }
        client.write((answer.isEmpty() ? "HTTP/1.1 404 Not Found" : "HTTP/1.1 200 OK") +
                     QByteArray("\r\nConnection: close\r\nContent-Type: ") + type +
                     "\r\nContent-Length: " + QByteArray::number(answer.size()) + "\r\n\r\n" + answer);
        client.disconnectFromHost();
        // The socket is deleted after this, so what is left of the answer gets up to a second to
        // go out.
        if (client.state() != QAbstractSocket::UnconnectedState)
            client.waitForDisconnected(1000);
    }

    QByteArray Answer(const QByteArray &body)
    {
        // QDataStream takes the high byte first by default, as IPP has it.
        QDataStream stream(body);
        quint16 version = 0, operation = 0;
        quint32 id = 0;
        stream >> version >> operation >> id;
        QHash<QByteArray, QByteArray> attributes;
        // Goes on until tag 3 or until the bytes run out. Tags below 0x10 open a group and have
        // neither name nor value.
        for (quint8 tag = 0; stream.status() == QDataStream::Ok;) {
            stream >> tag;
            if (tag == 3)
                break;
            if (tag < 0x10)
                continue;
            const auto text = [&stream] {
                quint16 size = 0;
                stream >> size;
                QByteArray read(size, '\0');
                stream.readRawData(read.data(), size);
                return read;
            };
            const QByteArray name = text(), value = text();
            // A value without a name is a further one of the attribute before it, so the first of
            // several is kept.
            if (!name.isEmpty())
                attributes[name] = value;
        }
        const QByteArray wanted = attributes["printer-uri"].split('/').last();
        QByteArray groups;
        constexpr int sendDocument = 6, createJob = 5, getAttributes = 0xB, getDefault = 0x4001, getPrinters = 0x4002;
        if (operation == getDefault) {
            groups = Describe(*std::find_if(m_printers.begin(), m_printers.end(),
                                            [this](const Printer &p) { return p.name == m_usual; }));
        } else if (operation == getPrinters || operation == getAttributes) {
            // An unknown name leaves `groups` empty, and so does a refused job; both get the error
            // status below.
            for (const Printer &printer : m_printers)
                if (operation == getPrinters || printer.name == wanted)
                    groups += Describe(printer);
        } else if (!m_refuses && (operation == createJob || operation == sendDocument)) {
            // A job comes in two requests: the first names printer and paper, the second brings
            // the document, which is what follows tag 3. TakeJobs between the two would leave the
            // document without its job.
            const std::lock_guard lock(m_mutex);
            if (operation == createJob)
                m_jobs += Job{wanted, attributes["media"], {}};
            else if (!m_jobs.isEmpty())
                m_jobs.last().pdf = body.mid(stream.device()->pos());
            groups = '\x02' + Number("job-id", 1) + Number("job-state", 3);
        }
        QByteArray answer;
        QDataStream out(&answer, QIODevice::WriteOnly);
        out << version << quint16(groups.isEmpty() ? 0x0406 : 0) << id;
        return answer + '\x01' + Text(0x47, "attributes-charset", "utf-8") +
               Text(0x48, "attributes-natural-language", "en") + groups + '\x03';
    }

    const QList<Printer> m_printers = {{"Home", {"A4", "A5", "B5"}},
                                       {"Office", {"A4", "A3", "A5", "B4", "B5"}},
                                       {"Big", {"A3", "A4", "A5", "B4", "B5"}},
                                       {"Bypass", {"A4"}, true}};
    // Has to name an entry of m_printers, for the answer about the default printer is made from
    // that entry.
    QByteArray m_usual;
    std::unique_ptr<QThread> m_thread;
    // Set in the test's thread and read in the server's.
    std::atomic<bool> m_done = false, m_refuses = false;
    int m_port = 0;
    std::mutex m_mutex;
    QList<Job> m_jobs;
};
