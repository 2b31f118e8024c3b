/*
 * Fills the services for text and fonts, one provider after another.
 */
#include "host/text/TextStart.h"

namespace viewer {

void provideTextServices() {
  provideRichContents();
  provideSystemFonts();
  provideContentFonts();
  provideLayout();
  provideNoteFonts();
  provideClipboardText();
  provideEditSessions();
}

}  // namespace viewer
