// The windows of the viewer, one a document.
#pragma once

#include <string>

#include "host/widgets/ParentWindow.h"

namespace viewer {

class PageArea;
class ProgressLine;
class ShownDocument;

// Shows the document in a window of its own, or in one that is still empty. Does nothing without a screen.
void openWindow(ShownDocument& document);
void openEmptyWindow();
// Closes the document's window; the last window stays, empty.
void closeWindow(HVDoc document);
void closeAllWindows();
// While an object of this class lives, a closed document leaves its window to the next one that opens.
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

// Shows a line below the pages. Errors stay until the next line comes.
void showInWindow(HVDoc document, const std::string& message, bool isError = false);

// Shows, at the other end of that line, place and size of what is being dragged.
void showMeasures(HVDoc document, const std::string& text);

ProgressLine* progressLineOf(HVDoc document);  // null without a window

// Opens a line for the words to look for, and gives it the keyboard.
void openFindBar(HVDoc document);
void openCommentSearch(HVDoc document);
// Gives the keyboard to the field with the page number.
void editPageNumber(HVDoc document);

// True when somebody types into a text in that window: on the page, in a note, in a field.
bool isTypingText(HVDoc document);
// Handles the key as if it was typed there. Answers false when the text has no use for the key.
bool typeIntoText(HVDoc document, char key, uint16_t modifiers);

HVWindow windowOf(HVDoc document);
PageArea* pagesOfWindow(HVWindow window);  // null unless it shows a document
// Brings the document's window to the front, with the keyboard.
void bringToFront(HVDoc document);
// Does the same for the front document, down to its pages.
void giveKeyboardToDocument();
// Answers the document of the window that had the keyboard last. Null for an empty one.
HVDoc frontDocument();

}  // namespace viewer
