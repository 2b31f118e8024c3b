// A procedure of a view whose client data the wrapper keeps, so that both can be set in any order and changed later.
// The host knows only this object, and calls it with what it would give the procedure.
#pragma once

#include "host/api/views/HVView.h"

template <const auto& SetProcedure, const auto& SetData, class Result, class... Arguments>
struct CHVViewProcedure {
  using Procedure = Result(HVView view, Arguments..., void* clientData);

  Procedure* procedure = nullptr;
  void* data = nullptr;

  // Without a view the procedure is only kept.
  void set(HVView view, Procedure* wanted) {
    procedure = wanted;
    if (!view) return;
    SetProcedure(view, procedure ? &call : nullptr);
    SetData(view, this);
    isInstalled_ = true;
  }

  void withdraw(HVView view) {
    if (view && isInstalled_) SetProcedure(view, nullptr);
    isInstalled_ = false;
  }

 private:
  static Result call(HVView view, Arguments... arguments, void* kept) {
    const auto& self = *static_cast<CHVViewProcedure*>(kept);
    return self.procedure ? self.procedure(view, arguments..., self.data) : Result();
  }

  bool isInstalled_ = false;
};

// The four methods of a wrapper for one such member.
#define CHV_KEPT_PROCEDURE(Name, member)                                                                   \
  void Set##Name##Proc(typename decltype(member)::Procedure* procedure) { member.set(view(), procedure); } \
  auto Get##Name##Proc() const { return member.procedure; }                                                \
  void Set##Name##Data(void* data) { member.data = data; }                                                 \
  void* Get##Name##Data() const { return member.data; }
