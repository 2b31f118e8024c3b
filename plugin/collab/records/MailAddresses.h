// E-mail addresses as people type them: "Ann Lee <ann@example.org>, bo@example.org". Records of reviews have the bare
// addresses, divided by ";".
#pragma once

#include <vector>

#include "plugin/core/text/CEStr.h"

// Taken apart at each "," and ";" that is not in a quoted name. None is blank.
std::vector<std::string> AddressEntriesOf(std::string_view list);
std::vector<std::string> BareAddressesOf(std::string_view list);  // "ann@example.org"
std::string AddressListOf(const std::vector<std::string>& entries);

bool IsSameAddress(const CEStr& one, const CEStr& other);  // people write them in whatever capitals
