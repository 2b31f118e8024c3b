/*
 * Serializes a tree on demand. Each read drains a buffer and, once that is used up, walks on
 * through a stack of steps until enough bytes are there or the stack is empty. The top step is the
 * node being written; an element stays in the stack while its children are pushed above it one at
 * a time. Opening an element or processing instruction also opens a namespace scope, which has to
 * be popped when that node is done, so that prefixes bound there do not reach its siblings.
 */
#include "plugin/xml/CAgg2XML.h"

#include <memory>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostStream.h"
#include "plugin/xml/CXMLElement.h"
#include "plugin/xml/EntityEncode.h"

namespace {

std::optional<std::string> preferredPrefix(const CAgg& node, const CEStr& uri) {
  if (const CAgg::Map* offered = node[nsDict_K].getIf<CAgg::kMap>())
    for (const auto& [prefix, itsURI] : *offered)
      if (itsURI.toEStr() == uri) return prefix.utf8();
  return std::nullopt;
}

}  // namespace

CAgg2XML::CAgg2XML(CAgg tree, Declaration declaration) : root_(std::move(tree)), steps_{{&root_}} {
  if (declaration == Declaration::kWritten) buffer_ = "<?xml version=\"1.0\"?>\n";
}

HSStream CAgg2XML::openStream(CAgg tree, Declaration declaration) {
  // The steps point into the writer's own tree, so the writer is built in place and shared, not
  // copied.
  return NewReadStream([writer = std::make_shared<CAgg2XML>(std::move(tree), declaration)](char* buffer, int32_t size) {
    return writer->readProc(buffer, size);
  });
}

int32_t CAgg2XML::readProc(char* buffer, int32_t size) {
  if (readPosition_ == buffer_.size()) {
    buffer_.clear();
    readPosition_ = 0;
  }
  // Loops because a step may add nothing, and 0 would tell the reader that the text has ended.
  // With 100 bytes buffered and a size of 64, reads give 64, then 36, and only then is more
  // written.
  if (readPosition_ == 0)
    while (buffer_.size() < std::size_t(size) && !steps_.empty()) serializeNodes();
  if (hasFailed_) return -1;
  const std::size_t count = buffer_.copy(buffer, std::size_t(size), readPosition_);
  readPosition_ += count;
  return int32_t(count);
}

void CAgg2XML::serializeNodes() {
  CAgg& node = *steps_.back().node;
  const HSAtom type = std::as_const(node)[type_K].toHSAtom();
  const bool isDone = type == element_K      ? serializeElement(steps_.back())
                      : type == text_K       ? serializeValue(node)
                      : type == processing_K ? serializePI(node)
                                             : true;
  if (isDone) steps_.pop_back();
}

bool CAgg2XML::serializeElement(Step& step) {
  CAgg::Vector& children = (*step.node)[children_K].toVector();
  if (step.nextChild == 0) {
    buffer_ += '<';
    step.tagName = writeNameAndAttributes(*step.node);
    buffer_ += children.empty() ? "/>\n" : ">";
  }
  if (step.nextChild < children.size()) {
    // push_back can move the steps, so the reference to this one must not be used after it.
    steps_.push_back({&children[step.nextChild++]});
    return false;
  }
  if (!children.empty()) buffer_.append("</").append(step.tagName).append(steps_.size() > 1 ? ">\n" : ">");
  scopes_.pop();
  return true;
}

bool CAgg2XML::serializeValue(CAgg& node) {
  const bool escapes = std::as_const(node)[encoded_K].toHSBool();
  CAgg& text = node[text_K];
  if (text.getType() != CAgg::kHSStm) {
    if (escapes)
      AppendEntityEncoded(buffer_, text.toEStr());
    else
      buffer_ += text.toEStr().utf8();
    return true;
  }
  char slice[16 << 10];
  const int32_t count = text.toHSStm() ? HavrSupport::readStream(slice, 1, sizeof slice, text.toHSStm()) : 0;
  // Stays set, so that later reads answer -1 as well.
  hasFailed_ = hasFailed_ || count < 0;
  if (count <= 0) return true;
  if (escapes)
    AppendEntityEncodedBytes(buffer_, {slice, std::size_t(count)});
  else
    buffer_.append(slice, std::size_t(count));
  return false;
}

bool CAgg2XML::serializePI(CAgg& node) {
  buffer_ += "<?";
  writeNameAndAttributes(node);
  buffer_ += "?>\n";
  scopes_.pop();
  return true;
}

// Opens the node's scope. Answers the name.
std::string CAgg2XML::writeNameAndAttributes(CAgg& node) {
  // Comes first because pushNSScope relies on the map being there. The loop below runs after
  // getTagName so that a declaration added there is written too.
  CAgg::Map& attributes = node[attr_K].toMap();
  pushNSScope(node);
  std::string name = getTagName(node);
  buffer_ += name;
  for (auto& [key, value] : attributes)
    buffer_.append(" ").append(key.utf8()).append("=\"").append(value.toEStr().utf8()).push_back('"');
  return name;
}

void CAgg2XML::pushNSScope(const CAgg& node) {
  constexpr std::string_view kDeclares = "xmlns:";
  scopes_.push();
  for (const auto& [key, value] : *node[attr_K].getIf<CAgg::kMap>())
    if (const std::string name = key.utf8(); name.starts_with(kDeclares))
      scopes_.bind(name.substr(kDeclares.size()), value.toEStr().utf8());
}

// Declares the prefix on the node when it is not in force yet.
std::string CAgg2XML::getTagName(CAgg& node) {
  std::string name = XMLName(node).utf8();
  CEStr uri = XMLNameSpace(node);
  // What stands before the last colon is a prefix if one of that name is bound, and else a URI.
  if (const std::size_t colon = name.rfind(':'); colon != name.npos && scopes_.uriOf(name.substr(0, colon)).empty()) {
    // For "urn:x:item" with no prefix "urn:x" bound, the URI is "urn:x" and the name "item". With
    // no prefix in force or offered for it, the tag becomes "m:item" and the node gets
    // xmlns:m="urn:x".
    if (colon > 0) uri = name.substr(0, colon);
    name.erase(0, colon + 1);
  }
  if (uri.isEmpty()) return name;

  // The scopes hold URIs as they stand in attribute values, so this one is escaped before it is
  // looked up.
  const CEStr escapedURI = EscapeAttributeKeepingReferences(uri);
  std::optional<std::string> prefix = scopes_.prefixOf(escapedURI.utf8());
  if (!prefix) {
    prefix = preferredPrefix(node, uri).value_or("m");
    scopes_.bind(*prefix, escapedURI.utf8());
    node[attr_K].toMap()[prefix->empty() ? "xmlns" : "xmlns:" + *prefix] = escapedURI;
  }
  return prefix->empty() ? name : *prefix + ':' + name;
}
