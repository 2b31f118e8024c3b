/*
 * Turns a parsed SOAP envelope into CAgg values. The constructor checks the envelope, then
 * readHeader and readBody pass the elements to the processNode of the style, which collects values
 * in a Content. The encoded style leaves small maps in place of references and of elements with an
 * id, and readBody has bindReferences replace them, with values from resolvePartName or from the
 * attachments. A failure is kept, and later reads answer with an empty value.
 */
#include "plugin/xml/soap/CSOAPReader.h"

#include <charconv>

#include "host/api/Wirola.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/values/CAggEntries.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/xml/CAgg2XML.h"
#include "plugin/xml/CFilter.h"
#include "plugin/xml/XMLNamespaces.h"
#include "resources/strings/soap.h"

namespace {

constexpr const char* kReference = "soap_href_id";

CAgg referenceTo(const CEStr& target) { return CAgg::Map{{kReference, target}}; }

CEStr keyOf(const CAgg& element, const char* separator) {
  // With the namespace urn:a and the name b this is urn:a:b for the separator ":" and urn:ab for
  // an empty one. Without a namespace it is just b.
  const std::string uri = XMLNameSpace(element).utf8(), name = XMLName(element).utf8();
  return uri.empty() ? name : uri + separator + name;
}

// --- What the attributes of the encoded style say ---

CEStr firstOf(CEStr first, CEStr second) { return first.isEmpty() ? second : first; }

CEStr idOf(const CAgg& element) {
  return firstOf(XMLAttribute(element, "id"), XMLAttribute(element, kSOAP12EncodingNamespace, "id"));
}

CEStr hrefOf(const CAgg& element) {
  // SOAP 1.2 writes a bare id where href has a "#". Here ref="a1" becomes "#a1", so that
  // bindReference has to know only one form.
  const CEStr id = XMLAttribute(element, kSOAP12EncodingNamespace, "ref");
  return firstOf(XMLAttribute(element, "href"), id.isEmpty() || id.startsWith("#") ? id : "#" + id);
}

// The type that the element names, without its prefix.
CEStr getType(const CAgg& element) {
  return ParseQName(firstOf(XMLAttribute(element, kSchemaInstanceNamespace, "type"),
                            XMLAttribute(element, kSchemaInstance1999Namespace, "type")))
      .first;
}

CAgg decoded(const CEStr& text, FilterEncoding encoding) {
  return {DecodeHSStmRd(StreamFromString(text), encoding, true), true};
}

// A number or a date that cannot be read stays a text, like a value of an unknown type.
CAgg typed(const CEStr& text, const CEStr& type) {
  if (type == "base64" || type == "base64Binary") return decoded(text, FilterEncoding::kBase64);
  if (type == "hexBinary") return decoded(text, FilterEncoding::kHex);
  if (type == "int") return CAgg(CEStr(text).strip()).toHSInt32();
  if (type == "boolean") return CAgg(CEStr(text).strip()).toHSBool();
  if (type == "float") {
    const std::string digits = CEStr(text).strip().utf8();
    double number = 0;
    const char* const start = digits.data() + digits.starts_with('+');
    if (std::from_chars(start, digits.data() + digits.size(), number).ec == std::errc()) return number;
  } else if (type == "dateTime") {
    if (HSTimeRec time{}; Wirola::parseDate(text.utf8().c_str(), &time)) return time;
  }
  return text;
}

// --- The literal style as a message ---

CAgg messageItem(const CAgg& element) {
  CAgg item = CAgg::Map{{"soapName", keyOf(element, ":")},
                        {"soapQName", CAgg::Vector{XMLNameSpace(element), XMLName(element)}}};
  if (const CAgg::Map* attributes = element[attr_K].getIf<CAgg::kMap>(); attributes && !attributes->empty())
    item["soapAttributes"] = *attributes;
  for (const CAgg& child : XMLChildren(element)) {
    CAgg& content = item["soapValue"];
    if (XMLIsElement(child))
      content.toVector().push_back(messageItem(child));
    else
      content = child[text_K];
  }
  return item;
}

}  // namespace

// --- What the styles share ---

void CSOAPReader::Content::add(const CEStr& key, CAgg member) {
  if (CAgg::Vector* items = value.getIf<CAgg::kVector>()) return items->push_back(std::move(member));
  if (value.getType() != CAgg::kMap) {
    value = CAgg::Map();
    repeated_.clear();
  }
  CAgg::Map& members = value.toMap();
  const auto [entry, isNew] = members.try_emplace(key, std::move(member));  // takes it only when the key is new
  if (isNew) return;
  // The set tells a value that was wrapped here from one that is a vector by itself. Adding item
  // with 1 and then with 2 gives {item: 1}, then {item: [1, 2]}.
  if (repeated_.insert(key).second) {
    CAgg::Vector first;
    first.push_back(std::move(entry->second));
    entry->second = std::move(first);
  }
  entry->second.toVector().push_back(std::move(member));
  // A repeated key that is the only one makes the whole value an array, here [1, 2], and whatever
  // follows is appended without its key. With another key already there the map stays: {item: [1,
  // 2], name: 3}.
  if (members.size() == 1) value = std::move(entry->second);
}

CSOAPReader::CSOAPReader(CAgg envelope) : envelope_(std::move(envelope)) {
  const CEStr uri = XMLNameSpace(envelope_);
  if (uri == kSOAP12EnvelopeNamespace) version_ = SOAPVersion::k12;
  if (XMLName(envelope_) != "Envelope" || (version_ != SOAPVersion::k12 && uri != kSOAP11EnvelopeNamespace)) fail();
}

void CSOAPReader::fail() { error_ = miGetZString(IDS_SOAP_PARSE_PROBLEM); }

CAgg CSOAPReader::readHeader() {
  Content header;
  if (!hasError())
    for (const CAgg& entry : XMLChildElements(XMLChild(envelope_, "Header"))) processNode(entry, header);
  return std::move(header.value);
}

CAgg CSOAPReader::readBody(CPartResolver* attachments) {
  if (hasError()) return {};
  Content body;
  for (const CAgg& element : XMLChildElements(XMLChild(envelope_, "Body"))) {
    // Elements after a fault are not read. The fault's own parts go to the fault members and not
    // into the body.
    if (processFault(element)) break;
    processNode(element, body);
  }
  bindReferences(body.value, attachments, 0);
  return hasError() ? CAgg() : std::move(body.value);
}

// Finds a fault by the names of SOAP 1.1, which are in small letters, and by those of 1.2.
bool CSOAPReader::processFault(const CAgg& element) {
  if (XMLName(element) != "Fault") return false;
  hasFault_ = true;
  Content detail;
  for (const CAgg& part : XMLChildElements(element)) {
    const CEStr name = XMLName(part);
    // Role wins over Node in either order: it overwrites an earlier Node, and a later Node finds
    // faultActor_ filled.
    if (name == "faultstring")
      faultString_ = XMLValue(part);
    else if (name == "Reason")
      faultString_ = XMLValue(XMLChild(part, "Text"));
    else if (name == "faultcode")
      faultCode_ = XMLValue(part);
    else if (name == "Code")
      faultCode_ = XMLValue(XMLChild(part, "Value"));
    else if (name == "faultactor" || name == "Role" || (name == "Node" && faultActor_.isEmpty()))
      faultActor_ = XMLValue(part);
    else if (name == "detail" || name == "Detail")
      processNode(part, detail);
  }
  faultDetail_ = std::move(detail.value);
  return true;
}

void CSOAPReader::bindReferences(CAgg& value, CPartResolver* attachments, int depth) {
  // The depth counts nested values and followed references alike, so a long chain of references
  // ends here too. After a failure each level returns at once.
  if (depth > CAgg::kDeepest) fail();
  if (hasError()) return;
  if (value.getType() == CAgg::kMap && value.has(kReference))
    return bindReference(value, std::as_const(value)[kReference].toEStr().utf8(), attachments, depth);
  forEachValue(value, [&](CAgg& inner) { bindReferences(inner, attachments, depth + 1); });
}

// The reference is a copy, because value, where it stood, gets overwritten. An unknown id or a
// missing attachment leaves value as it was.
void CSOAPReader::bindReference(CAgg& value, std::string reference, CPartResolver* attachments, int depth) {
  constexpr std::string_view kAttachment = "cid:";
  if (reference.starts_with('#')) {
    // Holds the ids that are being bound around this value. If a contains a reference to b and b
    // one to a, the inner a becomes empty. Two references side by side both get the value, since
    // the id is erased in between.
    const auto [id, isNew] = idsInProgress_.insert(reference.substr(1));
    if (!isNew) {  // it lies in itself
      value = CAgg();
      return;
    }
    if (std::optional<CAgg> found = resolvePartName(*id)) {
      value = *std::move(found);
      bindReferences(value, attachments, depth + 1);
    }
    idsInProgress_.erase(id);
  } else if (attachments && reference.starts_with(kAttachment)) {
    const CEStr name = "<" + reference.substr(kAttachment.size()) + ">";
    if (HSStream part = attachments->hasPart(name) ? attachments->getPart(name) : nullptr) value = CAgg(part, true);
  }
}

// --- Encoded ---

CEncodedSOAPReader::CEncodedSOAPReader(CAgg envelope) : CSOAPReader(std::move(envelope)) { noteIds(envelope_); }

// Answers the weight of the element where it stands: one with an id is only a reference there.
int64_t CEncodedSOAPReader::noteIds(const CAgg& element) {
  constexpr int64_t kBytesOfANode = 64;
  // One for the element and one for each full 64 bytes of its key and href together. A key of 10
  // bytes with a text of 640 weighs 1 + 0 + 10 = 11.
  int64_t weight = 1 + int64_t(keyOf(element, "").bytes().size() + hrefOf(element).bytes().size()) / kBytesOfANode;
  for (const CAgg& child : XMLChildren(element)) {
    const CEStr* text = child[text_K].getIf<CAgg::kEStr>();
    weight += text ? int64_t(text->bytes().size()) / kBytesOfANode : noteIds(child);
  }
  const CEStr id = idOf(element);
  if (id.isEmpty()) return weight;
  // Points into envelope_, which must stay unchanged while the reader is in use. Children are
  // noted first, so of several elements with the same id the one that ends last is kept.
  idTable_[id.utf8()] = {&element, weight};
  // With a weight of 11 and three references, 11 are added here and resolvePartName takes 33, so
  // 22 come off the initial allowance.
  nodesLeft_ += weight;  // its first use is no copy
  return 1 + int64_t(id.bytes().size()) / kBytesOfANode;
}

void CEncodedSOAPReader::processNode(const CAgg& element, Content& out) {
  const CEStr key = keyOf(element, ":"), id = idOf(element);
  if (id.isEmpty()) return out.add(key, valueOf(element));
  const bool isItem = out.value.getType() == CAgg::kVector;  // an array has no other elements
  // Without a root attribute an element counts as a root. In an array even one that is no root is
  // kept, as its place counts.
  if (isItem || XMLAttribute(element, kSOAP11EncodingNamespace, "root") != "0")
    return out.add(key, referenceTo("#" + id));
  // An element that is no root is there only to be referred to, and is no value by itself.
  if (!out.value.has(key)) out.add(key, {});
}

// The element is read anew for each reference, so that each has streams of its own.
std::optional<CAgg> CEncodedSOAPReader::resolvePartName(const std::string& id) {
  const auto found = idTable_.find(id);
  if (found == idTable_.end()) return std::nullopt;
  // Paid before the element is read, so that copying stops as soon as the allowance is used up.
  nodesLeft_ -= found->second.weight;
  if (nodesLeft_ < 0) fail();
  return hasError() ? CAgg() : valueOf(*found->second.element);
}

CAgg CEncodedSOAPReader::valueOf(const CAgg& element) {
  if (const CEStr href = hrefOf(element); !href.isEmpty()) return referenceTo(href);
  const CEStr type = getType(element);
  Content content;
  // Set before the children are read, so that Content::add drops the keys from the first item on:
  // one item gives [1] instead of {item: 1}, and none gives an empty array.
  if (type == "Array") content.value = CAgg::Vector();
  for (const CAgg& child : XMLChildren(element))
    if (XMLIsElement(child))
      processNode(child, content);
    else
      content.value = typed(child[text_K].toEStr(), type);
  return std::move(content.value);
}

// --- Literal ---

void CLiteralSOAPReader::processNode(const CAgg& element, Content& out) {
  // The first two ways replace the value, so of several elements the last one remains. The third
  // collects them all.
  if (asXML_)
    out.value = CAgg(CAgg2XML::openStream(PrepareParsedXML(element)), true);
  else if (xmlMessage_)
    out.value = CAgg::Vector(1, messageItem(element));
  else
    processSubNode(element, out);
}

// Reads the children first and then adds the result under the joined name: an element a with two
// children b, 1 and 2, becomes {a: [1, 2]}.
void CLiteralSOAPReader::processSubNode(const CAgg& element, Content& out) {
  Content content;
  for (const CAgg& child : XMLChildren(element))
    if (XMLIsElement(child))
      processSubNode(child, content);
    else
      content.value = child[text_K];
  out.add(keyOf(element, ""), std::move(content.value));
}
