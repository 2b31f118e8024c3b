// The text cursor of a page view. It blinks in the text of the pages while a tool that selects text is active.
//
// It has two ends: the anchor, where selecting began, and the one that moves. What lies between them is the document's
// selection "Text", and the cursor follows when somebody else selects text.
#pragma once

#include <cairo.h>
#include <glib.h>

#include <optional>

#include "host/api/viewer/TextCursor.h"
#include "host/view/text/TextPlaces.h"

struct HVInsertionPointRec {};

namespace viewer {

class PageView;

class TextCursor : public HVInsertionPointRec {
 public:
  static TextCursor& of(HVPageView view);
  static TextCursor* placedIn(HVPageView view);  // null until it has been put into text
  static TextCursor* activeIn(HVPageView view);  // null unless it takes keys, too

  explicit TextCursor(HVPageView view) : view_(view) {}
  ~TextCursor();
  TextCursor(const TextCursor&) = delete;
  TextCursor& operator=(const TextCursor&) = delete;

  TextPlace anchor() const { return anchor_; }
  TextPlace place() const { return place_; }
  bool hasSelection() const { return anchor_ != place_; }
  bool isActive() const;
  bool isInLeftwardText() const;

  void select(TextPlace anchor, TextPlace place, const PagesGoOn& goesOn = nullptr);  // see selectText
  void moveTo(TextPlace place, bool extends) { select(extends ? anchor_ : place, place); }
  // Moves the cursor as keys do: the page scrolls to it.
  void step(TextStep step, bool forward, bool extends);
  void stepByLine(bool forward, bool extends);
  // Places the cursor without selecting anything: a comment that marks the text there was clicked, and stays selected
  // until the cursor moves on. What is typed goes to the cursor.
  void placeInMarkedText(TextPlace place);
  void remove();

  void scrollIntoView() const;
  std::optional<HVCaretLine> deviceLine() const;
  void paint(cairo_t* cairo, int page);
  void invalidate() const;

  // The document tells what text is selected now; null for none.
  void selectionChanged(PDTextSelect selection);
  void somethingElseWasSelected() { isInMarkedText_ = false; }

 private:
  Document& document() const;
  std::optional<HVRect> deviceRect() const;
  bool isShown() const;
  void blink();
  void stopBlinking();

  const HVPageView view_;
  TextPlace anchor_{}, place_{};
  std::optional<HSFixedPoint> column_;  // where a run of steps by lines began
  bool isPlaced_ = false;
  bool isInMarkedText_ = false;  // and the comment that marks it is selected
  bool isSelecting_ = false;     // the selection that changes is our own
  bool isLit_ = true;
  guint blinking_ = 0;
};

void provideTextCursor();

}  // namespace viewer
