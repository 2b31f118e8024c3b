/*
 * Starts and stops the XML engine and splits the names that it reports. Library functions are
 * reached by name through callLibrary, so a missing library is a failed call and not a link error.
 * LazyLoadXML gets the broker's look-up, starts the broker's client with it, then the engine;
 * UnloadXML stops the engine before it turns to the client.
 */
#include "plugin/xml/broker/CTXE8Expat.h"

#include <dlfcn.h>

#include <string>
#include <utility>

#include "host/api/UnixPrivate.h"
#include "plugin/platform/unix/PluginLocation.h"

namespace {

// Calls a function of a library beside the plug-in; null or 0 when that fails. The libraries are never unloaded: other
// plug-ins may have procedures of theirs from the broker.
template <class Function, class... Arguments>
auto callLibrary(const char* library, const char* name, Arguments... arguments) {
  using Result = std::invoke_result_t<Function, Arguments...>;
  void* const module = dlopen((mdGetAppDir() + "/" + library).c_str(), RTLD_NOW | RTLD_NODELETE);
  if (!module) return Result();
  // The pointer stays valid after the dlclose below, since RTLD_NODELETE keeps the library mapped.
  auto* const function = reinterpret_cast<Function*>(dlsym(module, name));
  dlclose(module);
  try {
    return function ? function(arguments...) : Result();
  } catch (const std::exception&) {
    return Result();
  }
}

}  // namespace

bool LazyLoadXML() {
  if (gXMLLoaded) return true;
  ZOLLookUp* const lookUp = callLibrary<decltype(ZOLGetGetProcAddress)>(kZOLLibrary, "ZOLGetGetProcAddress");
  // The && keeps the order and stops at the first failure. When only the engine failed, the next
  // try finds the client started, and ZOLClientInit answers true at once.
  gXMLLoaded = lookUp && ZOL_T_NMT::ZOLClientInit(lookUp) && CTXE8_ExpatInit(lookUp);
  return gXMLLoaded;
}

void UnloadXML() {
  if (!std::exchange(gXMLLoaded, false)) return;
  CTXE8_ExpatTerminate();
  if (!UnixPrivate::isPrimaryInstance()) ZOL_T_NMT::ZOLClientTerminate();
}

int32_t CTXE8_ExpatInit(ZOLLookUp* lookUp) {
  uint32_t status = 0;
  return callLibrary<decltype(TXE8_ExpatInit)>(kTXE8Library, "TXE8_ExpatInit", lookUp, kTXE8Version, &status);
}

int32_t CTXE8_ExpatTerminate() {
  return callLibrary<decltype(TXE8_ExpatTerminate)>(kTXE8Library, "TXE8_ExpatTerminate");
}

int32_t CTXE8_ExpatGetVersion(CTXE8_ExpatVersionRec& version) {
  uint32_t packed = 0, engine[3]{};
  const int32_t result = callLibrary<decltype(TXE8_ExpatGetVersion)>(kTXE8Library, "TXE8_ExpatGetVersion", &packed,
                                                                     &engine[0], &engine[1], &engine[2]);
  if (result)
    version = {bool(packed >> 27 & 1),
               packed >> 24 & 0x7F,
               packed >> 16 & 0xFF,
               packed & 0xFFFF,
               {engine[0], engine[1], engine[2]}};
  return result;
}

// The parts are views into the name and live no longer than it does. With the separator |,
// "urn:x|item|p" gives "urn:x", "item" and "p".
CTXE8Expat::NameParts CTXE8Expat::CopyNameParts(std::string_view name, char separator) {
  const std::size_t first = name.find(separator);
  if (first == name.npos) return {{}, name, {}};
  const std::string_view rest = name.substr(first + 1);
  const std::size_t second = rest.find(separator);
  return {name.substr(0, first), rest.substr(0, second), second == rest.npos ? "" : rest.substr(second + 1)};
}
