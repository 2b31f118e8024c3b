// The methods with which scripts reach servers, and the checks that all of them make first.
#pragma once

#include <functional>
#include <string>

#include "host/api/QSHFT.h"
#include "plugin/core/values/CAgg.h"

QSHFT::Method SOAPRequestMethod;   // SOAP.request
QSHFT::Method SOAPResponseMethod;  // SOAP.response
QSHFT::Method HTTPRequestMethod;   // Net.HTTP.request

// A native method that is running. Its functions that answer false have raised the script's error.
struct NetMethodCall {
  QSObject object;
  const char* name;
  QSArguments arguments;
  QSValue result;

  bool parse(const QSParameter* parameters) const;
  bool refuse(QSErrorNumber number, const char* why = nullptr) const;

  QSContext context() const { return QSHFT::contextOfValue(result); }
  PDDoc document() const;  // the one whose script calls; null for none
  // True for an http or https URL that the calling script may reach. The user may be asked.
  bool mayReach(const std::string& url) const;
};

// What SOAP.request takes, for those who make such a call without a script's arguments.
struct SOAPCallArguments {
  std::string url;
  CAgg request;
  std::string action, nameSpace, version = "1.1", responseStyle, contentType;
  const char* requestStyle = nullptr;
  bool isEncoded = true, isOneWay = false;
  QSObject async = nullptr, requestHeader = nullptr, responseHeader = nullptr, authenticate = nullptr;
  std::function<CAgg(CAgg response)> answer = [](CAgg response) { return response; };  // what the script gets of it
};
// The response stays void when nobody waits for it.
bool RunSOAPCall(const NetMethodCall& call, SOAPCallArguments arguments, CAgg& response);
