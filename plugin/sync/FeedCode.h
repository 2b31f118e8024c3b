// The gate for scripts that the Synchronizer has downloaded, with which feeds bring a user interface of their own.
//
// Code passes only when it belongs to a subscribed feed or a joined review, and the user has agreed to its site. Each
// site is asked for once, and the answer is stored. No answer, as without a display, is a no for this run.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

#include "plugin/core/text/CEStr.h"
#include "synchronizer/shared/ResourceState.h"

class CResourceManager;

class FeedCode {
 public:
  // Whoever runs the source must do so without giving it any rights.
  using Runner = std::function<void(const CEStr& url, const CEStr& source)>;

  // `wantsIdleTime` asks for a call of offerWaitingCode: no question may interrupt the loading of a resource.
  FeedCode(CResourceManager& manager, std::function<void()> wantsIdleTime)
      : manager_(manager), wantsIdleTime_(std::move(wantsIdleTime)) {}

  void setRunner(Runner runner);  // until there is one, code waits and nobody is asked
  void addCode(ResourceID id, std::string bytes);
  void offerWaitingCode();

 private:
  bool isSubscribed(ResourceID id) const;
  bool isAgreed(const std::string& site);  // asks the person, if they have not answered for this site yet

  CResourceManager& manager_;
  const std::function<void()> wantsIdleTime_;
  Runner runner_;
  std::map<ResourceID, std::string> waiting_;
  std::map<ResourceID, std::string> digests_;  // of the code that came last
  std::set<std::string> unanswered_;           // sites
};
