/*
 * Lets native code print to the console, plainly or as a notice; text is converted from border to
 * script form, then to UTF-8.
 */
#include "host/api/QSHFT.h"
#include "host/core/Console.h"
#include "host/script/ScriptStart.h"
#include "host/script/ScriptText.h"

namespace viewer {

void provideScriptConsole() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::printConsole, [](const char* text) { print(fromScriptToUTF8(toScriptFromBorder(text))); }>();
  table.provide<QSHFT::printConsoleLine,
                [](const char* text) { printNotice(fromScriptToUTF8(toScriptFromBorder(text))); }>();
}

}  // namespace viewer
