/*
 * Lends read-only connections to one cabinet from a pool that m_mutex guards. Take reuses an idle
 * connection or opens a new one outside the lock, and the deleter of the shared pointer brings it
 * back. Close bars new loans and waits until m_taken is 0.
 */
#include "albumdb/CabinetReader.h"

#include "albumdb/Convert.h"

namespace {

constexpr int cacheKilobytes = 4096; // each connection reads little

} // namespace

CabinetReader::CabinetReader(QString path) : m_path(std::move(path)) {}

CabinetReader::~CabinetReader()
{
    Close();
}

void CabinetReader::Close()
{
    std::unique_lock lock(m_mutex);
    m_closed = true;
    m_back.wait(lock, [this] { return m_taken == 0; });
    m_idle.clear();
}

Result<CabinetReader::Connection> CabinetReader::Take()
{
    std::unique_ptr<CKdDatabase> db;
    {
        const std::lock_guard lock(m_mutex);
        if (m_closed)
            return Error(DatabaseError, QStringLiteral("キャビネットが開いていません。"), EngineCannotOpen, m_path);
        // Counted before the opening, so that Close also waits for a connection that is still
        // being opened.
        ++m_taken;
        if (!m_idle.empty()) {
            db = std::move(m_idle.back());
            m_idle.pop_back();
        }
    }
    Result<> opened;
    if (!db) {
        db = std::make_unique<CKdDatabase>();
        opened = Answer([&] {
            Need(db->Open(Need(ReadableCabinet(m_path)), false, true));
            db->ExecuteScript("PRAGMA cache_size = -" + QByteArray::number(cacheKilobytes));
        });
    }
    // Made even if opening failed, since only this deleter lowers m_taken again; without it Close
    // would wait forever.
    const Connection connection(db.release(), [this](CKdDatabase *back) {
        std::unique_ptr<CKdDatabase> owned(back);
        const std::lock_guard lock(m_mutex);
        if (owned->IsOpen())
            m_idle.push_back(std::move(owned));
        --m_taken;
        m_back.notify_all();
    });
    return opened ? Result<Connection>(connection) : opened.error();
}
