#pragma once

#include <QtGlobal>

// Names a page of any open board for good, whatever happens to the pages beside it. Only files count pages.
enum class PageId : quint64 { None = 0 };

PageId NewPageId();

// Opened once more, a page has another id. Files name it by the one that it had when it was new: links lead there from
// other boards until the page comes along.
PageId IdInFiles(PageId page);
void SetIdInFiles(PageId page, PageId stored);
