#pragma once

#include "platform/Result.h"

#include <QString>

#include <memory>

// A copy of a large database file that can be opened at once: its content follows, and what is asked for earlier is
// read from the source, which has to stay as it is until then. CKdDatabase opens such a copy as any other file.
//
// What is written to it should go through ShareWithReaders(): then it lies beside the file, in the log alone, until
// this object goes with all the content on disk. A run that is cut off before leaves the log and a part of the file:
// Restore() makes the file whole again.
class FollowingCopy
{
public:
    static Result<std::unique_ptr<FollowingCopy>> Begin(const QString &source, const QString &target);
    ~FollowingCopy();

    // Any thread, one at a time. After a failure, as when the drive is away, it can be called again.
    Result<> CopyRest();
    int Percent() const;
    bool IsWhole() const;   // the source is not needed any more
    Result<> WriteToDisk(); // after it; slow
    void Stop();            // makes these calls return soon
    bool IsStopped() const;

    static Result<> Restore(const QString &source, const QString &target);

    struct State;

private:
    explicit FollowingCopy(std::shared_ptr<State> state);
    std::shared_ptr<State> m_state;
};

// Whether what is open beside a writer can share memory with it, as the log needs: some network drives offer none.
bool HasSharedMemory(const QString &path);

// How the database engine has to open the file: null for every other one.
const char *FollowingCopyAccess(const QString &path);
