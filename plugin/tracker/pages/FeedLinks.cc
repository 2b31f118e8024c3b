/*
 * Decides by its scheme and its source whether a link may be followed, and passes it on to the
 * mail or the URL handler.
 */
#include "plugin/tracker/pages/FeedLinks.h"

#include "host/api/viewer/HTML.h"
#include "plugin/core/text/miText.h"
#include "plugin/net/http/HTTPUtils.h"
#include "synchronizer/shared/ResourceState.h"

namespace {

std::string schemeOf(const std::string& link) {
  const size_t colon = link.find(':');
  // Lower case makes "HTTP:" match "http". A link without a colon gives an empty scheme, which
  // MayFollowLink refuses, so relative links go nowhere.
  return miStrlwr(link.substr(0, colon == std::string::npos ? 0 : colon));
}

}  // namespace

LinkSource SourceOfFeed(const std::string& feedURL) {
  return isLocalURL(feedURL) ? LinkSource::program : LinkSource::stranger;
}

bool MayFollowLink(const std::string& link, LinkSource source) {
  const std::string scheme = schemeOf(link);
  return scheme == "http" || scheme == "https" || scheme == "mailto" ||
         (scheme == "havrela" && source == LinkSource::program);
}

void FollowLink(const std::string& link, LinkSource source) {
  if (!MayFollowLink(link, source)) return;
  schemeOf(link) == "mailto" ? HavrViewUserInterface::followMailLink(link.c_str()) : ExecuteURL(link);
}

// Unlike the encoders for whole URLs, this escapes "%" too: the command must get back exactly what went in.
std::string RemovalLink(const std::string& feedURL) {
  constexpr std::string_view kDigits = "0123456789ABCDEF", kSpecial = "%&#\"'<>+";
  std::string link = "havrela:Inbox?removeFeed=";
  // The byte is unsigned so that those from 0x80 up compare as large and index kDigits correctly.
  // "a&b" becomes "a%26b".
  for (const unsigned char byte : feedURL) {
    if (byte <= ' ' || byte >= 0x7F || kSpecial.find(char(byte)) != std::string_view::npos)
      link += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    else
      link += char(byte);
  }
  return link;
}
