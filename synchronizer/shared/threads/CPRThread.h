// Work that runs beside the caller: derive from CPRThread and override Run, or give it a runnable.
#pragma once

#include <atomic>
#include <memory>

class CRunnable {
 public:
  virtual ~CRunnable() = default;
  virtual void Run() = 0;  // must not throw

  // Asks a long run to end early. Run has to look, and to return soon afterwards.
  virtual void Stop() { isStopRequested_ = true; }
  virtual bool IsStopRequested() const { return isStopRequested_; }

 private:
  std::atomic<bool> isStopRequested_ = false;
};

class CPRThread : public CRunnable {
 public:
  CPRThread() = default;
  explicit CPRThread(std::unique_ptr<CRunnable> runnable) : runnable_(std::move(runnable)) {}
  ~CPRThread() override { Join(); }  // who overrides Run joins in its own destructor

  void Run() override;
  void Stop() override;  // the runnable too

  bool Start();  // false when the system has no thread to give; one that ran before is joined first
  void Join();   // returns at once when none was started
  bool IsFinished() const { return finished_; }

 private:
  std::unique_ptr<CRunnable> runnable_;
  struct PRThread* thread_ = nullptr;
  std::atomic<bool> finished_ = false;
};
