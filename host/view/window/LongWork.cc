#include "host/view/window/LongWork.h"

#include "host/core/Texts.h"
#include "host/widgets/Screen.h"

namespace viewer {

LongWork::LongWork(HVDoc document, const std::string& text, int32_t steps)
    : monitor_(hasScreen() ? HavrView::progressMonitor(document, &data_) : nullptr) {
  HavrView::cancelRequested(1);  // an Escape from before was meant for something else
  if (!monitor_) return;
  monitor_->begin(data_);
  monitor_->setText(OwnedText(newText(text)).get(), data_);
  monitor_->setDuration(steps, data_);
}

LongWork::~LongWork() {
  if (monitor_) monitor_->end(data_);
  HavrView::cancelRequested(1);
}

bool LongWork::goesOn(int32_t done) {
  if (monitor_) monitor_->setValue(done, data_);
  void* data = nullptr;
  isStopped_ = isStopped_ || HavrView::cancelProcedure(&data)(data);
  return !isStopped_;
}

}  // namespace viewer
