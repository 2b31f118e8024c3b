/*
 * Looks up texts by number or key and hands them out as UTF-8 or in a text of the host. A number
 * becomes a key, the resource context is switched to the user's language for the lookup, and
 * miGetZStringExRaw does the reading. The access suite is acquired on demand and shared by later
 * lookups until it is released.
 */
#include "plugin/platform/unix/ZStrings.h"

#include "host/api/HSExtra.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/dialogs/ResourceSuites.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "resources/ResourceTable.h"

namespace {
constexpr const char* kAccessSuite = "ML Access Suite";
constexpr int32_t kAccessSuiteVersion = 3;
}  // namespace

std::string miGetZString(StrIDS id) {
  CHSText text;
  miGetZStringEx(id, text.ensure());
  return text.utf8();
}

void miGetZStringEx(StrIDS id, HSText text) {
  const char* key = stringKey(id);
  miGetZStringExFromStrID(key ? key : "", text);
}

void miGetZStringExFromStrID(const char* key, HSText text) {
  const StTDMResourceContext context;
  miGetZStringExRaw(key, text);
}

// What a language library lacks is said in English.
void miGetZStringExRaw(const char* key, HSText text) {
  if (!text) return;
  AcquireZStringSuites();
  // Without the access suite the text comes from the plug-in's own module.
  HavrViewUserInterface::textOfKey(sMLAccess ? MLAccessSuite::getAccessHandle(GetMLPlugin()) : gHandle, key, text);
  if (HSExtra::isEmptyText(text)) HavrViewUserInterface::textOfKey(gHandle, key, text);
  // Read once per run; a later change of the preference has no effect until the next start.
  static const int32_t filter = HavrView::integerPreference("HVPrivate", "uiStringFilter", 0);
  if (filter) HSExtra::filterText(text, filter);
}

bool do_miGetZStringExFromStrID(const char* key, HSText text) {
  miGetZStringExFromStrID(key, text);
  return true;
}

void AcquireZStringSuites() {
  // As long as the suite is missing, each lookup tries again.
  if (!sMLAccess && (sMLBasic = HavrViewMallowin::getBasicSuite()))
    MLBasicSuite::acquireSuite(kAccessSuite, kAccessSuiteVersion, &sMLAccess);
}

void ReleaseZStringSuites() {
  // The pointer is cleared first, so a second call does nothing and the next lookup acquires the
  // suite anew.
  if (std::exchange(sMLAccess, nullptr)) MLBasicSuite::releaseSuite(kAccessSuite, kAccessSuiteVersion);
}
