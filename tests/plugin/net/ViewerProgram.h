// The viewer as a program without a window, for the tests of what it does on the network.
#pragma once

#include <sys/wait.h>

#include <cstdio>
#include <string>

#include "host/core/files/Files.h"
#include "samples/Places.h"

// Answers what the command prints, with "|" for a line end, and its exit code behind that unless it is 0.
inline std::string outputOf(const std::string& command) {
  FILE* output = popen(("{ " + command + "; } 2>&1").c_str(), "r");
  std::string text;
  for (int byte; (byte = std::fgetc(output)) != EOF;) text += byte == '\n' ? '|' : char(byte);
  const int status = pclose(output);
  return status == 0 ? text : text + "exit " + std::to_string(WEXITSTATUS(status));
}

inline std::string runViewer(const std::string& arguments) {
  return outputOf(MARQEL_PROGRAMS "/marqel-viewer " + arguments);
}

// The script has say(), and tell(), which says what a function answers or throws.
inline std::string runScript(const std::string& source, const std::string& arguments = MARQEL_SAMPLES "/welcome.pdf") {
  const std::string file = viewer::temporaryPlatformPath(".js");
  viewer::writeWholeFile(file, R"(
    function say(what) { console.println(typeof what == "object" ? JSON.stringify(what) : String(what)) }
    function tell(work) {
      try { say(work()) } catch (e) { say(e.name + " " + (e.statusCode || e.faultCode || e.errorCode)) }
    })" + source,
                         false);
  return runViewer("--script " + file + " " + arguments);
}
