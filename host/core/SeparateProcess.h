// Work on what strangers sent, in a process of its own: it can take for ever or come to a bad end, and
// this program goes on.
//
//   SeparateProcess reading([&](SeparateProcess::Answer answer) { answer(textOf(page)); });
//   reading.isOver(true);
//   show(reading.answer());
//
// The process begins as a copy of this one, so the work finds everything as it is here, but for connections to servers.
// What it changes stays there, but for memory that is shared. Begin it on the main thread, which holds no locks then.
#pragma once

#include <sys/types.h>

#include <functional>
#include <string>
#include <string_view>

namespace viewer {

class SeparateProcess {
 public:
  using Answer = const std::function<void(std::string_view bytes)>&;

  explicit SeparateProcess(const std::function<void(Answer)>& work);
  ~SeparateProcess();  // ends it
  SeparateProcess(const SeparateProcess&) = delete;
  SeparateProcess& operator=(const SeparateProcess&) = delete;

  // True when it has ended, also when it used up its time, or never began; or when so much of the answer is there.
  bool isOver(bool wait, size_t length = std::string::npos);
  // Answers what has come until now.
  const std::string& answer() const { return answer_; }
  // This descriptor can be read when there is news.
  int pipe() const { return pipe_; }

  // Work that goes on for long calls these: the time that it may take begins anew, or does not count while it waits.
  static void startClock();
  static void stopClock();

 private:
  pid_t process_ = -1;
  int pipe_ = -1;
  std::string answer_;
  bool hasEnded_ = false;
};

}  // namespace viewer
