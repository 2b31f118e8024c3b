#include "host/net/documents/RemoteSave.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <string_view>
#include <thread>

#include "host/api/Wirola.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/core/files/KeptContents.h"
#include "host/net/documents/RemoteFiles.h"

namespace viewer {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

bool perform(HSPath path, const char* operation) {
  return remoteFileSystem()->performOpOnItem(path, operation, nullptr) == 0;
}

bool isSame(const std::optional<FileVersion>& a, const std::optional<FileVersion>& b) {
  return a && b ? isSameRemoteVersion(*a, *b) : !a && !b;
}

std::string contentsAt(HSPath path) {
  std::optional<FileVersion> ignored;
  const std::unique_ptr<HSFileRec, void (*)(HSFileRec*)> file(openRemoteFile(remoteFileSystem(), path, ignored),
                                                              [](HSFileRec* open) { closeFile(open); });
  return readWholeFile(file.get());
}

// Whether a server that writes in place can have come as far as this with the new file, or with the old one again.
bool isWrittenInPart(std::string_view there, std::string_view sent, std::string_view old) {
  const auto written = size_t(std::ranges::mismatch(there, sent).in1 - there.begin());
  return written == there.size() || old.starts_with(there) ||
         (written <= old.size() && there.substr(written) == old.substr(written));
}

bool hasItsEnd(std::string_view file) {
  constexpr size_t kTail = 1024;
  return file.substr(file.size() - std::min(file.size(), kTail)).find("%%EOF") != file.npos;
}

}  // namespace

// The last upload to an address that has failed, or is under way.
struct RemoteSave::Upload {
  std::shared_ptr<const std::string> sent;  // null when there is a whole file
  std::optional<KeptContents> old;          // nothing when there was none
  std::optional<FileVersion> version;       // of the whole file that it has left, unless that is somebody else's
  bool isOldOfOthers = false;

  std::string oldContents() const { return old ? readWholeFile(old->path()) : ""; }
  bool hasLeftWhatIsAt(HSPath path) const { return sent && isWrittenInPart(contentsAt(path), *sent, oldContents()); }
  void leaves(const std::optional<FileVersion>& whole) {
    if (old) old->forget();
    *this = {nullptr, {}, whole};
  }
};

RemoteSave::Upload& RemoteSave::uploadTo(HSPath path) {
  static auto& all = *new std::map<std::string, Upload>;
  return all[pathURL(remoteFileSystem(), path)];
}

bool isLeftByOwnSave(HSPath path, const FileVersion& version) {
  const RemoteSave::Upload& last = RemoteSave::uploadTo(path);
  if (last.sent) return !last.isOldOfOthers && last.hasLeftWhatIsAt(path);
  return last.version && isSameRemoteVersion(version, *last.version);
}

// A lock on a free name would make an empty file there.
RemoteSave::RemoteSave(HSPath path, std::function<void()> goesOn)
    : path_(path), goesOn_(std::move(goesOn)), version_(versionOfRemoteFile(path)) {
  if (!version_) return;
  goesOn_();  // not behind the lock: if it raised there, that would stay
  isLocked_ = perform(path, "lock");
  const RequestOutcome outcome = takeLastOutcome();
  if (!isLocked_ && (outcome.status == 423 || concernsAllMethods(outcome))) raiseFor(outcome, kErrorFileOutput);
}

RemoteSave::~RemoteSave() {
  closeFile(file_);
  if (isLocked_) perform(path_, "unlock");
}

bool RemoteSave::isAsFound() const {
  goesOn_();
  return isSame(versionOfRemoteFile(path_), version_);
}

bool RemoteSave::waitsForVersion() const {
  const bool waits = !isLocked_ && perform(path_, "isVague");
  if (waits) waitASecond();
  return waits;
}

void RemoteSave::waitASecond() const {
  for (const auto end = Clock::now() + 1s; Clock::now() < end; std::this_thread::sleep_for(20ms)) goesOn_();
}

void RemoteSave::write(const std::shared_ptr<const std::string>& bytes, HSFile old) {
  goesOn_();
  const bool isOldOfOthers = !old;
  Upload& upload = uploadTo(path_);
  if (upload.sent && version_ && !upload.hasLeftWhatIsAt(path_)) upload = {};  // others have saved since
  if (upload.sent) hasArrived(upload, "");
  if (upload.version) old = nullptr;  // the server may have what was sent then
  const HSFileSystem fileSystem = remoteFileSystem();
  if (const int32_t error = openFile(fileSystem, path_, kFileWrite | kFileCreate, &file_)) raise(error);
  const bool isReady = shielded([&] {
    if (!writeAll(file_, *bytes)) raise(kErrorFileFull);
    if (version_ && !shielded([&] {
          upload.old.emplace(readableName(fileName(fileSystem, path_)), [&](const std::string& path) {
            writeWholeFile(path, old ? readWholeFile(old) : contentsAt(path_));
          });
        }))
      raise(lastErrorCode(),
            ("The old file cannot be kept on this computer meanwhile. " + textOfError(lastErrorCode())).c_str());
    upload.sent = bytes;
    upload.isOldOfOthers = isOldOfOthers;
  });
  const bool isConfirmed = isReady && fileSystem->hardFlush(clientFileOf(file_)) == 0;
  const RequestOutcome outcome = takeLastOutcome();
  int32_t ignored = 0;
  for (const int16_t mode : {int16_t{0}, kFileRead})  // without a mode in between this would send it again
    fileSystem->reopen(clientFileOf(file_), mode, &ignored);
  if (!isReady) raise(lastErrorCode(), lastErrorMessage());

  const bool isTaken = shielded([&] {
    if (!isConfirmed) raiseFor(outcome, kErrorFileOutput);
    if (hasOnlyTheBeginOf(*bytes)) raise(kErrorFileOutput, "The server has kept only a part of the file.");
  });
  if (!isTaken) {
    const int32_t error = lastErrorCode();
    const std::string reason = lastErrorMessage();
    if (!isConfirmed && hasDoneNothing(outcome)) upload.leaves(upload.version);
    const bool isThere = upload.sent && hasArrived(upload, reason);
    // A request that was sent again, since its connection had gone, is refused for what it has written itself.
    if (!isThere && hasPutBack_ && outcome.status == 412) raiseFor({.error = kEFSInvalidResponse}, kErrorFileOutput);
    if (!isThere) raise(error, reason.c_str());
  }
  // Without a lock, another length is a file of somebody else. With one it is ours: some servers change what they get.
  if (!version_ || (!isLocked_ && version_->size != kNotTold && version_->size != int64_t(bytes->size())))
    version_ = {0, 0, int64_t(bytes->size()), kNotTold, 0};
  upload.leaves({});
}

// Looks at what the server has made of an upload that it has confirmed. Some change what they get, and somebody else
// may have saved since: any other file counts.
bool RemoteSave::hasOnlyTheBeginOf(std::string_view sent) {
  if (!shielded([&] { version_ = versionOfRemoteFile(path_); })) version_.reset();
  if (!version_ || version_->size == kNotTold || version_->size >= int64_t(sent.size())) return false;
  std::string there;
  return shielded([&] { there = contentsAt(path_); }) && there.size() < sent.size() && sent.starts_with(there);
}

// A refusal says little of what the server has done before: some tell of a full disk with 405. Only without a log-in it
// has not begun.
bool RemoteSave::hasDoneNothing(const RequestOutcome& refusal) const {
  if (refusal.error || refusal.status >= 500) return false;
  if (refusal.status == 401 || refusal.status == 407) return true;
  std::optional<FileVersion> now;
  if (!shielded([&] { now = versionOfRemoteFile(path_); })) return false;
  if (!now || !version_) return !now && !version_;
  return now == version_ && now->size != kNotTold && now->seconds != kNotTold;
}

// The server may still be writing what it got.
std::optional<FileVersion> RemoteSave::versionAtRest() const {
  constexpr auto kLongest = 20s;
  std::optional<std::optional<FileVersion>> before;
  for (const auto end = Clock::now() + kLongest; Clock::now() < end; waitASecond()) {
    std::optional<FileVersion> now;
    const bool isAnswered = shielded([&] { now = versionOfRemoteFile(path_); });
    if (isAnswered && before && isSame(now, *before)) return now;
    if (!isAnswered && lastErrorCode() == kErrorNeedsNoMessage) break;
    before.reset();
    if (isAnswered) before.emplace(now);
  }
  raise(kErrorFileOutput);
}

// Finds out what became of an upload that nobody has confirmed. If it has not arrived, the server has the old file
// again, or this raises.
bool RemoteSave::hasArrived(Upload& upload, const std::string& reason) {
  constexpr int kMostTries = 4;
  bool isKnown = true;
  for (int tries = 0; tries < kMostTries; ++tries) {
    const auto old = upload.old ? std::optional(upload.oldContents()) : std::nullopt;
    std::optional<std::string> there;
    isKnown = shielded([&] {
      version_ = versionAtRest();
      if (version_) there = contentsAt(path_);
    });
    if (!isKnown) break;
    if (const bool isNew = there == *upload.sent; isNew || there == old) {
      upload.leaves(isNew || !upload.isOldOfOthers ? version_ : std::nullopt);
      return isNew;
    }
    const bool isOfOthers = !isLocked_ && there && !isWrittenInPart(*there, *upload.sent, old.value_or(""));
    if (isOfOthers && hasItsEnd(*there)) {
      upload.leaves({});
      raise(kErrorFileOutput, "Somebody else has changed the file at this very moment.");
    }
    if (isOfOthers || tries + 1 == kMostTries || !putBack(old)) break;
  }
  std::string text = reason.empty() ? "" : reason + " ";
  if (upload.old)
    text += std::string("The file on the server ") + (isKnown ? "is" : "may be") +
            " damaged now. What was in it lies in " + upload.old->path();
  else
    text += std::string("Half a file ") + (isKnown ? "is" : "may be") + " left on the server.";
  raise(kErrorFileOutput, text.c_str());
}

// What comes of it shows at the next look. False when the person wants no more tries.
bool RemoteSave::putBack(const std::optional<std::string>& old) {
  hasPutBack_ = true;
  old ? shielded([&] { writeWholeFile(remoteFileSystem(), path_, *old); }) : perform(path_, "remove");
  const RequestOutcome outcome = takeLastOutcome();
  const bool isRefused = outcome.status >= 400 && outcome.status < 500;  // the lock has run out, or went with the file
  if (isRefused && std::exchange(isLocked_, false)) perform(path_, "unlock");
  return outcome.error != kEFSAborted;
}

}  // namespace viewer
