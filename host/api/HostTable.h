// The border between host and plug-in: numbered operations in named tables.
//
// Each operation is declared once, with its types, in the header of its table:
//
//   namespace PDModel {
//   HOST_OPERATION(gPDModelHFT, 84, acquirePage, PDPage(PDDoc document, int32_t index));
//   }
//
// The plug-in calls PDModel::acquirePage(document, 3). The host fills the slot with
// table.provide<PDModel::acquirePage, &function>(); a wrong signature does not compile.
// A slot that the host has not filled answers with a message that names table, number and
// operation, and raises kErrorBadState.
#pragma once

#include <cstddef>
#include <cstdint>
#include <exception>
#include <utility>
#include <vector>

// Any function, as it lies in a slot. Cast back to its true type only in this header.
using HostProcedure = void (*)();

// Turns the C++ exception in flight (of a library that the host uses) into a host error. Defined by the host.
[[noreturn]] void raiseCurrentException();

// One table. Host and plug-ins make them (see HavrSupport::newTable), everybody calls through them.
class HostTable {
 public:
  // This is called for an empty slot; it reports it and raises. The host installs it at start-up.
  using MissingOperation = void (*)(const HostTable& table, int selector, const char* operation);

  HostTable(const char* name, uint32_t version, MissingOperation missing)
      : name_(name), version_(version), missing_(missing) {}
  HostTable(const HostTable&) = delete;
  HostTable& operator=(const HostTable&) = delete;

  const char* name() const { return name_; }
  uint32_t version() const { return version_; }

  HostProcedure entry(int selector) const {
    return selector >= 0 && std::size_t(selector) < slots_.size() ? slots_[std::size_t(selector)] : nullptr;
  }
  void setEntry(int selector, HostProcedure procedure) {
    if (std::size_t(selector) >= slots_.size()) slots_.resize(std::size_t(selector) + 1);
    slots_[std::size_t(selector)] = procedure;
  }

  // The host's way to fill a slot with a function or a lambda without captures.
  template <const auto& Operation, auto Implementation>
  void provide() {
    setEntry(Operation.selector, reinterpret_cast<HostProcedure>(Operation.template guardedBy<Implementation>()));
  }

  HostProcedure requiredEntry(int selector, const char* operation) const {
    HostProcedure procedure = entry(selector);
    if (!procedure) [[unlikely]]
      missing_(*this, selector, operation);  // does not return
    return procedure;
  }

 private:
  const char* name_;
  uint32_t version_;
  MissingOperation missing_;
  std::vector<HostProcedure> slots_;
};

using HFT = HostTable*;

template <HFT* Table, int Selector, class Signature>
class HostOperation;

template <HFT* Table, int Selector, class Result, class... Arguments>
class HostOperation<Table, Selector, Result(Arguments...)> {
 public:
  using Function = Result(Arguments...);
  static constexpr int selector = Selector;

  consteval explicit HostOperation(const char* name) : name_(name) {}

  Result operator()(Arguments... arguments) const {
    HostProcedure procedure = (*Table)->entry(Selector);
    if (!procedure) [[unlikely]]
      procedure = missing();
    return reinterpret_cast<Function*>(procedure)(std::forward<Arguments>(arguments)...);
  }

  const char* name() const { return name_; }

  // The implementation, with library exceptions turned into host errors. Host errors pass through.
  template <auto Implementation>
  static consteval Function* guardedBy() {
    return [](Arguments... arguments) -> Result {
      try {
        return Implementation(std::forward<Arguments>(arguments)...);
      } catch (const std::exception&) {
        raiseCurrentException();
      }
    };
  }

 private:
  // This raises. It is never inlined, so that each operation that is called has a symbol: HostCallsTest finds empty
  // slots by it.
  [[gnu::cold, gnu::noinline]] HostProcedure missing() const { return (*Table)->requiredEntry(Selector, name_); }

  const char* name_;
};

// Declares an operation: its table, its number there, its name and its signature.
#define HOST_OPERATION(table, number, name, ...) \
  inline constexpr HostOperation<&table, number, __VA_ARGS__> name { #name }
