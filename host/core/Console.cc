#include "host/core/Console.h"

#include <cstdio>
#include <string>
#include <utility>

namespace viewer {
namespace {

ConsoleWindow& window() {
  static ConsoleWindow& instance = *new ConsoleWindow;
  return instance;
}

constexpr size_t kMostKept = 100'000;

std::string& printedBefore() {
  static std::string& text = *new std::string;
  return text;
}

void keep(std::string_view utf8) {
  std::string& kept = printedBefore() += utf8;
  if (kept.size() <= 2 * kMostKept) return;
  const size_t lineEnd = kept.find('\n', kept.size() - kMostKept);
  kept.erase(0, lineEnd == kept.npos ? kept.size() : lineEnd + 1);
}

}  // namespace

void print(std::string_view utf8) {
  if (window().print) return window().print(utf8);
  keep(utf8);
  std::fwrite(utf8.data(), 1, utf8.size(), stdout);
  std::fflush(stdout);
}

void printLine(std::string_view utf8) { print(std::string(utf8) + '\n'); }

void printNotice(std::string_view utf8) {
  if (window().print) return printLine(utf8);
  keep(std::string(utf8) + '\n');
  std::fprintf(stderr, "marqel-viewer: %.*s\n", int(utf8.size()), utf8.data());
}

void clearConsole() {
  printedBefore().clear();
  if (window().clear) window().clear();
}

void setConsoleWindow(ConsoleWindow next) {
  window() = std::move(next);
  if (window().print && !printedBefore().empty()) window().print(std::exchange(printedBefore(), {}));
}

}  // namespace viewer
