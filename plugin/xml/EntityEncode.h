// Texts as they may stand in XML. The results are ASCII: what lies beyond it becomes a reference, and what XML does
// not allow (control codes, half a surrogate pair, U+FFFE and U+FFFF) is dropped.
#pragma once

#include <string>
#include <string_view>

#include "plugin/core/text/CEStr.h"

// Escapes the content of an element. With `asciiAsIs` the text is markup already: &, <, > and " stay.
CEStr EntityEncode(const CEStr& text, bool asciiAsIs = false);
void AppendEntityEncoded(std::string& out, const CEStr& text);
// The same for bytes of a stream, which may end in the middle of a character: those beyond ASCII stay.
void AppendEntityEncodedBytes(std::string& out, std::string_view bytes);

// Escapes an attribute's value for double quotes; whoever reads it gets tabs and line ends as they are.
CEStr EscapeAttribute(const CEStr& text);
// The same for a value that its author may have escaped: an & that begins a reference stays.
CEStr EscapeAttributeKeepingReferences(const CEStr& text);
// Undoes the escapes: what such a value says to a person.
CEStr DecodeReferences(const CEStr& text);
