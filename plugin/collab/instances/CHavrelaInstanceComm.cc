/*
 * Links two running viewers through a pair of message queues, one for each direction. The
 * constructor takes role A or B, listens on its own queue and asks the other viewer to connect if
 * there is one. Arriving messages ring the bell, which defers to TakeIn, and that hands them one
 * by one to ProcessReceivedData. Codes other than the link's own reach the receiver only while
 * connected. An idle procedure and a keep-alive timer notice a viewer that is gone, and
 * disconnect() then prepares the queue for the next one.
 */
#include "plugin/collab/instances/CHavrelaInstanceComm.h"

#include <glib.h>

#include <utility>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/UnixPrivate.h"
#include "plugin/core/HostExceptions.h"

namespace {

constexpr int32_t kConnect = messageCode("cb<<");
constexpr int32_t kAccept = messageCode("cb<>");
constexpr int32_t kDisconnect = messageCode("cb>>");
constexpr int32_t kKeepAlive = messageCode("ka>>");
constexpr int32_t kKeepAliveReply = messageCode("ka<<");

constexpr int32_t kVerifyTicks = 3000;
constexpr unsigned kKeepAliveMilliseconds = 60000, kStartupMilliseconds = 30000;

std::string userDataFolder() {
  // The first call only asks for the length. The second is given one byte more, for the closing
  // zero, which falls on the string's own.
  std::string path(std::size_t(UnixPrivate::userDataFolderPath(nullptr, 0)), '\0');
  UnixPrivate::userDataFolderPath(path.data(), int32_t(path.size() + 1));
  return path;
}

}  // namespace

CHavrelaInstanceComm::CHavrelaInstanceComm(const std::string& name, Receiver receive)
    : receive_(std::move(receive)), bell_([this] { HavrViewUserInterface::callDeferred(&TakeIn, this); }) {
  if (!hasDisplay()) return;
  sender_ = CMessageQueue(userDataFolder() + name + "PROTOCOL_A_TO_B", 'A');
  receiver_ = CMessageQueue(userDataFolder() + name + "PROTOCOL_B_TO_A", 'B');
  if (sender_.hasKey() && receiver_.hasKey()) role_ = takeRole();
  // The queues were set up as A sees them. B sends where A receives, so it swaps them.
  if (role_ == InstanceID::B) std::swap(sender_, receiver_);
  if (!role_ || !listen()) return;

  UnixPrivate::registerCleanup(&CleanupSystemResourcesProc, this);
  // Asks only when the other role is taken and its queue can be opened. Otherwise this viewer
  // waits for a kConnect from a later one.
  if (isRoleTaken(otherThan(*role_)) && sender_.exists() && sender_.open() && sender_.send(kConnect))
    state_ = State::asking;
}

CHavrelaInstanceComm::~CHavrelaInstanceComm() {
  setState(State::unconnected);
  sender_.send(kDisconnect);
  CleanupSystemResourcesProc(this);
  // The inbox goes before the deferred call is cancelled, as it could otherwise ring the bell and
  // schedule TakeIn for an object that is being destroyed.
  inbox_.reset();
  HavrViewUserInterface::cancelDeferredCall(&TakeIn, this);
  UnixPrivate::unregisterCleanup(&CleanupSystemResourcesProc, this);
}

// Removes both queues: the other viewer may have been killed. One that lives makes its queue anew.
void CHavrelaInstanceComm::CleanupSystemResourcesProc(void* data) {
  auto& link = *static_cast<CHavrelaInstanceComm*>(data);
  link.sender_.remove();
  if (link.role_) link.receiver_.open();  // a signal may have come between making the queue and noting that
  link.receiver_.remove();
}

// True means that the message was sent, not that it was handled. If the other role turns out to be
// free, the link is disconnected first, and the answer is false.
bool CHavrelaInstanceComm::SendMessageToOtherInstance(int32_t code, std::string_view data) {
  // The queue of a viewer that was killed still takes messages.
  if (OtherInstanceIsConnected() && !isRoleTaken(otherThan(*role_))) disconnect();
  return OtherInstanceIsConnected() && sender_.send(code, data);
}

void CHavrelaInstanceComm::RegisterClientStartupRoutine(std::function<void()> routine) {
  startupRoutine_ = std::move(routine);
  // Only a link that still awaits its answer delays the routine: until a kConnect or kAccept
  // arrives, or for 30 seconds at most.
  if (state_ != State::asking) return runStartupRoutine();
  startupTimer_.start(kStartupMilliseconds, [this] { runStartupRoutine(); });
}

void CHavrelaInstanceComm::runStartupRoutine() {
  startupTimer_.stop();
  // The member is emptied before the call, so the routine runs once although the timer and both
  // connecting messages lead here.
  if (startupRoutine_) guarded(std::exchange(startupRoutine_, nullptr));
}

// --- Receiving -------------------------------------------------------------------------------------------------

bool CHavrelaInstanceComm::listen() {
  if (receiver_.open()) inbox_ = std::make_unique<CMessageInbox>(receiver_, [this] { bell_.ring(); });
  return inbox_ != nullptr;
}

void CHavrelaInstanceComm::TakeIn(void* data) {
  auto& link = *static_cast<CHavrelaInstanceComm*>(data);
  // The inbox is looked up anew each time, since a message may disconnect the link and replace it
  // or leave none. Each message is guarded by itself, so one that fails does not hold up the rest.
  while (const auto message = link.inbox_ ? link.inbox_->take() : std::nullopt)
    guarded([&] { link.ProcessReceivedData(*message); });
  if (link.inbox_ && link.inbox_->isClosed()) link.disconnect();  // somebody else has removed the queue
}

void CHavrelaInstanceComm::ProcessReceivedData(const CMessageQueue::Message& message) {
  // Any message shows that the other viewer lives, so the running deadline is dropped.
  keepAliveTimer_.stop();
  switch (message.code) {
    case kConnect:  // while connected it comes from the successor of a viewer that was killed
      // The sender is opened here because the other viewer may have made its queue after this one
      // started.
      setState(sender_.open() && sender_.send(kAccept) ? State::connected : State::unconnected);
      return runStartupRoutine();
    case kAccept:
      // An answer that comes when none is awaited leaves the state alone.
      if (state_ == State::asking) setState(State::connected);
      return runStartupRoutine();
    case kDisconnect:
      return disconnect();
    case kKeepAlive:
      sender_.send(kKeepAliveReply);
      return;
    case kKeepAliveReply:
      return;
    default:
      if (OtherInstanceIsConnected()) receive_(message.code, message.data);
  }
}

// Sets the state, and verifies the connection from time to time while there is one. A viewer that is alone sleeps.
void CHavrelaInstanceComm::setState(State state) {
  state_ = state;
  if (OtherInstanceIsConnected())
    HavrView::registerIdle(&VerifyConnectionProc, this, kVerifyTicks);
  else
    HavrView::unregisterIdle(&VerifyConnectionProc, this);
}

void CHavrelaInstanceComm::VerifyConnectionProc(void* data) {
  auto& link = *static_cast<CHavrelaInstanceComm*>(data);
  // A question is still unanswered; asking again would restart its 60 seconds.
  if (link.keepAliveTimer_.isPending()) return;
  // While both roles are taken no message is needed. Only when one looks free is the other viewer
  // asked, and it has 60 seconds to send something.
  if (isRoleTaken(InstanceID::A) && isRoleTaken(InstanceID::B)) return;
  link.sender_.send(kKeepAlive);
  link.keepAliveTimer_.start(kKeepAliveMilliseconds, [&link] { link.disconnect(); });
}

// Makes the link ready for the next viewer.
void CHavrelaInstanceComm::disconnect() {
  keepAliveTimer_.stop();
  setState(State::unconnected);
  sender_.remove();
  receiver_.remove();
  // The old inbox belongs to the removed queue and must go before listen() makes a new one. If
  // that fails there is no inbox, which TakeIn allows for.
  inbox_.reset();
  listen();
}

// --- Timers ----------------------------------------------------------------------------------------------------

void CHavrelaInstanceComm::Timer::start(unsigned milliseconds, std::function<void()> call) {
  // A source still pending would otherwise ring early, with the new call.
  stop();
  call_ = std::move(call);
  const auto ring = [](void* data) -> gboolean {
    Timer& timer = *static_cast<Timer*>(data);
    // Cleared before the call, so that a stop() from inside it does not remove the source, which
    // ends by itself through the return value.
    timer.source_ = 0;
    guarded(timer.call_);
    return G_SOURCE_REMOVE;
  };
  source_ = g_timeout_add(milliseconds, ring, this);
}

void CHavrelaInstanceComm::Timer::stop() {
  if (isPending()) g_source_remove(std::exchange(source_, 0));
}
