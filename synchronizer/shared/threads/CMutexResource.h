// The base of a queue that one thread fills and another empties.
//
//   const std::scoped_lock lock(*this);
#pragma once

#include <mutex>

class CMutexResource {
 public:
  void lock() { mutex_.lock(); }
  void unlock() { mutex_.unlock(); }

 private:
  std::mutex mutex_;
};
