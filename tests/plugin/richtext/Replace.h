// Another answer of the host, up to the end of the scope:
//
//   const Replace<HavrTextServices::endEditSession, &end> ending(*gHavrTextServicesHFT);
#pragma once

#include "host/api/HostTable.h"

template <const auto& Operation, auto Stub>
class Replace {
 public:
  Replace(HostTable& table) : table_(table), old_(table.entry(Operation.selector)) { table.provide<Operation, Stub>(); }
  ~Replace() { table_.setEntry(Operation.selector, old_); }

 private:
  HostTable& table_;
  HostProcedure old_;
};
