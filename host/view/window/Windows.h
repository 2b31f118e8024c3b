// The windows of the viewer, one a document.
#pragma once

#include <string>

#include "host/widgets/ParentWindow.h"

namespace viewer {

class PageArea;
class ProgressLine;
class ShownDocument;

// Shows the document in a window of its own, or in one that is still empty. Nothing without a screen.
void openWindow(ShownDocument& document);
void openEmptyWindow();
// The window goes; the last one stays, empty.
void closeWindow(HVDoc document);
void closeAllWindows();
// While one lives, a closed document leaves its window to the next one that opens.
class WindowReuse {
 public:
  WindowReuse() { ++count; }
  ~WindowReuse() { --count; }
  WindowReuse(const WindowReuse&) = delete;
  WindowReuse& operator=(const WindowReuse&) = delete;
  static inline int count = 0;
};
size_t countWindows();
bool isFullScreen(HVDoc document);

// A line below the pages. Errors stay until the next one comes.
void showInWindow(HVDoc document, const std::string& message, bool isError = false);

// At the other end of that line: place and size of what is being dragged.
void showMeasures(HVDoc document, const std::string& text);

ProgressLine* progressLineOf(HVDoc document);  // null without a window

// A line for the words to look for, with the keyboard.
void openFindBar(HVDoc document);
void openCommentSearch(HVDoc document);
// The keyboard goes to the field with the page number.
void editPageNumber(HVDoc document);

// Whether somebody types into a text in that window: on the page, in a note, in a field.
bool isTypingText(HVDoc document);
// As if it was typed there. False: the text has no use for the key.
bool typeIntoText(HVDoc document, char key, uint16_t modifiers);

HVWindow windowOf(HVDoc document);
PageArea* pagesOfWindow(HVWindow window);  // null unless it shows a document
// In front, with the keyboard.
void bringToFront(HVDoc document);
// The same for the front document, down to its pages.
void giveKeyboardToDocument();
// The document of the window that had the keyboard last. Null for an empty one.
HVDoc frontDocument();

}  // namespace viewer
