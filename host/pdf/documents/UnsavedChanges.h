// Knows whether a document differs from its file.
//
// Most changes are steps of its history: when undo and redo have come back to the step that was saved, they are gone.
// Any others last until the next save, such as those by a script. An object that changes does not tell which of the two
// it is, and a step may be recorded before or after. So what changes while one event is handled belongs to the step, if
// there was one.
#pragma once

#include <glib.h>

#include <cstdint>

#include "host/api/viewer/QuietChanges.h"

namespace viewer {

class UnsavedChanges {
 public:
  UnsavedChanges() = default;
  ~UnsavedChanges();
  UnsavedChanges(const UnsavedChanges&) = delete;
  UnsavedChanges& operator=(const UnsavedChanges&) = delete;

  bool exist() const { return hasOthers_ || isTyping_ || step_ != savedStep_; }
  void note();       // something has changed
  void forgetAll();  // the document is as its file is

  // The history tells which step was the last one made, and when one was not undone or redone as it should have been.
  void stepTo(uint64_t step);
  void keepOthers() { hasOthers_ = hadOthers_ = true; }
  // Notes whether somebody is typing a text that no comment has yet.
  void setTyping(bool isTyping) { isTyping_ = isTyping; }

  // See host/api/viewer/QuietChanges.h.
  PDChangesSoFar soFar() const { return {exist(), hasOthers_}; }
  void forgetSince(PDChangesSoFar before);

 private:
  void settleSoon();
  void settle();

  uint64_t step_ = 0, savedStep_ = 0;
  bool hasOthers_ = false, isTyping_ = false;
  bool hadOthers_ = false, hasStepped_ = false;  // before the present event, and in it
  guint settling_ = 0;
};

// While an object of this class lives, nobody should be asked to save what changes.
class QuietChange {
 public:
  explicit QuietChange(UnsavedChanges& changes) : changes_(changes), before_(changes.soFar()) {}
  ~QuietChange() { changes_.forgetSince(before_); }
  QuietChange(const QuietChange&) = delete;
  QuietChange& operator=(const QuietChange&) = delete;

 private:
  UnsavedChanges& changes_;
  const PDChangesSoFar before_;
};

}  // namespace viewer
