// A URI reference of RFC 3986 as its five components, checked and normalised while it is read.
//
//   const URIReference feed("HTTP://Example.org/a b/../news.xml", true);
//   feed.authority.getValue();                      // "example.org"
//   std::string(feed.resolve(URIReference("x")));   // "http://example.org/x"
//
// IPv6 addresses in brackets are illegal, and so is a query or fragment right behind "scheme:" or a first "/".
#pragma once

#include <cstddef>
#include <stdexcept>
#include <string>
#include <string_view>

class IllegalURIReference : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
  IllegalURIReference(std::string_view uri, char c, std::size_t position);
  std::string getMessage() const { return what(); }
};

class URIReference {
 public:
  // A component lacks its delimiters. An empty one differs from one that is not there.
  class Component {
   public:
    Component() = default;
    explicit Component(std::string value) : specified_(true), value_(std::move(value)) {}

    explicit operator std::string() const { return value_; }
    const std::string& getValue() const;  // throws IllegalURIReference when it is not there
    bool isSpecified() const { return specified_; }
    bool isEmpty() const { return value_.empty(); }
    bool isAbsolutePath() const { return value_.starts_with('/'); }

    void setSpecified(bool specified);
    void append(std::string_view text);
    void append(char c) { append(std::string_view(&c, 1)); }
    void toLowerCase();
    void removeLastPathSegment();  // what follows the last "/"
    void removeDotSegments();

   private:
    bool specified_ = false;
    std::string value_;
  };

  enum class Kind { absolute = 0, withFragment = 1, relative = 2 };

  URIReference() = default;
  // Throws IllegalURIReference. With `repair`, illegal characters are escaped; only a port can still be bad.
  explicit URIReference(std::string_view text, bool repair = false);
  static URIReference newURIFromFilename(std::string_view filename);  // "file:/tmp/a%20b"

  // Answers what the reference names when this is its base. Throws unless this is absolute.
  URIReference resolve(const URIReference& reference) const;

  explicit operator std::string() const;
  bool operator==(const URIReference& other) const { return std::string(*this) == std::string(other); }

  std::string hostAndPort() const;  // the authority without its log-in: fit to be shown

  static bool isAlpha(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
  static bool isDigit(char c) { return c >= '0' && c <= '9'; }
  static bool isHexDig(char c) { return isDigit(c) || isOneOf(c, "abcdefABCDEF"); }
  static bool isUnreserved(char c) { return isAlpha(c) || isDigit(c) || isOneOf(c, "-._~"); }
  static bool isSubDelims(char c) { return isOneOf(c, "!$&'()*+,;="); }
  static bool isPctEncoded(char c) { return c == '%' || isHexDig(c); }
  static bool isUserinfo(char c) { return isUnreserved(c) || isPctEncoded(c) || isSubDelims(c) || c == ':'; }
  static bool isPChar(char c) { return isUserinfo(c) || c == '@'; }
  static bool isHost(char c) { return (isUserinfo(c) && c != ':') || c == '[' || c == ']'; }
  static bool isScheme(char c) { return isAlpha(c) || isDigit(c) || isOneOf(c, "+-."); }

  Kind kind = Kind::relative;
  Component scheme;
  Component authority;  // log-in, host and port
  Component path{""};
  Component query;
  Component fragment;

 private:
  static bool isOneOf(char c, std::string_view set) { return set.find(c) != std::string_view::npos; }
};
