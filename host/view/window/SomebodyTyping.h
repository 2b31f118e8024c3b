// Whether somebody writes a text, in whichever window. What nobody has asked for then leaves the keyboard alone.
#pragma once

namespace viewer {

void watchTyping();  // once, at the start
bool hasTextTheKeyboard();
// True while somebody writes, and does not pause. Whoever may think has also stopped in a text for less than a minute,
// or has just clicked somewhere or opened a document, to work on it, or has a menu open.
bool isSomebodyTyping(bool mayThink = false);

}  // namespace viewer
