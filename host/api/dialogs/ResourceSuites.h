// Suites for the texts and layouts that dialogs are made of.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"
#include "host/api/views/HVView.h"

inline HFT sMLAccess = nullptr;
namespace MLAccessSuite {
// Answers the dictionaries of the present resource context, for HavrViewUserInterface::textOfKey.
HOST_OPERATION(sMLAccess, 7, getAccessHandle, void*(MLPlugin* plugin));
}  // namespace MLAccessSuite

inline HFT sMLFiles = nullptr;
namespace MLFilesSuite {
// The layout keeps that name until another one is added under it.
HOST_OPERATION(sMLFiles, 1100, addLayout, void(const char* name, const char* layout));
}  // namespace MLFilesSuite

struct HVPlYtMessage {
  const char* layout = nullptr;  // UTF-8
  HVView parent = {};
  HVView view = {};           // the answer when there is a parent
  HVWindow window = nullptr;  // the answer when there is none
};

inline HFT sHVPlYt = nullptr;
namespace HVPlYtSuite {
// Answers 0 or an error code; the reason goes to the console.
HOST_OPERATION(sHVPlYt, 1, build, int32_t(HVPlYtMessage* message));
}  // namespace HVPlYtSuite
