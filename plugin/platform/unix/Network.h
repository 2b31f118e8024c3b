// Quick questions about other computers, from the main thread: none takes longer than the caller allows.
#pragma once

#include <cstdint>
#include <string>

// The first IPv4 address, "192.0.2.7"; empty when there is none, or none in time.
std::string mdNetworkResolveHostname(const std::string& name, int seconds);

// Does anybody listen there? False for what is no IPv4 address.
bool mdNetworkCanConnect(const std::string& address, uint16_t port, int milliseconds);
