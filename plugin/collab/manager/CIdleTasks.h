// Work on documents that waits for an idle moment, in the order of its coming. Nothing runs while none waits.
#pragma once

#include <deque>
#include <functional>

#include "host/api/HostTypes.h"

class CIdleTasks {
 public:
  CIdleTasks() = default;
  ~CIdleTasks();
  CIdleTasks(const CIdleTasks&) = delete;
  CIdleTasks& operator=(const CIdleTasks&) = delete;

  // A task that another task adds waits for the next idle moment. If a task raises an error, the person is told.
  void add(HVDoc document, std::function<void()> work);
  void drop(HVDoc document);  // when it closes

 private:
  struct Task {
    HVDoc document;
    std::function<void()> work;
  };
  static void run(void* self);

  std::deque<Task> tasks_;
};
