#include "plugin/collab/manager/CIdleTasks.h"

#include "host/api/HavrView.h"
#include "host/api/viewer/LongWork.h"
#include "plugin/core/HostExceptions.h"

CIdleTasks::~CIdleTasks() {
  guarded([this] { HavrView::unregisterIdle(&run, this); });
}

void CIdleTasks::add(HVDoc document, std::function<void()> work) {
  tasks_.push_back({document, std::move(work)});
  HavrView::registerIdle(&run, this, 0);
}

void CIdleTasks::drop(HVDoc document) {
  std::erase_if(tasks_, [&](const Task& task) { return task.document == document; });
}

void CIdleTasks::run(void* self) {
  if (HavrViewUserInterface::isAtWork({})) return;  // perhaps on one of the documents
  std::deque<Task>& tasks = static_cast<CIdleTasks*>(self)->tasks_;
  HavrView::unregisterIdle(&run, self);
  for (std::size_t left = tasks.size(); left > 0 && !tasks.empty(); --left) {
    const Task task = std::move(tasks.front());
    tasks.pop_front();
    if (HavrView::documentIsDead(task.document) || guarded(task.work)) continue;
    HavrView::showErrorAlert(HavrView::documentIsLive(task.document) ? task.document : HVDoc(), Core::errorCode());
  }
}
