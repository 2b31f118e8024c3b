/*
 * Takes the address and the subject out of a "mailto:" link and drops its other fields; text() and
 * follow() work from these two alone.
 */
#include "host/html/MailLinks.h"

#include <glib.h>

#include <algorithm>
#include <memory>

#include "host/api/SendMail.h"
#include "host/core/PercentEscapes.h"
#include "host/core/Texts.h"

namespace viewer::html {
namespace {

using OwnedString = std::unique_ptr<char, void (*)(void*)>;

// Answers one line.
std::string unescaped(const std::string& text) {
  // GLib answers null for a broken escape, and then the text is used as it stands.
  const OwnedString bytes(g_uri_unescape_string(text.c_str(), nullptr), &g_free);
  // Made valid after the unescaping, as escapes can stand for bytes that are no UTF-8.
  std::string line = OwnedString(g_utf8_make_valid(bytes ? bytes.get() : text.c_str(), -1), &g_free).get();
  std::ranges::replace_if(
      line, [](char letter) { return g_ascii_iscntrl(letter); }, ' ');
  return line;
}

}  // namespace

MailLink::MailLink(const std::string& url) {
  // Without a colon, npos + 1 is 0 and the address begins at the start.
  const size_t begin = url.find(':') + 1, query = url.find('?', begin);
  address = unescaped(url.substr(begin, query - begin));
  constexpr std::string_view kKey = "subject=";
  // `at` stands on the "?" or an "&" before a field. In "mailto:x?cc=y&subject=Hi%20you" the first
  // field is passed over and the second gives "Hi you". Of several subjects the last stays.
  for (size_t at = query; at != std::string::npos; at = url.find('&', at + 1))
    if (g_ascii_strncasecmp(url.c_str() + at + 1, kKey.data(), kKey.size()) == 0) {
      const size_t value = at + 1 + kKey.size();
      subject = unescaped(url.substr(value, url.find('&', value) - value));
    }
}

std::string MailLink::text() const {
  return "mailto:" + percentEscaped(address, "@,") + (subject.empty() ? "" : "?subject=" + percentEscaped(subject));
}

void MailLink::follow() const {
  SendMail::sendMailWithFile({}, true, OwnedText(newText(address)).get(), nullptr, nullptr,
                             OwnedText(newText(subject)).get(), nullptr, nullptr, nullptr);
}

}  // namespace viewer::html
