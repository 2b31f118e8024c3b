#include "synchronizer/program/reading/FolderListing.h"

#include <algorithm>

#include "synchronizer/program/reading/XmlFile.h"

namespace {

constexpr std::string_view kDAV = "DAV:";

bool hasInside(const XmlNode& element, std::string_view name) {
  return std::ranges::any_of(element.children,
                             [&](const XmlNode& child) { return child.is(kDAV, name) || hasInside(child, name); });
}

// Empty for a folder, and for what is said to be missing.
std::string addressOfFile(const XmlNode& response) {
  std::string address;
  for (const XmlNode& child : response.children) {
    if (child.is(kDAV, "href")) address = child.trimmedValue();
    if (child.is(kDAV, "status") && child.value().find(" 404") != std::string::npos) return "";
  }
  return hasInside(response, "collection") ? "" : address;
}

}  // namespace

std::optional<std::vector<std::string>> readFolderListing(const FileDescriptor& file, const ResourceUrl& folder) {
  const ResourceUrl base = folder.asFolder();
  std::vector<std::string> names;
  bool isListing = false;
  const bool wellFormed = readXmlFile(file, [&](const XmlNode& element, const std::vector<XmlNode>& open) {
    if (open.empty()) isListing = element.is(kDAV, "multistatus");
    if (open.size() == 1 && element.is(kDAV, "response")) {
      const std::string name = base.resolve(addressOfFile(element)).pathBelow(base);
      if (!name.empty() && name.find('/') == std::string::npos) names.push_back(name);
    }
    return open.size() == 1;
  });
  return wellFormed && isListing ? std::optional(std::move(names)) : std::nullopt;
}
