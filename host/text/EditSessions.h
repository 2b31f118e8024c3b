// Editing text in its place on a page, for the plug-in that opened the edit (see openEditSession).
//
// A session holds the text, its box on the page and the way back. The window side shows it and turns keys and clicks
// into calls of it. A session lives as long as the selection "HavrTextEditSelection" of its document: clearing that
// ends the edit, whoever does it, and tells the plug-in, which then frees the session.
#pragma once

#include <cairo.h>

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/api/HavrTextServices.h"
#include "host/text/EditableText.h"

namespace viewer {

class EditSession;

// The functions that a session needs of the window that shows it.
class EditScreen {
 public:
  virtual ~EditScreen() = default;  // the page shows the annotation itself again
  virtual void textChanged(double top, double bottom) = 0;
  virtual void boxChanged(const HSFixedRect& before) = 0;
  virtual void caretMoved() = 0;
  virtual void finishCharacter() = 0;  // that an input method has begun
  virtual void editEnds() = 0;         // the session is not to be used any more
};
// A maker makes a screen for each session; null for a page view without a window.
using EditScreenMaker = std::unique_ptr<EditScreen>(EditSession& session);
void setEditScreenMaker(EditScreenMaker* maker);

class EditSession {
 public:
  // Takes over the texts of the parameters.
  EditSession(PDAnnot annotation, HVPageView pageView, const ATSInteractiveParamsRec& parameters,
              const HavrTextEditCallbacks& callbacks, void* clientData);
  EditSession(const EditSession&) = delete;
  EditSession& operator=(const EditSession&) = delete;

  PDAnnot annotation() const { return annotation_; }
  HVPageView pageView() const { return pageView_; }
  HVDoc document() const { return document_; }
  int32_t page() const { return page_; }
  const std::string& title() const { return title_; }  // of its properties
  uint64_t serial() const { return serial_; }          // no other session has it

  const EditableText& text() const { return text_; }
  bool isChanged() const;                   // since it was stored
  HSFixedRect box() const { return box_; }  // round the text, in user space
  cairo_matrix_t toUserSpace() const;       // from the lengths of text()
  // A box ends where its page does. A longer text moves up and down in it, so that the line with the caret shows.
  bool isTooLong() const;
  const EditableText::Box& shownPart() const { return shown_; }
  double textHeight() const;
  MoxObj background() const { return background_; }               // null: none
  HSFixedRect backgroundRect() const { return backgroundRect_; }  // which it fills
  const HavrTextEditCallbacks& callbacks() const { return callbacks_; }
  void* clientData() const { return clientData_; }

  // --- The selection: from a fixed end to the caret ---
  size_t caret() const { return caret_; }
  size_t selectionStart() const { return std::min(anchor_, caret_); }
  size_t selectionEnd() const { return std::max(anchor_, caret_); }
  bool hasSelection() const { return anchor_ != caret_; }
  RunStyle selectedStyle() const;  // without a selection, that of what is typed next
  void select(size_t anchor, size_t caret);
  void moveCaret(size_t position, bool extends) { select(extends ? anchor_ : position, position); }
  void moveCaretByLines(int lines, bool extends);

  // --- Changes: each may end in a call of the plug-in that ends the edit. False: it did, or refused ---
  // The plug-in gets a key, or the characters of an input method, first. Answers true when it has used them.
  bool isKeyUsed(std::u16string_view keys, uint16_t modifiers);
  bool insert(RichText text);  // in place of the selection; what it does not say is as at the caret
  bool insert(std::u16string text);
  bool erase(size_t start, size_t end);
  void undo();
  void redo();
  void restyleSelection(const std::function<void(RunStyle&)>& change);
  // Shows what an input method has not finished yet, which is no part of the text.
  void showUnfinished(const std::u16string& text, size_t caret);
  // The unfinished text becomes text now, or is lost. Answers false when the edit has ended with it.
  bool finishCharacter();

  // --- For the operations of the table ---
  void beginChange() { ++changes_; }
  void endChange();
  void setAttribute(size_t start, size_t end, const std::function<void(RunStyle&)>& change);
  void open();
  void end();  // the selection is cleared already
  void wasStored();
  bool bringBackTyping();  // after the end

 private:
  struct Step {
    size_t start;
    RichText removed, inserted;
  };
  // Lengths as one reads: from the corner where the box began at first to the right and downwards.
  struct Area {
    double left, top, width, height;
  };
  enum class Way { kTyped, kUndone, kRedone };

  template <class Call>
  bool tell(Call&& call);
  bool tellNewBox();
  void tellTyping(bool isTyped);
  bool change(size_t start, size_t end, const RichText& text, Way way);
  void record(Step step, Way way);
  void stepBack(std::vector<Step>& from, Way way);
  void dropUnfinished();
  bool grows() const { return parameters_.wrapWidth <= 0; }
  bool isCaption() const { return parameters_.kind == kEditCaption; }
  double widest() const;
  EditableText::Extent layOut();
  Area areaFor(const EditableText::Extent& extent) const;
  bool fitBox(const EditableText::Extent& extent);
  void showLineOfCaret();
  RunStyle styleAtCaret() const;

  PDAnnot annotation_;
  HVPageView pageView_;
  HVDoc document_;
  int32_t page_ = 0;
  ATSInteractiveParamsRec parameters_;
  std::string title_;
  HavrTextEditCallbacks callbacks_;
  void* clientData_;
  const uint64_t serial_;

  Area first_;             // the box at first
  Area reach_;             // the page, without the border round the text
  cairo_matrix_t toUser_;  // from there to user space
  double textLeft_ = 0, textTop_ = 0;
  EditableText::Box shown_{};
  double lineLength_ = 0;  // of the longest possible line
  HSFixedRect box_;
  MoxObj background_{};
  HSFixedRect backgroundRect_;

  EditableText text_;
  size_t anchor_ = 0, caret_ = 0;
  std::optional<double> column_;  // where the caret goes from line to line
  std::optional<RunStyle> typingStyle_;
  size_t unfinishedStart_ = 0, unfinishedLength_ = 0;
  RunStyle unfinishedStyle_;  // without its underline
  std::vector<Step> done_, undone_;
  RichText stored_;
  bool isTyped_ = false;  // something else than that
  int changes_ = 0;
  std::unique_ptr<EditScreen> screen_;
};

// Answers null when nothing is edited there.
EditSession* activeEdit(HVDoc document);
// Ends the edit and lets the plug-in store the text. Does nothing without an edit.
void endEdit(HVDoc document);

}  // namespace viewer
