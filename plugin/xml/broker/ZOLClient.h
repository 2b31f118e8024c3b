// The plug-in's side of the interface broker (host/api/libZOL.h): start and stop, tables of procedures, and errors.
//
//   if (const auto* engine = TZOLInterfaceClient<_t_ZTXE8ExpatInterface>::PeekProcTable()) engine->ParserFree(parser);
//
// A table is looked up by name when it is first needed, and again whenever the broker has unregistered any interface.
#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <type_traits>

#include "host/api/libZOL.h"

namespace ZOL_T_NMT {

// --- Start and stop ---

bool ZOLClientInit(ZOLLookUp* lookUp);  // a start that fails leaves nothing behind
void ZOLClientTerminate();
void ZOLClientKill();  // the same when the broker is gone already: nothing is given back to it

inline const uint32_t* gZOLUnregisterCount = nullptr;  // the broker's; null while the client is not started

// Told when the client starts and ends, the newest first.
class LazyTerminate {
 public:
  LazyTerminate();
  virtual ~LazyTerminate();
  LazyTerminate(const LazyTerminate&) = delete;
  LazyTerminate& operator=(const LazyTerminate&) = delete;

  static bool InitializeAll();  // when one fails, those before it are terminated again
  static void TerminateAll();

 protected:
  virtual bool Initialize() { return true; }
  virtual void Terminate() = 0;
};

// --- Errors ---

// An error of ours or of the broker. The text of either outlives the broker.
class CZOLError : public std::runtime_error {
 public:
  // `component`, a literal, says who found it.
  CZOLError(const std::string& message, const char* component) : runtime_error(message), component_(component) {}
  explicit CZOLError(ZOLError* error);  // takes over the reference

  // The broker's form of an exception, with a reference for the caller.
  static ZOLError* Create(const std::exception& exception);

 private:
  const char* component_ = "";
  std::shared_ptr<ZOLError> error_;  // null for one of ours
};

// Takes over the reference. The broker's lack of memory is std::bad_alloc, all else CZOLError.
[[noreturn]] void ZOLThrowError(ZOLError* error);

// --- Tables ---

// Null for a procedure that nobody offers.
HostProcedure ZOLQueryProcAddress(const char* interface, const char* name, const char* qualifiedName);
// Throws CZOLError for it.
HostProcedure ZOLGetProcAddress(const char* interface, const char* name, const char* qualifiedName);

template <class Interface>
class TZOLInterfaceClient {
 public:
  // Null while the client is not started.
  static const Interface* PeekProcTable() {
    if (!gZOLUnregisterCount) return nullptr;
    if (const uint32_t count = *gZOLUnregisterCount; count != fCount) {
      ZOLLoadInterface(&ZOLGetProcAddress, fProcTable);
      fCount = count;
    }
    return &fProcTable;
  }
  static const Interface& Procs() {
    if (const Interface* table = PeekProcTable()) return *table;
    throw CZOLError("Missing Interface", "ZOL");
  }
  // Does nothing when the broker is gone, or whoever offered the interface.
  template <class... Parameters>
  static void CallIfThere(void (*Interface::*procedure)(Parameters...),
                          std::type_identity_t<Parameters>... arguments) noexcept {
    try {
      (Procs().*procedure)(arguments...);
    } catch (const CZOLError&) {
    }
  }

 private:
  static inline Interface fProcTable{};
  static inline uint32_t fCount = 0;  // the broker's count when the table was loaded
};

// --- For those who offer procedures themselves. All do nothing while the client is not started. ---

inline bool ZOLRegisterProcAddress(const char* interface, const char* name, const char* qualifiedName,
                                   HostProcedure procedure) {
  const ZOLCoreInterface* broker = TZOLInterfaceClient<ZOLCoreInterface>::PeekProcTable();
  return broker && broker->ZOLRegisterProcAddress(interface, name, qualifiedName, procedure);
}
// Registers every procedure of the record. Answers false at the first refusal.
template <class Interface>
bool ZOLRegisterProcTable(const Interface& record) {
  return ZOLRegisterInterface(&ZOLRegisterProcAddress, record);
}
inline void ZOLUnregisterInterface(const char* interface) {
  TZOLInterfaceClient<ZOLCoreInterface>::CallIfThere(&ZOLCoreInterface::ZOLUnregisterInterface, interface);
}
inline void ZOLReportError(const char* text) {
  TZOLInterfaceClient<ZOLCoreInterface>::CallIfThere(&ZOLCoreInterface::ZOLReportError, text);
}
inline bool ZOLIsMultiThreaded() {
  const ZOLCoreInterface* broker = TZOLInterfaceClient<ZOLCoreInterface>::PeekProcTable();
  return broker && broker->ZOLIsMultiThreaded();
}

// --- Objects ---

// One reference to an object of the broker. All copies share it, and the last of them gives it back.
template <class Interface, class Object, void (*Interface::*Release)(Object*) = &Interface::Release>
class TZOLReference : public std::shared_ptr<Object> {
 public:
  TZOLReference() = default;
  // With `adopt` the caller's reference is taken over.
  TZOLReference(Object* object, bool adopt) {
    if (!object) return;
    if (!adopt) addReference(object);
    this->reset(object, [](Object* last) { TZOLInterfaceClient<Interface>::CallIfThere(Release, last); });
  }

 private:
  static void addReference(Object* object) {
    const auto add = TZOLInterfaceClient<Interface>::Procs().AddRef;
    using Answer = decltype(add(object));
    if constexpr (std::is_same_v<Answer, bool>) {
      if (!add(object)) throw CZOLError("invalid container", "");
    } else if constexpr (std::is_same_v<Answer, ZOLError*>) {
      if (ZOLError* error = add(object)) ZOLThrowError(error);
    } else {
      add(object);
    }
  }
};

}  // namespace ZOL_T_NMT
