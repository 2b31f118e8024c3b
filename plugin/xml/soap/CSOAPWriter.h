// Writes a SOAP request from two values, its header (void for none) and its body.
//
//   CEncodedSOAPWriter writer({}, CAgg::Map{{"urn:shop:order", CAgg::Map{{"count", 3}}}});
//   HostStream message(writer.writeMessage());
//
// A map is an element with a child for each key; a name is plain, or "URI:local". Some keys say something else:
//   soapName, soapQName [URI, local]   another name for the element
//   soapType                           its type (encoded style)
//   soapAttributes                     its attributes (literal style)
//   soapValue                          all its content, as ready XML
//   soapHREF                           it only refers to something
//   soapActor, soapMustUnderstand      of an entry of the header
#pragma once

#include <vector>

#include "plugin/xml/CXMLElement.h"
#include "resources/StrIDS.h"

enum class SOAPVersion { k11 = 0, k12 = 1 };

class CSOAPWriter {
 public:
  enum Type { kRawBinary = 0, kEncoded = 1, kLiteral = 2 };

  CSOAPWriter(CAgg header, CAgg body) : header_(std::move(header)), body_(std::move(body)) {}
  virtual ~CSOAPWriter() = default;

  virtual Type getType() const = 0;
  // Parameters that the list does not name are not written. Only for the encoded style.
  virtual void setParameterOrder(const CAgg::Vector& names) {}
  virtual void setDefaultNS(const CEStr& uri) {}  // only for the literal style
  void setVersion(SOAPVersion version) { version_ = version; }

  // A new read stream, which may outlive the writer. For a wrong request it raises -1, and getError tells why.
  virtual HSStream writeMessage();

  bool hasError() const { return !errorText_.isEmpty(); }
  const CEStr& getError() const { return errorText_; }
  int32_t getErrorCode() const { return 0; }

 protected:
  struct Place {
    int depth;  // 0 for what Header and Body hold
    bool isInHeader;
    Place inside() const { return {depth + 1, isInHeader}; }
  };
  virtual void writeNode(CAgg& value, CXMLElement element, Place place) {}
  virtual void declareNamespaces(CXMLElement envelope) {}

  [[noreturn]] void fail(StrIDS text);
  CEStr textIn(const CAgg& value, StrIDS ifNoText);
  // The name as it can stand in the element: a URI in it becomes a new prefix, which is declared there.
  CEStr withPrefix(CXMLElement element, const CEStr& name);
  void setName(CXMLElement element, const CEStr& name) { element.setName(withPrefix(element, name)); }
  void applyQName(CAgg& map, CXMLElement element);
  void addHeader(const CAgg& map, CXMLElement element, Place place);
  void writeItems(CAgg::Vector& items, CXMLElement element, Place place);
  static void writeScalar(const CAgg& value, CXMLElement element);  // a stream too
  static bool isMember(const CEStr& key, Place place);

  CAgg header_, body_;
  SOAPVersion version_ = SOAPVersion::k11;

 private:
  int nextPrefix_ = 0;
  CEStr errorText_;
};

// Every value with its type.
class CEncodedSOAPWriter : public CSOAPWriter {
 public:
  using CSOAPWriter::CSOAPWriter;
  Type getType() const override { return kEncoded; }
  void setParameterOrder(const CAgg::Vector& names) override { parameterOrder_ = names; }

 private:
  void declareNamespaces(CXMLElement envelope) override;
  void writeNode(CAgg& value, CXMLElement element, Place place) override;
  void writeMap(CAgg& map, CXMLElement element, Place place);
  void setTypeInfo(CXMLElement element, const CEStr& type);
  void setArrayType(CXMLElement element, const CAgg::Vector& items);
  const char* encodingNamespace() const;

  CAgg::Vector parameterOrder_;
};

// Elements and text only.
class CLiteralSOAPWriter : public CSOAPWriter {
 public:
  using CSOAPWriter::CSOAPWriter;
  Type getType() const override { return kLiteral; }
  void setDefaultNS(const CEStr& uri) override { defaultNS_ = uri; }

 private:
  void writeNode(CAgg& value, CXMLElement element, Place place) override;
  void writeMap(CAgg& map, CXMLElement element, Place place);

  CEStr defaultNS_;
};

// No envelope: the body is a stream, and goes out as it is.
class CRawBinaryWriter : public CSOAPWriter {
 public:
  using CSOAPWriter::CSOAPWriter;
  Type getType() const override { return kRawBinary; }
  HSStream writeMessage() override;
};
