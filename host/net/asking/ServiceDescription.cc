/*
 * Turns the text of a service description into a list of operations, in two steps. While expat
 * reads, the handlers of Reader store messages, port types, bindings and ports by name, because
 * one may refer to another that comes further down. Once the text has ended, read() goes through
 * the ports, and operationOf joins each bound operation with its abstract one and with the parts
 * of its input message. The copies made in both steps add up in size_, and a text that passes the
 * limit is refused.
 */
#include "host/net/asking/ServiceDescription.h"

#include <expat.h>

#include <algorithm>
#include <map>
#include <memory>
#include <set>

#include "host/api/HostTypes.h"
#include "host/core/Errors.h"

namespace viewer {
namespace {

// The parser joins namespace and local name with a blank, hence the blank at the end. It also
// keeps the two apart, as one URL begins with the other.
constexpr std::string_view kWSDL = "http://schemas.xmlsoap.org/wsdl/ ",
                           kSOAP = "http://schemas.xmlsoap.org/wsdl/soap/ ";
constexpr size_t kMostBytes = 32 << 20;  // of all texts together: operations may share long messages and URLs

struct Name {
  std::string nameSpace, local;
};

struct Part {
  std::string name;
  Name element;
};

struct AbstractOperation {
  std::string input, parameterOrder;
};

struct BoundOperation {
  std::string name, action = {}, style = {}, nameSpace = {}, parts = {};
};

struct Binding {
  std::string portType, style = {};
  std::vector<BoundOperation> operations = {};
};

struct Port {
  std::string binding, location;
};

class Reader {
 public:
  std::vector<ServiceOperation> read(std::string_view text) {
    XML_SetUserData(parser_.get(), this);
    // The end handler cuts the path at its last slash. That fits because begin adds a slash for
    // every element, even one without a name here.
    XML_SetElementHandler(
        parser_.get(), [](void* self, const char* name, const char** attributes) { of(self).begin(name, attributes); },
        [](void* self, const char*) { of(self).path_.resize(of(self).path_.rfind('/')); });
    // Each prefix has a stack, so an inner declaration hides an outer one until its element ends.
    // Expat reports declarations before the element that carries them, so begin can already use
    // them.
    XML_SetNamespaceDeclHandler(
        parser_.get(),
        [](void* self, const char* prefix, const char* uri) {
          of(self).prefixes_[prefix ? prefix : ""].push_back(uri ? uri : "");
        },
        [](void* self, const char* prefix) { of(self).prefixes_[prefix ? prefix : ""].pop_back(); });
    if (XML_Parse(parser_.get(), text.data(), int(text.size()), true) != XML_STATUS_OK || !isDescription_) refuse();

    std::vector<ServiceOperation> operations;
    std::set<std::string> names;
    // extract takes the binding out of the map: a second port with the same binding adds nothing,
    // and one with an unknown binding is passed over. Of operations with the same name the first
    // one stays.
    for (const Port& port : ports_)
      if (const auto binding = bindings_.extract(port.binding))
        for (const BoundOperation& bound : binding.mapped().operations)
          if (names.insert(bound.name).second) operations.push_back(operationOf(port, binding.mapped(), bound));
    // Past the limit counted answers empty texts, so the list may have gaps and must not be handed
    // out.
    if (size_ > kMostBytes) refuse();
    return operations;
  }

 private:
  static Reader& of(void* self) { return *static_cast<Reader*>(self); }
  [[noreturn]] static void refuse() {
    raise(kErrorGeneric, "What the server sent is no description of a web service.");
  }

  // Answers a copy of the text, or nothing once there were too many.
  std::string counted(std::string_view text) {
    // The size of the string object counts too, so that masses of empty texts also reach the
    // limit.
    size_ += text.size() + sizeof(std::string);
    return std::string(size_ <= kMostBytes ? text : "");
  }

  std::string attribute(std::string_view name) {
    for (const char** each = attributes_; *each; each += 2)
      if (*each == name) return counted(each[1]);
    return "";
  }

  // "tns:Order" gives the innermost namespace of "tns" and "Order". Without a colon the default
  // namespace applies, and npos + 1 wraps to 0, which keeps the whole text. An undeclared prefix
  // gives an empty namespace.
  Name nameIn(std::string_view attributeName) {
    const std::string text = attribute(attributeName);
    const size_t colon = text.find(':');
    const std::vector<std::string>& uris = prefixes_[colon == text.npos ? "" : text.substr(0, colon)];
    return {uris.empty() ? "" : counted(uris.back()), text.substr(colon + 1)};
  }

  // The path of an element is like "/definitions/binding/soap:binding"; one of any other namespace has no name in it.
  void begin(std::string_view name, const char** attributes) {
    // Expat owns these, and they last only until this call returns.
    attributes_ = attributes;
    path_ += '/';
    if (name.starts_with(kWSDL)) path_ += name.substr(kWSDL.size());
    if (name.starts_with(kSOAP)) path_.append("soap:").append(name.substr(kSOAP.size()));

    if (path_ == "/definitions") {
      isDescription_ = true;
      targetNamespace_ = attribute("targetNamespace");
    } else if (path_ == "/definitions/message" || path_ == "/definitions/portType") {
      current_ = attribute("name");
    } else if (path_ == "/definitions/message/part") {
      messages_[counted(current_)].push_back({attribute("name"), nameIn("element")});
    } else if (path_ == "/definitions/portType/operation") {
      // The pointer stays good while the map grows, as a std::map does not move its entries. The
      // path of the input element ensures that it is set before use.
      abstract_ = &(abstractOperations_[{counted(current_), attribute("name")}] = {"", attribute("parameterOrder")});
    } else if (path_ == "/definitions/portType/operation/input") {
      abstract_->input = nameIn("message").local;
    } else if (path_ == "/definitions/service/port") {
      current_ = nameIn("binding").local;
    } else if (path_ == "/definitions/service/port/soap:address") {
      // A port without a SOAP 1.1 address never gets into the list, and so its binding is not
      // used.
      ports_.push_back({counted(current_), attribute("location")});
    } else {
      beginInBinding();
    }
  }

  void beginInBinding() {
    if (path_ == "/definitions/binding") {
      binding_ = &(bindings_[attribute("name")] = {nameIn("type").local});
    } else if (path_ == "/definitions/binding/soap:binding") {
      binding_->style = attribute("style");
    } else if (path_ == "/definitions/binding/operation") {
      binding_->operations.push_back({attribute("name")});
    } else if (path_ == "/definitions/binding/operation/soap:operation") {
      binding_->operations.back().action = attribute("soapAction");
      binding_->operations.back().style = attribute("style");
    } else if (path_ == "/definitions/binding/operation/input/soap:body") {
      binding_->operations.back().nameSpace = attribute("namespace");
      binding_->operations.back().parts = attribute("parts");
    }
  }

  ServiceOperation operationOf(const Port& port, const Binding& binding, const BoundOperation& bound) {
    // An unknown name creates an empty entry here, and likewise an empty message below: the
    // operation then has no parameters.
    const AbstractOperation& abstract = abstractOperations_[{counted(binding.portType), bound.name}];
    ServiceOperation operation{counted(port.location),
                               bound.action,
                               bound.name,
                               abstract.parameterOrder,
                               counted(bound.nameSpace.empty() ? targetNamespace_ : bound.nameSpace),
                               (bound.style.empty() ? binding.style : bound.style) == "rpc"};
    for (const Part& part : messages_[abstract.input]) {
      if (size_ > kMostBytes) refuse();
      const std::string name = counted(part.name);
      // Blanks on both sides make whole words match: with the parts "body head", a part "bod" is
      // left out. An empty list admits all parts.
      if (!bound.parts.empty() && counted(' ' + bound.parts + ' ').find(' ' + name + ' ') == std::string::npos)
        continue;
      if (operation.isRPC) {
        operation.parameters.push_back(name);
      } else if (!part.element.local.empty()) {
        // In the style document the first part with an element decides, and its namespace replaces
        // the one chosen above.
        operation.nameSpace = counted(part.element.nameSpace);
        operation.parameters = {counted(part.element.local)};
        break;
      }
    }
    return operation;
  }

  const std::unique_ptr<XML_ParserStruct, void (*)(XML_Parser)> parser_{XML_ParserCreateNS(nullptr, ' '),
                                                                        &XML_ParserFree};
  std::map<std::string, std::vector<std::string>> prefixes_;
  std::string path_, current_;
  const char** attributes_ = nullptr;
  AbstractOperation* abstract_ = nullptr;
  Binding* binding_ = nullptr;
  size_t size_ = 0;

  bool isDescription_ = false;
  std::string targetNamespace_;
  std::map<std::string, std::vector<Part>> messages_;
  std::map<std::pair<std::string, std::string>, AbstractOperation> abstractOperations_;  // by port type and name
  std::map<std::string, Binding> bindings_;
  std::vector<Port> ports_;
};

}  // namespace

std::vector<ServiceOperation> readServiceDescription(std::string_view text) { return Reader().read(text); }

}  // namespace viewer
