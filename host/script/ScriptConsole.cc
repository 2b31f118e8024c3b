#include "host/script/ScriptConsole.h"

#include <cstdio>

#include "host/api/QSHFT.h"
#include "host/script/ScriptStart.h"
#include "host/script/ScriptText.h"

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

void clearConsole() {
  if (window().clear) window().clear();
}

void setConsoleWindow(ConsoleWindow next) { window() = std::move(next); }

void provideScriptConsole() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::printConsole, [](const char* text) { print(fromScriptToUTF8(toScriptFromBorder(text))); }>();
  table.provide<QSHFT::printConsoleLine,
                [](const char* text) { printLine(fromScriptToUTF8(toScriptFromBorder(text))); }>();
}

}  // namespace viewer
