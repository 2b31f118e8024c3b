// Table "SOAP", served by Marqel: web services, shared resources and the review tracker for other plug-ins.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gSOAPHFT = nullptr;

namespace SOAP {}  // namespace SOAP
