// Fills the operations on text and fonts.
#pragma once

namespace viewer {

// After those on objects, documents and pages, which it builds on.
void provideTextServices();

void provideRichContents();
void provideSystemFonts();
void provideContentFonts();
void provideLayout();
void provideNoteFonts();
void provideClipboardText();
void provideEditSessions();

}  // namespace viewer
