// Makes values of a SOAP reply that CXML2CAgg has read: its header, its body, or its fault.
//
//   CEncodedSOAPReader reader(std::move(tree));
//   CAgg result = reader.readBody(nullptr);
//   if (reader.hasError() || reader.hasFault()) ...
//
// An element with children is a map by their names. When its only name repeats it is a vector of their values
// instead; when one of several names repeats, that entry is. A reference that leads nowhere stays a map with the one
// entry "soap_href_id".
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "plugin/core/values/CAgg.h"
#include "plugin/xml/soap/CPartResolver.h"
#include "plugin/xml/soap/CSOAPWriter.h"

class CSOAPReader {
 public:
  explicit CSOAPReader(CAgg envelope);
  virtual ~CSOAPReader() = default;
  CSOAPReader(const CSOAPReader&) = delete;
  CSOAPReader& operator=(const CSOAPReader&) = delete;

  // Only for the literal style. As XML, the result is a stream with the text of the last element. As a message, it is
  // a vector of items with "soapName", "soapQName", "soapAttributes" and "soapValue".
  void setAsXML(bool on) { asXML_ = on; }
  void setXMLMessage(bool on) { xmlMessage_ = on; }

  CAgg readHeader();
  CAgg readBody(CPartResolver* attachments);  // null when there are none

  SOAPVersion getSOAPVersion() const { return version_; }

  // What the service says has gone wrong; known after readBody.
  bool hasFault() const { return hasFault_; }
  const CEStr& getFaultString() const { return faultString_; }
  const CEStr& getFaultActor() const { return faultActor_; }
  const CEStr& getFaultCode() const { return faultCode_; }
  const CAgg& getFaultDetail() const { return faultDetail_; }

  // True when the reply is no SOAP envelope, or its references unfold without measure.
  bool hasError() const { return !error_.isEmpty(); }
  const CEStr& getError() const { return error_; }
  int32_t getErrorCode() const { return 0; }

 protected:
  // The value of an element while its children come in.
  class Content {
   public:
    void add(const CEStr& key, CAgg member);
    CAgg value;

   private:
    std::set<CEStr, CEStrLessNumbersFirst> repeated_;
  };

  virtual void processNode(const CAgg& element, Content& out) = 0;
  // The value of the element with that id; nothing when there is none.
  virtual std::optional<CAgg> resolvePartName(const std::string& id) { return std::nullopt; }
  void fail();

  const CAgg envelope_;
  bool asXML_ = false, xmlMessage_ = false;

 private:
  bool processFault(const CAgg& element);
  void bindReferences(CAgg& value, CPartResolver* attachments, int depth);
  void bindReference(CAgg& value, std::string reference, CPartResolver* attachments, int depth);

  SOAPVersion version_ = SOAPVersion::k11;
  CEStr error_ = "";
  bool hasFault_ = false;
  CEStr faultString_ = "", faultActor_ = "", faultCode_ = "";
  CAgg faultDetail_;
  std::set<std::string> idsInProgress_;
};

// Keys are "URI:name". Texts become what their xsi:type says, and references what they refer to.
class CEncodedSOAPReader : public CSOAPReader {
 public:
  explicit CEncodedSOAPReader(CAgg envelope);

 private:
  struct Identified {
    const CAgg* element;
    int64_t weight;  // how many nodes a copy of it costs
  };

  int64_t noteIds(const CAgg& element);
  void processNode(const CAgg& element, Content& out) override;
  std::optional<CAgg> resolvePartName(const std::string& id) override;
  CAgg valueOf(const CAgg& element);

  std::map<std::string, Identified> idTable_;
  int64_t nodesLeft_ = 1'000'000;  // for copies
};

// Keys are URI and name with nothing between them. Texts stay texts.
class CLiteralSOAPReader : public CSOAPReader {
 public:
  using CSOAPReader::CSOAPReader;

 private:
  void processNode(const CAgg& element, Content& out) override;
  static void processSubNode(const CAgg& element, Content& out);
};
