/*
 * Carries out SOAP calls for other plug-ins with the request records that script calls use too.
 * The caller's cabinet becomes the body of a record, which is either processed at once or given to
 * a handler that reports to a procedure.
 */
#include "plugin/net/soap/SOAPTable.h"

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/net/soap/CAsyncRequestHandler.h"

namespace {

// Encoding is always on here, while a script can turn it off with bEncoded.
CAgg recordOf(const char* url, HSCabinet request) {
  CAgg body = HSCab2CAgg(request);
  body.toMap();
  return CAgg::HSAtomMap{{URL_K, url}, {request_K, std::move(body)}, {encoded_K, true}};
}

}  // namespace

// A failed request gives a cabinet as well: what came back then stands under the single key
// "error".
HSCabinet CSOAPRequest(const char* url, HSCabinet request) {
  CAgg record = recordOf(url, request);
  const bool isDone = processRequest(record);
  CAgg response = std::move(record[response_K]);
  return CAgg2HSCab(isDone ? std::move(response) : CAgg::Map{{"error", std::move(response)}}).release();
}

void CSOAPAsyncRequest(const char* url, HSCabinet request, SOAP::ResponseProcedure* procedure, void* clientData) {
  CUnderWay::make<CProcRequestHandler>(recordOf(url, request), procedure, clientData).startRequest();
}

HSText CSOAPEncodeString(HSText text) { return CHSText(HSCabEncodeName(CEStr(text))).release(); }

HSText CSOAPDecodeString(HSText key) { return CHSText(HSCabDecodeName(CHSText(key).utf8()).utf16()).release(); }
