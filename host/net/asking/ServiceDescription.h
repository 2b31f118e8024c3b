// Reads the description of a web service: WSDL 1.1, and of that the operations of its SOAP 1.1 ports. Imports are not
// followed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace viewer {

struct ServiceOperation {
  std::string url, action, name, parameterOrder, nameSpace;
  bool isRPC = false;
  // In the style rpc these are the parts of its message; in the style document the name of its one element.
  std::vector<std::string> parameters = {};
};

// Raises for a text that is no such description, or one that is out of all proportion.
std::vector<ServiceOperation> readServiceDescription(std::string_view text);

}  // namespace viewer
