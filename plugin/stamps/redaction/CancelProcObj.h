// A test for "has the user cancelled?" that stays true once it was: the host may forget the key that it has reported.
#pragma once

#include "host/api/HavrView.h"

class CancelProcObj {
 public:
  CancelProcObj(HavrView::CancelProcedure* procedure, void* clientData)  // null: never cancelled
      : procedure_(procedure), clientData_(clientData) {}

  bool mCancelled() { return isCancelled_ = isCancelled_ || (procedure_ && procedure_(clientData_)); }
  bool wasCancelled() const { return isCancelled_; }  // without asking again
  static bool sCancelProc(void* object) { return static_cast<CancelProcObj*>(object)->mCancelled(); }

 private:
  HavrView::CancelProcedure* procedure_;
  void* clientData_;
  bool isCancelled_ = false;
};
