// The plug-in's side of the interface broker (host/api/libZOL.h): start and stop, and tables of procedures.
//
//   if (const auto* engine = TZOLInterfaceClient<_t_ZTXE8ExpatInterface>::PeekProcTable()) engine->ParserFree(parser);
//
// A table is looked up by name when it is first needed, and again whenever the broker has unregistered any interface.
#pragma once

#include <stdexcept>

#include "host/api/libZOL.h"

namespace ZOL_T_NMT {

bool ZOLClientInit(ZOLLookUp* lookUp);  // a start that fails leaves nothing behind
void ZOLClientTerminate();

inline const uint32_t* gZOLUnregisterCount = nullptr;  // the broker's; null while the client is not started

struct CZOLError : std::runtime_error {
  using runtime_error::runtime_error;
};

// Throws CZOLError for a procedure that nobody offers.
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

 private:
  static inline Interface fProcTable{};
  static inline uint32_t fCount = 0;  // the broker's count when the table was loaded
};

}  // namespace ZOL_T_NMT
