#pragma once

class CDrawGlyph;
class CDrawView;
class CommandBinder;

// Inserting and changing art texts.
void BindArtTextCommands(const CommandBinder &binder);

// The dialog of an art text; one undo step when something was changed.
bool EditArtText(CDrawView &view, CDrawGlyph &text, bool fontFirst = false);
