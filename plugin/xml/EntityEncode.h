// Texts as they may stand in XML. The results are ASCII: what lies beyond it becomes a reference, and what XML does
// not allow (control codes, half a surrogate pair, U+FFFE and U+FFFF) is dropped.
#pragma once

#include <string>
#include <string_view>

#include "plugin/core/text/CEStr.h"

// For the content of an element. With `asciiAsIs` the text is markup already: &, <, > and " stay.
CEStr EntityEncode(const CEStr& text, bool asciiAsIs = false);
void AppendEntityEncoded(std::string& out, const CEStr& text);
// For bytes of a stream, which may end in the middle of a character: those beyond ASCII stay.
void AppendEntityEncodedBytes(std::string& out, std::string_view bytes);

// For a value in double quotes; tabs and line ends come back as they are.
CEStr EscapeAttribute(const CEStr& text);
// The same for a value that its author may have escaped: an & that begins a reference stays.
CEStr EscapeAttributeKeepingReferences(const CEStr& text);
// The other way round: what such a value says to a person.
CEStr DecodeReferences(const CEStr& text);
