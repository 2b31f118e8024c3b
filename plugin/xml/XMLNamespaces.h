// The namespaces of the published standards.
#pragma once

// Gives the namespace URIs as constants that all sources share, since inline makes each of them
// one object. Namespaces match only when their strings are equal, so the exact spelling counts:
// the SOAP 1.1 URIs end in a slash, the 1.2 ones do not.
inline constexpr const char* kXMLNamespace = "http://www.w3.org/XML/1998/namespace";  // of the prefix "xml"
inline constexpr const char* kSchemaNamespace = "http://www.w3.org/2001/XMLSchema";
inline constexpr const char* kSchemaInstanceNamespace = "http://www.w3.org/2001/XMLSchema-instance";
inline constexpr const char* kSchemaInstance1999Namespace = "http://www.w3.org/1999/XMLSchema-instance";
inline constexpr const char* kSOAP11EnvelopeNamespace = "http://schemas.xmlsoap.org/soap/envelope/";
inline constexpr const char* kSOAP11EncodingNamespace = "http://schemas.xmlsoap.org/soap/encoding/";
inline constexpr const char* kSOAP12EnvelopeNamespace = "http://www.w3.org/2003/05/soap-envelope";
inline constexpr const char* kSOAP12EncodingNamespace = "http://www.w3.org/2003/05/soap-encoding";
inline constexpr const char* kBinaryInclusionNamespace = "http://www.w3.org/2003/06/soap/features/binary-inclusion";
