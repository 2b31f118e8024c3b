// An http or https URL, taken apart by the library that will follow it: so no URL names one server to the person who
// allows it and another one to the network.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace viewer {

struct LogIn {
  std::string user, password;
  friend bool operator==(const LogIn&, const LogIn&) = default;
};

struct Address {
  // Blanks and letters beyond ASCII are escaped on the way. Nothing for any other kind of URL.
  static std::optional<Address> of(const std::string& url);

  std::string url;     // without the log-in
  std::string server;  // in small letters: "host", or "host:port" for another port than the scheme's own
  std::string site;    // "https://" and the server
  int port = 0;
  std::string path;
  std::optional<LogIn> logIn;

  std::string folder() const { return path.substr(0, path.rfind('/') + 1); }
};

// True for a text that begins with "http://" or "https://", whatever follows.
bool looksLikeAddress(std::string_view text);
// Prepares a text for messages: if it looks like an address, what stands before its "@" is removed. Other texts stay.
std::string withoutLogIn(std::string_view text);

}  // namespace viewer
