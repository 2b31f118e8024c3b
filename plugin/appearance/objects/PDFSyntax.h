// Numbers, names and strings as they stand in content streams and other PDF text.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "host/api/HostTypes.h"

// At most four decimals, no zeros at their end, always a point: the text that HavrSupport::fixedToText gives
// for four digits. It is written out here because an appearance consists of little else.
void appendPDFNumber(std::string& text, HSFixed number);
void appendPDFNumbers(std::string& text, std::initializer_list<HSFixed> numbers);  // a blank behind each

// "/" and the name; what cannot stand in a name becomes "#" and two digits.
void appendPDFName(std::string& text, std::string_view name);

// "(text)", and "<00E9>" for Unicode behind the mark FE FF, which is left out.
void appendPDFString(std::string& text, std::string_view string);
void appendPDFHexString(std::string& text, std::string_view bytes);
