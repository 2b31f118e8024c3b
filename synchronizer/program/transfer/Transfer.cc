/*
 * Turns what a transfer has fetched into an `Outcome`: contents are flushed to the disk and
 * checked, listings are parsed, and a fetched feed is merged with the one to be uploaded. Failures
 * end up in `status`. The rest makes the files for downloads and clears away old ones.
 */
#include "synchronizer/program/transfer/Transfer.h"

#include <filesystem>

#include "synchronizer/program/reading/FeedMerge.h"
#include "synchronizer/program/reading/FolderListing.h"

namespace {

constexpr const char* kDownloadPrefix = "download-";

}  // namespace

bool Outcome::takeContents(std::shared_ptr<NewFile> file, const Order& order) {
  if (!file || fsync(file->descriptor().get()) != 0) {
    status = ResourceStatus::kDiskFull;
    return false;
  }
  if (order.mayBeFeed) feed = readFeedSummary(file->descriptor());
  // A page that stands in for it, or half a file. A review's folder may have other XML files than feeds.
  if (!feed && order.mayBeFeed &&
      ((order.contents && readFeedSummary(*order.contents)) || (order.isOfReview && !isOtherXml(file->descriptor())))) {
    status = ResourceStatus::kBadAnswer;
    return false;
  }
  contents = std::move(file);
  return true;
}

void Outcome::takeListing(const NewFile& file, const ResourceUrl& folder) {
  // Another success, such as 200, is not read: without `fileNames` it ends as a bad answer.
  if (status == ResourceStatus::kListed) fileNames = readFolderListing(file.descriptor(), folder);
  if (!fileNames) status = ResourceStatus::kBadAnswer;
}

Outcome::Joined Outcome::joinContents(const Order& order, const FileDescriptor& theirs) {
  const std::optional<std::string> merged = mergeFeeds(order.base.get(), *order.contents, theirs);
  if (!merged) return Joined::kIsNoFeed;
  // The merge has added nothing, so `contents` stays null and the order's own are sent.
  if (merged == order.contents->readAll()) return Joined::kDone;
  const std::shared_ptr<NewFile> file = newDownloadFile();
  const bool isWritten = file && file->descriptor().writeAll(*merged);
  // A null file makes `takeContents` report a full disk.
  return takeContents(isWritten ? file : nullptr, order) ? Joined::kDone : Joined::kFailed;
}

std::shared_ptr<NewFile> newDownloadFile() {
  try {
    return std::make_shared<NewFile>(PRUtils::GetTempDir() + kDownloadPrefix);
  } catch (const PRException&) {
    return nullptr;
  }
}

// Viewers write their new contents there too; those are stale only when they are old.
void removeStaleDownloads() {
  // Downloads go by their prefix, whatever their age, so no transfer may be writing one now. A
  // file whose time cannot be read counts as old, since the error yields the earliest time.
  const auto yesterday = std::filesystem::file_time_type::clock::now() - std::chrono::days(1);
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator(PRUtils::GetTempDir(), ignored))
    if (file.path().filename().string().starts_with(kDownloadPrefix) || file.last_write_time(ignored) < yesterday)
      std::filesystem::remove(file.path(), ignored);
}
