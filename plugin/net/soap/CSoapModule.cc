/*
 * The script objects SOAP and Net are set up here, with their methods for streams, digests and web
 * services. SOAPInit() creates the module, whose init() registers initSOAPObjects() for script
 * contexts and listens for documents that close. Each stream method parses its arguments into a
 * NetMethodCall, works on the source stream and answers a new stream object through
 * answerStream(). That object carries the number of filters beneath it, which the next filter
 * reads. The requests themselves are handled by the methods in kServiceMembers and kHTTPMembers.
 */
#include "plugin/net/soap/CSoapModule.h"

#include <optional>

#include "host/api/Notifications.h"
#include "host/api/ScriptMembers.h"
#include "host/api/TessaryCrypto.h"
#include "plugin/core/CModule.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/net/http/CHTTPFile.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/net/soap/CAsyncRequestHandler.h"
#include "plugin/net/soap/ScriptRequests.h"
#include "plugin/net/soap/ServiceProxy.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/script/ScriptObjectsInit.h"
#include "plugin/xml/CFilter.h"
#include "plugin/xml/EntityEncode.h"

namespace {

using namespace members;

// --- Texts and streams

// Any document may call these. Filters call each other, and each may double what it reads: so both are limited.
constexpr intptr_t kMostFilters = 8;
// This is 268,435,456 bytes. Eight hex encoders multiply a stream by 2 to the power of 8, so a
// source of 1 MB just reaches it.
constexpr size_t kMostBytes = 256 << 20;

// Wraps the source in a stream that counts what passes. The limit holds for what is read, not for
// a length known beforehand, because a filter's output has no size until it is read.
HostStream wholeOf(QSObject source) {
  auto read = [stream = CAgg(QSObjectToRdHSStm(source), true), total = size_t(0)](char* buffer, int32_t size) mutable {
    const int32_t count = HavrSupport::readStream(buffer, 1, size, stream.toHSStm());
    // A negative count means failure and is added as 0, since as a size_t it would become huge. It
    // is still passed on. The read that goes beyond the limit fails as a whole, while a total of
    // exactly kMostBytes is accepted.
    return (total += size_t(std::max(count, 0))) > kMostBytes ? -1 : count;
  };
  return HostStream(NewReadStream(read));
}

bool answerStream(const NetMethodCall& call, HSStream stream, QSObject source = nullptr, intptr_t filters = 0) {
  const QSObject object = HSStmToQSObject(call.context(), kEngineOwns, stream, true);
  // The number itself is stored in place of a pointer, so there is nothing to free. An object
  // without this entry reads as 0.
  QSHFT::setPrivateData(object, "Filters", reinterpret_cast<void*>(filters));
  if (source) setScriptProperty(object, "srcStm", ScriptValue(source));
  QSHFT::setValueObject(call.result, object);
  return true;
}

bool stringFromStream(const NetMethodCall& call) {
  QSObject source = nullptr;
  const QSParameter parameters[] = {{"oStream", &source}, {}};
  if (!call.parse(parameters)) return false;
  // If the source is too long, the read fails and StringFromStream() raises, so the script never
  // gets a text that was cut off.
  CAggToQSVal(call.result, StringFromStream(wholeOf(source).get()));
  return true;
}

bool streamFromString(const NetMethodCall& call) {
  HSText text = nullptr;
  const QSParameter parameters[] = {{"cString", &text}, {}};
  return call.parse(parameters) && answerStream(call, StreamFromString(CEStr(text)));
}

bool stringEncode(const NetMethodCall& call) {
  HSText text = nullptr;
  const char* encoder = "entity";
  const QSParameter parameters[] = {{"cString", &text}, {"cEncoder", &encoder, QSParameter::kOptional}, {}};
  if (!call.parse(parameters)) return false;
  // Another encoder is no error: the call succeeds and leaves the result as it was.
  if (encoder == std::string_view("entity")) CAggToQSVal(call.result, EntityEncode(CEStr(text)));
  return true;
}

// Serves both directions: Filter is the function that wraps the stream for encoding or for
// decoding. Both count alike towards the limit, so alternating them does not get a script further.
template <auto Filter>
bool filterStream(const NetMethodCall& call) {
  QSObject source = nullptr;
  const char* encoder = "";
  const QSParameter parameters[] = {{"oStream", &source}, {"cEncoder", &encoder}, {}};
  if (!call.parse(parameters)) return false;
  const bool isHex = encoder == std::string_view("hex");
  if (!isHex && encoder != std::string_view("base64")) return true;
  const FilterEncoding encoding = isHex ? FilterEncoding::kHex : FilterEncoding::kBase64;
  // One more than the source has. A plain stream gives 1, and a source with 8 filters gives 9,
  // which is refused before another filter is built.
  const intptr_t filters = reinterpret_cast<intptr_t>(QSHFT::getPrivateData(source, "Filters")) + 1;
  if (filters > kMostFilters) return call.refuse(kQSFailed, "too many encoders lie on top of each other");
  return answerStream(call, Filter(QSObjectToRdHSStm(source), encoding, true), source, filters);
}

bool streamDigest(const NetMethodCall& call) {
  QSObject source = nullptr;
  const char* algorithm = "";
  const QSParameter parameters[] = {{"oStream", &source}, {"cEncoder", &algorithm}, {}};
  if (!call.parse(parameters)) return false;
  // The length in bytes of the binary digest, with 0 for a name that is not known. Names must
  // match in case, so "sha1" is refused.
  const size_t length = algorithm == std::string_view("SHA1") ? 20 : algorithm == std::string_view("MD5") ? 16 : 0;
  if (length == 0 || !HavrSupport::isTableValid(gTessaryCryptoHFT))
    return call.refuse(kQSFailed, "there is no such digest");
  // Unlike a filter, a digest needs all bytes at once, so the limit of wholeOf() applies to the
  // memory used here.
  const std::string bytes = wholeOf(source).readToEnd();
  const HostBlock<char> digest(TessaryCrypto::digest(bytes.data(), bytes.size(), algorithm));
  // The digest is binary and may contain zero bytes, so its length has to be given. The filter
  // count starts again at 0, because the new stream has 20 bytes at most, however long its source
  // was.
  return digest ? answerStream(call, StreamFromData({digest.get(), length}), source) : call.refuse(kQSFailed);
}

// --- The objects

bool isAlive(QSObject object, const char* name) {
  // The error is raised only for an object marked "Dead", and its result becomes the answer, so
  // callers can return it directly.
  return !QSHFT::getPrivateData(object, "Dead") || QSHFT::raiseError(object, name, nullptr, kQSDead, 0, nullptr);
}

bool getWireDump(QSObject object, const char* name, QSValue value) {
  QSHFT::setValueBoolean(value, getEnableWireDump());
  return isAlive(object, name);
}

// The calls of all scripts show then, also those in which the person's own send a password. So for a document's script
// it does nothing.
bool setWireDump(QSObject object, const char* name, QSValue value) {
  if (!isAlive(object, name)) return false;
  // A document's script gets true as well, so its assignment passes without an error.
  if (!QSHFT::ownerOfRunningScript()) setEnableWireDump(QSHFT::valueToBoolean(value));
  return true;
}

// Turns a function that takes a NetMethodCall into one with the signature that method<> needs.
// Work is a template argument, so each entry of the tables gets a function of its own and no data
// has to be passed along.
template <bool (*Work)(const NetMethodCall&)>
bool run(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  return Work({object, name, arguments, result});
}

using Member = MemberOf<AnyObject>;

constexpr Member kStreamMembers[] = {
    method<&run<stringFromStream>, Access::anybody>("stringFromStream"),
    method<&run<streamFromString>, Access::anybody>("streamFromString"),
    method<&run<stringEncode>, Access::anybody>("stringEncode"),
    method<&run<filterStream<&EncodeHSStmRd>>, Access::anybody>("streamEncode"),
    method<&run<filterStream<&DecodeHSStmRd>>, Access::anybody>("streamDecode"),
    method<&run<streamDigest>, Access::anybody>("streamDigest"),
    property<&getWireDump, &setWireDump, Access::anybody>("wireDump"),
};

// A document's script reaches a server only after the person agreed: NetMethodCall::mayReach asks.
constexpr Member kServiceMembers[] = {
    method<&SOAPResponseMethod, Access::anybody>("response"),
    method<&SOAPRequestMethod, Access::anybody>("request"),
    method<&SOAPConnectMethod, Access::anybody>("connect"),
};
constexpr Member kSOAPMembers[] = {method<&StripNSMethod, Access::anybody>("stripNS")};
constexpr Member kHTTPMembers[] = {method<&HTTPRequestMethod, Access::anybody>("request")};

bool initSOAPObjects(QSContext context, void*) {
  const ScriptBracket bracket(context);
  // An object that is already there gets the members added, so what others have put on it stays.
  const QSObject soap = FindOrNewScriptObject(QSHFT::globalObject(context), "SOAP");
  addMembers(soap, kServiceMembers);
  addMembers(soap, kStreamMembers);
  addMembers(soap, kSOAPMembers);

  const QSObject net = FindOrNewScriptObject(QSHFT::globalObject(context), "Net");
  addMembers(net, kStreamMembers);
  // If one object cannot be made, its members are left out and the rest is still set up.
  if (const QSObject netSOAP = QSAddObjectProperty(net, "Net.SOAP", "SOAP")) addMembers(netSOAP, kServiceMembers);
  if (const QSObject http = QSAddObjectProperty(net, "Net.HTTP", "HTTP")) addMembers(http, kHTTPMembers);
  return true;
}

// Requests keep the document's handle for counting and for calling the handler, so they have to
// end before the document is gone.
void documentWillClose(PDDoc document, void*) { CJSAsyncRequestHandler::endAllOf(document); }

class CSoapModule : public CModule {
  bool init() override {
    QSHFT::registerContextProcedure(&initSOAPObjects, nullptr);
    Notifications::modelDocumentWillClose.listen(gExtensionID, &documentWillClose, nullptr);
    return true;
  }
};

// Empty until SOAPInit(), so that nothing of the module is constructed while the plug-in is being
// loaded. SOAPTerm() destroys it at a chosen moment, not at the exit of the process.
std::optional<CSoapModule> gSoapModule;

}  // namespace

void SOAPInit() { gSoapModule.emplace(); }
void SOAPTerm() { gSoapModule.reset(); }
