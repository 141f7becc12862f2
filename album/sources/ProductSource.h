#pragma once

#include "album/cabinet/DropRecords.h"
#include "platform/Result.h"

namespace album {

// A catalogue that offers products for albums. The first one that knows a folder shows it.
class ProductSource
{
public:
    virtual ~ProductSource() = default;
    virtual bool Knows(const QString &folder) const = 0;
    virtual Result<std::vector<Product>> Read(const QString &folder) const = 0;
};

// Any folder: the files that can be registered.
class FolderSource : public ProductSource
{
public:
    bool Knows(const QString &) const override { return true; }
    Result<std::vector<Product>> Read(const QString &folder) const override;
};

// A folder with a list (*.csv, *.tsv): one column names the files, the others are their product data. The first line
// names the columns. Files that the list leaves out come last, without data.
class ListSource : public ProductSource
{
public:
    bool Knows(const QString &folder) const override;
    Result<std::vector<Product>> Read(const QString &folder) const override;
};

std::vector<std::unique_ptr<ProductSource>> AllSources();

} // namespace album
