// Fills the operations on text and fonts.
#pragma once

namespace viewer {

// Call this after the operations on objects, documents and pages were filled, on which it builds.
void provideTextServices();

void provideRichContents();
void provideSystemFonts();
void provideContentFonts();
void provideLayout();
void provideNoteFonts();
void provideClipboardText();
void provideEditSessions();

}  // namespace viewer
