// The printers of this machine.
#pragma once

#include <string>
#include <vector>

namespace viewer {

struct Printer {
  std::string name;
  bool isDefault = false;
};

// As they are now; "Print to File" is none. Waits for the print server, and runs the main loop meanwhile.
std::vector<Printer> printers();

}  // namespace viewer
