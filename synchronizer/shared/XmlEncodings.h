// The encodings of feeds that expat does not know by itself.
#pragma once

#include <expat.h>

// Fills the table that expat asks an "unknown encoding" handler for. Answers false for a name that is not on the list
// here, and for what cannot be told by a table.
bool describeXmlEncoding(const char* name, XML_Encoding& encoding);
