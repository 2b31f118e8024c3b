// Hears what happens to comments: to one, when registered with its handle, or to all of them, when
// registered with the factory (addOmniObserver).
//
// An observer may withdraw itself or others inside a call, and may change comments: changes nested in
// a change of the same comment are part of it and are not told again.
#pragma once

class CAgg;
class CPDAnnot;

class CPDAnnotObserver {
 public:
  virtual ~CPDAnnotObserver() = default;

  virtual void willDie(CPDAnnot* annot) {}  // all of it can still be read
  virtual void didDie(CPDAnnot* annot) {}   // only good for comparing pointers

  // `change` has the properties that are being written. Where the host makes the change, their values are void.
  virtual void paramsWillChange(CPDAnnot* annot, const CAgg& change) {}
  virtual void paramsDidChange(CPDAnnot* annot, const CAgg& change) {}

  // Called before and after many changes at once, such as an undo. Only observers of all comments hear these.
  virtual void beginGroupedEvents() {}
  virtual void endGroupedEvents() {}
};
