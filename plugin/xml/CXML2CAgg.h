// Reads one XML document into a tree (see CXMLElement.h).
//
//   CXML2CAgg reader;
//   if (!reader.parse(stream)) return reader.getErrorString();
//   CAgg tree = std::move(reader.root);
//
// White space between elements, comments and processing instructions are not in the tree. An element's "nsDict" has
// the prefixes that the document used for it and its attributes.
#pragma once

#include <string>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/xml/CXMLParser.h"

class CXML2CAgg : public CXMLParser {
 public:
  // How many elements can be open at once. Each is two levels of the tree, which so stays within CAgg::kDeepest.
  static constexpr std::size_t kDeepest = 120;

  CXML2CAgg();

  // Leaves out of the tree all "item" and "entry" elements of a feed after the first `most`.
  void setMostItems(std::size_t most) { mostItems_ = most; }
  std::size_t countItems() const { return items_; }  // also those that were left out
  bool isShortened() const { return items_ > mostItems_; }

  CEStr getErrorString() const override;
  bool hasUnknownEncoding() const { return !errorText_.isEmpty(); }

  CAgg root;  // the document's element; after a failure, no tree to rely on

 private:
  void startElementHandler(const char* name, const char** attributes) override;
  void endElementHandler(const char* name) override;
  void cDataHandler(const char* data, int length) override { text_.append(data, std::size_t(length)); }
  int unknownEncodingHandler(const char* name, XML_Encoding* info) override;

  void endText();
  bool isAtItem(const char* expandedName) const;
  bool hasRoomFor(std::size_t bytes);

  std::vector<CAgg*> open_;
  std::string text_;  // since the last tag
  int64_t size_ = 0;  // of the tree, roughly
  int64_t sizeBeforeItem_ = 0;
  std::size_t mostItems_ = SIZE_MAX, items_ = 0;
  CEStr errorText_;
};
