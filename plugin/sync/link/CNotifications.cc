/*
 * Carries messages from the thread that reads the channel to the thread that asks for events.
 * Run() reads until the channel ends, and handleNotification() puts each message into a queue
 * under the lock and wakes the other side. There takeEvent() removes the messages one at a time
 * and only then parses them, outside the lock.
 */
#include "plugin/sync/link/CNotifications.h"

#include "plugin/sync/link/CChannelUtils.h"
#include "synchronizer/shared/channel/LocalSocket.h"
#include "synchronizer/shared/uri/UriUtils.h"

namespace {

// Throws PRException for a bad escape.
CResourceEvent eventOf(const CChannelUtils::ParsedMessage& message) {
  if (message.name == "AuthenticationRequired")
    return {.kind = CResourceEvent::kAuthentication,
            .id = message.number("id"),
            .realm = UriUtils::unescape(message.raw("realm")),
            .authinfo = UriUtils::unescape(message.raw("authinfo"))};
  // Any other name is treated as an update.
  CResourceEvent update{CResourceEvent::kUpdate, message.number("id")};
  if (message.has("status")) update.status = message.number("status");
  // A key with an empty value gives an empty list, meaning that no dependencies are left; without
  // the key the field stays unset.
  if (message.has("dependencies")) update.dependencies = message.getResourceIDList("dependencies");
  update.waitsForUpload = isUploadState(stateOfWord(message.raw("state")));
  return update;
}

}  // namespace

CNotifications::CNotifications(CChannelController& controller, std::function<void()> wakeUp)
    : CNotificationChannel(LocalSocket::notificationPath(), controller), wakeUp_(std::move(wakeUp)) {}

CNotifications::~CNotifications() {
  // The reader uses the queue and wakeUp_, so it must have ended before they are destroyed.
  // Closing comes first because Join() waits for Run(), which reads until the channel ends.
  close();
  Join();
}

void CNotifications::Run() {
  try {
    processNotifications();
  } catch (const std::exception&) {  // the channel is closed, which is all that the link needs to know
  }
  // This last call lets the other side notice the loss even when no message comes any more.
  wakeUp_();
}

void CNotifications::handleNotification(CMessage message) {
  const std::scoped_lock<CMutexResource> lock(*this);
  // The message is queued before the wake-up, so whoever is woken finds it. The lock is still held
  // during that call, which must therefore be short.
  queue_.push_back(std::move(message));
  wakeUp_();
}

std::optional<CMessage> CNotifications::takeMessage() {
  const std::scoped_lock<CMutexResource> lock(*this);
  if (queue_.empty()) return std::nullopt;
  CMessage message = std::move(queue_.front());
  queue_.pop_front();
  return message;
}

std::optional<CResourceEvent> CNotifications::takeEvent() {
  // One wake-up may stand for several messages, so callers should repeat this until it answers
  // nothing. An unreadable message does not end the search.
  while (const std::optional<CMessage> message = takeMessage()) {
    try {
      return eventOf(CChannelUtils::parseMessage(message->payload));
    } catch (const PRException&) {
      continue;
    }
  }
  return std::nullopt;
}
