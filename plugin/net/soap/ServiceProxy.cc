/*
 * Turns the description of a web service into a script object with one native method per
 * operation. SOAPConnectMethod checks and downloads the description, has its operations collected
 * in a map and attaches that map to the new object as private data. When a script calls one of the
 * methods, callOperation finds the operation by the method's name, builds the request and sends it
 * through RunSOAPCall. The map belongs to the proxy and is deleted by its finalizer.
 */
#include "plugin/net/soap/ServiceProxy.h"

#include <set>

#include "host/api/ScriptMembers.h"
#include "host/api/XFA.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/values/CAggEntries.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/net/http/HTTPQueries.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/net/soap/ScriptRequests.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"

namespace {

constexpr char kOperations[] = "SOAP";  // private data of a proxy
// In bytes: 64 << 20 is 67,108,864, or 64 MiB.
constexpr size_t kLongestDescription = 64 << 20;

// The arguments of a call are matched to parameters by position, while order is the sequence sent
// along as soapParameterOrder. The two differ when the description gives an order of its own.
struct Operation {
  std::string url, action;
  CEStr name, nameSpace;
  bool hasParameterList;
  std::vector<CEStr> parameters = {}, order = {};
};
using Operations = std::map<std::string, Operation>;

Operations* operationsOf(QSObject proxy) {
  return proxy ? static_cast<Operations*>(QSHFT::getPrivateData(proxy, kOperations)) : nullptr;
}

// Works in place and at every depth. With the prefix "urn:x" the key "urn:x:Item" first becomes
// ":Item" and then "Item". A key that equals the prefix is kept, as nothing would be left of it.
// If two keys end up the same, the one visited later stays.
void stripNamespace(CAgg& value, const CEStr& prefix) {
  if (value.getType() == CAgg::kMap || value.getType() == CAgg::kHSAtomMap) {
    CAgg::Map stripped;
    for (auto& [key, entry] : value.toMap()) {
      CEStr rest = key;
      if (key.charLen() > prefix.charLen() && key.startsWith(prefix)) rest = key.substr(prefix.charLen());
      stripped[(rest.startsWith(":") ? rest.substr(1) : rest).utf8()] = std::move(entry);
    }
    // The new map replaces the old one before the descent, so the loop below reaches the entries
    // that were moved into it.
    value = std::move(stripped);
  }
  forEachValue(value, [&](CAgg& inner) { stripNamespace(inner, prefix); });
}

// What the reply's first element holds; and when that is one value only, the value.
CAgg usefulPartOf(CAgg response) {
  // For {Result: {sum: 5}} the only member is 5, and 5 is the answer; for {Result: {a: 1, b: 2}}
  // it is the whole inner map. Elements that have no members and are no text are skipped, and if
  // nothing is left the answer is void.
  std::vector<CAgg*> elements;
  forEachValue(response, [&](CAgg& element) { elements.push_back(&element); });
  for (CAgg* element : elements) {
    std::vector<CAgg*> members;
    forEachValue(*element, [&](CAgg& member) { members.push_back(&member); });
    if (members.size() == 1) return std::move(*members.front());
    if (!members.empty() || element->getType() == CAgg::kEStr) return std::move(*element);
  }
  return {};
}

// For an operation add in the namespace urn:x with the parameters a and b, add(1, 2) gives
// {"urn:x:add": {a: 1, b: 2}, soapParameterOrder: [a, b]}. recordOf copies that order into the
// record, because these calls are the encoded ones.
CAgg parameterListRequest(const Operation& operation, QSArguments arguments) {
  CAgg::Map values;
  for (int32_t index = 0; const CEStr& name : operation.parameters)
    values[name] = QSValToCAgg(QSHFT::getArgument(arguments, index++));
  const CEStr element = operation.nameSpace + ":" + operation.name;
  return CAgg::Map{{element.utf8(), std::move(values)}, {"soapParameterOrder", operation.order}};
}

// A text or a stream is the ready XML of the message.
CAgg messageRequest(const Operation& operation, QSArguments arguments) {
  // Only the first argument counts. It is sent under the name of the first parameter, or under
  // that of the operation if the description names no parameter.
  CAgg message = QSValToCAgg(QSHFT::getArgument(arguments, 0));
  if (message.getType() == CAgg::kEStr || message.getType() == CAgg::kHSStm)
    message = CAgg::Map{{"soapValue", std::move(message)}};
  return CAgg::Map{{operation.parameters.empty() ? operation.name : operation.parameters.front(), std::move(message)}};
}

// Scripts hang the options of a call on the method itself: service.order.asyncHandler = {...}.
QSObject optionOf(const NetMethodCall& call, const char* option) {
  // The method object is looked up on the proxy under the name being called. An option that is
  // missing or is no object gives null, which RunSOAPCall treats as not given.
  const QSObject method = QSHFT::valueToObject(scriptProperty(call.object, call.name), kEngineOwns);
  const QSValue value = method ? scriptProperty(method, option) : nullptr;
  return value && QSHFT::valueType(value) == kQSObject ? QSHFT::valueToObject(value, kEngineOwns) : nullptr;
}

bool callOperation(QSObject proxy, const char* name, QSArguments arguments, QSValue result) {
  const NetMethodCall call{proxy, name, arguments, result};
  const Operations& operations = *operationsOf(proxy);
  if (!operations.contains(name)) return call.refuse(kQSDead, "call it as a method of its service");
  // This is a copy because the answer function below needs the operation too, and the reply to an
  // asynchronous call may come when the proxy and its map are gone.
  const Operation operation = operations.at(name);

  SOAPCallArguments soap;
  soap.url = operation.url;
  soap.action = operation.action;
  soap.isEncoded = operation.hasParameterList;
  soap.nameSpace = operation.nameSpace.utf8();
  // Both builders have the same signature, so the style of the operation just selects one. It also
  // decides the encoding above and the treatment of the answer below.
  soap.request = (operation.hasParameterList ? parameterListRequest : messageRequest)(operation, arguments);
  soap.async = optionOf(call, "asyncHandler");
  soap.requestHeader = optionOf(call, "requestHeader");
  soap.responseHeader = optionOf(call, "responseHeader");
  soap.authenticate = optionOf(call, "authenticator");

  // Runs on the reply in both cases, at once or later in the asynchronous handler. Replies to
  // parameter list calls keep their keys as they came; only message replies lose the namespace.
  soap.answer = [operation](CAgg response) {
    CAgg answer = usefulPartOf(std::move(response));
    if (!operation.hasParameterList) stripNamespace(answer, operation.nameSpace);
    return answer;
  };

  CAgg response;
  if (!RunSOAPCall(call, std::move(soap), response)) return false;
  CAggToQSVal(result, response);
  return true;
}

// Called back for each operation in the description, with the map as the second argument.
// Parameters without a name are left out, so they take up no position among the arguments of a
// call.
int32_t addOperation(const WSDLOperation* given, void* operations) {
  Operation operation{given->url, given->action, CEStr(given->name), CEStr(given->nameSpace),
                      given->style == kWSDLParameterList};
  CAgg parameters = HSCab2CAgg(given->parameters);
  for (const CAgg& parameter : parameters.toVector())
    if (const CEStr name = parameter["NAME"].toEStr(); !name.isEmpty()) operation.parameters.push_back(name.utf8());
  // The order is a list separated by spaces: "b a" gives b, then a. An empty one means the order
  // in which the parameters were declared.
  const CEStr order(given->parameterOrder);
  operation.order = order.isEmpty() ? operation.parameters : split(order, " ");

  // The key is taken before the operation is moved into the map. A second operation of the same
  // name replaces the first.
  const std::string name = operation.name.utf8();
  (*static_cast<Operations*>(operations))[name] = std::move(operation);
  return 1;
}

// The engine keeps the name of a native method for the whole run, and has room for only so many. What servers name must
// leave room for the viewer's own.
bool reserveNames(const Operations& operations) {
  constexpr size_t kMostNames = 8192;
  // Grows for the whole run and never shrinks, even when proxies die. Names are counted once, so
  // connecting to the same service again costs nothing. The union is tried on a copy: with 8190
  // names reserved, three new ones make 8193, the call fails and the 8190 stay as they were.
  static std::set<std::string> reserved;
  std::set<std::string> all = reserved;
  for (const auto& [name, operation] : operations) all.insert(name);
  if (all.size() > kMostNames) return false;
  reserved = std::move(all);
  return true;
}

// Answers nothing after a failure; then `reason` tells why, as far as it is known.
std::optional<std::string> download(const std::string& url, std::string& reason) {
  // The bytes arrive in pieces, and a false answer from the callback ends the transfer. An error
  // of the connection takes precedence over the HTTP status as the reason. A description that
  // grows too long sets no reason, so the script's error then has an empty explanation.
  std::string text;
  const bool isWhole = simpleGet({}, url, [&](int32_t status, std::string_view bytes, int32_t error) {
    text += bytes;
    if (error)
      reason = MapEFSError(error).utf8();
    else if (!IsHTTPSuccess(status))
      reason = MapHTTPError(status).utf8();
    return IsHTTPSuccess(status) && !error && text.size() <= kLongestDescription;
  });
  return isWhole ? std::optional(std::move(text)) : std::nullopt;
}

}  // namespace

bool SOAPConnectMethod(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  const NetMethodCall call{object, name, arguments, result};
  const char* url = "";
  const QSParameter parameters[] = {{"cURL", &url}, {}};
  if (!call.parse(parameters) || !call.mayReach(url)) return false;
  if (!gXFAHFT) return call.refuse(kQSFailed, "this viewer cannot read descriptions of services");
  std::string reason;
  std::optional<std::string> description = download(url, reason);
  if (!description) return call.refuse(kQSDownloadFailed, reason.c_str());
  Operations operations;
  // The map is filled through addOperation while this call runs; it is still a local object here,
  // so the early return below frees it.
  XFA::enumerateWsdlOperations(HostStream(StreamFromData(*std::move(description))).get(), &addOperation, &operations);
  if (!reserveNames(operations)) return call.refuse(kQSFailed, "the service has too many operations");

  const QSObject proxy = QSHFT::newObject(call.context(), kEngineOwns, "SOAPService", nullptr);
  if (!proxy) raiseHostError(kErrorNoMemory);
  // From here the proxy owns the map through a bare pointer. The finalizer deletes it and then
  // clears the private data, so that operationsOf gives null and not a dangling pointer.
  QSHFT::setPrivateData(proxy, kOperations, new Operations(std::move(operations)));
  QSHFT::setFinalizer(proxy, [](QSObject dying) {
    delete operationsOf(dying);
    QSHFT::setPrivateData(dying, kOperations, nullptr);
    return true;
  });
  using Service = members::ObjectWith<kOperations, kQSDead>;
  // Goes through the proxy's map, since the local one has been moved from. The names handed over
  // as C strings point into its keys, which stay in place as long as the proxy lives.
  for (const auto& entry : *operationsOf(proxy))
    guarded([&] {
      const auto member = members::method<&callOperation, members::Access::anybody>(entry.first.c_str());
      members::addMember<Service>(proxy, member);
    });
  QSHFT::setValueObject(result, proxy);
  return true;
}

bool StripNSMethod(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  QSValue given = nullptr;
  HSText prefix = nullptr;
  const QSParameter parameters[] = {{"oValue", &given}, {"cNamespace", &prefix}, {}};
  if (!NetMethodCall{object, name, arguments, result}.parse(parameters)) return false;
  CAgg value;
  QSValToCAgg(value, given, true);
  // The script's own value is not touched: the keys are changed in the converted one, which
  // becomes the result.
  stripNamespace(value, CEStr(prefix));
  CAggToQSVal(result, value);
  return true;
}
