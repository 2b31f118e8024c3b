/*
 * Turns a name and its parameters into one text and takes such a text apart again. Values are
 * escaped on writing and stay escaped in a ParsedMessage: text() decodes them on request, while
 * raw(), number() and getResourceIDList() work on them as they came. Because the splitting comes
 * before the decoding, a value may hold an escaped "&" or "=".
 */
#include "plugin/sync/link/CChannelUtils.h"

#include "plugin/core/text/miText.h"
#include "plugin/core/url/URLEncoding.h"

namespace CChannelUtils {
namespace {

// Takes the text up to the separator, which goes too.
std::string_view takePiece(std::string_view& text, char separator) {
  const std::string_view piece = text.substr(0, text.find(separator));
  // Without a separator the piece is the whole text, and the limit keeps the cut within it: "a"
  // leaves nothing, "a&b" leaves "b".
  text.remove_prefix(std::min(piece.size() + 1, text.size()));
  return piece;
}

int32_t numberOf(std::string_view text) { return miAtoi(std::string(text).c_str()); }

}  // namespace

std::string encodeParam(std::string_view value) {
  std::string withoutEscapes;  // the encoder would keep what looks like one
  // With "%" made "%25" beforehand, "a%20b" travels as "a%2520b", and a single decoding gives it
  // back.
  for (const char c : value) withoutEscapes += c == '%' ? std::string_view("%25") : std::string_view(&c, 1);
  return PercentEncodeRFC1738(withoutEscapes);
}

std::string decodeParam(std::string_view value) { return PercentDecodeURL(value).c_str(); }

std::string writeMessage(std::string_view name, const Parameters& parameters) {
  std::string text(name);
  // The text is as long as the name only before the first parameter, so that one gets "?" and the
  // later ones "&".
  for (const auto& [key, value] : parameters)
    text += (text.size() == name.size() ? '?' : '&') + key + '=' + encodeParam(value);
  return text;
}

ParsedMessage parseMessage(std::string_view payload) {
  std::string_view rest = takePiece(payload, '\0');
  ParsedMessage message{std::string(takePiece(rest, '?')), {}};
  while (!rest.empty()) {
    const std::string_view parameter = takePiece(rest, '&');
    // A parameter without "=" is dropped, and of two with the same key the later one wins.
    if (const std::size_t equals = parameter.rfind('='); equals != parameter.npos)
      message.parameters[std::string(parameter.substr(0, equals))] = parameter.substr(equals + 1);
  }
  return message;
}

// The view points into this message and must not outlive it.
std::string_view ParsedMessage::raw(std::string_view key) const {
  const auto found = parameters.find(key);
  return found == parameters.end() ? std::string_view() : found->second;
}

std::string ParsedMessage::text(std::string_view key) const { return decodeParam(raw(key)); }
int32_t ParsedMessage::number(std::string_view key) const { return numberOf(raw(key)); }

std::vector<ResourceID> ParsedMessage::getResourceIDList(std::string_view key) const {
  std::vector<ResourceID> ids;
  // Each turn takes at least one character, so the loop ends. "3,5" gives 3 and 5, and an empty
  // piece counts too: "3,,5" gives 3, 0 and 5.
  for (std::string_view list = raw(key); !list.empty();) ids.push_back(numberOf(takePiece(list, ',')));
  return ids;
}

}  // namespace CChannelUtils
