// The link between two viewers of one user on one screen: short messages, each with a code, in both directions.
//
// The viewer that comes second asks the first for the connection. A third gets no link, and neither does a viewer
// without a display. Nothing here waits, and nothing is told to the person.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "plugin/collab/instances/CMessageInbox.h"
#include "plugin/collab/instances/InstanceRoles.h"
#include "plugin/sync/link/MainLoopBell.h"

class CHavrelaInstanceComm {
 public:
  using Receiver = std::function<void(int32_t code, const std::string& data)>;  // only while connected

  CHavrelaInstanceComm(const std::string& name, Receiver receive);
  ~CHavrelaInstanceComm();
  CHavrelaInstanceComm(const CHavrelaInstanceComm&) = delete;
  CHavrelaInstanceComm& operator=(const CHavrelaInstanceComm&) = delete;

  bool OtherInstanceIsConnected() const { return state_ == State::connected; }
  // False when it is not on its way: nobody is there, the data are over 1000 bytes, or the other one does not read.
  bool SendMessageToOtherInstance(int32_t code, std::string_view data = {});
  // Runs once: when the other viewer has answered, after half a minute without that, or now when none was asked.
  void RegisterClientStartupRoutine(std::function<void()> routine);

 private:
  enum class State { unconnected, asking, connected };

  // Calls once, unless it is stopped or gone before.
  class Timer {
   public:
    ~Timer() { stop(); }
    void start(unsigned milliseconds, std::function<void()> call);
    void stop();
    bool isPending() const { return source_ != 0; }

   private:
    unsigned source_ = 0;
    std::function<void()> call_;
  };

  static void TakeIn(void* link);
  static void VerifyConnectionProc(void* link);
  static void CleanupSystemResourcesProc(void* link);

  bool listen();
  void ProcessReceivedData(const CMessageQueue::Message& message);
  void setState(State state);
  void disconnect();
  void runStartupRoutine();

  const Receiver receive_;
  std::function<void()> startupRoutine_;
  std::optional<InstanceID> role_;
  CMessageQueue sender_, receiver_;
  MainLoopBell bell_;
  std::unique_ptr<CMessageInbox> inbox_;  // while the receiver is open
  State state_ = State::unconnected;
  Timer keepAliveTimer_, startupTimer_;
};
