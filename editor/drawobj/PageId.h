#pragma once

#include <QtGlobal>

// Names a page of any open board for good, whatever happens to the pages beside it. Only files count pages.
enum class PageId : quint64 { None = 0 };

PageId NewPageId();
