// The plug-in's side of the interface broker (host/api/libZOL.h): start and stop, tables of procedures, and errors.
//
//   ZOLStringAtom* atom = TZOLInterfaceClient<ZOLStringInterface>::Procs().NewStringAtom("text");
//
// A table is looked up by name when it is first needed, and again whenever the broker has unregistered any interface.
#pragma once

#include <exception>
#include <span>
#include <utility>

#include "host/api/libZOL.h"

namespace ZOL_T_NMT {

// --- Start and stop ---

bool ZOLClientInit(ZOLLookUp* lookUp);  // a start that fails leaves nothing behind
void ZOLClientTerminate();
// For when the broker is gone: from now on nothing is given back to it.
void ZOLClientKill();
bool ZOLIsKilled();

inline const uint32_t* gZOLUnregisterCount = nullptr;  // the broker's; null while the client is not started

// Told when the client starts, ends or is killed, the youngest first.
class LazyTerminate {
 public:
  LazyTerminate();
  virtual ~LazyTerminate();
  LazyTerminate(const LazyTerminate&) = delete;
  LazyTerminate& operator=(const LazyTerminate&) = delete;

  static bool InitializeAll();  // when one fails, those before it are terminated again
  static void TerminateAll();
  static void KillAll();

 protected:
  virtual bool Initialize() { return true; }
  virtual void Terminate() {}
  virtual void Kill() {}
};

// --- The broker's core; without a started client they answer null or false ---

HostProcedure ZOLQueryProcAddress(const char* interface, const char* name, const char* qualifiedName);
// Once the client is started, it throws CZOLError for a procedure that is missing.
HostProcedure ZOLGetProcAddress(const char* interface, const char* name, const char* qualifiedName);
bool ZOLRegisterProcAddress(const char* interface, const char* name, const char* qualifiedName, HostProcedure);
void ZOLUnregisterInterface(const char* interface);
void ZOLReportError(const char* text);
bool ZOLIsMultiThreaded();

// --- Tables ---

// False when an entry is missing.
bool ZOLLoadProcTable(std::span<const _t_ZOLFTabEntry> entries, const char* interface, HostProcedure* procedures);
template <class Interface>
bool ZOLRegisterProcTable(const Interface& record) {
  return ZOLRegisterInterface(&ZOLRegisterProcAddress, record);
}

[[noreturn]] void ZOLThrowMissingInterfaceError();

template <class Interface>
class TZOLInterfaceClient {
 public:
  // Null when the table cannot be had; the next call tries again.
  static const Interface* PeekProcTable() {
    if (!gZOLUnregisterCount) return nullptr;
    if (const uint32_t count = *gZOLUnregisterCount; count != fCount) {
      if (!LoadProcTable()) return nullptr;
      fCount = count;
    }
    return &fProcTable;
  }
  static const Interface& Procs() {
    const Interface* table = PeekProcTable();
    if (!table) ZOLThrowMissingInterfaceError();
    return *table;
  }
  // For destructors: with the table that there is, unless the broker is gone.
  template <class Object>
  static void GiveBack(void (*Interface::*release)(Object*), Object* object) {
    if (object && !ZOLIsKilled() && fProcTable.*release) (fProcTable.*release)(object);
  }
  static void Forget() { fCount = 0; }

 private:
  static bool LoadProcTable() {
    typename Interface::Procedures procedures{};
    if (!ZOLLoadProcTable(Interface::kEntries, Interface::kName, procedures.data())) return false;
    fProcTable = std::bit_cast<Interface>(procedures);
    return true;
  }

  static inline Interface fProcTable{};
  static inline uint32_t fCount = 0;  // the broker's count when the table was loaded
};

// One reference to an object of the broker, whose interface counts with AddRef and the given procedure.
template <class Interface, class Object, void (*Interface::*Release)(Object*) = &Interface::Release>
class TZOLReference {
 public:
  TZOLReference() = default;
  // With `adopt` the caller's reference is taken over.
  TZOLReference(Object* object, bool adopt) : object_(object) {
    if (object && !adopt && !ZOLIsKilled()) TZOLInterfaceClient<Interface>::Procs().AddRef(object);
  }
  TZOLReference(const TZOLReference& other) : TZOLReference(other.object_, false) {}
  TZOLReference& operator=(TZOLReference other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~TZOLReference() { TZOLInterfaceClient<Interface>::GiveBack(Release, object_); }

  Object* get() const { return object_; }
  Object* release() { return std::exchange(object_, nullptr); }

 private:
  Object* object_ = nullptr;
};

// --- Errors ---

class CZOLError : public std::exception {
 public:
  CZOLError() = default;
  explicit CZOLError(KLTErrorID id);
  CZOLError(const char* message, const char* component, int32_t id = 0, void* data = nullptr,
            ZOLFreeData* freeData = nullptr);
  explicit CZOLError(ZOLError* error) : error_(error, true) {}  // takes over the reference
  explicit CZOLError(const std::exception& other) : CZOLError(Create(other)) {}

  const char* what() const noexcept override;

  // The broker's form of an exception, with a reference for the caller.
  static ZOLError* Create(const std::exception& exception);

 private:
  TZOLReference<ZOLErrorInterface, ZOLError> error_;
};

// Takes over the reference. The broker's lack of memory is std::bad_alloc, all else CZOLError.
[[noreturn]] void ZOLThrowError(ZOLError* error);

}  // namespace ZOL_T_NMT
