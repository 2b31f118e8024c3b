/*
 * Asks the person before a script without rights touches the review preferences, and keeps a yes
 * in one static until a deferred call clears it. A privileged context or a saved answer of 1
 * passes without a question.
 */
#include "plugin/collab/script/PreferenceGuard.h"

#include <optional>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/ScriptMembers.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/collab-script.h"

namespace {

constexpr const char* kAnswerKey = "Marqel:ReviewPrefAccessOK";

// No value means no grant. That differs from a held null document, so a yes to one owner does not
// serve another.
std::optional<PDDoc> gGrantedTo;  // the document whose script runs; a null one for the person's own scripts

void endGrant(void*) { gGrantedTo.reset(); }

CHSText questionFor(HVDoc document, const std::string& change) {
  std::string question = miGetZString(IDS_SCRIPT_SETTING_REVIEW_PREFS);
  if (document) {
    CHSText title, line = miGetZString(IDS_REVIEW_PREFS_OF_DOCUMENT);
    HavrView::documentTitle(document, title.get());
    line.replace("%s", title);
    question += "\n\n" + line.utf8();
  }
  return change.empty() ? question : question + "\n\n" + change;
}

}  // namespace

bool MayAccessReviewPreferences(const std::string& change) {
  const PDDoc owner = QSHFT::ownerOfRunningScript();
  if ((change.empty() && gGrantedTo == owner) || QSHFT::isPrivileged(QSHFT::currentContext()) ||
      CAlert::GetSavedReturnValue(kAnswerKey) == 1)
    return true;
  if (QSHFT::refusesDialog()) return false;
  const HVDoc document = collabscript::ViewOf(owner);
  // Drops the earlier grant and its pending endGrant, which could otherwise cut short the grant
  // made below.
  PreferenceGuardTerm();
  if (!CAlert::Confirm(document, questionFor(document, change), kAnswerKey)) return false;
  gGrantedTo = owner;
  HavrViewUserInterface::callDeferred(&endGrant, nullptr);
  return true;
}

void PreferenceGuardTerm() {
  gGrantedTo.reset();
  HavrViewUserInterface::cancelDeferredCall(&endGrant, nullptr);
}
