// A box in a window of its own: a dialog, a palette, a small top-level window. Its text is the title.
//
// It is as large as its contents ask, never larger than the screen, and follows them when they change. Where they are
// too high they scroll, and the row of buttons at their end stays below them. Return presses the default button, Escape
// the cancel button.
#pragma once

#include <map>

#include "host/widgets/Box.h"

namespace viewer {

class Window : public Box {
 public:
  enum class Kind { Dialog, Palette, TopLevel };
  explicit Window(Kind kind = Kind::Dialog);

  // Sets the window that it stays above; without one, this is the front document's when it opens.
  void setOwner(GtkWindow* owner);
  void setResizable(bool on);
  void setDefaultButton(uint32_t buttonId);
  uint32_t defaultButton() const { return defaultButton_; }
  bool pressDefaultButton() { return pressButton(defaultButton_); }  // false when there is none to press
  uint32_t cancelButton = 2;
  std::map<uint32_t, uint32_t> nextByTab;  // ids; where Tab shall not follow the reading order
  // Called for the close button of the frame, and for Escape where there is no cancel button. Without such a function
  // the cancel button is pressed; without that a modal run ends with cancelButton, and any other window closes.
  std::function<void()> whenAskedToClose;
  std::function<void()> whenMoved;    // by the user
  std::function<void()> whenResized;  // on the screen
  std::function<void()> whenDeactivated;
  // The filter sees every key first, and answers true when it has used it up.
  std::function<bool(const GdkEventKey& key)> filterKey;

  void open();   // shows it, in front; does nothing without a screen
  void close();  // hides it
  bool isOpen() const { return isOpen_; }
  // Opens it, and lets no other window take input until endModal() or its death; closes it. Answers what endModal()
  // was given, else cancelButton, which is also the answer when nobody can be asked. See Answerer::operate.
  int runModal();
  void endModal(int result);
  bool isModal() const { return run_ != nullptr; }

  HVRect bounds();  // on the screen
  void setBounds(const HVRect& bounds);
  void moveTo(int left, int top);
  void centre();  // over its owner
  void moveOntoScreen();

  // Answers the widget with the keyboard; before the window opens, the one that will get it.
  Widget* focused();
  // After this, the text that the user has typed into the field with the keyboard counts.
  void commitTyping();

  GtkWindow* gtkWindow();  // made at the first call; null without a screen
  // Each window gets the other's children, style, first focus and tab order.
  void exchangeContents(Window& other);

  // Answers the window that takes the input now; null when no modal run goes on.
  static Window* frontModal();

 protected:
  void update() override;
  void dispose() override;
  Size sizeAsRoot() override;
  void contentsGrew() override { mayWiden_ = askedSize_ != Size{}; }

 private:
  friend class Widget;
  struct Run;
  void fitToContents();
  void fitSoon();
  void markDefaultButton();
  int pinWarning(bool scrolls);
  Box* buttonRow();
  void pinButtons(Box* row);
  int pinnedHeight();
  void giveFirstFocus();
  HVRect monitor() const;
  void askToClose();
  bool pressButton(uint32_t buttonId);
  gboolean deleteAsked(GdkEvent* event);
  gboolean keyPressed(GdkEventKey* event);
  gboolean keyWasNotUsed(GdkEventKey* event);
  bool followTabOrder(bool backwards);
  gboolean configured(GdkEventConfigure* event);
  gboolean focusArrived(GdkEventFocus*);
  gboolean focusLeft(GdkEventFocus* event);

  Kind kind_;
  GtkWidget* window_ = nullptr;
  GtkWidget* scroller_ = nullptr;
  GtkWidget* pinnedWarning_ = nullptr;
  GtkWidget* buttonPlace_ = nullptr;
  WidgetPtr<Box> pinnedButtons_;
  GtkWindow* owner_ = nullptr;
  WidgetPtr<> firstFocus_;
  std::optional<GdkPoint> position_;
  Size givenSize_, askedSize_;
  Size shownSize_;
  Run* run_ = nullptr;
  std::optional<int> earlyResult_;
  guint pendingFit_ = 0;
  uint32_t defaultButton_ = 1;
  bool isOpen_ = false, isResizable_ = false, hasRun_ = false, mayWiden_ = false;
};

// Answers what an alert or a file dialog lies above: the modal window in front, else the window of the document.
GtkWindow* parentOfQuestion(HVDoc document);

// Destroys the window at the end of its scope, unless it is let go.
class OwnedWindow {
 public:
  explicit OwnedWindow(Window* window) : window_(window) {}
  ~OwnedWindow() {
    if (window_) window_->destroy();
  }
  OwnedWindow(const OwnedWindow&) = delete;
  Window* get() const { return window_.get(); }
  Window* release() { return std::exchange(window_, {}).get(); }

 private:
  WidgetPtr<Window> window_;
};

}  // namespace viewer
