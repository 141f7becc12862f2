#pragma once

#include "editor/document/MultiDoc.h"
#include "editor/document/PageFile.h"

// Reads and writes whole board files. CMultiDoc calls them; nobody else needs to.

class BoardReader
{
public:
    BoardReader(CMultiDoc &board, const QString &path, ReadDepth depth, const Progress &progress);
    // An error: the file cannot be opened as a board at all, and the board is as it was.
    Result<OpenReport> Read();

private:
    struct Content;
    Result<> ReadVersion(CArchive &ar);
    void ReadHead(CArchive &ar, Content &content);
    void ReadPages(CArchive &ar, Content &content);
    void Finish(Content &content);

    CMultiDoc &m_board;
    QString m_path;
    ReadDepth m_depth;
    const Progress &m_progress;
    PageFileContext m_context;
};

class BoardWriter
{
public:
    BoardWriter(const CMultiDoc &board, const QString &path, const Progress &progress);
    Result<> Write();

private:
    void WriteHead(CArchive &ar);
    QByteArray MakePreview() const;

    const CMultiDoc &m_board;
    QString m_path;
    const Progress &m_progress;
    PageFileContext m_context;
    QList<const CDrawDoc *> m_pages; // those that this kind of file holds
};
