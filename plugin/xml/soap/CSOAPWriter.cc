#include "plugin/xml/soap/CSOAPWriter.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/miTime.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/xml/CAgg2XML.h"
#include "plugin/xml/CFilter.h"
#include "plugin/xml/EntityEncode.h"
#include "plugin/xml/XMLNamespaces.h"
#include "resources/strings/soap.h"

namespace {

constexpr int32_t kErrorInRequest = -1;

bool isMap(const CAgg& value) { return value.getType() == CAgg::kMap || value.getType() == CAgg::kHSAtomMap; }

// The shortest text that reads back as the same number.
std::string textOfNumber(double number) {
  if (std::isnan(number)) return "NaN";
  if (std::isinf(number)) return number < 0 ? "-INF" : "INF";
  char text[32];
  return {text, std::to_chars(text, std::end(text), number).ptr};
}

CEStr textOf(const CAgg& value) {
  if (const double* number = value.getIf<CAgg::kDouble>()) return textOfNumber(*number);
  if (const HSTimeRec* time = value.getIf<CAgg::kHSTimeRec>()) return getHTTPDateString(*time);
  return value.toEStr();
}

// The type of a value, such as "xsd:string"; empty for a kind without one. For a map it is what its author says.
CEStr getSOAPType(const CAgg& value) {
  switch (value.getType()) {
    case CAgg::kEStr:
      return "xsd:string";
    case CAgg::kHSInt32:
      return "xsd:int";
    case CAgg::kHSBool:
      return "xsd:boolean";
    case CAgg::kDouble:
      return "xsd:float";
    case CAgg::kHSTimeRec:
      return "xsd:dateTime";
    case CAgg::kVector:
      return "SOAP-ENC:Array";
    case CAgg::kHSStm:
      return "SOAP-ENC:base64";
    default:
      return isMap(value) ? value["soapType"].toEStr() : "";
  }
}

}  // namespace

// --- What the styles share ---

HSStream CSOAPWriter::writeMessage() {
  CAgg tree;
  CXMLElement envelope(tree);
  envelope.setName("SOAP-ENV:Envelope");
  envelope.setAttribute("xmlns:SOAP-ENV",
                        version_ == SOAPVersion::k12 ? kSOAP12EnvelopeNamespace : kSOAP11EnvelopeNamespace);
  envelope.setAttribute("xmlns:xsi", kSchemaInstanceNamespace);
  envelope.setAttribute("xmlns:xsd", kSchemaNamespace);
  declareNamespaces(envelope);
  if (header_.getType() != CAgg::kVoid) writeNode(header_, envelope.addElement("SOAP-ENV:Header"), {0, true});
  writeNode(body_, envelope.addElement("SOAP-ENV:Body"), {0, false});
  return CAgg2XML::openStream(std::move(tree));
}

void CSOAPWriter::fail(StrIDS text) {
  errorText_ = miGetZString(text);
  raiseHostError(kErrorInRequest);
}

CEStr CSOAPWriter::textIn(const CAgg& value, StrIDS ifNoText) {
  if (value.getType() != CAgg::kEStr) fail(ifNoText);
  return value.toEStr();
}

CEStr CSOAPWriter::withPrefix(CXMLElement element, const CEStr& name) {
  const auto [local, uri] = ParseQName(name);
  if (uri == "xsd" || uri == "xsi") return name;
  if (uri.isEmpty()) return local;
  const std::string prefix = "ns" + std::to_string(nextPrefix_++);
  element.setAttribute("xmlns:" + prefix, EscapeAttributeKeepingReferences(uri));
  return CEStr(prefix + ":") + local;
}

void CSOAPWriter::applyQName(CAgg& map, CXMLElement element) {
  if (!map.has("soapQName")) return;
  const bool wasVector = map["soapQName"].getType() == CAgg::kVector;
  CAgg::Vector& parts = map["soapQName"].toVector();
  if (parts.size() < 2 || (!wasVector && parts.size() > 2)) fail(IDS_SOAP_QNAME_NOT_VECTOR);
  setName(element, parts[0].toEStr() + ":" + parts[1].toEStr());
}

void CSOAPWriter::addHeader(const CAgg& map, CXMLElement element, Place place) {
  if (!place.isInHeader) return;
  if (map.has("soapActor")) {
    if (place.depth != 1) fail(IDS_SOAP_ACTOR_BAD_POSITION);
    const CEStr actor = textIn(map["soapActor"], IDS_SOAP_ACTOR_NOT_STRING);
    if (actor.isEmpty()) fail(IDS_SOAP_ACTOR_EMPTY);
    element.setAttribute("SOAP-ENV:actor", EscapeAttributeKeepingReferences(actor));
  }
  if (map.has("soapMustUnderstand")) {
    if (place.depth != 1) fail(IDS_SOAP_MUST_UNDERSTAND_BAD_POSITION);
    const bool* must = map["soapMustUnderstand"].getIf<CAgg::kHSBool>();
    if (!must) fail(IDS_SOAP_MUST_UNDERSTAND_NOT_BOOL);
    if (*must) element.setAttribute("SOAP-ENV:mustUnderstand", "1");
  }
}

void CSOAPWriter::writeItems(CAgg::Vector& items, CXMLElement element, Place place) {
  for (CAgg& item : items) writeNode(item, element.addElement("item"), place.inside());
}

void CSOAPWriter::writeScalar(const CAgg& value, CXMLElement element) {
  if (value.getType() != CAgg::kHSStm) {
    element.addText(textOf(value), true);
  } else if (CAgg source = value; source.toHSStm()) {
    CAgg& text = element.addText({EncodeHSStmRd(source.toHSStm(), FilterEncoding::kBase64, false), true}, false);
    text["source"] = std::move(source);  // keeps the stream open as long as the message
  }
}

bool CSOAPWriter::isMember(const CEStr& key, Place place) {
  for (const char* reserved :
       {"soapName", "soapQName", "soapType", "soapValue", "soapHREF", "soapAttributes", "soapParameterOrder"})
    if (key.bytes() == reserved) return false;
  return !place.isInHeader || (key != "soapActor" && key != "soapMustUnderstand");
}

// --- Encoded ---

const char* CEncodedSOAPWriter::encodingNamespace() const {
  return version_ == SOAPVersion::k12 ? kSOAP12EncodingNamespace : kSOAP11EncodingNamespace;
}

void CEncodedSOAPWriter::declareNamespaces(CXMLElement envelope) {
  envelope.setAttribute("xmlns:SOAP-ENC", encodingNamespace());
}

void CEncodedSOAPWriter::writeNode(CAgg& value, CXMLElement element, Place place) {
  if (isMap(value)) return writeMap(value, element, place);
  if (value.getType() == CAgg::kVoid) return element.setAttribute("xsi:nil", "true");
  if (CAgg::Vector* items = value.getIf<CAgg::kVector>()) {
    setArrayType(element, *items);
    return writeItems(*items, element, place);
  }
  setTypeInfo(element, getSOAPType(value));
  writeScalar(value, element);
}

void CEncodedSOAPWriter::setTypeInfo(CXMLElement element, const CEStr& type) {
  if (!type.isEmpty()) element.setAttribute("xsi:type", EscapeAttributeKeepingReferences(type));
}

// Sets the attributes that tell the type of an array. The blank in front of their names sorts them before all others.
void CEncodedSOAPWriter::setArrayType(CXMLElement element, const CAgg::Vector& items) {
  const auto isLikeFirst = [&](const CAgg& item) { return item.getType() == items.front().getType(); };
  CEStr type = !items.empty() && std::ranges::all_of(items, isLikeFirst) ? getSOAPType(items.front()) : "";
  if (type.isEmpty())
    type = "xsd:ur-type";
  else if (isMap(items.front()))
    type = EscapeAttributeKeepingReferences(withPrefix(element, type));
  element.setAttribute(" xsi:type", "SOAP-ENC:Array");
  if (version_ == SOAPVersion::k11)
    return element.setAttribute(" SOAP-ENC:arrayType", type + "[" + CEStr(items.size()) + "]");
  element.setAttribute(" SOAP-ENC:itemType", type);
  element.setAttribute(" SOAP-ENC:arraySize", CEStr(items.size()));
}

void CEncodedSOAPWriter::writeMap(CAgg& map, CXMLElement element, Place place) {
  CAgg::Map& entries = map.toMap();
  if (map.has("soapName")) setName(element, textIn(map["soapName"], IDS_SOAP_NAME_NOT_STRING));
  applyQName(map, element);
  addHeader(map, element, place);
  if (map.has("soapType")) setTypeInfo(element, withPrefix(element, textIn(map["soapType"], IDS_SOAP_TYPE_NOT_STRING)));
  if (map.has("soapValue")) {
    const CAgg& content = map["soapValue"];
    if (content.getType() != CAgg::kEStr && content.getType() != CAgg::kHSStm) fail(IDS_SOAP_VALUE_BAD_TYPE);
    element.addText(content, false);
    return;
  }
  if (map.has("soapHREF"))
    return element.setAttribute("href",
                                EscapeAttributeKeepingReferences(textIn(map["soapHREF"], IDS_SOAP_HREF_NOT_STRING)));

  const auto writeMember = [&](const CEStr& key, CAgg& value) {
    if (!isMember(key, place)) return;
    CXMLElement child = element.addElement("");
    if (place.depth == 0) child.setAttribute("SOAP-ENV:encodingStyle", encodingNamespace());
    setName(child, key);
    writeNode(value, child, place.inside());
  };
  // The order is that of the call's parameters, and says nothing about the entries of the header.
  if (place.depth == 1 && !place.isInHeader && !parameterOrder_.empty()) {
    for (const CAgg& name : parameterOrder_)
      if (const auto entry = entries.find(name.toEStr()); entry != entries.end())
        writeMember(entry->first, entry->second);
  } else {
    for (auto& [key, value] : entries) writeMember(key, value);
  }
}

// --- Literal ---

void CLiteralSOAPWriter::writeNode(CAgg& value, CXMLElement element, Place place) {
  if (isMap(value)) return writeMap(value, element, place);
  if (CAgg::Vector* items = value.getIf<CAgg::kVector>()) return writeItems(*items, element, place);
  if (!getSOAPType(value).isEmpty()) writeScalar(value, element);
}

void CLiteralSOAPWriter::writeMap(CAgg& map, CXMLElement element, Place place) {
  CAgg::Map& entries = map.toMap();
  if (map.has("soapName")) setName(element, map["soapName"].toEStr());
  applyQName(map, element);
  addHeader(map, element, place);
  if (map.has("soapAttributes"))
    for (const auto& [name, value] : map["soapAttributes"].toMap())
      element.setAttribute(name, EscapeAttributeKeepingReferences(textOf(value)));
  if (map.has("soapValue")) {
    CAgg& content = map["soapValue"];
    if (CAgg::Vector* items = content.getIf<CAgg::kVector>()) return writeItems(*items, element, place);
    if (content.getType() != CAgg::kHSStm) content = textOf(content);
    if (content.getType() == CAgg::kHSStm || !content.toEStr().isEmpty()) element.addText(content, false);
    return;
  }
  if (map.has("soapHREF")) {
    element.setAttribute("href", EscapeAttributeKeepingReferences(textIn(map["soapHREF"], IDS_SOAP_HREF_NOT_STRING)));
    return setName(element, CEStr(kBinaryInclusionNamespace) + ":Inclusion");
  }
  for (auto& [key, value] : entries) {
    if (!isMember(key, place)) continue;
    CXMLElement child = element.addElement("");
    setName(child, key);
    if (place.depth == 0 && !defaultNS_.isEmpty())
      child.setAttribute("xmlns", EscapeAttributeKeepingReferences(defaultNS_));
    writeNode(value, child, place.inside());
  }
}

// --- Raw ---

HSStream CRawBinaryWriter::writeMessage() {
  return NewReadStream([body = body_](char* buffer, int32_t size) mutable {
    return body.toHSStm() ? HavrSupport::readStream(buffer, 1, size, body.toHSStm()) : 0;
  });
}
