// A refusal ends work that cannot be sure of a page: it may be damaged, or cost too much. Until then nothing has
// changed.
#pragma once

#include <exception>
#include <string>
#include <utility>

namespace viewer {

struct Refusal {
  std::string reason;  // a sentence for the person
  int page = -1;       // from 0; filled in by whoever knows it
};

[[noreturn]] inline void refuse(std::string reason) { throw Refusal{std::move(reason)}; }

// Does the work, and names the page in a refusal. The error of a library that gives up becomes a refusal, too.
template <class Work>
void onPage(int page, Work work) {
  try {
    work();
  } catch (Refusal& refusal) {
    refusal.page = page;
    throw;
  } catch (const std::exception&) {
    throw Refusal{"It is damaged, or too large for the memory.", page};
  }
}

struct Cancelled {};

}  // namespace viewer
