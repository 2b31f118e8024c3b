// Turns text into a tree and back, in one call each.
#pragma once

#include <string>

#include "plugin/core/HostStream.h"
#include "plugin/xml/CAgg2XML.h"
#include "plugin/xml/CXML2CAgg.h"
#include "plugin/xml/CXMLElement.h"
#include "tests/support/WithPlugin.h"

// Void when the text is refused.
inline CAgg treeOf(std::string_view text) {
  CXML2CAgg reader;
  return reader.parse(text, true) ? std::move(reader.root) : CAgg();
}

inline std::string textOf(CAgg tree) {
  return HostStream(CAgg2XML::openStream(std::move(tree), CAgg2XML::Declaration::kLeftOut)).readToEnd();
}

inline std::string bytesOf(CAgg stream) {
  std::string bytes;
  EXPECT_TRUE(stream.toHSStm() && ReadToEnd(stream.toHSStm(), bytes));
  return bytes;
}

inline std::string repeated(std::string_view text, int count) {
  std::string all;
  while (count-- > 0) all += text;
  return all;
}
