/*
 * These functions turn dates, bytes, URLs and failures into the text that a server or a person
 * reads. They share no state and can be called in any order. Statuses of HTTP pass through
 * MapHTTPError(), which hands those with a counterpart among the network errors to MapEFSError(),
 * so that both give the same message. Text of unknown encoding passes through textOfBytes(),
 * whether it comes from a stream or from a file name.
 */
#include "plugin/net/http/HTTPUtils.h"

#include <chrono>
#include <cstdio>

#include "host/api/Pathlet.h"
#include "host/api/Wirola.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/miTime.h"
#include "plugin/core/text/TextEncoding.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/network.h"
#include "synchronizer/shared/ResourceState.h"
#include "synchronizer/shared/credentials/SecurityUtils.h"

namespace {

CEStr textOfBytes(std::string_view bytes) {
  if (IsUTF8(bytes)) return bytes;
  std::u16string units;
  units.reserve(bytes.size());
  // Each byte becomes the character of the same number: 0xE9 gives U+00E9. The loop variable must
  // be unsigned, since a signed char would be extended to 0xFFE9.
  for (const unsigned char byte : bytes) units += char16_t(byte);
  return std::u16string_view(units);
}

// The weekday is worked out from the date: parsed times count their days from Monday, those of the clock from Sunday.
unsigned weekdayOf(const HSTimeRec& time) {
  using namespace std::chrono;
  // Sunday is 0 and Saturday 6, the order of kDays in getARPADateString(): 6 November 1994 gives
  // 0, hence "Sun".
  return weekday(sys_days(year(time.year) / time.month / time.date)).c_encoding();
}

StrIDS messageOfError(int32_t error) {
  switch (error) {
    case kEFSAborted:
      return IDS_NETWORK_ABORTED;
    case kEFSUnauthorized:
      return IDS_UNAUTHORIZED;
    case kEFSTimeOut:
      return IDS_NETWORK_TIMEOUT;
    case kEFSServerNotFound:
      return IDS_NETWORK_NOT_FOUND;
    case kEFSProxyRefused:
      return IDS_NETWORK_PROXY;
    case kEFSNoConnection:
      return IDS_NETWORK_NO_CONNECT;
    case kEFSInvalidResponse:
      return IDS_NETWORK_INVALID;
    case kEFSBadCertificate:
      return IDS_NETWORK_SSL;
    case kEFSTooLarge:
      return IDS_NETWORK_TOO_LARGE;
    // Catches all other values, so that there is a message for every error.
    default:
      return IDS_NETWORK_GENERAL;
  }
}

// Answers the name that a status has in HTTP: whoever writes a script for a server knows these names.
std::string nameOfStatus(int32_t status) {
  constexpr std::pair<int32_t, const char*> kNames[] = {{400, "Bad Request"},
                                                        {405, "Method Not Allowed"},
                                                        {406, "Not Acceptable"},
                                                        {409, "Conflict"},
                                                        {410, "Gone"},
                                                        {411, "Length Required"},
                                                        {412, "Precondition Failed"},
                                                        {413, "Content Too Large"},
                                                        {415, "Unsupported Media Type"},
                                                        {422, "Unprocessable Content"},
                                                        {423, "Locked"},
                                                        {424, "Failed Dependency"},
                                                        {428, "Precondition Required"},
                                                        {429, "Too Many Requests"},
                                                        {500, "Internal Server Error"},
                                                        {501, "Not Implemented"},
                                                        {502, "Bad Gateway"},
                                                        {503, "Service Unavailable"},
                                                        {504, "Gateway Timeout"},
                                                        {507, "Insufficient Storage"}};
  // A status without an entry is shown as its number alone: 503 gives "503 Service Unavailable",
  // 599 gives "599".
  for (const auto& [known, name] : kNames)
    if (known == status) return std::to_string(status) + " " + name;
  return std::to_string(status);
}

}  // namespace

std::string getARPADateString(const HSTimeRec& time) {
  static constexpr const char* kDays[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
  static constexpr const char* kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                            "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  // The test of the month also keeps the index into kMonths within its twelve entries.
  if (time.month < 1 || time.month > 12 || time.date < 1 || time.date > 31 || time.day < 0 || time.day > 6) return "";
  char text[64];
  // The text ends with a space, to which the zone is then added.
  std::snprintf(text, sizeof text, "%s, %02d %s %04d %02d:%02d:%02d ", kDays[weekdayOf(time)], time.date,
                kMonths[time.month - 1], time.year, time.hour, time.minute, time.second);
  if (time.gmtOffset == 0) return text + std::string("GMT");
  const std::string iso = getHTTPDateString(time);  // ends with the zone
  // Searches from the end, because hyphens in the date would be found first otherwise. A zone with
  // a sign must be there: without one, substr() would throw.
  return text + iso.substr(iso.find_last_of("+-"));
}

CEStr makeMD5String(const CEStr& text) { return SecurityUtils::CreateDigest(text.utf8()); }

CEStr StringFromStream(HSStream stream) {
  std::string bytes;
  // A failure on the way discards what was read so far, so that no caller takes half a stream for
  // the whole.
  if (!ReadToEnd(stream, bytes)) raiseHostError(kErrorGeneric);
  return textOfBytes(bytes);
}

void ExecuteURL(const std::string& url) {
  constexpr std::string_view kOwnScheme = "havrela:";
  if (url.size() <= kOwnScheme.size() || url.starts_with(kOwnScheme))
    return HavrViewUserInterface::runURLCommand(url.c_str());
  miUrlParts parts;
  // A URL that cannot be taken apart is dropped without a message.
  if (miCrackUrl(url, parts) != kURLDone) return;
  const PTTargetWindow newWindow;
  // At most one scheme matches, so the browser opens the URL once or not at all.
  for (const URLScheme scheme : {URLScheme::kHTTP, URLScheme::kHTTPS, URLScheme::kFile})
    if (parts.schemeType == scheme) Pathlet::openUrlInBrowser(url.c_str(), &newWindow);
}

CEStr ExtractFileNameFromURL(std::string_view url) {
  miUrlParts parts;
  if (miCrackUrl(url, parts) != kURLDone) return "";
  // Decoding comes before the cut, so an encoded slash separates too: "/a/b%2Fc.pdf" gives
  // "c.pdf", not a name with a slash in it. Without a slash, rfind() answers npos, and adding 1
  // makes that 0: the whole path is the name.
  const std::string path = PercentDecodeURL(parts.path), name = path.substr(path.rfind('/') + 1);
  // A path that ends with a slash gives an empty name. A zero byte, from "%00", empties it as
  // well, since code that reads C strings would see a shorter name than this one.
  return name == "." || name == ".." || name.find('\0') != name.npos ? CEStr("") : textOfBytes(name);
}

CEStr MapEFSError(int32_t error) { return miGetZString(messageOfError(error)); }
CEStr MapHTTPError(int32_t status) {
  // Comes before the test of the range, so that this value gets its own message wherever it lies.
  if (status == ResourceStatus::kBadCertificate) return MapEFSError(kEFSBadCertificate);
  if (status < 300 || status >= 600) return MapEFSError(kEFSGeneral);  // there was no answer
  if (status < 400) return miGetZString(IDS_SERVICE_MOVED);
  if (status >= 401 && status <= 403) return MapEFSError(kEFSUnauthorized);
  if (status == 407) return MapEFSError(kEFSProxyRefused);
  if (status == 408) return MapEFSError(kEFSTimeOut);
  if (status == 404 || status == 410) return miGetZString(IDS_HTTP_UNABLE_TO_CONNECT);
  // What is left are the other statuses from 400 to 599. They are shown by number and name, so 409
  // puts "409 Conflict" in place of the "%s".
  CHSText message = miGetZString(IDS_SERVICE_ANSWERED);
  message.replace("%s", CHSText(nameOfStatus(status)));
  return CEStr(message.get());
}
