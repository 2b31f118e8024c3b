// A transfer from or to a "file:" URL, with the statuses that a server would give. Any other scheme fails with 500.
//
// It runs beside the loop, because the folder may be a mounted share that does not answer.
#pragma once

#include "synchronizer/program/EventLoop.h"
#include "synchronizer/program/transfer/Transfer.h"

class FileTransfer : public Transfer {
 public:
  FileTransfer(EventLoop& loop, Order order, Done done);
  Progress progress() const override;

 private:
  struct Work;
  const std::shared_ptr<Work> work_;
  EventLoop::Background background_;
};
