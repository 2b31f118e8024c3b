/*
 * An exchange writes the request from the record, sends it, and puts the outcome back into the
 * same record. Both run() and start() go through prepare(), which makes the writer, the reader and
 * the headers. Then finish() judges the transfer, the reply and a possible fault, in that order,
 * and the first failure found is the one reported. Failures are written by fail(), whose false
 * travels up to the caller. The record is held by reference and must outlive the exchange.
 */
#include "plugin/net/soap/CSOAPExchange.h"

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/network.h"

namespace {

constexpr const char *kXMLType = "text/xml; charset=UTF-8", *kBytesType = "application/octet-stream";

// A missing key and an empty text look the same to callers.
std::string textIn(const CAgg& map, HSAtom key) { return map.has(key) ? map[key].toEStr().utf8() : ""; }

// Name and password count only together. With both, the client gets a pointer to the map inside
// the record, so that entry must stay in place while the request runs. Otherwise cookies select
// the client that never logs in: a Username and Cookies without a Password give client 2, and
// nothing at all gives client 0.
HTTPClient selectRequestClient(CAgg& authenticate) {
  if (!textIn(authenticate, Username_K).empty() && !textIn(authenticate, Password_K).empty())
    return {gEFSClientIDs[0], &authenticate};
  return {gEFSClientIDs[textIn(authenticate, Cookies_K).empty() ? 0 : 2]};
}

// Moves the attachments of the tree into the writer, and leaves references. False when there is none.
bool addSwAParts(CAgg& value, CMultipartWriter& writer, const CEStr& name) {
  const CAgg& seen = value;
  // A map that lacks one of the three is searched like any other.
  if (seen.has("soapAttachment") && seen["soapAttachment"].toHSBool() && seen[soapValue_K].getType() == CAgg::kHSStm) {
    // The stream has to reach the writer before its entry is removed. What stays in the tree is a
    // "cid:" reference to the new part.
    value[soapHREF_K] = "cid:" + writer.addPart(name, kBytesType, "binary", seen[soapValue_K]);
    value.remove(soapValue_K);
    return true;
  }
  // The results are joined with |=, which calls the function for every entry. With || the search
  // would stop at the first attachment and leave the others in the tree. Elements of a vector take
  // the name of the vector.
  bool isFound = false;
  if (CAgg::Vector* elements = value.getIf<CAgg::kVector>())
    for (CAgg& element : *elements) isFound |= addSwAParts(element, writer, name);
  else if (value.getType() == CAgg::kMap || value.getType() == CAgg::kHSAtomMap)
    for (auto& [key, entry] : value.toMap()) isFound |= addSwAParts(entry, writer, key);
  return isFound;
}

// A map makes the message multipart even if it is empty. Entries that are not streams are passed
// over.
bool addNamedParts(CAgg& attachments, CMultipartWriter& writer) {
  if (attachments.getType() == CAgg::kVoid) return false;
  for (const auto& [name, stream] : attachments.toMap())
    if (stream.getType() == CAgg::kHSStm) writer.addPart(name, kBytesType, "binary", stream);
  return true;
}

std::unique_ptr<CSOAPWriter> getSOAPWriter(const CAgg& record, bool isRaw) {
  // A raw request gets no header here, because addHeaders() sends the record's header as HTTP
  // headers instead.
  if (isRaw) return std::make_unique<CRawBinaryWriter>(CAgg(), record[request_K]);
  std::unique_ptr<CSOAPWriter> writer;
  if (record[encoded_K].toHSBool())
    writer = std::make_unique<CEncodedSOAPWriter>(record[header_K], record[request_K]);
  else
    writer = std::make_unique<CLiteralSOAPWriter>(record[header_K], record[request_K]);
  if (CAgg order = record[paramOrder_K]; order.getType() != CAgg::kVoid) writer->setParameterOrder(order.toVector());
  writer->setDefaultNS(textIn(record, nameSpace_K));
  // Only the number 1 selects SOAP 1.2, and every other value means 1.1.
  writer->setVersion(record[version_K].toHSInt32() == 1 ? SOAPVersion::k12 : SOAPVersion::k11);
  return writer;
}

std::unique_ptr<CSOAPReader> getSOAPReader(CAgg envelope, bool isEncoded) {
  if (isEncoded) return std::make_unique<CEncodedSOAPReader>(std::move(envelope));
  return std::make_unique<CLiteralSOAPReader>(std::move(envelope));
}

// Differs from MapHTTPError() for three statuses: 404 and 410 say that the service is missing, and
// 407 asks for a login instead of naming the proxy.
CEStr messageOfStatus(int32_t status) {
  if (status == 404 || status == 410) return miGetZString(IDS_SERVICE_MISSING);
  return status == 407 ? MapEFSError(kEFSUnauthorized) : MapHTTPError(status);
}

}  // namespace

bool processRequest(CAgg& record) { return CSOAPExchange(record).run(); }

bool CSOAPExchange::run() {
  // Must be set before a fault can be read, since takeFault() chooses the names of its entries by
  // it.
  isWaitedFor_ = true;
  if (!prepare()) return false;
  if (!std::as_const(record_)[Message_K].toHSBool()) {
    request_.startRequestSync(*writer_, *reader_);
    return finish();
  }
  request_.sendMessage(*writer_);
  // Without an error of the transfer the status is not looked at, as the caller has no interest in
  // the reply. With one, judgeTransfer() answers false and fills the record.
  return request_.getError() == 0 || judgeTransfer();
}

bool CSOAPExchange::start(std::function<void()> whenEnded) {
  // The writer and the reader are members because the transfer goes on using them after this
  // returns.
  return prepare() && (request_.startRequestAsync(*writer_, *reader_, std::move(whenEnded)) || judgeTransfer());
}

bool CSOAPExchange::hasStyle(HSAtom style) const {
  return record_.has(messageStyle_K) && std::as_const(record_)[messageStyle_K].toHSAtom() == style;
}

bool CSOAPExchange::fail(HSAtom type, CAgg error, const CEStr& text) {
  CAgg& response = record_[response_K];
  // Whatever else was there makes room for a map, but entries of an existing map stay. A null text
  // leaves "text" as it was.
  if (response.getType() != CAgg::kMap) response = CAgg::Map();
  response[type_K] = type;
  response[error_K] = std::move(error);
  if (!text.isNull()) response[text_K] = text;
  return false;
}

// --- The request

bool CSOAPExchange::prepare() {
  // Comes first, so that a request that cannot be written fails before the client and the headers
  // are set up.
  if (!writeBody()) return false;
  request_.client = selectRequestClient(record_[authenticate_K]);
  request_.cookies = textIn(record_[authenticate_K], Cookies_K);
  request_.url = textIn(record_, URL_K);
  if (record_.has(Verb_K)) request_.verb = textIn(record_, Verb_K);
  addHeaders();
  if (hasStyle(Raw_K))
    reader_ = std::make_unique<CRawResponseReader>();
  else
    reader_ = std::make_unique<CXMLResponseReader>();
  return true;
}

bool CSOAPExchange::writeBody() {
  const bool isRaw = hasStyle(Raw_K);
  auto parts = std::make_unique<CMultipartWriter>();
  // Has to precede getSOAPWriter(): it replaces the streams in the request by references, and the
  // writer must find those.
  const bool isMultipart = hasStyle(XML_K) ? addNamedParts(record_[attachments_K], *parts)
                                           : !isRaw && addSwAParts(record_[request_K], *parts, nullptr);
  const std::unique_ptr<CSOAPWriter> soap = getSOAPWriter(record_, isRaw);
  HSStream message = nullptr;
  if (!guarded([&] { message = soap->writeMessage(); }))
    return fail(SOAPError_K, soap->getErrorCode(), soap->getError());

  if (isMultipart) {
    // The envelope is added after the attachments, so it has to be named as the part to start
    // with.
    parts->setDefaultPart(parts->addPart(kXMLType, "binary", {message, true}));
    writer_ = std::move(parts);
  } else {
    auto whole = std::make_unique<CSinglePartWriter>();
    // A type in the record wins. Without one, a raw body has an empty type, as nothing is known of
    // its content, and an envelope is XML.
    whole->setContent(record_.has(ContentType_K) || isRaw ? textIn(record_, ContentType_K) : kXMLType,
                      HostStream(message));
    writer_ = std::move(whole);
  }
  return true;
}

void CSOAPExchange::addHeaders() {
  // The header is sent even without an action, then as a pair of quotes with nothing between them.
  if (!hasStyle(Raw_K))
    request_.headers.emplace_back("SOAPAction", '"' + textIn(record_, soapAction_K) + '"');
  else if (const CAgg::Vector* headers = std::as_const(record_)[header_K].getIf<CAgg::kVector>())
    for (const CAgg& header : *headers) request_.headers.emplace_back(textIn(header, name_K), textIn(header, value_K));
}

// --- The reply

// Answers false, with the failure in the record, when there is no reply to look into.
bool CSOAPExchange::judgeTransfer() {
  const int32_t status = request_.getStatus(), error = request_.getError();
  // The status goes before the error, since it says more. Statuses from 500 pass here because
  // their reply may hold a fault, which finish() looks for.
  if (status >= 300 && status <= 499) return fail(NetworkError_K, status, messageOfStatus(status));
  return error == 0 || fail(NetworkError_K, error, MapEFSError(error));
}

// Only a fault says more than the status of a server that has failed.
bool CSOAPExchange::finish() {
  if (!judgeTransfer()) return false;
  const int32_t status = request_.getStatus();
  const bool isRefused = status >= 500;
  if (reader_->hasError() && !isRefused) return fail(SOAPError_K, reader_->getErrorCode(), reader_->getErrorString());
  // Reached with an error only when the server has failed. The void content then skips the
  // envelope, and the status is reported at the end.
  CAgg content = reader_->hasError() ? CAgg() : reader_->getContent();
  if (reader_->getType() == CResponseReader::kXML && content.getType() != CAgg::kVoid) {
    if (!readEnvelope(std::move(content))) return false;
  } else {
    record_[response_K] = std::move(content);
  }
  return !isRefused || fail(NetworkError_K, status, messageOfStatus(status));
}

bool CSOAPExchange::readEnvelope(CAgg envelope) {
  const std::unique_ptr<CSOAPReader> reader = getSOAPReader(std::move(envelope), record_[encoded_K].toHSBool());
  reader->setAsXML(hasStyle(XML_K));
  reader->setXMLMessage(hasStyle(Message_K));
  CPartResolver* const parts = request_.getAttachments();
  record_[header_K] = reader->readHeader();
  record_[response_K] = reader->readBody(parts);
  // After a status of 500 or more, an unreadable envelope counts as no failure here, so that
  // finish() reports the status instead.
  if (reader->hasError()) return request_.getStatus() >= 500 || fail(SOAPError_K, 0, reader->getError());
  if (reader->hasFault()) return takeFault(*reader);
  if (parts && hasStyle(XML_K))
    for (const CEStr& name : parts->getPartNames()) record_[attachments_K][name] = CAgg(parts->getPart(name), true);
  return true;
}

// Callers that wait for the reply know the parts of a fault by other names than those that do not.
bool CSOAPExchange::takeFault(const CSOAPReader& reader) {
  // After run() "error" is the fault's code. After start() it is the fault's string, the same as
  // "text", and the code goes into "faultCode".
  fail(SOAPError_K, isWaitedFor_ ? reader.getFaultCode() : reader.getFaultString(), reader.getFaultString());
  CAgg& response = record_[response_K];
  if (!isWaitedFor_) response["faultCode"] = reader.getFaultCode();
  response[isWaitedFor_ ? "soapActor" : "faultActor"] = reader.getFaultActor();
  response[isWaitedFor_ ? "soapDetail" : "faultDetail"] = reader.getFaultDetail();
  return false;
}
