// Hears the Synchronizer on a thread of its own, and keeps what it says until the user-interface thread takes it.
#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <vector>

#include "synchronizer/shared/ResourceState.h"
#include "synchronizer/shared/channel/CSharedMemoryChannel.h"
#include "synchronizer/shared/threads/CMutexResource.h"
#include "synchronizer/shared/threads/CPRThread.h"

struct CResourceEvent {
  enum Kind { kAuthentication, kUpdate };

  Kind kind;
  ResourceID id;
  int32_t status = ResourceStatus::kOK;
  std::optional<std::vector<ResourceID>> dependencies = {};  // none: they are unchanged
  bool waitsForUpload = false;
  std::string realm = {};
  std::string authinfo = {};  // the log-in that was refused, if one was tried
};

class CNotifications : public CNotificationChannel, public CPRThread, private CMutexResource {
 public:
  // `wakeUp` is called on the reader's thread: after each message, and when the channel has ended.
  CNotifications(CChannelController& controller, std::function<void()> wakeUp);
  ~CNotifications() override;

  std::optional<CResourceEvent> takeEvent();  // the oldest; a message that cannot be read is dropped

 private:
  void Run() override;
  void handleNotification(CMessage message) override;
  std::optional<CMessage> takeMessage();

  const std::function<void()> wakeUp_;
  std::deque<CMessage> queue_;
};
