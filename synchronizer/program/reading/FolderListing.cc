#include "synchronizer/program/reading/FolderListing.h"

#include <algorithm>

#include "synchronizer/program/reading/XmlFile.h"

namespace {

constexpr std::string_view kDAV = "DAV:";

bool hasInside(const XmlNode& element, std::string_view name) {
  return std::ranges::any_of(element.children,
                             [&](const XmlNode& child) { return child.is(kDAV, name) || hasInside(child, name); });
}

std::string addressIn(const XmlNode& response) {
  for (const XmlNode& child : response.children)
    if (child.is(kDAV, "href")) return child.trimmedValue();
  return "";
}

// Answers false for a folder, and for what is said to be missing.
bool isFile(const XmlNode& response) {
  return !hasInside(response, "collection") && std::ranges::none_of(response.children, [](const XmlNode& child) {
    return child.is(kDAV, "status") && child.value().find(" 404") != std::string::npos;
  });
}

std::string hostOf(const ResourceUrl& url) {
  const std::string server = url.server();
  return server.substr(0, server.find(':', server.starts_with('[') ? server.find(']') : 0));
}

// A server behind another one that speaks TLS for it knows neither the port nor the scheme that it is reached by.
ResourceUrl meantBy(const std::string& address, const ResourceUrl& folder) {
  const ResourceUrl url = folder.resolve(address);
  if (!url.isHttp() || hostOf(url) != hostOf(folder)) return url;
  const std::string text = url.text();
  const size_t path = text.find('/', text.find("//") + 2);
  return folder.resolve(path == std::string::npos ? "/" : text.substr(path));
}

}  // namespace

std::optional<std::vector<std::string>> readFolderListing(const FileDescriptor& file, const ResourceUrl& folder) {
  const ResourceUrl base = folder.asFolder();
  std::vector<std::string> names;
  bool isListing = false, hasAnswer = false, isOfFolder = false;
  const bool wellFormed = readXmlFile(file, [&](const XmlNode& element, const std::vector<XmlNode>& open) {
    if (open.empty()) isListing = element.is(kDAV, "multistatus");
    if (open.size() == 1 && element.is(kDAV, "response")) {
      const ResourceUrl url = meantBy(addressIn(element), base);
      const std::string name = url.pathBelow(base);
      hasAnswer = true;
      isOfFolder = isOfFolder || !name.empty() || url.asFolder().key() == base.key();
      if (!name.empty() && name.find('/') == std::string::npos && isFile(element)) names.push_back(name);
    }
    return open.size() == 1;
  });
  // The server knows the folder by another address: with an empty list all its files would seem to be deleted.
  if (hasAnswer && !isOfFolder) return std::nullopt;
  return wellFormed && isListing ? std::optional(std::move(names)) : std::nullopt;
}
