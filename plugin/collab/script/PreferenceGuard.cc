#include "plugin/collab/script/PreferenceGuard.h"

#include "host/api/HavrViewUserInterface.h"
#include "host/api/QSHFT.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/collab-script.h"

namespace {

constexpr const char* kAnswerKey = "Marqel:ReviewPrefAccessOK";

bool gIsGranted = false;

void endGrant(void*) { gIsGranted = false; }

}  // namespace

bool MayAccessReviewPreferences() {
  if (gIsGranted || QSHFT::isPrivileged(QSHFT::currentContext()) || CAlert::GetSavedReturnValue(kAnswerKey) == 1)
    return true;
  if (QSHFT::refusesDialog()) return false;
  gIsGranted = CAlert::Confirm({}, IDS_SCRIPT_SETTING_REVIEW_PREFS, kAnswerKey);
  if (gIsGranted) HavrViewUserInterface::callDeferred(&endGrant, nullptr);
  return gIsGranted;
}

void PreferenceGuardTerm() {
  if (std::exchange(gIsGranted, false)) HavrViewUserInterface::cancelDeferredCall(&endGrant, nullptr);
}
