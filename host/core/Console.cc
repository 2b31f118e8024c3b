#include "host/core/Console.h"

#include <cstdio>

namespace viewer {
namespace {

ConsoleWindow& window() {
  static ConsoleWindow& instance = *new ConsoleWindow;
  return instance;
}

}  // namespace

void print(std::string_view utf8) {
  if (window().print) return window().print(utf8);
  std::fwrite(utf8.data(), 1, utf8.size(), stdout);
  std::fflush(stdout);
}

void printLine(std::string_view utf8) { print(std::string(utf8) + '\n'); }

void printNotice(std::string_view utf8) {
  if (window().print) return printLine(utf8);
  std::fprintf(stderr, "marqel-viewer: %.*s\n", int(utf8.size()), utf8.data());
}

void clearConsole() {
  if (window().clear) window().clear();
}

void setConsoleWindow(ConsoleWindow next) { window() = std::move(next); }

}  // namespace viewer
