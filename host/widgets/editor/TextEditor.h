// The one editor of rich text: in pop-up notes and in the rows of the comments list. It has Undo, and Ctrl+B, Ctrl+I
// and Ctrl+U. Every change by the user sends Editing.
//
// An edit lasts from getting the keyboard until it is committed or cancelled, which happens once.
#pragma once

#include <memory>

#include "host/api/views/HVTextEditView.h"
#include "host/widgets/Views.h"
#include "host/widgets/editor/RichBuffer.h"

namespace viewer {

class TextEditor : public Widget, public OwnViewClass {
 public:
  struct Options {
    bool isReadOnly = false;
    bool followsText = false;  // in its height; else it scrolls
    bool hasFrame = true;
    int sidePadding = 0;  // more than a label has
    bool commitsOnReturn = false, commitsOnLeaving = false, cancelsOnEscape = false;
  };

  TextEditor();

  const char* viewType() const override { return "HVTextEdit"; }
  bool takesFocus() const override { return true; }
  GtkWidget* focusTarget() override { return view_; }

  const Options& options() const { return options_; }
  void setOptions(const Options& options);
  const TextLook& look() const { return look_; }
  void setLook(const TextLook& look);

  void setRuns(const RichText& runs);
  void setText(std::string text) override;
  std::string text() const override;
  RichBuffer& buffer();
  void restyle(const RunStyle& change);  // as the user would: nothing when it is read-only

  bool canPerform(HVEditOperation operation);
  void perform(HVEditOperation operation);

  // Ends the edit that goes on, if any, and keeps its text.
  void commit();
  void cancel(HVEditCancelReason reason);
  std::function<bool()> whenCommitted;  // false: the edit goes on
  std::function<void(HVEditCancelReason reason)> whenCancelled;
  // Called with a point of the editor. Without this function GTK shows its own menu.
  std::function<void(int x, int y)> whenMenuIsAsked;

 protected:
  GtkWidget* build() override;
  void update() override;
  void dispose() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;
  void arrange(int width, int height) override;

 private:
  GtkTextView* textView() const { return GTK_TEXT_VIEW(view_); }
  int heightOfText(int width);
  void edited();
  bool useControlKey(const GdkEventKey& event);
  void askForMenu(GtkTextWindowType window, int x, int y);
  gboolean keyPressed(GdkEventKey* event);
  gboolean buttonPressed(GdkEventButton* event);
  gboolean menuKeyPressed();
  gboolean drawFrame(GdkEventExpose* event);
  void focusChanged(GParamSpec*);

  Options options_;
  TextLook look_;
  std::unique_ptr<RichBuffer> buffer_;  // made when it is needed: most rows of a list are never edited
  GtkWidget* view_ = nullptr;
  bool isEditing_ = false;
};

}  // namespace viewer
