/*
 * Sends made-up mouse and keyboard input to the X server through XTest, over a connection of its
 * own that opens at the first use. Keys and buttons pressed here are remembered in two sets until
 * they are let go, so that releaseEverything can lift what a test left down. The public functions
 * that send input end with XSync, because Xlib buffers requests and the server must have handled
 * them before the viewer is asked to react. Characters beyond plain ASCII go through one borrowed
 * key, whose meaning changes as needed.
 */
#include "tests/support/driver/InputDevices.h"

#include <gdk/gdk.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>

// Last: its macros have the names of other people's classes.
#include <X11/XKBlib.h>
#include <X11/extensions/XTest.h>
#include <X11/keysym.h>

namespace driver {
namespace {

std::set<KeyCode> heldKeys;
std::set<int> heldButtons;

Display* display() {
  static Display* const connection = [] {
    Display* const opened = XOpenDisplay(nullptr);
    XAutoRepeatOff(opened);  // or a slow test would type a held key twice
    return opened;
  }();
  return connection;
}

// Leaves the request in Xlib's buffer: the callers sync once, after their last key.
void setKey(KeyCode key, bool down) {
  if (down)
    heldKeys.insert(key);
  else
    heldKeys.erase(key);
  XTestFakeKeyEvent(display(), key, down, CurrentTime);
}

KeySym keyNamed(const std::string& name) {
  static const std::map<std::string, KeySym> modifiers{
      {"ctrl", XK_Control_L}, {"shift", XK_Shift_L}, {"alt", XK_Alt_L}};
  // The three short names are not X keysym names, so XStringToKeysym alone would not find them.
  return modifiers.contains(name) ? modifiers.at(name) : XStringToKeysym(name.c_str());
}

// One key without a meaning stands for each character that the keyboard lacks, in turn.
struct SpareKey {
  KeyCode code = 0;
  KeySym meaning = NoSymbol;
} spare;

void lendSpareKey(KeySym symbol) {
  int first = 0, last = 0;
  XDisplayKeycodes(display(), &first, &last);
  // Searches downwards from the highest code, and only until a spare key is known; later calls
  // give that same key a new meaning.
  for (int code = last; !spare.code && code > first; --code)
    if (XkbKeycodeToKeysym(display(), KeyCode(code), 0, 0) == NoSymbol) spare.code = KeyCode(code);
  // Both levels get the symbol, so a held Shift makes no difference.
  KeySym levels[] = {symbol, symbol};
  XChangeKeyboardMapping(display(), spare.code, 2, levels, 1);
  XSync(display(), False);
  spare.meaning = symbol;
}

}  // namespace

void movePointer(int x, int y) {
  XTestFakeMotionEvent(display(), -1, x, y, CurrentTime);
  XSync(display(), False);
}

void setButton(int button, bool down) {
  if (down)
    heldButtons.insert(button);
  else
    heldButtons.erase(button);
  XTestFakeButtonEvent(display(), unsigned(button), down, CurrentTime);
  XSync(display(), False);
}

void clickButton(int button) {
  for (bool down : {true, false}) XTestFakeButtonEvent(display(), unsigned(button), down, CurrentTime);
  XSync(display(), False);
}

void setKeys(std::string_view keys, bool down) {
  std::vector<KeyCode> codes;
  for (size_t start = 0; start < keys.size();) {
    const size_t end = std::min(keys.find('+', start), keys.size());
    const std::string name(keys.substr(start, end - start));
    codes.push_back(XKeysymToKeycode(display(), keyNamed(name)));
    // Leaves the function before a single key is sent, so a misspelt name does not leave half a
    // combination down.
    ASSERT_NE(codes.back(), 0) << "there is no key \"" << name << '"';
    start = end + 1;
  }
  // "ctrl+shift+z" goes down in that order and comes up as z, shift, ctrl, so the modifiers still
  // hold while z is released.
  if (!down) std::ranges::reverse(codes);
  for (KeyCode code : codes) setKey(code, down);
  XSync(display(), False);
}

bool typeCharacter(char32_t character) {
  const KeySym symbol = character == '\n' ? XK_Return : character == '\t' ? XK_Tab : gdk_unicode_to_keyval(character);
  const bool isOnKeyboard = character < 0x7F;
  if (!isOnKeyboard && spare.meaning != symbol) {
    lendSpareKey(symbol);
    return false;
  }
  const KeyCode code = isOnKeyboard ? XKeysymToKeycode(display(), symbol) : spare.code;
  // For "A" the key's unshifted symbol is "a", which differs, so Shift is pressed around it; for
  // "a" it is not.
  const bool needsShift = isOnKeyboard && XkbKeycodeToKeysym(display(), code, 0, 0) != symbol;
  if (needsShift) setKeys("shift", true);
  setKey(code, true);
  setKey(code, false);
  if (needsShift) setKeys("shift", false);
  XSync(display(), False);
  return true;
}

// Each call takes its own entry out of the set, which is what ends the loops.
void releaseEverything() {
  while (!heldButtons.empty()) setButton(*heldButtons.begin(), false);
  while (!heldKeys.empty()) setKey(*heldKeys.begin(), false);
  XSync(display(), False);
}

int countBells() {
  static const int event = [] {
    int ignored = 0, first = 0, major = XkbMajorVersion, minor = XkbMinorVersion;
    XkbQueryExtension(display(), &ignored, &first, &ignored, &major, &minor);
    XkbSelectEvents(display(), XkbUseCoreKbd, XkbBellNotifyMask, XkbBellNotifyMask);
    return first;
  }();
  // Brings in the bells that the server has already reported; without it they would be counted in
  // a later call.
  XSync(display(), False);
  int count = 0;
  for (XEvent bell; XCheckTypedEvent(display(), event, &bell);) ++count;
  return count;
}

void focusWindow(unsigned long window) {
  XSetInputFocus(display(), window, RevertToPointerRoot, CurrentTime);
  XSync(display(), False);
}

unsigned long windowUnderPointer() {
  Window root = 0, child = 0;
  int ignored = 0;
  unsigned buttons = 0;
  XQueryPointer(display(), DefaultRootWindow(display()), &root, &child, &ignored, &ignored, &ignored, &ignored,
                &buttons);
  return child;
}

}  // namespace driver
