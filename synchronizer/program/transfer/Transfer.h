// One try at a resource, over HTTP or in the file system: what is wanted, and what came of it.
//
// A transfer changes nothing that the program keeps. It calls back once, from the loop, unless it is destroyed before.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "synchronizer/program/ResourceStore.h"
#include "synchronizer/shared/SizeLimits.h"
#include "synchronizer/shared/files/NewFile.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace ResourceStatus {
inline constexpr int32_t kCreated = 201, kNoContent = 204, kListed = 207, kForbidden = 403, kConflict = 409;
inline constexpr int32_t kFailed = 500, kBadAnswer = 502, kDiskFull = 507;
constexpr bool isSuccess(int32_t status) { return status >= 200 && status < 300; }
}  // namespace ResourceStatus

struct Order {
  enum Verb { kGet, kList, kPut, kRemove };

  Verb verb;
  ResourceUrl url;
  Validators validators = {};          // kGet: of the contents that are there
  int64_t largestBody = kLargestFeed;  // kGet, kList
  bool mayBeFeed = false;              // kGet, kPut
  bool isOfReview = false;             // kGet: what may be a feed is no page
  std::shared_ptr<const FileDescriptor> contents =
      {};  // kPut: what is to be sent; kGet: what is there, if it may be a feed
  std::shared_ptr<const FileDescriptor> base = {};  // kPut: what they have grown from, if it may be a feed
  std::string precondition = {};                    // kPut over HTTP: a header, by which nobody's changes are replaced
  bool mayMakeFolder = true;                        // kPut into the file system
};

// The server wants a log-in that we do not have.
struct LoginWanted {
  std::string realm;
  std::string authinfo;  // the one that was tried last, if any
  std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now();
};

struct Outcome {
  int32_t status = ResourceStatus::kFailed;
  std::shared_ptr<NewFile> contents = {};  // new ones, safe on the disk; after an upload, with what others had written
  Validators validators = {};
  std::optional<FeedSummary> feed = {};
  std::optional<std::vector<std::string>> fileNames = {};
  std::optional<LoginWanted> loginWanted = {};
  std::shared_ptr<const FileDescriptor> sent = {};  // of an upload: the order's contents

  // These block. They leave a failure in the status.
  bool takeContents(std::shared_ptr<NewFile> file, const Order& order);
  void takeListing(const NewFile& file, const ResourceUrl& folder);
  // Called before an upload of a feed: takes in what somebody else has written there.
  enum class Joined { kIsNoFeed, kDone, kFailed };
  Joined joinContents(const Order& order, const FileDescriptor& theirs);
};

// Makes a file in "inprogress"; null when there is no room for it.
std::shared_ptr<NewFile> newDownloadFile();
void removeStaleDownloads();  // those that a killed program left

class Transfer {
 public:
  using Done = std::function<void(Outcome)>;
  struct Progress {
    int64_t soFar = 0, size = 0;  // of a download; the size is 0 when nobody knows it
  };

  virtual ~Transfer() = default;
  virtual Progress progress() const = 0;
};
