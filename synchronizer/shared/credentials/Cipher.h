// Enciphers log-ins, for the credential file and for the way between plug-in and Synchronizer.
//
// AES-256-GCM with a random nonce: the same log-in never gives the same text twice. The key is the file
// "CredentialKey" in the user's folder, made by whoever needs it first. Both throw PRException.
#pragma once

#include <string>
#include <string_view>

namespace sec {

std::string encryptData(std::string_view plain);  // nonce, ciphertext, tag
std::string decryptData(std::string_view sealed);

}  // namespace sec
