// The text of an editor: a buffer of GTK in which every character has the style of its run, and the history of what the
// user did to it. Styles come back as they went in, also what the screen does not show of them.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <optional>
#include <vector>

#include "host/widgets/editor/TextLook.h"

namespace viewer {

class RichBuffer {
 public:
  explicit RichBuffer(const TextLook& look);
  ~RichBuffer();
  RichBuffer(const RichBuffer&) = delete;
  RichBuffer& operator=(const RichBuffer&) = delete;

  GtkTextBuffer* gtk() const { return buffer_; }
  void setLook(const TextLook& look);

  // Forgets the history. The caret goes to the end.
  void set(const RichText& text);
  void typeOver(const RichText& text);  // the same as a change by the user
  RichText runs() const;
  std::vector<ShownRun> shownRuns() const;
  int length() const { return gtk_text_buffer_get_char_count(buffer_); }  // in characters, as all positions
  std::pair<int, int> selection() const;
  void select(int start, int end);
  std::string selectedText() const;

  // Answers what all of the selection agrees on, the look's defaults filled in. Without a selection it is the style of
  // what is typed next.
  RunStyle selectionStyle() const;
  // Gives the selection, or what is typed next, all that the change says. Alignment and direction go to whole
  // paragraphs.
  void restyle(const RunStyle& change);

  bool canUndo() const { return !done_.empty(); }
  bool canRedo() const { return !undone_.empty(); }
  void undo();
  void redo();
  void forgetHistory();

  int limit = 0;                              // of the length that typing and pasting can reach; 0: none
  int revision() const { return revision_; }  // counts the changes of text and styles
  std::function<void()> whenChanged;          // by anything but set(), once for each action

 private:
  using Runs = std::vector<ShownRun>;
  struct Change {
    int at;
    Runs removed, inserted;
  };
  enum class Typing { Nothing, Letters, Erasing };
  struct Step {
    std::vector<Change> changes;
    std::pair<int, int> selectionBefore;
  };

  GtkTextIter iterAt(int position) const;
  GtkTextTag* tagOf(const RunStyle& style);
  void dress(GtkTextTag* tag, const RunStyle& style) const;
  const RunStyle& styleAt(const GtkTextIter& place) const;
  RunStyle typingStyle(int position) const;
  RunStyle plainStyle() const;
  Runs between(int start, int end) const;
  void paint(int start, int end, const RunStyle& style);
  void justify(int start, int end);
  void replace(int at, const Runs& removed, const Runs& inserted);
  void restyleRange(int start, int end, const std::function<void(RunStyle&)>& change);
  void record(Change change);
  void endStep();
  Typing typingOf(const Step& step) const;
  void changed();

  void inserting(GtkTextIter* place, const char* text, int bytes);
  void inserted(GtkTextIter* end, const char* text, int bytes);
  void deleting(GtkTextIter* start, GtkTextIter* end);
  void deleted(GtkTextIter* start, GtkTextIter* end);
  void tagging(GtkTextTag* tag, GtkTextIter* start, GtkTextIter* end);
  void markMoved(GtkTextIter* place, GtkTextMark* mark);
  void actionBegan();
  void actionEnded();

  GtkTextBuffer* buffer_;
  TextLook look_;
  GtkTextTag *centred_, *atEnd_;
  std::vector<GtkTextTag*> styleTags_;  // each holds its RunStyle
  std::optional<RunStyle> nextStyle_;   // until the caret moves
  RunStyle insertionStyle_;
  std::vector<Step> done_, undone_;
  Step open_;
  Typing typing_ = Typing::Nothing;
  int revision_ = 0;
  bool isOwnChange_ = false, isInAction_ = false, isTextChecked_ = false;
};

}  // namespace viewer
