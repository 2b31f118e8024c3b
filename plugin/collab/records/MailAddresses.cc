/*
 * Splits lists of recipients into trimmed entries, takes the names off them, and joins entries
 * with ";" again. BareAddressesOf() starts from AddressEntriesOf(), so the same rules for quotes
 * and blanks hold for both.
 */
#include "plugin/collab/records/MailAddresses.h"

namespace {

std::string withoutOuterBlanks(std::string text) {
  constexpr const char* kBlanks = " \t\r\n";
  // For a text of blanks alone the search gives npos, and npos + 1 is 0, so everything goes.
  text.erase(text.find_last_not_of(kBlanks) + 1);
  return text.erase(0, text.find_first_not_of(kBlanks));
}

}  // namespace

std::vector<std::string> AddressEntriesOf(std::string_view list) {
  std::vector<std::string> entries(1);
  bool isQuoted = false;
  for (const char byte : list) {
    // The quotes stay in the entry. After one that is not closed, the rest of the list is a single
    // entry.
    if (byte == '"') isQuoted = !isQuoted;
    if (!isQuoted && (byte == ';' || byte == ','))
      entries.emplace_back();
    else
      entries.back() += byte;
  }
  for (std::string& entry : entries) entry = withoutOuterBlanks(std::move(entry));
  std::erase(entries, "");
  return entries;
}

std::vector<std::string> BareAddressesOf(std::string_view list) {
  std::vector<std::string> addresses = AddressEntriesOf(list);
  // "Bo <x>" has its "<" at 3 and 6 characters, so 6 - 3 - 2 = 1 character from 4 on is left: "x".
  for (std::string& address : addresses)
    if (const std::size_t opening = address.rfind('<'); opening != address.npos && address.ends_with('>'))
      address = withoutOuterBlanks(address.substr(opening + 1, address.size() - opening - 2));
  // "<>" has become empty only now.
  std::erase(addresses, "");
  return addresses;
}

std::string AddressListOf(const std::vector<std::string>& entries) {
  std::string list;
  for (const std::string& entry : entries) list += (list.empty() ? "" : ";") + entry;
  return list;
}

bool IsSameAddress(const CEStr& one, const CEStr& other) { return one.compareIgnoringCase(other) == 0; }
