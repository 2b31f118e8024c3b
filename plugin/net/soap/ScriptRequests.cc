/*
 * Lets scripts send SOAP calls and plain HTTP requests. Each method parses its arguments and turns
 * them into a record keyed by atoms, which processRequest or an asynchronous handler then works
 * through. The SOAP methods go through RunSOAPCall, which can wait for the reply or start the call
 * and return; HTTP requests are only ever started, through startFor. In both, mayReach has to
 * agree before a record is built. A false result means that the script's error is raised already,
 * so callers just pass it on.
 */
#include "plugin/net/soap/ScriptRequests.h"

#include <algorithm>

#include "host/api/SiteAccess.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/url/URLComparison.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/net/soap/CAsyncRequestHandler.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/QSValToCAgg.h"

namespace {

constexpr auto kOptional = QSParameter::kOptional;

// The verbs that Net.HTTP.request accepts. The matching entry, not the script's own spelling, goes
// into the record.
constexpr std::string_view kVerbs[] = {"GET",       "POST",        "PUT",        "DELETE", "OPTIONS",
                                       "HEAD",      "PROPFIND",    "PROPPATCH",  "MKCOL",  "LOCK",
                                       "UNLOCK",    "COPY",        "MOVE",       "ACL",    "SEARCH",
                                       "CHECKIN",   "CHECKOUT",    "UNCHECKOUT", "MERGE",  "VERSION-CONTROL",
                                       "REPORT",    "MKWORKSPACE", "UPDATE",     "LABEL",  "MKACTIVITY",
                                       "MKCALENDAR"};

// Without a document there is nobody to ask for, and the preference switches the question off;
// both count as permission. Otherwise the viewer decides, and ShowUI lets it ask the user.
bool CrossdomainCheck(PDDoc document, const std::string& url) {
  if (!document || HavrView::booleanPreference("HVPrivate", "DisableCrossdomainInSOAP", false)) return true;
  const CAgg::Map question{{"URL", CHSText(url)}, {"PhonehomeCheck", false}, {"ShowUI", true}};
  return HavrViewUserInterface::allowsCrossDomain(document, 1, CAgg2HSCab(question).get());
}

// Scheme, host and port must all agree, so a document that came over http is not from the https
// server of the same host. No document, or one without a file, has no origin and matches nothing.
bool isOriginOf(PDDoc document, const std::string& url) {
  const HSFile file = document ? PDModel::documentFile(document) : nullptr;
  return file && miCompareUrl(takeHostString(HavrSupport::fileURL(file)), url,
                              kCompareScheme | kCompareHost | kComparePort) == kURLsMatch;
}

// An option that the script left out becomes a void value in the record instead of a conversion of
// null.
CAgg valueOf(QSObject object) { return object ? QSValToCAgg(ScriptValue(object)) : CAgg(); }

// Gives void for a missing value and a stream of UTF-8 bytes for an XML object, which has to write
// itself out through its own toXMLString. Other values are merely converted, and HTTPRequestMethod
// then refuses what is neither stream nor void.
CAgg requestBodyFromValue(QSValue value) {
  if (!value) return {};
  const ScriptObject object(value);
  if (!object || QSHFT::className(object) != std::string_view("XML")) return QSValToCAgg(value);
  const ScriptValue text(QSHFT::contextOfObject(object));
  if (!QSHFT::callMethod(object, "toXMLString", nullptr, text)) raiseHostError(kErrorBadParameter);
  return {StreamFromData(CHSText::adopt(QSHFT::valueToText(text)).utf8()), true};
}

// The null test must stay first: requestStyle is null when the script gave none, and a string_view
// must not be made from a null pointer.
bool isRaw(const SOAPCallArguments& arguments) {
  return arguments.requestStyle && arguments.requestStyle == std::string_view("RawPost");
}

// A body that goes out as it is. False for what is no bytes.
bool makeRawBody(CAgg& request) {
  // The request is changed in place, so after success it is a stream in either case, and recordOf
  // can move it on without looking at its type again.
  if (request.getType() == CAgg::kEStr) request = CAgg(StreamFromData(request.toEStr().utf8()), true);
  return request.getType() == CAgg::kHSStm;
}

// The error's class is named after the type atom of the response, and its message is the
// response's text. The details become properties of the error object before it is thrown, so that
// a script can read them in its catch block.
bool throwResponseError(const NetMethodCall& call, CAgg& response) {
  const HSAtom type = response[type_K].toHSAtom();
  const ScriptValue value(call.context());
  QSHFT::newError(call.object, Core::atomText(type), "error", response[text_K].toEStr().utf8().c_str(), value);
  CAgg details = CAgg::Map{{"statusCode", response[error_K]}};
  // For a SOAP fault error_K holds the fault code as text and no HTTP status, so these three
  // properties take the place of statusCode.
  if (type == SOAPError_K)
    details = CAgg::Map{{"faultCode", response[error_K].toEStr()},
                        {"faultActor", response[soapActor_K].toEStr()},
                        {"faultDetail", response[soapDetail_K]}};
  const ScriptObject error(value);
  QSSetObjectProps(error, details);
  return QSHFT::throwError(call.context(), error);
}

// What the handler of a document's script asks for in its turn is checked for that document again.
bool startFor(const NetMethodCall& call, CAgg record, QSObject handler, CJSAsyncRequestHandler::Answer answer) {
  // Both callers have passed mayReach by now; what is left to check is the number of waiting
  // requests. A true result says only that the request was started or queued, not that it
  // succeeded.
  const bool isPrivileged = QSHFT::isPrivileged(call.context());
  // A privileged caller is entered without a document. Its request is therefore not counted
  // against one, and below it starts at once instead of in turn.
  const PDDoc document = isPrivileged ? PDDoc() : call.document();
  if (!isPrivileged && !CJSAsyncRequestHandler::hasRoomFor(document))
    return call.refuse(kQSFailed, "too many requests of this document wait for an answer");
  // This comes after the check for room, so a refused call leaves no handler behind.
  auto& request = CUnderWay::make<CJSAsyncRequestHandler>(std::move(record), handler, document, std::move(answer));
  isPrivileged ? request.startRequest() : request.startInTurn();
  return true;
}

// Moves the body out of the arguments, so arguments.request must not be read afterwards. The
// version is a flag: "1.2" gives 1 and all else 0, which is enough because RunSOAPCall lets only
// "1.1" and "1.2" through.
CAgg recordOf(SOAPCallArguments& arguments) {
  CAgg record = CAgg::HSAtomMap{{URL_K, arguments.url},
                                {soapAction_K, arguments.action},
                                {encoded_K, arguments.isEncoded},
                                {nameSpace_K, arguments.nameSpace},
                                {version_K, arguments.version == "1.2" ? 1 : 0},
                                {Message_K, arguments.isOneWay},
                                {header_K, valueOf(arguments.requestHeader)},
                                {authenticate_K, valueOf(arguments.authenticate)}};
  // An empty or unknown style falls through to JS_K without an error.
  record[messageStyle_K] = arguments.responseStyle == "XML"       ? XML_K
                           : arguments.responseStyle == "Message" ? Message_K
                                                                  : JS_K;
  // This must follow the choice above, since a raw request gets a raw answer whatever
  // cResponseStyle says.
  if (isRaw(arguments)) record[messageStyle_K] = Raw_K;
  if (!arguments.contentType.empty()) record[ContentType_K] = arguments.contentType;
  // The const view only reads. The other operator[] is the one that creates entries, as for the
  // record here, and the body must not gain a key by being asked. The order has to be fetched
  // before the next line moves the body away.
  if (arguments.isEncoded) record[paramOrder_K] = std::as_const(arguments.request)[soapParameterOrder_K];
  record[request_K] = std::move(arguments.request);
  return record;
}

// The texts are given as C strings, the rest goes where it belongs.
struct ParsedCall {
  // These values stand when the script leaves an optional argument out, so a call without cVersion
  // is a 1.1 call. None may start as null, because run assigns each of them to a std::string. The
  // request style is kept as a pointer in the arguments instead, since there null means that none
  // was given.
  const char *url = "", *action = "", *nameSpace = "", *version = "1.1", *responseStyle = "", *contentType = "";
  QSValue request = nullptr;
  SOAPCallArguments arguments;

  // Completes the arguments from the C strings, makes the call and writes the script's result.
  // After an asynchronous start the response is still void, and that void is what the script gets
  // as the method's result.
  bool run(const NetMethodCall& call) {
    arguments.url = url;
    arguments.action = action;
    arguments.nameSpace = nameSpace;
    arguments.version = version;
    arguments.responseStyle = responseStyle;
    arguments.contentType = contentType;
    arguments.request = QSValToCAgg(request);
    CAgg response;
    if (!RunSOAPCall(call, std::move(arguments), response)) return false;
    CAggToQSVal(call.result, response);
    return true;
  }
};

}  // namespace

// --- What all methods share

bool NetMethodCall::parse(const QSParameter* parameters) const {
  return ParseScriptArguments(object, name, arguments, parameters);
}

bool NetMethodCall::refuse(QSErrorNumber number, const char* why) const {
  return QSHFT::raiseError(object, name, arguments, number, 0, why);
}

// The document is found through the target object of the running script's context, not through the
// object on which the method was called.
PDDoc NetMethodCall::document() const {
  const QSObject target = QSHFT::targetObject(context());
  return target ? QSHFT::privateHandle<PDDoc>(target, "PDDoc") : PDDoc();
}

// The engine is asked also when the event names no document: a document's script may be running all the same.
bool NetMethodCall::mayReach(const std::string& url) const {
  // Only URLs that can be taken apart and have one of the two schemes get as far as the engine's
  // check; a file URL, for example, ends here as a bad argument.
  miUrlParts parts;
  if (miCrackUrl(url, parts) != kURLDone ||
      (parts.schemeType != URLScheme::kHTTP && parts.schemeType != URLScheme::kHTTPS))
    return refuse(kQSBadArguments, "cURL is no http or https URL");
  const PDDoc caller = document();
  // Both checks must agree. A privileged script is spared only the second one. That one can bring
  // up a question to the user, so it comes last and is not put for a URL that the engine has
  // already turned down.
  const bool isAllowed = QSHFT::checkUrlAccess(caller, url.c_str(), 2, true, true) &&
                         (QSHFT::isPrivileged(context()) || CrossdomainCheck(caller, url));
  return isAllowed || refuse(kQSNotAllowed, "this document may not connect to that site");
}

// --- SOAP

bool RunSOAPCall(const NetMethodCall& call, SOAPCallArguments arguments, CAgg& response) {
  // The checks on the arguments come before mayReach, so the user is not asked about a call that
  // would be refused anyway.
  if (arguments.version != "1.1" && arguments.version != "1.2")
    return call.refuse(kQSBadArguments, "cVersion is neither 1.1 nor 1.2");
  // Any request style at all, not only "RawPost", is tied to the server of the document. A script
  // without a document can therefore give none.
  if (arguments.requestStyle && !isOriginOf(call.document(), arguments.url))
    return call.refuse(kQSBadArguments, "cRequestStyle is only for the server that the document came from");
  // This also turns a text into a stream within the arguments, so it has to run before recordOf
  // takes the body.
  if (isRaw(arguments) && !makeRawBody(arguments.request))
    return call.refuse(kQSBadArguments, "oRequest is neither a text nor a stream");
  if (!call.mayReach(arguments.url)) return false;

  CAgg record = recordOf(arguments);
  // The answer function goes along with the request and is applied when the reply arrives. This
  // path leaves both response and the script's oRespHeader object untouched.
  if (arguments.async) return startFor(call, std::move(record), arguments.async, std::move(arguments.answer));
  // processRequest works on the record itself: response_K holds the reply after success and the
  // description of the error after failure.
  if (!processRequest(record)) return throwResponseError(call, record[response_K]);
  response = arguments.answer(std::move(record[response_K]));
  if (arguments.responseHeader) {
    // Clearing comes first, so that an object used for several calls does not keep headers of an
    // earlier reply. header_K brought the request's headers in and is read here as those of the
    // reply.
    QSClearObjectProps(arguments.responseHeader);
    QSSetObjectProps(arguments.responseHeader, record[header_K]);
  }
  return true;
}

// The entries stand in the order of the script's arguments, and the empty one ends the table. They
// point into given, which must therefore live until run has copied the texts.
bool SOAPRequestMethod(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  const NetMethodCall call{object, name, arguments, result};
  ParsedCall given;
  const QSParameter parameters[] = {{"cURL", &given.url},
                                    {"oRequest", &given.request},
                                    {"oAsync", &given.arguments.async, kOptional},
                                    {"cAction", &given.action, kOptional},
                                    {"bEncoded", &given.arguments.isEncoded, kOptional},
                                    {"cNamespace", &given.nameSpace, kOptional},
                                    {"oReqHeader", &given.arguments.requestHeader, kOptional},
                                    {"oRespHeader", &given.arguments.responseHeader, kOptional},
                                    {"cVersion", &given.version, kOptional},
                                    {"oAuthenticate", &given.arguments.authenticate, kOptional},
                                    {"cResponseStyle", &given.responseStyle, kOptional},
                                    {"cRequestStyle", &given.arguments.requestStyle, kOptional},
                                    {"cContentType", &given.contentType, kOptional},
                                    {}};
  return call.parse(parameters) && given.run(call);
}

// The one-way form of SOAPRequestMethod. It takes no handler, response header or response style,
// so the call always runs to its end before the script goes on, and a failure still throws.
bool SOAPResponseMethod(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  const NetMethodCall call{object, name, arguments, result};
  ParsedCall given;
  given.arguments.isOneWay = true;
  const QSParameter parameters[] = {{"cURL", &given.url},
                                    {"oRequest", &given.request},
                                    {"cAction", &given.action, kOptional},
                                    {"bEncoded", &given.arguments.isEncoded, kOptional},
                                    {"cNamespace", &given.nameSpace, kOptional},
                                    {"oReqHeader", &given.arguments.requestHeader, kOptional},
                                    {"cVersion", &given.version, kOptional},
                                    {"oAuthenticate", &given.arguments.authenticate, kOptional},
                                    {"cRequestStyle", &given.arguments.requestStyle, kOptional},
                                    {"cContentType", &given.contentType, kOptional},
                                    {}};
  return call.parse(parameters) && given.run(call);
}

// --- Plain HTTP

bool HTTPRequestMethod(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  const NetMethodCall call{object, name, arguments, result};
  const char *givenVerb = "", *url = "";
  QSValue request = nullptr;
  QSObject handler = nullptr, authenticate = nullptr, headers = nullptr;
  const QSParameter parameters[] = {{"cVerb", &givenVerb},
                                    {"cURL", &url},
                                    {"oRequest", &request, kOptional},
                                    {"oHandler", &handler, kOptional},
                                    {"oAuthenticate", &authenticate, kOptional},
                                    {"aHeaders", &headers, kOptional},
                                    {}};
  if (!call.parse(parameters)) return false;
  // The search yields a pointer into kVerbs, whose end means that nothing matched. The record
  // below can refer to the entry because the table is constant.
  const auto verb = std::ranges::find_if(kVerbs, [&](auto known) { return miSameUrlText(known, givenVerb, true); });
  if (verb == std::end(kVerbs)) return call.refuse(kQSBadArguments, "cVerb is no method of HTTP or WebDAV");
  CAgg body = requestBodyFromValue(request);
  // Void is allowed because a request such as GET needs no body. This is settled before mayReach
  // might trouble the user.
  if (body.getType() != CAgg::kHSStm && body.getType() != CAgg::kVoid)
    return call.refuse(kQSBadArguments, "oRequest is no stream");
  if (!call.mayReach(url)) return false;

  CAgg record = CAgg::HSAtomMap{{URL_K, url},
                                {Verb_K, *verb},
                                {messageStyle_K, Raw_K},
                                {request_K, std::move(body)},
                                {header_K, valueOf(headers)},
                                {authenticate_K, valueOf(authenticate)}};
  // The handler is optional: without one the request still goes out. The method sets no result of
  // its own, and the response is passed on unchanged.
  return startFor(call, std::move(record), handler, [](CAgg response) { return response; });
}
