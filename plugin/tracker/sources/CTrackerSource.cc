/*
 * Connects a source to the tracker's callbacks. registerSource passes the object itself as client
 * data, and HandleEvent gets it back with each notification: registration creates the resource
 * root, and a request to publish leads to updateSourceContent. That in turn converts the channel
 * record of the derived class and publishes it under the root.
 */
#include "plugin/tracker/sources/CTrackerSource.h"

#include <algorithm>

#include "host/api/SOAPResources.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/tracker/sources/ReviewFeeds.h"

using ReviewFeeds::inbox;

void CTrackerSource::registerSource() {
  const RSTrackerSourceParam param{
      .containerID = names_.containerURN, .sourceURL = names_.sourceURN, .proc = &HandleEvent, .clientData = this};
  if (gSOAPHFT) SOAP::registerTrackerSource(&param);
}

void CTrackerSource::HandleEvent(RSSourceNotification notification, void* source) {
  auto& self = *static_cast<CTrackerSource*>(source);
  if (notification == kSourceRegistered) self.sourceRoot_ = SOAP::createResourceRoot(self.names_.sourceURN);
  if (notification == kSourcePublish) self.updateSourceContent();
}

void CTrackerSource::updateSourceContent() {
  // Without a root the content is not even built, so calls that come too early cost nothing.
  if (sourceRoot_ != kNoResource) SOAP::publishTrackerSource(sourceRoot_, CAgg2HSCab(getSourceContent()).get());
}

std::string CTrackerSource::GetFixedURL(std::string url) {
  if (url.starts_with("file://")) std::ranges::replace(url, '\\', '/');
  return url;
}

CAgg CTrackerSource::newChannel(const char* driver, CAgg::Vector items, bool isHiddenIfEmpty) const {
  CAgg channel;
  channel[Title_K] = miGetZString(names_.title);
  channel[Description_K] = miGetZString(names_.description);
  channel[Items_K] = std::move(items);
  CAgg& elements = channel[Extension_K];
  elements[inbox("feedUI")] = std::string(kTrackerRootURN) + driver;
  elements[inbox("markUnread")] = "false";
  elements[inbox("icon")] = names_.iconURL;
  if (isHiddenIfEmpty) elements[inbox("hiddenIfEmpty")] = true;
  return channel;
}
