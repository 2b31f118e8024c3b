// A reviewer whose viewer runs in a process of its own, with a clock of its own: so several work at the same time. What
// they do is a function without captures. It runs over there, and answers texts:
//
//   if (DistantReviewer::serves()) return;
//   DistantReviewer ann("Ann");
//   ann.begin(folder);
//   ann.ask([](Reviewer& person, const auto& given) { ...; return person.comments(); }, {"a", "b"}, now);
//
// The other process begins with the same test, and gets no further than the first line.
#pragma once

#include <sys/types.h>

#include <ctime>
#include <string>
#include <vector>

#include "tests/support/sync/Reviewer.h"

class DistantReviewer {
 public:
  using Texts = std::vector<std::string>;
  using Act = Texts (*)(Reviewer& person, const Texts& given);

  static bool serves();
  explicit DistantReviewer(const std::string& name);
  DistantReviewer(const DistantReviewer&) = delete;
  ~DistantReviewer();

  // From now on this is another computer, with a home of its own, and in another review.
  void begin(const std::string& source);
  // Throws when the viewer has raised, crashed or hung.
  Texts ask(Act act, const Texts& given, std::time_t now);

 private:
  pid_t process_ = 0;
  int channel_ = -1;
};
