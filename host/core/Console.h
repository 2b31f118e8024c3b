// Prints for scripts: into the viewer's console window while there is one, else to standard output. The window begins
// with the last lines of what was printed before: people who start the viewer from the desktop see no standard output.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace viewer {

void print(std::string_view utf8);
void printLine(std::string_view utf8);
// Prints what the viewer says to the author of a script. Without a console window it goes to standard error, so that
// the output of a job stays what its script prints.
void printNotice(std::string_view utf8);
void clearConsole();  // what is on standard output stays there

struct ConsoleWindow {
  std::function<void(std::string_view utf8)> print;
  std::function<void()> clear;
};
void setConsoleWindow(ConsoleWindow window);  // an empty one: closed

}  // namespace viewer
