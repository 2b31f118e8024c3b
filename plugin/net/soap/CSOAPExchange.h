// One call of a web service, from the record that describes it to the outcome in that record.
//
//   CAgg record = CAgg::HSAtomMap{{URL_K, url}, {request_K, body}, {encoded_K, true}};
//   if (!processRequest(record)) tell(record[response_K][text_K]);
//
// The record has "URL", "request", and if wanted:
//   messageStyle   "Raw": request and response are streams, and "header" is a vector of {name, value} for HTTP;
//                  "XML": the response is a stream of XML, and "attachments" go both ways as a map of streams;
//                  "Message": the response is a vector of items. Otherwise it is made of plain values
//   encoded, version, header, paramOrder, nameSpace   see CSOAPWriter.h; "header" becomes that of the reply
//   Verb, soapAction, ContentType, authenticate {Username, Password, Cookies}
//   Message        true: the reply is of no interest
// In "request", a map with "soapAttachment" true and a stream as "soapValue" travels as an attachment.
//
// After a failure "response" has "type" ("NetworkError" or "SOAPError"), "error" and "text".
#pragma once

#include "plugin/net/http/CHTTPRequest.h"
#include "plugin/xml/soap/CSOAPReader.h"

// Waits for the reply. False for a failure; nothing is raised.
bool processRequest(CAgg& record);

class CSOAPExchange {
 public:
  explicit CSOAPExchange(CAgg& record) : record_(record) {}

  bool run();

  // False when it cannot start: then the record has the failure. Else call finish() some time after the function was.
  bool start(std::function<void()> whenEnded);
  bool finish();
  int64_t getReadingTime() const { return request_.getReadingTime(); }

 private:
  bool prepare();
  bool writeBody();
  void addHeaders();
  bool judgeTransfer();
  bool readEnvelope(CAgg envelope);
  bool takeFault(const CSOAPReader& reader);
  bool fail(HSAtom type, CAgg error, const CEStr& text);
  bool hasStyle(HSAtom style) const;

  CAgg& record_;
  bool isWaitedFor_ = false;
  std::unique_ptr<CRequestWriter> writer_;
  std::unique_ptr<CResponseReader> reader_;
  CHTTPRequest request_;
};
