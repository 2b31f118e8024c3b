/*
 * Holds a page as flat lists whose strings and pixels lie in one pool, and turns it into bytes and
 * back. toBytes() and fromBytes() both go through forEachMember(), which sets the order of the
 * members for writing and reading alike. A member missing there would be lost on the way between
 * the processes.
 */
#include "host/html/LaidOutPage.h"

#include <algorithm>
#include <cstring>

namespace viewer::html {
namespace {

// Both ends of the pipe are the same program, so records go through it as they lie in memory.
template <class Page, class Value, class List>
bool forEachMember(Page& page, Value value, List list) {
  return value(page.width) && value(page.height) && value(page.background) && value(page.title) && list(page.fonts) &&
         list(page.pictures) && list(page.marks) && list(page.links) && list(page.frames) && list(page.pool);
}

}  // namespace

// Areas that do not meet give one whose right is not beyond its left, or likewise in height;
// isEmpty() tells.
Area Area::cutTo(const Area& other) const {
  return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
          std::min(bottom, other.bottom)};
}

LaidOutPage::Bytes LaidOutPage::keep(std::string_view bytes) {
  const Bytes kept{uint32_t(pool.size()), uint32_t(bytes.size())};
  pool += bytes;
  return kept;
}

std::string_view LaidOutPage::operator[](Bytes bytes) const {
  // substr() throws if it begins beyond the end, hence the test; a length that is too great it
  // cuts by itself.
  return bytes.begin <= pool.size() ? std::string_view(pool).substr(bytes.begin, bytes.length) : std::string_view();
}

std::string LaidOutPage::text() const {
  std::string words;
  const Mark* last = nullptr;
  for (const Mark& mark : marks) {
    if (mark.kind != Mark::kText) continue;
    // A word that starts below the last one, or left of it, begins a new line; a gap to the right
    // makes a space. Words at 0 to 30 and 30 to 50 of one line are joined without any.
    if (last && (mark.area.top >= last->area.bottom || mark.area.left < last->area.left))
      words += '\n';
    else if (last && mark.area.left > last->area.right)
      words += ' ';
    words += (*this)[mark.text];
    last = &mark;
  }
  return words;
}

std::string LaidOutPage::toBytes() const {
  std::string bytes;
  const auto put = [&](const auto& value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    return true;
  };
  forEachMember(*this, put, [&](const auto& list) {
    put(list.size());
    if (!list.empty()) bytes.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof list[0]);
    return true;
  });
  return bytes;
}

std::optional<LaidOutPage> LaidOutPage::fromBytes(std::string_view bytes) {
  const auto take = [&](void* place, size_t length) {
    if (length > bytes.size()) return false;
    if (length > 0) std::memcpy(place, bytes.data(), length);
    bytes.remove_prefix(length);
    return true;
  };
  const auto takeValue = [&](auto& value) { return take(&value, sizeof value); };
  const auto takeList = [&](auto& list) {
    size_t count = 0;
    // Dividing avoids the overflow that count * size could have, and no list gets larger than the
    // bytes at hand.
    if (!takeValue(count) || count > bytes.size() / sizeof list[0]) return false;
    list.resize(count);
    return take(list.data(), count * sizeof list[0]);
  };
  LaidOutPage page;
  return forEachMember(page, takeValue, takeList) ? std::optional(std::move(page)) : std::nullopt;
}

}  // namespace viewer::html
