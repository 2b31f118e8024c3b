// Plain requests in one call, for those who want nothing but the bytes of the reply.
//
// All answer false when the request cannot be made. Those that wait answer what the procedure said last.
#pragma once

#include "plugin/core/values/CAgg.h"
#include "plugin/net/http/CHTTPFile.h"

// Called like a ContentProcedure, and with the status of the reply.
using QueryProcedure = std::function<bool(int32_t status, std::string_view bytes, int32_t error)>;

// These tell the server the user's language, and the headers of the map.
bool syncHttpQuery(const HTTPClient& client, const std::string& url, const std::string& verb,
                   const QueryProcedure& procedure, const CAgg::Map& headers = {});
bool simpleAsyncRequest(const HTTPClient& client, const std::string& url, const std::string& verb, HSStream body,
                        QueryProcedure procedure, const CAgg::Map& headers = {});
inline bool asyncHttpQuery(const HTTPClient& client, const std::string& url, const std::string& verb,
                           QueryProcedure procedure, const CAgg::Map& headers = {}) {
  return simpleAsyncRequest(client, url, verb, nullptr, std::move(procedure), headers);
}
inline bool simpleGet(const HTTPClient& client, const std::string& url, const QueryProcedure& procedure,
                      const CAgg::Map& headers = {}) {
  return syncHttpQuery(client, url, "GET", procedure, headers);
}
inline bool simpleAsyncGet(const HTTPClient& client, const std::string& url, QueryProcedure procedure,
                           const CAgg::Map& headers = {}) {
  return asyncHttpQuery(client, url, "GET", std::move(procedure), headers);
}

// These send XML.
bool simpleAsyncPut(const HTTPClient& client, const std::string& url, HSStream body, QueryProcedure procedure);
bool simpleAsyncPost(const HTTPClient& client, const std::string& url, HSStream body, QueryProcedure procedure,
                     const std::string& soapAction);
bool simplePost(const HTTPClient& client, const std::string& url, HSStream body, const QueryProcedure& procedure,
                const std::string& soapAction);
