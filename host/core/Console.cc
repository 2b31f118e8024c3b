#include "host/core/Console.h"

#include <unistd.h>

#include <cstdint>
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

// A terminal takes control characters for orders, and a stranger's script could have it fill the clipboard with a
// command. Files and other programs get the text as it is.
void writeTo(std::FILE* output, std::string utf8) {
  if (isatty(fileno(output)))
    for (size_t at = 0; at < utf8.size(); ++at) {
      const uint8_t byte = uint8_t(utf8[at]);
      if (byte == 0x7F || (byte < ' ' && byte != '\n' && byte != '\t')) utf8[at] = ' ';
      if (byte >= 0x80 && byte < 0xA0 && at > 0 && utf8[at - 1] == '\xC2') utf8[at] = '\xA0';  // U+0080 to U+009F
    }
  std::fwrite(utf8.data(), 1, utf8.size(), output);
  std::fflush(output);
}

}  // namespace

void print(std::string_view utf8) {
  if (window().print) return window().print(utf8);
  keep(utf8);
  writeTo(stdout, std::string(utf8));
}

void printLine(std::string_view utf8) { print(std::string(utf8) + '\n'); }

void printNotice(std::string_view utf8) {
  if (window().print) return printLine(utf8);
  const std::string line = std::string(utf8) + '\n';
  keep(line);
  writeTo(stderr, "marqel-viewer: " + line);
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
