#include "plugin/shell/CppInit.h"

#include "plugin/core/HSCabLocal.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/shell/CModule.h"

// The order of both lists is fixed: each feature starts before those that build on it, and stops
// after them. A new feature is one line at its place in each.

bool CppInit() {
  HSCabUtilsAcquire();
  return CModule::initAll();
}

void CppTerm() {
  constexpr void (*kFeatures[])() = {
      [] { CModule::termAll(); },
      &HSCabUtilsRelease,
  };
  int32_t error = 0;
  for (auto* stop : kFeatures)
    if (!guarded(stop)) error = Core::errorCode();
  if (error != 0) raiseHostError(error);
}
