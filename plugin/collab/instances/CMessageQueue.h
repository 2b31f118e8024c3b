// One direction of the link between two viewers: a System V message queue that only this user can reach.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Four characters as one number, the first in the highest byte.
consteval int32_t messageCode(const char (&name)[5]) { return name[0] << 24 | name[1] << 16 | name[2] << 8 | name[3]; }

class CMessageQueue {
 public:
  static constexpr std::size_t kMostData = 1000;

  struct Message {
    int32_t code;
    std::string data;
  };

  CMessageQueue() = default;
  CMessageQueue(const std::string& keyFile, char project);  // makes the file when it is missing

  bool hasKey() const { return key_ != -1; }
  bool exists() const;
  bool isOpen() const { return id_ != -1; }
  bool open();    // makes it when it does not exist
  void remove();  // from the system, when it is open

  // Does not wait: it fails with too much data, and when the queue is full.
  bool send(int32_t code, std::string_view data = {}) const;
  // Waits for the next one, and passes over what is no message. Nothing when the queue has been removed.
  std::optional<Message> receive() const;

 private:
  key_t key_ = -1;
  int id_ = -1;
};
