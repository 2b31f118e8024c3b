/*
 * Hands out one object for equal values, from a cache of two generations. find looks into recent_
 * and then older_, and what it finds in older_ moves back into recent_, so values in use outlast
 * the others. The key begins with a letter for the type, which keeps the integer 1 and the boolean
 * 1 apart.
 */
#include "host/pdf/objects/SharedValues.h"

#include <utility>

namespace viewer {
namespace {

constexpr size_t kRecentValues = 8192;
constexpr size_t kLongestString = 24;  // dates and authors; the names and texts of comments are all different

}  // namespace

template <class Make>
QPDFObjectHandle SharedValues::find(char type, std::string_view text, Make make) {
  std::string key(1, type);
  key += text;
  if (const auto found = recent_.find(key); found != recent_.end()) return found->second;
  // At 8192 values recent_ becomes older_, and what is left in the former older_, not asked for
  // since the last such change, goes to drop_. So at most 16384 are held.
  if (recent_.size() == kRecentValues)
    for (auto& [_, value] : std::exchange(older_, std::exchange(recent_, {}))) drop_(value);
  if (auto older = older_.extract(key)) return recent_.insert(std::move(older)).position->second;
  return recent_.emplace(std::move(key), make()).first->second;
}

QPDFObjectHandle SharedValues::boolean(bool value) {
  return find('b', value ? "1" : "0", [&] { return QPDFObjectHandle::newBool(value); });
}

QPDFObjectHandle SharedValues::integer(int value) {
  return find('i', std::to_string(value), [&] { return QPDFObjectHandle::newInteger(value); });
}

QPDFObjectHandle SharedValues::real(std::string_view digits) {
  return find('r', digits, [&] { return QPDFObjectHandle::newReal(std::string(digits)); });
}

QPDFObjectHandle SharedValues::name(std::string_view withSlash) {
  return find('n', withSlash, [&] { return QPDFObjectHandle::newName(std::string(withSlash)); });
}

QPDFObjectHandle SharedValues::string(std::string_view bytes) {
  const auto make = [&] { return QPDFObjectHandle::newString(std::string(bytes)); };
  return bytes.size() > kLongestString ? make() : find('s', bytes, make);
}

}  // namespace viewer
