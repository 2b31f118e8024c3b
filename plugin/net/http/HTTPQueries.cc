/*
 * Each query builds a CHTTPFile, has compose() set its headers and body, and hands the bytes of
 * the reply to the caller's procedure. Queries that wait keep the file on the stack until
 * waitFor() is done, while the others put it into an AsyncQuery, which lasts until it calls end().
 * Both kinds share compose(), so they fail alike before anything is read.
 */
#include "plugin/net/http/HTTPQueries.h"

#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/net/http/CUnderWay.h"

namespace {

CAgg::Map withLanguage(CAgg::Map headers) {
  // An "Accept-Language" of the caller's own gives way to the user's language. If the viewer names
  // no language, the caller's headers go out unchanged.
  if (HVAcceptedLanguage accepted; HavrView::acceptedLanguage(&accepted))
    headers["Accept-Language"] = static_cast<const char*>(accepted.language);
  return headers;
}

CAgg::Map headersOfCall(const std::string& soapAction) {
  return {{"Content-Type", "text/xml"}, {"SOAPAction", '"' + soapAction + '"'}};
}

bool compose(CHTTPFile& file, const CAgg::Map& headers, HSStream body) {
  if (!file) return false;
  for (const auto& [name, value] : headers) file.setHeader(name.utf8(), value.toEStr().utf8());
  return file.writeBody(body);
}

bool waitFor(CHTTPFile& file, const QueryProcedure& procedure) {
  return file.readResponseSync(
      [&](std::string_view bytes, int32_t error) { return procedure(file.status(), bytes, error); });
}

// Owns the file for as long as the reply comes in. Each path that stops reading calls end(), and
// nothing of the object is used after that.
struct AsyncQuery : CUnderWay {
  AsyncQuery(const HTTPClient& client, const std::string& url, const std::string& verb) : file(client, url, verb) {}

  bool start(const CAgg::Map& headers, HSStream body, QueryProcedure procedure) {
    const bool isComposed = compose(file, headers, body);
    if (!isComposed) {
      end();
      return false;
    }
    file.startAsyncRead([this, procedure = std::move(procedure)](std::string_view bytes, int32_t error) {
      bool goesOn = false;
      // The procedure runs before the test for emptiness, so it also sees the empty piece that
      // ends the query. If it raises, goesOn stays false and the query ends too. The answer is a
      // local because end() comes before the return.
      guarded([&] { goesOn = procedure(file.status(), bytes, error) && !bytes.empty(); });
      if (!goesOn) end();
      return goesOn;
    });
    return true;
  }

  CHTTPFile file;
};

}  // namespace

bool syncHttpQuery(const HTTPClient& client, const std::string& url, const std::string& verb,
                   const QueryProcedure& procedure, const CAgg::Map& headers) {
  CHTTPFile file(client, url, verb);
  return compose(file, withLanguage(headers), nullptr) && waitFor(file, procedure);
}

bool simpleAsyncRequest(const HTTPClient& client, const std::string& url, const std::string& verb, HSStream body,
                        QueryProcedure procedure, const CAgg::Map& headers) {
  return CUnderWay::make<AsyncQuery>(client, url, verb).start(withLanguage(headers), body, std::move(procedure));
}

bool simpleAsyncPut(const HTTPClient& client, const std::string& url, HSStream body, QueryProcedure procedure) {
  return CUnderWay::make<AsyncQuery>(client, url, "PUT")
      .start({{"Content-Type", "text/xml"}}, body, std::move(procedure));
}

bool simpleAsyncPost(const HTTPClient& client, const std::string& url, HSStream body, QueryProcedure procedure,
                     const std::string& soapAction) {
  return CUnderWay::make<AsyncQuery>(client, url, "").start(headersOfCall(soapAction), body, std::move(procedure));
}

bool simplePost(const HTTPClient& client, const std::string& url, HSStream body, const QueryProcedure& procedure,
                const std::string& soapAction) {
  CHTTPFile file(client, url, "");
  file.dumpIfEnabled();
  return compose(file, headersOfCall(soapAction), body) && waitFor(file, procedure);
}
