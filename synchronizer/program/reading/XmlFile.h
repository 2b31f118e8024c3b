// Reads an XML file with expat, and hands over one small tree at a time: a feed of any length takes little memory.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "synchronizer/shared/files/FileDescriptor.h"

// A node is an element, or without a name a text. No text is white space alone.
struct XmlNode {
  std::string space, name, text;
  std::vector<std::pair<std::string, std::string>> attributes;  // "space:name" where there is a namespace
  std::vector<XmlNode> children;
  int64_t begin = 0, endTag = 0, end = 0;  // its bytes in the file

  bool is(std::string_view otherSpace, std::string_view otherName) const {
    return name == otherName && space == otherSpace;
  }
  std::string attribute(std::string_view attributeName) const;  // empty when it is missing
  std::string value() const;                                    // its own texts
  std::string trimmedValue() const;
};

// The handler gets each element at its end, with the open elements round it, the root first. What it takes (true) is
// not kept as a child.
using XmlHandler = std::function<bool(const XmlNode& element, const std::vector<XmlNode>& open)>;

// Answers false for a file that is not well-formed, nests deeper than the viewer reads, or swells without measure.
bool readXmlFile(const FileDescriptor& file, const XmlHandler& didEnd);
