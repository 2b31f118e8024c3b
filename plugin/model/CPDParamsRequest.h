// The properties that somebody asks a comment for: all, some, or one. Each model class fills those that it knows,
// and nothing is read from the file that nobody wants.
//
//   void CPDSquare::getParams(CPDParamsRequest& request) {
//     CPDAnnotImpl::getParams(request);
//     request.fill(fillColor_K, [this] { return getFillColor(); });
//   }
#pragma once

#include <algorithm>
#include <initializer_list>

#include "plugin/core/values/CAgg.h"

class CPDParamsRequest {
 public:
  CPDParamsRequest() = default;  // all
  explicit CPDParamsRequest(std::initializer_list<HSAtom> keys) : wantsAll_(false) {
    for (HSAtom key : keys) params_[key];
  }

  bool asksFor(HSAtom key) const { return wantsAll_ || params_.contains(key); }
  bool asksForAny(std::initializer_list<HSAtom> keys) const {
    return std::ranges::any_of(keys, [this](HSAtom key) { return asksFor(key); });
  }

  template <class Read>
  void fill(HSAtom key, Read read) {
    if (asksFor(key)) params_[key] = CAgg(read());
  }

  CAgg::HSAtomMap takeParams() && { return std::move(params_); }

 private:
  CAgg::HSAtomMap params_;
  bool wantsAll_ = true;
};
