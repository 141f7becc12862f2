#pragma once

#include "imaging/engine/ImageManager.h"

namespace engine {

// Undo of every image: whole states that share their pixels, so a step costs the tiles that changed.
// Transactions may nest; the outermost makes the step. Whatever changes outside of one joins the current state.
class CQXUndoTranManager : public QObject
{
    Q_OBJECT

public:
    explicit CQXUndoTranManager(CQXImageManager &images, QObject *parent = nullptr);
    void InitManager(int depthLimit, qint64 memoryLimit = qint64(4) << 30);

    // What tools do by hand, actions don't record: neither do they record its undo.
    Result<> BeginTransaction(ImageId image, const QString &name, bool byHand = false);
    Result<> CommitTransaction(ImageId image);
    Result<> RollbackTransaction(ImageId image);
    int GetTransactionState(ImageId image) const; // −1 none, else how deep, from 0

    int CanUNDO(ImageId image) const; // bit 0 undo, bit 1 redo
    Result<> ExecuteUNDO(ImageId image, int steps = 1) { return travel(image, steps, true); }
    Result<> ExecuteREDO(ImageId image, int steps = 1) { return travel(image, steps, false); }
    void ClearUNDO(ImageId image);
    QStringList StepNames(ImageId image, bool redo = false) const; // the next one first
    bool IsStepByHand(ImageId image, bool redo = false) const;     // the next one
    qint64 HistoryMemory(ImageId image) const;                     // that only the history holds

    void NotifyModifiedStateUpdate(ImageId image, bool saved);
    bool IsModified(ImageId image) const;

signals:
    void modifiedChanged(ImageId image, bool modified);
    void historyChanged(ImageId image);

private:
    void restore(ImageRecord &image, const ImageState &state);
    void tell(ImageRecord &image);
    void trim(ImageRecord &image);
    Result<> travel(ImageId image, int steps, bool back);

    CQXImageManager &m_images;
    ImageStore &m_store;
    int m_depth = 50;
    qint64 m_memory = qint64(4) << 30;
};

// One change of an image. Leaving early takes it back.
//     Transaction change(undo, image, name);
//     Need(change.begun());
//     …
//     Need(change.commit());
class Transaction
{
public:
    Transaction(CQXUndoTranManager &undo, ImageId image, const QString &name, bool byHand = false)
        : m_undo(undo), m_image(image), m_begun(undo.BeginTransaction(image, name, byHand)),
          m_level(undo.GetTransactionState(image))
    {}
    ~Transaction()
    {
        if (isOpen())
            (void)m_undo.RollbackTransaction(m_image);
    }
    Q_DISABLE_COPY(Transaction)
    explicit operator bool() const { return bool(m_begun); }
    const Result<> &begun() const { return m_begun; }
    Result<> commit()
    {
        const bool open = isOpen();
        m_level = -1;
        return open ? m_undo.CommitTransaction(m_image) : Result<>();
    }

private:
    // Inner work may have rolled this level back: then nothing is left to do.
    bool isOpen() const { return m_level >= 0 && m_undo.GetTransactionState(m_image) >= m_level; }
    CQXUndoTranManager &m_undo;
    ImageId m_image;
    Result<> m_begun;
    int m_level; // −1 = closed
};

} // namespace engine
