#include "plugin/xml/CXML2CAgg.h"

#include <algorithm>
#include <cstring>

#include "plugin/platform/unix/ZStrings.h"
#include "plugin/xml/CXMLElement.h"
#include "resources/strings/soap.h"
#include "synchronizer/shared/XmlEncodings.h"

namespace {

constexpr char kSeparator = '\x01';  // no URI holds it, since XML does not allow it

void notePrefix(CAgg& element, const CTXE8Expat::NameParts& name) {
  if (!name.uri.empty()) element[nsDict_K].toMap()[name.prefix] = name.uri;
}

}  // namespace

CXML2CAgg::CXML2CAgg() : CXMLParser(nullptr, kSeparator) { reportPrefixes(); }

CEStr CXML2CAgg::getErrorString() const { return hasUnknownEncoding() ? errorText_ : CXMLParser::getErrorString(); }

// Entities, default attributes and long URIs can make a short document a huge tree. It may be a multiple of the bytes
// that were read, which a document without such tricks never reaches; and never more than a person's machine has room
// for.
bool CXML2CAgg::hasRoomFor(std::size_t bytes) {
  constexpr int64_t kForANode = 256, kAlways = 16 << 20, kForAByte = 128, kMost = 256 << 20;
  size_ += kForANode + int64_t(bytes);
  if (size_ > std::min(kMost, kAlways + kForAByte * getCurrentByteIndex())) refuseDocument();
  return getErrorCode() == XML_ERROR_NONE;
}

void CXML2CAgg::startElementHandler(const char* expandedName, const char** attributes) {
  if (open_.size() == kDeepest) return refuseDocument();
  if (!hasRoomFor(std::string_view(expandedName).size())) return;
  endText();
  const CTXE8Expat::NameParts name = makeQName(expandedName);
  if (isAtItem(expandedName)) sizeBeforeItem_ = size_;
  CAgg& element = open_.empty() ? root : (*open_.back())[children_K].toVector().emplace_back();
  element[type_K] = element_K;
  element[name_K] = name.local;
  element[nameSpace_K] = name.uri;
  element[children_K] = CAgg::Vector();
  notePrefix(element, name);
  CAgg::Map& values = (element[attr_K] = CAgg::Map()).toMap();
  for (; *attributes && hasRoomFor(std::strlen(attributes[0]) + std::strlen(attributes[1])); attributes += 2) {
    values[normalizeQName(attributes[0])] = attributes[1];
    notePrefix(element, makeQName(attributes[0]));
  }
  open_.push_back(&element);
}

void CXML2CAgg::endElementHandler(const char* expandedName) {
  endText();
  open_.pop_back();
  if (!isAtItem(expandedName) || ++items_ <= mostItems_) return;
  (*open_.back())[children_K].toVector().pop_back();
  size_ = sizeBeforeItem_;
}

// Items are children of the document's element, or of the channel in it.
bool CXML2CAgg::isAtItem(const char* expandedName) const {
  if (open_.size() != 1 && open_.size() != 2) return false;  // as for most elements: their names need not be read
  const CTXE8Expat::NameParts name = makeQName(expandedName);
  return name.local == "item" || name.local == "entry";
}

void CXML2CAgg::endText() {
  if (text_.find_first_not_of(" \t\n") != text_.npos) CXMLElement(*open_.back()).addText(text_, false);
  text_.clear();
}

int CXML2CAgg::unknownEncodingHandler(const char* name, XML_Encoding* encoding) {
  if (describeXmlEncoding(name, *encoding)) return XML_STATUS_OK;
  errorText_ = CEStr(miGetZString(IDS_SERVICE_UNKNOWN_ENCODING)).replace("{ENCODING}", name);
  return XML_STATUS_ERROR;
}
