// The mouse and the keyboard of the test's display. Their events go through the X server, like a person's.
#pragma once

#include <string_view>

namespace driver {

void movePointer(int x, int y);  // on the screen
void setButton(int button, bool down);
void clickButton(int button);  // down and up in one request, so that no time passes in between

// Names of X keys joined by "+", with "ctrl", "shift" and "alt": "ctrl+shift+z", "F6". Empty: none.
void setKeys(std::string_view keys, bool down);
// Answers false when the keyboard had no key for it yet. Then it has one now, and the viewer has to hear of that first.
bool typeCharacter(char32_t character);

void releaseEverything();

int countBells();  // that the viewer has rung since the last call; the first one begins to listen

// The keyboard goes to that X window.
void focusWindow(unsigned long window);
// The top-level X window under the pointer; 0 for none.
unsigned long windowUnderPointer();

}  // namespace driver
