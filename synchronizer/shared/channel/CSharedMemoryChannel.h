// Whole messages over one local socket, for a caller who waits for them. Whatever the name says, no memory is shared.
//
// One thread reads and writes. Any thread may close the channel or stop its controller: who waits then gets
// CInterruptedExeception. All other failures are a CMessageException.
#pragma once

#include <chrono>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "synchronizer/shared/channel/CChannelController.h"
#include "synchronizer/shared/channel/CMessage.h"

class CSharedMemoryChannel {
 public:
  using Deadline = std::optional<std::chrono::steady_clock::time_point>;

  CSharedMemoryChannel(std::string path, CChannelController& controller);
  CSharedMemoryChannel(FileDescriptor accepted, CChannelController& controller);
  virtual ~CSharedMemoryChannel() = default;

  const std::string& getChannelName() const { return path_; }

  void createConnection();  // nothing when it is open
  void close();
  bool isAlive() const;  // open, and the peer has not left without a last word

  void postMessage(const CMessage& message, Deadline deadline = {});
  CMessage getMessage(Deadline deadline = {});

 private:
  using Socket = std::shared_ptr<const FileDescriptor>;  // a waiting reader keeps the number from being reused

  Socket socket() const;
  std::string readData(const FileDescriptor& socket, std::size_t count, Deadline deadline) const;
  void waitFor(const FileDescriptor& socket, short event, Deadline deadline) const;

  const std::string path_;
  CChannelController& controller_;
  mutable std::mutex mutex_;
  Socket socket_;
};

// This channel gets one reply for each request.
class CRequestResponseChannel : public CSharedMemoryChannel {
 public:
  using CSharedMemoryChannel::CSharedMemoryChannel;
  CMessage makeRequest(const CMessage& request, std::chrono::milliseconds timeout);
};

// Registers once, and from then on only hears.
class CNotificationChannel : public CSharedMemoryChannel {
 public:
  using CSharedMemoryChannel::CSharedMemoryChannel;

  void registerAtPeer();
  // Runs until the peer leaves or the channel is stopped; a bad frame throws. The channel is closed afterwards.
  void processNotifications();

 protected:
  virtual void handleNotification(CMessage message) = 0;
};
