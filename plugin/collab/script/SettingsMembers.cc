// The person's review servers, and the preferences that scripts for reviews read and write.
#include <algorithm>

#include "host/api/HavrViewUserInterface.h"
#include "plugin/collab/records/ReviewServers.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/collab/script/PreferenceGuard.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/sync/CResourceManager.h"

namespace collabscript {
namespace {

// --- Review servers: {URL, UI, Settings, Default}, known by their "UI" ---------------------------

void reviewServers(const MemberCall& call) { call.answer(CAgg(ReadReviewServers())); }

// Adds a server for reviews. If the person refuses that, nothing happens: it is no error.
void addReviewServer(const MemberCall& call) {
  if (!MayAccessReviewPreferences()) return;
  const char* url = "";
  HSText name = nullptr;
  QSValue settings = nullptr;
  call.parse({{"cURL", &url}, {"cUIName", &name}, {"oSetting", &settings}});
  CAgg added = CAgg::Map{{"URL", URLWithoutLogin(url)}, {"UI", CEStr(name)}, {"Settings", QSValToCAgg(settings)}};
  ChangeReviewServers([&](CAgg::Vector& servers) {
    const auto namesake =
        std::ranges::find_if(servers, [&](const CAgg& server) { return server["UI"].toEStr() == CEStr(name); });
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
