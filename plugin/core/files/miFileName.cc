#include "plugin/core/files/miFileName.h"

namespace {

// Each character uses up one place of its component. The test comes before the count, so that the last
// component may hold one character more.
bool fitsComponents(std::string_view path, int places) {
  for (char c : path) {
    if (c != '/' && !miIsValidDOSChar(c)) return false;
    if (places < 0) return false;
    places = c == '/' ? 8 : c == '.' ? 3 : places - 1;
  }
  return true;
}

}  // namespace

miFileNameParts miFNBreak(std::string_view path) {
  miFileNameParts parts{.directory = {}, .name = path, .extension = {}};
  if (const std::size_t slash = path.rfind('/'); slash != path.npos) {
    parts.directory = path.substr(0, slash);
    parts.name = path.substr(slash + 1);
  }
  if (const std::size_t dot = parts.name.rfind('.'); dot != parts.name.npos) {
    parts.extension = parts.name.substr(dot + 1);
    parts.name = parts.name.substr(0, dot);
  }
  return parts;
}

std::string miFNDerive(std::string_view path, const miNewFileNameParts& replaced) {
  const miFileNameParts old = miFNBreak(path);
  const std::optional<std::string_view> directory = replaced.directory ? replaced.directory : old.directory;
  const std::optional<std::string_view> extension = replaced.extension ? replaced.extension : old.extension;
  std::string result;
  if (directory) result.append(*directory).append("/");
  result.append(replaced.name.value_or(old.name));
  if (extension) result.append(".").append(*extension);
  return result;
}

bool miIsValidDOSChar(char c) {
  return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
         std::string_view(":\\.$%'-_@{}~`!#()&").find(c) != std::string_view::npos;
}

bool miIsValidDOSPath(std::string_view path) { return fitsComponents(path, 2); }

bool miIsValidDOSDIPath(std::string_view path) { return !path.starts_with('/') && fitsComponents(path, 8); }
