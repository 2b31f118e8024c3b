/*
 * Derives the addresses of a shared review from its source, its destination and an e-mail address.
 * A destination that is not given is made up of the source's folder and a feed name, and
 * attachments go below the destination's folder, so they follow the own feed and not the source.
 */
#include "plugin/collab/shared/ReviewAddresses.h"

#include <glib.h>

#include <cstring>

#include "synchronizer/shared/uri/ResourceUrl.h"
#include "synchronizer/shared/uri/UriUtils.h"

namespace {

constexpr const char* kAt = ".at.";

// Any text as one segment of a path. Servers refuse an escaped separator, so that the name of the file has the escape
// itself in its place.
std::string segmentOf(std::string_view text) {
  std::string segment;
  for (const char byte : text) {
    // strchr() also finds the terminating zero, so a zero byte has to be ruled out first.
    if (g_ascii_isalnum(byte) || (byte && std::strchr("-._~!$&'()*+,;=@", byte))) {
      segment += byte;
    } else {
      const std::string escape = UriUtils::escapeChar(byte, UriUtils::Digits::upper);
      // A space becomes %20, but a slash becomes %252F: decoded once it reads %2F, still not a
      // separator.
      segment += std::strchr("/\\%", byte) ? "%25" + escape.substr(1) : escape;
    }
  }
  return segment;
}

std::string feedNameOf(const std::string& email) {
  gchar* const lower = g_utf8_strdown(email.c_str(), -1);
  const CEStr name = CEStr(lower).replace("@", kAt);
  g_free(lower);
  return segmentOf(name.utf8()) + ".xml";
}

std::string folderOf(const std::string& url) { return ResourceUrl(url).resolve(".").text(); }

}  // namespace

ReviewAddresses::ReviewAddresses(std::string givenSource, std::string givenDestination, const std::string& email)
    : source(std::move(givenSource)), destination(std::move(givenDestination)) {
  // A relative source names no folder to write to, and the destination then stays empty.
  if (destination.empty() && !ResourceUrl(source).isRelative()) destination = folderOf(source) + feedNameOf(email);
}

bool ReviewAddresses::isOwnFeedListed() const {
  const std::string key = ResourceUrl::keyOf(source);
  if (!isFolder()) return ResourceUrl::keyOf(destination) == key;
  return ResourceUrl::keyOf(folderOf(destination)) == key && destination.ends_with(".xml");
}

bool ReviewAddresses::isNameOfFeed(std::string_view url) {
  // Without a slash rfind() returns npos, and npos + 1 is 0, so a bare name is searched whole.
  return url.substr(url.rfind('/') + 1).find(kAt) != url.npos;
}

std::string ReviewAddresses::getAttachmentURL(const CAnnotRef& comment) const {
  return folderOf(destination) + "attachments/" + std::to_string(comment.page) + "-" + segmentOf(comment.name.utf8()) +
         ".bin";
}
