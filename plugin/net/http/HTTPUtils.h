// Small helpers round HTTP: dates, digests, links, and what to tell a person of a failure.
//
// Lower layers have getHTTPDateString (core/miTime.h), StreamFromString and StreamFromData (core/HostStream.h) and
// EntityEncode (xml/EntityEncode.h).
#pragma once

#include <string>
#include <string_view>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"

// As in mails: "Sun, 06 Nov 1994 08:49:37 GMT", or with "+01:00". Empty for a time with an impossible
// month or day.
std::string getARPADateString(const HSTimeRec& time);

// The MD5 digest of the text's UTF-8 in Base64: 24 characters.
CEStr makeMD5String(const CEStr& text);

// Reads the rest of the stream, which stays open: as UTF-8 when it is that, else a character for a byte. Raises on
// failure.
CEStr StringFromStream(HSStream stream);

// Commands of our own scheme go to the viewer, http, https and file URLs to the browser, all others nowhere.
void ExecuteURL(const std::string& url);

// The last part of the path, decoded. Never more than one name: empty when there is none, and for "." and "..".
CEStr ExtractFileNameFromURL(std::string_view url);

// The message for an error of host/api/Wirola.h, and for an HTTP status. There always is one.
CEStr MapEFSError(int32_t error);
CEStr MapHTTPError(int32_t status);

constexpr bool IsHTTPSuccess(int32_t status) { return status >= 200 && status <= 299; }
