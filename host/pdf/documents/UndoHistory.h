// The steps that can be undone in a document, as the Edit menu shows them.
//
// A history is a row of entries, each with one or more steps that others recorded. Undoing runs
// the steps of one entry backwards, redoing runs them again in their own order. The steps know how;
// the history keeps order, groups and titles, and releases each step exactly once.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "host/api/HavrView.h"

struct HVUndoStepRec {
  HVUndoStepRec(HVDoc document, const HVUndoHandler* handler, void* data)
      : document(document), handler(handler), data(data) {}
  ~HVUndoStepRec();
  HVUndoStepRec(const HVUndoStepRec&) = delete;
  HVUndoStepRec& operator=(const HVUndoStepRec&) = delete;

  const HVDoc document;
  const HVUndoHandler* const handler;
  void* const data;
};

namespace viewer {

class UnsavedChanges;

class UndoHistory {
 public:
  // The history of a document on screen; it goes when the document closes.
  static UndoHistory& of(HVDoc document);

  explicit UndoHistory(HVDoc document) : document_(document) {}

  bool canUndo() const { return !isRunning_ && !done_.empty(); }
  bool canRedo() const { return !isRunning_ && !undone_.empty(); }
  // The titles are for the menu, with the "&" of the shortcut letter; empty when there is nothing to undo or redo.
  std::string undoTitle() const;
  std::string redoTitle() const;
  // Answers false when there was nothing to do.
  bool undo();
  bool redo();
  bool isRunning() const { return isRunning_; }

  HVUndoStep add(const HVUndoHandler* handler, void* data);
  void latestHasGrown();  // by a change that has no step of its own
  void beginGroup();
  void endGroup(std::string undoTitle, std::string redoTitle);
  bool isGroupEmpty() const { return groups_.empty() || groups_.back().steps.empty(); }

  // These enclose changes that may turn out to leave no record.
  void beginChange();
  void endChange(bool leavesNoRecord);

  // A run is a group that can be taken back at once, without a trace.
  void beginRun() { beginGroup(); }
  void endRun(bool keep);
  void takeBackRun();

  // Takes a change that nobody has made yet, see api/viewer/StoredEdits.h. Does nothing inside a group.
  void leaveToRedo(std::string title, std::function<void()> change);

  void clear();
  // Called when the document closes: the history goes at once, or when the running entry is done.
  static void drop(HVDoc document);

 private:
  using Steps = std::vector<std::unique_ptr<HVUndoStepRec>>;
  struct Entry {
    Steps steps;
    std::string undoTitle;  // empty: the title of the step
    std::string redoTitle;
    std::function<void()> change = {};  // that was never made, in place of steps
    uint64_t number = 0;                // never used twice
  };

  void record(Entry entry);
  UnsavedChanges* unsavedChanges() const;
  void tellStep() const;
  bool run(std::vector<Entry>& from, std::vector<Entry>& to, void (UndoHistory::*how)(Steps&));
  bool runSteps(Steps& steps, void (UndoHistory::*how)(Steps&));
  void runBackwards(Steps& steps);
  void runForwards(Steps& steps);

  const HVDoc document_;
  uint64_t lastNumber_ = 0;
  uint64_t dropped_ = 0;       // the number of the last entry before those here
  std::vector<Entry> done_;    // the newest last
  std::vector<Entry> undone_;  // the next to redo last
  std::vector<Entry> groups_;  // open groups, the outermost first; all steps go to that one
  Entry run_;                  // ended, and waiting to be taken back
  int changeDepth_ = 0;
  size_t changeStart_ = 0;  // entries that were there before the outermost change
  bool isRunning_ = false;
  bool isDropped_ = false;
};

void provideUndoHistory();

}  // namespace viewer
