// Highlight, underline, squiggly underline and cross-out: their tools, handlers, buttons and commands.
#pragma once

void CHVSquigglyInit();
void CHVSquigglyTerm();
void CHVHighlightInit();
void CHVHighlightTerm();
void CHVHighlightNoteInit();  // a highlight whose note opens
void CHVHighlightNoteTerm();
void CHVUnderlineInit();
void CHVUnderlineTerm();
void CHVStrikeOutInit();
void CHVStrikeOutTerm();
