// SOAP.connect: the description of a web service (WSDL) as an object with a method for each of its operations.
//
// The methods are native ones. Nothing that the server sent becomes script source, and each call is checked like one of
// SOAP.request, for whoever makes it.
#pragma once

#include "host/api/QSHFT.h"

QSHFT::Method SOAPConnectMethod;
// SOAP.stripNS(oValue, cNamespace): a copy in which no key begins with that namespace.
QSHFT::Method StripNSMethod;
