/*
 * Sends and receives records of one fixed size over a System V queue. Both viewers reach the same
 * queue because ftok() makes the same key from the same file and project character. open() has to
 * succeed before send() or receive() can do anything, and remove() is what ends a receive() that
 * is waiting.
 */
#include "plugin/collab/instances/CMessageQueue.h"

#include <fcntl.h>
#include <sys/ipc.h>
#include <sys/msg.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

namespace {

constexpr int kOwnerOnly = 0700;

struct Text {
  int32_t code = 0;
  char data[CMessageQueue::kMostData] = {};
  int32_t length = 0;
  int32_t reserved = 0;
};
// 4 + 1000 + 4 + 4 bytes. receive() accepts no other size, so both viewers must agree on it.
static_assert(sizeof(Text) == 1012);

struct Envelope {
  long type = 1;
  Text text;
  char surplus = 0;  // tells a message that is too long from one that fits
};

// Whether the queue belongs to this user alone. Keys can be guessed, so somebody else may have made a queue under ours.
bool isPrivate(int id) {
  msqid_ds queue{};
  return msgctl(id, IPC_STAT, &queue) == 0 && queue.msg_perm.cuid == geteuid() && queue.msg_perm.uid == geteuid() &&
         (queue.msg_perm.mode & 0077) == 0;
}

}  // namespace

CMessageQueue::CMessageQueue(const std::string& keyFile, char project) {
  if (const int file = ::open(keyFile.c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, kOwnerOnly); file >= 0) close(file);
  key_ = ftok(keyFile.c_str(), project);
}

bool CMessageQueue::exists() const { return hasKey() && msgget(key_, 0) != -1; }

bool CMessageQueue::open() {
  id_ = hasKey() ? msgget(key_, IPC_CREAT | kOwnerOnly) : -1;
  // Forgetting the ID makes send() refuse, and keeps remove() from touching a queue that is not
  // ours.
  if (isOpen() && !isPrivate(id_)) id_ = -1;
  return isOpen();
}

void CMessageQueue::remove() {
  if (isOpen()) msgctl(std::exchange(id_, -1), IPC_RMID, nullptr);
}

bool CMessageQueue::send(int32_t code, std::string_view data) const {
  if (!isOpen() || data.size() > kMostData) return false;
  Envelope envelope;
  envelope.text.code = code;
  envelope.text.length = int32_t(data.copy(envelope.text.data, kMostData));
  return msgsnd(id_, &envelope, sizeof(Text), IPC_NOWAIT) == 0;
}

std::optional<CMessageQueue::Message> CMessageQueue::receive() const {
  for (;;) {
    Envelope envelope;
    // One byte more than a message is asked for: a longer one is cut to 1013 bytes instead of
    // failing with E2BIG, does not match 1012 and is passed over.
    const ssize_t size = msgrcv(id_, &envelope, sizeof(Text) + 1, 0, MSG_NOERROR);
    if (size < 0 && errno != EINTR) return std::nullopt;
    const Text& text = envelope.text;
    if (size == sizeof(Text) && text.length >= 0 && std::size_t(text.length) <= kMostData)
      return Message{text.code, std::string(text.data, std::size_t(text.length))};
  }
}
