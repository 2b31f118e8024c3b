// Table "XFA", of a plug-in for forms that lay themselves out. Optional: null where there is no such plug-in.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gXFAHFT = nullptr;

enum WSDLStyle : int32_t { kWSDLMessage = 1, kWSDLParameterList = 2 };

// One operation of a web service. It lasts as long as the call that it is handed to.
struct WSDLOperation {
  uint32_t size = sizeof(WSDLOperation);
  const char* url = "";
  const char* action = "";
  HSText name = nullptr;
  HSText parameterOrder = nullptr;  // names with a blank between them; may be null or empty
  WSDLStyle style = kWSDLMessage;
  HSText nameSpace = nullptr;
  HSCabinet parameters = nullptr;  // a row of cabinets with the text "NAME"; of a message, that of its element
};

namespace XFA {

// True when the document's pages are made anew as it is filled in, so that comments have no place to stay.
HOST_OPERATION(gXFAHFT, 14, documentIsDynamicForm, bool(PDDoc document));

// The operations are visited while the procedure answers 1. Raises for a stream that holds no WSDL.
using OperationProcedure = int32_t(const WSDLOperation* operation, void* clientData);
HOST_OPERATION(gXFAHFT, 1000, enumerateWsdlOperations,
               void(HSStream description, OperationProcedure* procedure, void* clientData));

}  // namespace XFA
