#include "host/core/files/HarmlessFileName.h"

#include <glib.h>

#include "host/core/Encodings.h"

namespace viewer {
namespace {

bool isInvisible(char16_t unit) {
  const GUnicodeType type = g_unichar_type(unit);
  return type == G_UNICODE_CONTROL || type == G_UNICODE_FORMAT || type == G_UNICODE_LINE_SEPARATOR ||
         type == G_UNICODE_PARAGRAPH_SEPARATOR;
}

}  // namespace

std::string harmlessFileName(std::string_view path) {
  std::u16string name = fromUTF8(path.substr(path.find_last_of("/\\") + 1));
  std::erase_if(name, &isInvisible);
  name.erase(0, name.find_first_not_of(u". -"));
  name.erase(name.find_last_not_of(u". ") + 1);
  // The middle goes, so that the extension stays. A unit has up to three bytes, a name 255.
  constexpr size_t kLongest = 80, kEnd = 12;
  if (name.size() > kLongest) name.replace(kLongest - kEnd, name.size() - kLongest, 1, u'\u2026');
  return name.empty() ? "attachment" : toUTF8(name);
}

}  // namespace viewer
