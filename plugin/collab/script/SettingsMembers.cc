// The person's review servers, and the preferences that scripts for reviews read and write.
#include <algorithm>

#include "host/api/HSExtra.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/collab/records/ReviewServers.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/collab/script/PreferenceGuard.h"
#include "plugin/core/text/CutAfter.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/sync/CResourceManager.h"
#include "resources/strings/collab-script.h"

namespace collabscript {
namespace {

// --- Review servers: {URL, UI, Settings, Default}, known by their "UI" ---------------------------

void reviewServers(const MemberCall& call) { call.answer(CAgg(ReadReviewServers())); }

auto hasName(const CEStr& name) {
  return [&name](const CAgg& server) { return server["UI"].toEStr() == name; };
}

// The address comes first: nothing in a name can be taken for it, and nothing in either for a line of the question.
std::string describeServer(const CEStr& url, const CEStr& name) {
  CHSText text = miGetZString(IDS_REVIEW_PREFS_NEW_SERVER);
  HSExtra::fillPlaceholders(
      text.get(),
      CAgg2HSCab(CAgg::Map{{"url", onOneLine(cutAfter(url, 300))}, {"name", onOneLine(cutAfter(name, 100))}}).get());
  return text.utf8();
}

// Adds a server for reviews. If the person refuses that, nothing happens: it is no error. Neither does anything when a
// document's script gives another address to a name that the person knows.
void addReviewServer(const MemberCall& call) {
  const char* given = "";
  HSText givenName = nullptr;
  QSValue settings = nullptr;
  call.parse({{"cURL", &given}, {"cUIName", &givenName}, {"oSetting", &settings}});
  const CEStr url = URLWithoutLogin(given), name(givenName);
  if (QSHFT::ownerOfRunningScript()) {
    const CAgg::Vector servers = ReadReviewServers();
    const auto known = std::ranges::find_if(servers, hasName(name));
    if (known != servers.end() && (*known)["URL"].toEStr() != url) return;
  }
  if (!MayAccessReviewPreferences(describeServer(url, name))) return;
  CAgg added = CAgg::Map{{"URL", url}, {"UI", name}, {"Settings", QSValToCAgg(settings)}};
  ChangeReviewServers([&](CAgg::Vector& servers) {
    const auto namesake = std::ranges::find_if(servers, hasName(name));
    if (namesake != servers.end()) servers.erase(namesake);
    servers.push_back(std::move(added));
  });
}

void setDefaultReviewServer(const MemberCall& call) {
  const char* url = "";
  HSText name = nullptr;
  call.parse({{"cURL", &url}, {"cUIName", &name}});
  ChangeReviewServers([&](CAgg::Vector& servers) {
    for (CAgg& server : servers) {
      const CAgg& known = server;
      server["Default"] = known["URL"].toEStr() == CEStr(URLWithoutLogin(url)) && known["UI"].toEStr() == CEStr(name);
    }
  });
}

void hasSynchronizer(const MemberCall& call) {
  call.answer(CResourceManager::sm_instance && CResourceManager::sm_instance->isSynchronizerNeeded());
}

// --- Preferences; a property has the name of its preference --------------------------------------

void textPreference(const MemberCall& call) { call.answer(gCHVPrefMgr->getPref(call.name).toCHSText()); }
void setTextPreference(const MemberCall& call) {
  gCHVPrefMgr->setPref(call.name, CHSText::adopt(QSHFT::valueToText(call.value)));
}

void numberPreference(const MemberCall& call) { call.answer(gCHVPrefMgr->getPref(call.name).toHSInt32()); }
void setNumberPreference(const MemberCall& call) { gCHVPrefMgr->setPref(call.name, QSHFT::valueToInteger(call.value)); }

constexpr const char* kFinalApprovalEmail = "sendFinalApprovalEmail";

void finalApprovalEmailEnabled(const MemberCall& call) {
  call.answer(gCHVPrefMgr->getPref(kFinalApprovalEmail).toHSBool());
}

void enableFinalApprovalEmail(const MemberCall& call) {
  bool sendsEmail = true;
  call.parse({{"sendEmail", &sendsEmail, kOptional}});
  gCHVPrefMgr->setPref(kFinalApprovalEmail, sendsEmail);
}

constexpr Member kMembers[] = {
    readOnly<reviewServers, Access::privileged>("reviewServers"),
    method<addReviewServer, Access::anybody>("addReviewServer"),
    method<setDefaultReviewServer, Access::privileged>("setDefaultReviewServer"),
    readOnly<hasSynchronizer, Access::anybody>("hasSynchonizer"),  // scripts know it by this spelling
    property<textPreference, setTextPreference, Access::privileged>("lastBBRURL"),
    property<numberPreference, setNumberPreference, Access::privileged>("maxPDFCommentsSize"),
    method<finalApprovalEmailEnabled, Access::privileged>("finalApprovalEmailEnabled"),
    method<enableFinalApprovalEmail, Access::privileged>("enableFinalApprovalEmail"),
};

}  // namespace

Members SettingsMembers() { return kMembers; }

}  // namespace collabscript
