// The three ways in which a tool collects the points of a new comment, with a ghost of it following the mouse.
//
// A tool keeps one creator and runs it from its doClick. run() returns when the comment is made or the user has
// cancelled. The callbacks get points in the user space of the page of the first click; any of them may be empty.
//
//   CHVAnnotTool::TwoClickAnnotCreator creator_{
//       cursor, ShiftConstrainSquare, {.create = ..., .layOutGhost = ..., .stop = [this] { maybePersistThisTool(); }}};
#pragma once

#include <functional>
#include <memory>

#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/model/types/PointLists.h"
#include "plugin/viewer/CHVPoint.h"

class CLayout;
class DragGhost;

// What the three have in common: one run at a time, and its ghost.
class CHVAnnotTool::AnnotCreator {
 public:
  AnnotCreator();
  ~AnnotCreator();
  AnnotCreator(const AnnotCreator&) = delete;
  AnnotCreator& operator=(const AnnotCreator&) = delete;

  bool isStopped() const { return !ghost_; }
  void stop();  // ends the run without any callback

 protected:
  class Run;

  void drawGhostEffect(const std::function<void(PDPage, CLayout&)>& layOut);

  HVPageView pageView_;

 private:
  std::unique_ptr<DragGhost> ghost_;  // while it runs
};

// A click makes the comment at a point, a drag in a rectangle. A drag too small for a comment is a click.
class CHVAnnotTool::OneClickAnnotCreator : public AnnotCreator {
 public:
  struct Callbacks {
    std::function<void(HVPageView, const CFPPoint&)> createAtPoint = {};
    std::function<void(HVPageView, const CFPRect&)> createInRect = {};
    std::function<void(PDPage, const CFPRect&, CLayout&)> layOutGhost = {};
    std::function<bool(PDPage, const CFPRect&)> isLargeEnough = {};
  };
  explicit OneClickAnnotCreator(Callbacks callbacks) : callbacks_(std::move(callbacks)) {}

  void run(HVPageView pageView, const CFPPoint& start);

 private:
  Callbacks callbacks_;
};

// Collects two points: those of press and release, or of two clicks.
class CHVAnnotTool::TwoClickAnnotCreator : public AnnotCreator {
 public:
  struct Callbacks {
    std::function<void(HVPageView, const CFPPoint& first, const CFPPoint& second)> create = {};
    std::function<void(PDPage, const CFPPoint& first, const CFPPoint& second, CLayout&)> layOutGhost = {};
    std::function<void()> stop = {};  // at the end of a run, with a comment or without
  };
  TwoClickAnnotCreator(HVCursor cursor, ShiftKeyConstraintPolicy policy, Callbacks callbacks)
      : cursor_(cursor), policy_(policy), callbacks_(std::move(callbacks)) {}

  void run(HVPageView pageView, int32_t x, int32_t y);
  void stopAndNotify();

 private:
  enum class State { kFirstPress, kDragging, kBetweenClicks, kSecondPress };

  bool isAtFirst(const CFPPoint& point) const;
  void moved(const CFPPoint& point);
  void released(const CFPPoint& point);

  HVCursor cursor_;
  ShiftKeyConstraintPolicy policy_;
  Callbacks callbacks_;
  State state_ = State::kFirstPress;
  CFPPoint first_;
};

// A corner for each click. A double click or the menu of the right button completes the shape, a closed one also a
// click on its first corner.
class CHVAnnotTool::MultiClickAnnotCreator : public AnnotCreator {
 public:
  struct Callbacks {
    std::function<void(HVPageView, const CFPPoints&)> create = {};
    std::function<void(PDPage, const CFPPoints&, const CFPPoint& pointer, CLayout&)> layOutGhost = {};
    std::function<void()> stop = {};  // at the end of a run, with a comment or without
  };
  MultiClickAnnotCreator(bool closed, std::size_t minPoints, Callbacks callbacks)
      : closed_(closed), minPoints_(minPoints), callbacks_(std::move(callbacks)) {}

  void run(HVPageView pageView, int32_t x, int32_t y);
  void stopAndNotify();

 private:
  void pressed(CHVPoint point);
  void showContextMenu(CHVPoint pointer, CHVPoint point);
  void maybeLayOutCompletionTarget(CLayout& layout) const;
  void complete();

  bool closed_;
  std::size_t minPoints_;
  Callbacks callbacks_;
  CFPPoints points_;
};
