// The words that plug-in and program both have for the state of a resource.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

using ResourceID = int32_t;
inline constexpr ResourceID kNoResource = -1;

// Tells the Synchronizer what to do with a resource. The numbers are those of the database.
enum ResourceState : int32_t { kSuspend = 0, kCreate = 1, kRequest = 2, kUpdate = 3, kDelete = 4 };

inline constexpr std::array<std::string_view, 5> kStateWords = {"suspend", "create", "request", "update", "delete"};

constexpr std::string_view wordOfState(int32_t state) { return kStateWords[state < 0 || state > kDelete ? 0 : state]; }
constexpr ResourceState stateOfWord(std::string_view word) {
  for (int32_t state = kSuspend; state <= kDelete; state++)
    if (word == kStateWords[state]) return ResourceState(state);
  return kSuspend;
}
// True when the server is still to hear of a change that was made here.
constexpr bool isUploadState(ResourceState state) { return state == kCreate || state == kUpdate || state == kDelete; }

namespace ResourceFlags {
inline constexpr int32_t kDirectory = 0x1, kRoot = 0x20, kScript = 0x80, kIcon = 0x100;
inline constexpr int32_t kDirectoryInRequest = 0x4;  // "AddResource" alone has this bit for a folder
}  // namespace ResourceFlags

// The status of a resource is that of HTTP, also for files, and these three.
namespace ResourceStatus {
inline constexpr int32_t kNotTried = 0, kNoAnswer = 1500, kBadCertificate = 1501;
inline constexpr int32_t kOK = 200, kNotModified = 304, kUnauthorized = 401, kNotFound = 404;
constexpr bool isGood(int32_t status) { return status >= 200 && status < 400; }
}  // namespace ResourceStatus

// True for a resource that is made on this machine, and never fetched or resolved against a base.
constexpr bool isLocalURL(std::string_view url) { return url.starts_with("local://") || url.starts_with("urn://"); }
