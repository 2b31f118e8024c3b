// Several viewers of one person at the same time: copies of the test program, each with what was read so far.
#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <functional>
#include <vector>

// Runs the work in so many processes at once, given their numbers from 0. Each is killed when it is done, without an
// orderly end. Answers what they said.
inline std::vector<bool> sideBySide(int processes, const std::function<bool(int number)>& work) {
  int start[2];
  if (pipe(start) != 0) return {};
  std::vector<pid_t> children;
  for (int number = 0; number < processes; ++number) {
    children.push_back(fork());
    if (children.back() != 0) continue;
    close(start[1]);
    char signal;
    read(start[0], &signal, 1);  // the end of the pipe, for all at once
    _exit(work(number) ? 0 : 1);
  }
  close(start[0]);
  close(start[1]);
  std::vector<bool> answers;
  for (const pid_t child : children) {
    int status = 0;
    waitpid(child, &status, 0);
    answers.push_back(WIFEXITED(status) && WEXITSTATUS(status) == 0);
  }
  return answers;
}
