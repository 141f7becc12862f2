#pragma once

class CDrawDoc;
struct BACKINFO;

// Gives a page another paper, on which everything lies as it lay on the former one. Pictures keep their proportions.
void FitToPaper(CDrawDoc &page, const BACKINFO &paper);
