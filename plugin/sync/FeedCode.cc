/*
 * Holds downloaded scripts back until their resource hangs under one of two roots and their site
 * is allowed, then hands them to the runner. addCode only stores a script and asks for idle time;
 * offerWaitingCode does the checking, asking and running. A newer script of a resource replaces
 * one that still waits.
 */
#include "plugin/sync/FeedCode.h"

#include "host/api/HavrViewUserInterface.h"
#include "host/api/QSHFT.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/sync/CResourceManager.h"
#include "resources/strings/synchronizer.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/credentials/SecurityUtils.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

constexpr const char* kAnswers = "FeedScriptSites";  // a section of preferences

// UTF-16 is known by its byte order mark. Anything else is taken without the three-byte UTF-8
// mark, and up to the first null byte.
CEStr sourceOf(std::string_view bytes) {
  if (bytes.starts_with("\xFE\xFF")) return CEStr(bytes, EStrEncoding::utf16);
  if (bytes.starts_with("\xEF\xBB\xBF")) bytes.remove_prefix(3);
  return bytes.substr(0, bytes.find('\0'));
}

// Files have no server, and one shared folder says nothing about another.
std::string siteOf(const CEStr& text) {
  const ResourceUrl url(text.utf8());
  return url.isFile() ? url.folder().key() : url.site();
}

// The question comes unexpectedly, so the first button, which a key that was meant for a comment presses, decides
// nothing.
std::optional<bool> askUser(const std::string& site) {
  // The answers are named after a Yes, No, Cancel alert, but the buttons read otherwise: no is the
  // second, which allows, and cancel the third, which blocks. Any other answer leaves the question
  // open.
  constexpr HVAnswer kSecond = HVAnswer::no, kThird = HVAnswer::cancel;
  const auto text = [](StrIDS id) { return CHSText(miGetZString(id)); };
  CHSText question = text(IDS_SYNC_ALLOW_FEED_SCRIPTS);
  question.replace("{SITE}", site);
  const HVAnswer answer = miHVAlertEx({}, kAlertCaution, kAlertYesNoCancel, question, text(IDS_SYNC_NOT_NOW),
                                      text(IDS_SYNC_ALLOW), text(IDS_SYNC_BLOCK), false);
  return answer == kSecond || answer == kThird ? std::optional(answer == kSecond) : std::nullopt;
}

}  // namespace

void FeedCode::setRunner(Runner runner) {
  runner_ = std::move(runner);
  if (!waiting_.empty()) wantsIdleTime_();
}

void FeedCode::addCode(ResourceID id, std::string bytes) {
  const std::string digest = SecurityUtils::CreateDigest(bytes);
  // Only the last digest is compared: A, A is taken once, but A, B, A three times.
  if (std::exchange(digests_[id], digest) == digest) return;
  waiting_[id] = std::move(bytes);
  if (runner_) wantsIdleTime_();
}

// Code that is under no root yet waits on: its link may still come.
void FeedCode::offerWaitingCode() {
  while (runner_) {
    // Searched from the beginning each time, because a question or the runner may change waiting_
    // meanwhile.
    const auto next = std::ranges::find_if(waiting_, [this](const auto& code) { return isSubscribed(code.first); });
    if (next == waiting_.end()) return;
    const CEStr url = manager_.getResourceURL(next->first), source = sourceOf(next->second);
    // Erased before the question, so a script that is turned down does not come up again in this
    // loop.
    waiting_.erase(next);
    if (isAgreed(siteOf(url)) && runner_) guarded([&] { runner_(url, source); });
  }
}

bool FeedCode::isSubscribed(ResourceID id) const {
  return std::ranges::any_of(std::array{kTrackerRootURN, kCollaborationRootURN}, [&](const char* urn) {
    const CResource* root = manager_.findInDependencyCache(urn);
    return root && manager_.hasDependency(root->getID(), id, false);
  });
}

bool FeedCode::isAgreed(const std::string& site) {
  const std::string key = HSCabEncodeName(site);
  if (HavrView::preferenceIsStored(kAnswers, key.c_str()))
    return HavrView::booleanPreference(kAnswers, key.c_str(), false);
  // The site is entered before the question, so that a second script from it gets a no in this run
  // and not a second question.
  if (QSHFT::refusesDialog() || !unanswered_.insert(site).second) return false;
  const std::optional<bool> isAllowed = askUser(site);
  if (!isAllowed) return false;
  HavrViewUserInterface::setBooleanPreference(kAnswers, key.c_str(), *isAllowed);
  HavrViewUserInterface::savePreferences(kAnswers);
  return *isAllowed;
}
