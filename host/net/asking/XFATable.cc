// The table "XFA". This viewer lays out no such forms: it recognises them, and reads descriptions of web services.
#include "host/api/XFA.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/core/files/Streams.h"
#include "host/net/asking/AskingStart.h"
#include "host/net/asking/ServiceDescription.h"
#include "host/pdf/documents/Documents.h"

namespace viewer {
namespace {

// A missing key comes back as a null object, so it makes the answer false, as does an entry that
// is not a boolean.
bool documentIsDynamicForm(PDDoc document) {
  QPDFObjectHandle entry = documentOf(document).pdf().getRoot().getKey("/NeedsRendering");
  return entry.isBool() && entry.getBoolValue();
}

// Reads and parses the whole stream before the first call of the procedure. The record only lends
// its pointers: the texts and the cabinet belong to variables of this function, so a procedure
// that wants to keep something must copy it before it returns.
void enumerateWsdlOperations(HSStream stream, XFA::OperationProcedure* procedure, void* clientData) {
  for (const ServiceOperation& operation : readServiceDescription(readToEnd(stream))) {
    const OwnedCabinet parameters = newCabinet();
    for (const std::string& name : operation.parameters) {
      OwnedCabinet parameter = newCabinet();
      parameter->put("NAME", OwnedText(newText(name)));
      // The key is null: a parameter is known by the "NAME" inside its own cabinet.
      parameters->put(nullptr, std::move(parameter));
    }
    const OwnedText name(newText(operation.name)), order(newText(operation.parameterOrder)),
        nameSpace(newText(operation.nameSpace));
    const WSDLOperation record{.url = operation.url.c_str(),
                               .action = operation.action.c_str(),
                               .name = name.get(),
                               .parameterOrder = order.get(),
                               .style = operation.isRPC ? kWSDLParameterList : kWSDLMessage,
                               .nameSpace = nameSpace.get(),
                               .parameters = parameters.get()};
    // A false answer ends the enumeration, and later operations are not reported.
    if (!procedure(&record, clientData)) return;
  }
}

}  // namespace

void provideXFA() {
  gXFAHFT->provide<XFA::documentIsDynamicForm, &documentIsDynamicForm>();
  gXFAHFT->provide<XFA::enumerateWsdlOperations, &enumerateWsdlOperations>();
}

}  // namespace viewer
