#pragma once

#include "imaging/kvc/Document.h"

// A layered picture file as most callers want it; kvc/Document.h has every detail.
class KvcFile
{
public:
    static Result<KvcFile> open(const picture::Source &source);

    int pageCount() const { return int(m_document.pages.size()); }
    picture::PageInfo page(int page) const;
    QImage thumbnail(int page) const { return at(page) ? at(page)->smallImage(&m_damaged) : QImage(); }
    QImage merged(int page, QSize size = {}) const;
    QImage layer(int page, int number) const; // 1 is the lowest; on the area of its page
    QStringList layouts(int page, kvc::LayoutKind kind) const;
    QString layoutCsv(int page, kvc::LayoutKind kind, int index) const;

    bool isDamaged() const { return m_damaged; } // something that was asked for could not be read whole
    const kvc::Document &document() const { return m_document; }

private:
    const kvc::Page *at(int page) const;
    kvc::Document m_document;
    mutable bool m_damaged = false;
};

// Builds such a file. Pages without layers of their own consist of their picture.
class KvcWriter
{
public:
    explicit KvcWriter(kvc::Packing packing = {}) : m_packing(packing) {}
    explicit KvcWriter(kvc::Document document) : m_document(std::move(document)) {}

    // The number of the new page. The size, name, resolution, anchor and trim of info count.
    Result<int> addPage(const picture::PageInfo &info, const QImage &image = {});
    // Above the others. Its pixels follow from image, all else from layer.
    Result<> addLayer(int page, kvc::Layer layer, const QImage &image);
    Result<> addLayout(int page, kvc::LayoutKind kind, const QString &name, const QString &csv);
    Result<> setAnchor(int page, QPoint anchor);
    Result<> setTrim(int page, const QRect &trim);

    Result<QByteArray> bytes();
    Result<> save(const QString &path);

private:
    kvc::Page *at(int page);
    Result<> finish();
    kvc::Document m_document;
    kvc::Packing m_packing = {};
    QList<int> m_unfinished; // pages whose layers changed
};
