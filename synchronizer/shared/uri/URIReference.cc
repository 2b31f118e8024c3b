/*
 * Turns URI text into five components, normalising it on the way, and joins or resolves them
 * again. The constructor feeds the text to a Parser character by character, with escapes decoded
 * or upper-cased first, and the Parser fills the components directly. Log-in, host and port become
 * the authority in finish(), so that call has to come last. In repair mode illegal characters are
 * escaped in a copy of the text, and a second, strict pass over that copy gives the result.
 */
#include "synchronizer/shared/uri/URIReference.h"

#include <algorithm>
#include <utility>

#include "synchronizer/shared/uri/UriUtils.h"

namespace {

using Component = URIReference::Component;

// Sorts characters, one after the other, into the components of a reference.
class Parser {
 public:
  explicit Parser(URIReference& uri) : uri_(uri) {}

  // Answers false when the character may not stand here; nothing changes then.
  bool take(char c) {
    switch (state_) {
      case kStart:
        if (c == '/') return go(kAfterSlash);
        // Scheme or path is open until a later character tells: first_ becomes the scheme in "a:b"
        // and the path in "a/b".
        if (URIReference::isAlpha(c)) return add(first_, c, kFirstSegment);
        return takeInPath(c);
      case kFirstSegment:
        return takeInFirstSegment(c);
      case kAfterScheme:
        if (c == '/') return go(kAfterSlash);
        return URIReference::isPChar(c) && takeInPath(c);
      case kAfterSlash:
        if (c == '/') return begin(host_, kUserinfoOrHost);
        // The slash was held back, as a second one would have begun the host. The test of c comes
        // first, so that a refused character leaves the path without that slash.
        return URIReference::isPChar(c) && takeInPath('/') && takeInPath(c);
      case kUserinfoOrHost:
        // A colon counts as userinfo, so without an "@" the whole of "host:80" gathers in host_,
        // and port_ stays unspecified.
        if (URIReference::isUserinfo(c)) return add(host_, c, kUserinfoOrHost);
        if (c == '@') {
          userinfo_ = std::exchange(host_, Component(""));
          return go(kHost);
        }
        [[fallthrough]];
      case kHost:
        if (URIReference::isHost(c)) return add(host_, c, kHost);
        return c == ':' ? begin(port_, kPort) : endAuthority(c);
      case kPort:
        return URIReference::isDigit(c) ? add(port_, c, kPort) : endAuthority(c);
      case kPath:
        return takeInPath(c);
      case kQuery:
        if (c == '#') return begin(uri_.fragment, kFragment);
        return isQueryCharacter(c) && add(uri_.query, c, kQuery);
      case kFragment:
        if (uri_.kind == URIReference::Kind::absolute) uri_.kind = URIReference::Kind::withFragment;
        return isQueryCharacter(c) && add(uri_.fragment, c, kFragment);
    }
    return false;
  }

  void finish() {
    // The text ended before anything decided about first_ or the held slash: "news" is a path, and
    // so is "/".
    if (state_ == kFirstSegment) uri_.path = first_;
    if (state_ == kAfterSlash) uri_.path = Component("/");
    uri_.scheme.toLowerCase();
    if (host_.isSpecified()) {
      host_.toLowerCase();
      if (userinfo_.isSpecified()) uri_.authority.append(userinfo_.getValue() + "@");
      uri_.authority.append(host_.getValue());
      if (port_.isSpecified()) uri_.authority.append(":" + port_.getValue());
    }
    // A relative reference keeps its "../" for resolve(), which knows the path that it applies to.
    if (uri_.kind != URIReference::Kind::relative) uri_.path.removeDotSegments();
  }

 private:
  enum State {
    kStart,
    kFirstSegment,
    kAfterScheme,
    kAfterSlash,
    kUserinfoOrHost,
    kHost,
    kPort,
    kPath,
    kQuery,
    kFragment
  };

  static bool isQueryCharacter(char c) { return URIReference::isPChar(c) || c == '/' || c == '?'; }

  bool takeInFirstSegment(char c) {
    if (URIReference::isScheme(c)) return add(first_, c, kFirstSegment);
    if (c == ':') {
      uri_.scheme = first_;
      uri_.kind = URIReference::Kind::absolute;
      return go(kAfterScheme);
    }
    // Refuses before first_ moves to the path, so that a later ":" can still make it a scheme.
    if (!isQueryCharacter(c) && c != '#') return false;
    uri_.path = first_;
    return takeInPath(c);
  }
  bool endAuthority(char c) { return (c == '/' || c == '?' || c == '#') && takeInPath(c); }
  bool takeInPath(char c) {
    if (c == '?') return begin(uri_.query, kQuery);
    if (c == '#') return begin(uri_.fragment, kFragment);
    return (URIReference::isPChar(c) || c == '/') && add(uri_.path, c, kPath);
  }

  bool go(State next) {
    state_ = next;
    return true;
  }
  bool begin(Component& component, State next) {
    component.setSpecified(true);
    return go(next);
  }
  bool add(Component& component, char c, State next) {
    component.append(c);
    return go(next);
  }

  URIReference& uri_;
  State state_ = kStart;
  Component first_, userinfo_, host_, port_;
};

// Answers where the "%" at that place stops being an escape.
std::size_t faultOfEscape(std::string_view text, std::size_t percent) {
  // With the "%" at 0, "%4" answers 0 as it is cut short, "%g1" answers 1 and "%4g" answers 2.
  if (percent + 2 >= text.size()) return percent;
  return percent + (URIReference::isHexDig(text[percent + 1]) ? 2 : 1);
}

}  // namespace

IllegalURIReference::IllegalURIReference(std::string_view uri, char c, std::size_t position)
    : runtime_error("URI " + std::string(uri) + " contains an illegal character '" + c + "' (position " +
                    std::to_string(position) + ")") {}

URIReference::URIReference(std::string_view text, bool repair) {
  Parser parser(*this);
  std::string repaired;
  std::size_t copied = 0;
  const auto illegal = [&](std::size_t at, std::size_t reportedAt) {
    if (!repair) throw IllegalURIReference(text, text[at], reportedAt);
    // For "a b" this makes "a%20" and sets copied to 2; the rest, "b", is added after the loop.
    repaired.append(text.substr(copied, at - copied)).append(UriUtils::escapeChar(text[at], UriUtils::Digits::lower));
    copied = at + 1;
  };
  for (std::size_t i = 0; i < text.size(); i++) {
    if (UriUtils::isEscapeAt(text, i)) {
      const char byte = UriUtils::unescapeChar(text, i);
      // "%7e" becomes "~" and "%c3" becomes "%C3", but "%2F" stays escaped, as a plain "/" would
      // split the segment. "%2e%2e" turns into ".." in time for the removal of dot segments.
      const std::string normal =
          isUnreserved(byte) ? std::string(1, byte) : UriUtils::escapeChar(byte, UriUtils::Digits::upper);
      if (!std::ranges::all_of(normal, [&](char c) { return parser.take(c); }))
        throw IllegalURIReference(text, normal[0], i + (normal.size() == 1 ? 2 : 0));  // in the port, past repair
      i += 2;
    } else if (text[i] == '%') {
      illegal(i, faultOfEscape(text, i));
    } else if (!parser.take(text[i])) {
      illegal(i, i);
    }
  }
  parser.finish();
  // Drops the components of the first pass. The second runs without repair, so what is still
  // illegal throws instead of coming here again.
  if (!repaired.empty()) *this = URIReference(repaired.append(text.substr(copied)));
}

URIReference URIReference::newURIFromFilename(std::string_view filename) {
  URIReference uri;
  uri.scheme = Component("file");
  for (const char c : filename) {
    if (c == '/' || c == '\\') {
      uri.path.append('/');
    } else if (isUnreserved(c)) {
      uri.path.append(c);
    } else {
      // Delimiters in a name are mere characters here: "a?b#c" becomes "a%3Fb%23c", and "%"
      // becomes "%25".
      uri.path.append(UriUtils::escapeChar(c, UriUtils::Digits::upper));
    }
  }
  return uri;
}

URIReference URIReference::resolve(const URIReference& reference) const {
  if (kind != Kind::absolute) throw IllegalURIReference("Only an absolute URI can be used as a base for resolution");
  URIReference target = reference;
  target.kind = target.fragment.isSpecified() ? Kind::withFragment : Kind::absolute;
  if (!reference.scheme.isSpecified()) target.scheme = scheme;
  if (!reference.scheme.isSpecified() && !reference.authority.isSpecified()) {
    target.authority = authority;
    if (reference.path.isEmpty()) {
      target.path = path;
      if (!reference.query.isSpecified()) target.query = query;
    } else if (!reference.path.isAbsolutePath()) {
      target.path = authority.isSpecified() && path.isEmpty() ? Component("/") : path;
      target.path.removeLastPathSegment();
      target.path.append(reference.path.getValue());
    }
  }
  target.path.removeDotSegments();
  return target;
}

// A specified but empty component still writes its delimiter, so "a?" and "a" differ, also for
// operator==, which compares these texts.
URIReference::operator std::string() const {
  std::string text;
  if (scheme.isSpecified()) text += scheme.getValue() + ":";
  if (authority.isSpecified()) text += "//" + authority.getValue();
  text += std::string(path);
  if (query.isSpecified()) text += "?" + query.getValue();
  if (fragment.isSpecified()) text += "#" + fragment.getValue();
  return text;
}

std::string URIReference::hostAndPort() const {
  const std::string text(authority);
  // Without an "@", npos + 1 wraps to 0 and the whole authority is answered.
  return text.substr(text.rfind('@') + 1);
}

const std::string& URIReference::Component::getValue() const {
  if (!specified_) throw IllegalURIReference("Cannot get value of unspecified URI component.");
  return value_;
}

void URIReference::Component::setSpecified(bool specified) {
  // Clears on the change from absent to specified alone: append() calls this before each addition
  // and must not lose what is there.
  if (specified && !specified_) value_.clear();
  specified_ = specified;
}

void URIReference::Component::append(std::string_view text) {
  setSpecified(true);
  value_ += text;
}

void URIReference::Component::toLowerCase() {
  for (char& c : value_)
    if (c >= 'A' && c <= 'Z') c = char(c - 'A' + 'a');
}

void URIReference::Component::removeLastPathSegment() { value_.erase(value_.rfind('/') + 1); }

// RFC 3986, 5.2.4.
void URIReference::Component::removeDotSegments() {
  std::string output;
  for (std::string_view input = value_; !input.empty();) {
    const bool rooted = input.starts_with('/');
    // The search starts at 1 to pass the slash that a segment begins with. "/a/b/../c" goes "/a",
    // "/a/b", back to "/a", then "/a/c".
    const std::size_t end = std::min(input.find('/', 1), input.size());
    const std::string_view name = input.substr(rooted, end - rooted);
    if (name != "." && name != "..") {
      output += input.substr(0, end);
      input.remove_prefix(end);
    } else if (!rooted) {
      input.remove_prefix(std::min(end + 1, input.size()));
    } else {
      const std::size_t slash = output.rfind('/');
      if (name == "..") output.erase(slash == std::string::npos ? 0 : slash);
      // A dot segment at the end leaves a slash, so "/a/b/.." becomes "/a/" and still names a
      // folder.
      input = end == input.size() ? "/" : input.substr(end);
    }
  }
  // input is a view into value_, which therefore may not change before the loop is over.
  value_ = std::move(output);
}
