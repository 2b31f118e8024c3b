/*
 * Feeds a file to expat block by block, builds nodes from its events, and gives each element to
 * the handler as it closes. Open elements wait on a stack; a closed one moves into its parent
 * unless the handler takes it, and then its memory is released. Passing the depth limit or one of
 * two byte limits stops the parser, and the read answers false. A builder serves one file, for its
 * stack and counts are not reset.
 */
#include "synchronizer/program/reading/XmlFile.h"

#include <expat.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "synchronizer/shared/XmlEncodings.h"

namespace {

constexpr char kSeparator = '\x01';  // XML allows it nowhere
constexpr std::size_t kDeepest = 120;

class TreeBuilder {
 public:
  explicit TreeBuilder(const XmlHandler& didEnd) : didEnd_(didEnd) {
    if (!parser_) throw std::bad_alloc();
    XML_SetUserData(parser_.get(), this);
    XML_SetElementHandler(
        parser_.get(), [](void* self, const char* name, const char** attributes) { of(self).start(name, attributes); },
        [](void* self, const char*) { of(self).end(); });
    XML_SetCharacterDataHandler(parser_.get(), [](void* self, const char* text, int length) {
      // Expat may deliver one text in several pieces, so they are gathered until the next tag.
      if (of(self).hasRoomFor(std::size_t(length))) of(self).text_.append(text, std::size_t(length));
    });
    XML_SetUnknownEncodingHandler(
        parser_.get(),
        [](void*, const char* name, XML_Encoding* encoding) {
          return describeXmlEncoding(name, *encoding) ? int(XML_STATUS_OK) : int(XML_STATUS_ERROR);
        },
        nullptr);
  }

  bool parse(const FileDescriptor& file) {
    char block[64 * 1024];
    for (int64_t position = 0;;) {
      const ssize_t count = file.readAt(position, block, sizeof block);
      // The empty block at the end is passed on as the last one, which lets expat notice an
      // element that was left open.
      if (count < 0 || XML_Parse(parser_.get(), block, int(count), count == 0) != XML_STATUS_OK) return false;
      if (count == 0) return true;
      position += count;
    }
  }

 private:
  static TreeBuilder& of(void* self) { return *static_cast<TreeBuilder*>(self); }

  void start(std::string_view name, const char** attributes) {
    // refuse() does not leave the method, but hasRoomFor() answers false after it, so a 121st
    // level is not opened.
    if (open_.size() == kDeepest) refuse();
    // Taken before the element is counted: if held_ is 1000 here and the subtree adds 300, taking
    // the element sets it back to 1000.
    const std::size_t before = held_;
    if (!hasRoomFor(sizeof(XmlNode) + name.size())) return;
    endText();
    XmlNode& element = open_.emplace_back();
    heldBefore_.push_back(before);
    element.begin = XML_GetCurrentByteIndex(parser_.get());
    const std::size_t separator = name.find(kSeparator);
    if (separator != std::string_view::npos) element.space = name.substr(0, separator);
    // Without a separator npos + 1 is 0, and the whole name is kept.
    element.name = name.substr(separator + 1);
    for (; *attributes && hasRoomFor(64 + std::strlen(attributes[0]) + std::strlen(attributes[1])); attributes += 2)
      std::ranges::replace(element.attributes.emplace_back(attributes[0], attributes[1]).first, kSeparator, ':');
  }

  void end() {
    // After a stop in start() expat may still report the end of an empty element, which then has
    // no entry in open_.
    if (refused_) return;
    endText();
    XmlNode element = std::move(open_.back());
    open_.pop_back();
    element.endTag = XML_GetCurrentByteIndex(parser_.get());
    element.end = element.endTag + XML_GetCurrentByteCount(parser_.get());
    // The element has left open_ already, so the handler finds only its ancestors there. A child
    // that is kept stays counted until an ancestor is taken.
    if (didEnd_(element, open_) || open_.empty()) {
      held_ = heldBefore_.back();
    } else {
      open_.back().children.push_back(std::move(element));
    }
    heldBefore_.pop_back();
  }

  void endText() {
    if (text_.find_first_not_of(" \t\n") != std::string::npos) open_.back().children.emplace_back().text = text_;
    text_.clear();
  }

  // Entities, default attributes and long namespaces can make a short file a huge tree, or a long walk.
  bool hasRoomFor(std::size_t bytes) {
    constexpr std::size_t kMostAtOnce = 256 << 20, kMostInAll = 1 << 30;
    // held_ falls when an element is taken, seen_ does not, so a long row of small items can still
    // reach the second limit.
    if ((held_ += bytes) > kMostAtOnce || (seen_ += bytes) > kMostInAll) refuse();
    return !refused_;
  }

  void refuse() {
    refused_ = true;
    XML_StopParser(parser_.get(), false);
  }

  const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser_{XML_ParserCreateNS(nullptr, kSeparator),
                                                                             &XML_ParserFree};
  const XmlHandler& didEnd_;
  std::vector<XmlNode> open_;
  std::string text_;
  std::vector<std::size_t> heldBefore_;  // each open element began
  std::size_t held_ = 0, seen_ = 0;
  bool refused_ = false;
};

}  // namespace

std::string XmlNode::attribute(std::string_view attributeName) const {
  for (const auto& [key, value] : attributes)
    if (key == attributeName) return value;
  return "";
}

std::string XmlNode::value() const {
  std::string value;
  for (const XmlNode& child : children) value += child.text;
  return value;
}

std::string XmlNode::trimmedValue() const {
  std::string text = value();
  // For blanks alone npos + 1 is 0, so all is erased.
  text.erase(text.find_last_not_of(" \t\r\n") + 1);
  return text.erase(0, text.find_first_not_of(" \t\r\n"));
}

bool readXmlFile(const FileDescriptor& file, const XmlHandler& didEnd) { return TreeBuilder(didEnd).parse(file); }
