#include "plugin/feeds/CXMLReader.h"

#include "host/api/Wirola.h"
#include "plugin/core/HostStream.h"
#include "plugin/feeds/FeedAtom.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/xml/CAgg2XML.h"
#include "plugin/xml/CXMLElement.h"
#include "plugin/xml/EntityEncode.h"
#include "resources/strings/feeds.h"

namespace {

using Form = CXMLReader::Form;

CEStr qualifiedName(const CAgg& element) {
  const CEStr nameSpace = XMLNameSpace(element);
  return nameSpace.isEmpty() ? XMLName(element) : CEStr(nameSpace.utf8() + ':' + XMLName(element).utf8());
}

// Answers where the child's value goes; null for a child that is left out.
CAgg* entryOfChild(CAgg& slot, const CAgg& child, Form form) {
  if (form == Form::kPlain) {
    if (slot.getType() != CAgg::kMap) slot = CAgg::Map();
    return &slot[qualifiedName(child)];
  }
  const std::optional<HSAtom> key = FeedAtom(qualifiedName(child));
  if (!key || *key == attr_K || *key == value_K) return nullptr;  // those two hold the element's own
  return &slot[*key][value_K];
}

// Answers where the next child of the same name goes: from the second on, into a vector. Null when the first one is a
// map, since it has children of its own.
CAgg* nextOccurrence(CAgg& entry) {
  if (entry.getType() == CAgg::kVoid) return &entry;
  if (entry.getType() == CAgg::kMap) return nullptr;
  if (entry.getType() != CAgg::kVector) {
    CAgg::Vector all;
    all.push_back(std::move(entry));
    entry = std::move(all);
  }
  return &entry.toVector().emplace_back();
}

// Escapes only what XML itself needs: the XML writer would also make a reference of every character beyond ASCII.
void escapeOnlyMarkup(CAgg& node) {
  if (XMLIsElement(node)) {
    for (CAgg& child : node[children_K].toVector()) escapeOnlyMarkup(child);
    return;
  }
  std::string escaped;
  AppendEntityEncodedBytes(escaped, node[text_K].toEStr().utf8());
  node[text_K] = escaped;
  node[encoded_K] = false;
}

}  // namespace

void CXMLReader::parseExtension(CAgg& slot, const CAgg& element, Form form) {
  if (form == Form::kVerbose) (slot[attr_K] = element[attr_K]).toMap();
  if (CEStr text = XMLValue(element); !text.isEmpty()) {
    getExtValue(slot, form) = std::move(text);
    return;
  }
  for (const CAgg& child : XMLChildElements(element)) {
    CAgg* entry = entryOfChild(slot, child, form);
    if (CAgg* target = entry ? nextOccurrence(*entry) : nullptr) parseExtension(*target, child, form);
  }
}

void CXMLReader::parseARPADate(const CEStr& text, HSTimeRec& time) {
  if (!text.isEmpty() && gWirolaHFT) Wirola::parseDate(CEStr(text).strip().utf8().c_str(), &time);
}

CEStr CXMLReader::flattenXML(const CAgg& node) {
  if (!XMLIsElement(node)) return node[text_K].toEStr();
  CAgg tree = PrepareParsedXML(node);
  escapeOnlyMarkup(tree);
  return HostStream(CAgg2XML::openStream(std::move(tree), CAgg2XML::Declaration::kLeftOut)).readToEnd();
}

void CXMLReader::hashElement(const CAgg& element, CEStr& hash) {
  flattenForHash(element, hash);
  std::string text = hash.utf8();
  std::erase_if(text, [](char byte) { return byte == ' ' || (byte >= '\t' && byte <= '\r'); });
  hash = makeMD5String(text);
}

void CXMLReader::flattenForHash(const CAgg& element, CEStr& text) {
  text += XMLNameSpace(element);
  text += XMLName(element);
  if (const CAgg::Map* attributes = element[attr_K].getIf<CAgg::kMap>())
    for (const auto& [name, value] : *attributes) (text += name) += value.toEStr();
  for (const CAgg& child : XMLChildren(element))
    if (XMLIsElement(child))
      flattenForHash(child, text);
    else
      text += child[text_K].toEStr();
}

CEStr CXMLReader::errorOfEmptyRecord() const {
  return record.getType() == CAgg::kVoid ? miGetZString(IDS_SERVICE_NOT_RSS) : "";
}

void CXMLReader::readExtension(const CAgg& element, CAgg& target) {
  if (XMLNameSpace(element).isEmpty()) return;
  const CEStr name = qualifiedName(element);
  parseExtension(target[Extension_K][name], element, Form::kPlain);
  parseExtension(target[VerboseExtension_K][name], element, Form::kVerbose);
}

void CXMLReader::readDate(const CAgg& element, CAgg& target) {
  parseARPADate(XMLValue(element), target[ModDate_K].toHSTimeRec());  // a new record holds the present time
}

void CXMLReader::appendChildren(const CAgg& element, CEStr& markup) {
  for (const CAgg& child : XMLChildren(element)) markup += flattenXML(child);
}
