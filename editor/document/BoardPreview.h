#pragma once

#include <QByteArray>

class CDrawDoc;
class CMultiDoc;

// Blocks at the head of a board file that let others look at it without reading the pages.

// A layered picture: the first page behind the master pages, then every page when that or the user wants it.
QByteArray BuildPreview(const CMultiDoc &board, bool allPages = false);
QByteArray BuildPagePreview(const CDrawDoc *page); // empty without a page
// The template fields of all pages.
QByteArray CollectTemplateInfo(const CMultiDoc &board);
