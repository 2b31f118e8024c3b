// A WebDAV server with one file, which it writes in place: what breaks off leaves half of it there.
//
//   InPlaceServer server("old", InPlaceServer::kHasLocks);
//   server.expect({InPlaceServer::kCutOff});   // of the next uploads; the later ones are taken
//
// kSentAgain and kFull leave half of it there, too: a second try is refused for what the first has left, and the disk
// is full, for which some servers answer 405.
#pragma once

#include <atomic>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "tests/support/CannedServer.h"

class InPlaceServer {
 public:
  enum Fate { kTaken, kUnanswered, kCutOff, kSentAgain, kFull, kStalled, kRefused };
  static constexpr bool kHasLocks = true;

  InPlaceServer(std::optional<std::string> file, bool hasLocks, std::deque<Fate> fates = {})
      : fates_(std::move(fates)), hasLocks_(hasLocks), file_(std::move(file)) {}

  std::string url() const { return server_.url("a.pdf"); }
  std::optional<std::string> file() const {
    const std::lock_guard guard(mutex_);
    return file_;
  }
  void expect(std::deque<Fate> fates) {
    const std::lock_guard guard(mutex_);
    fates_ = std::move(fates);
  }
  // For so many looks the file is too young for a strong tag. Right behind them somebody else saves, within its second.
  std::atomic<int> looksUntilOthersSave = 0;

 private:
  void write(std::optional<std::string> bytes) {
    file_ = std::move(bytes);
    ++version_;
  }

  std::string answer(const CannedServer::Request& got) {
    const std::lock_guard guard(mutex_);
    const std::string tag = '"' + std::to_string(version_) + '"';
    if (got.verb == "LOCK")
      return hasLocks_ ? CannedServer::reply(200, "", "Lock-Token: <a:lock>\r\n") : CannedServer::reply(405);
    if (got.verb == "UNLOCK") return CannedServer::reply(204);
    const std::string match = got.header("If-Match");
    if ((!match.empty() && match != tag) || (got.header("If-None-Match") == "*" && file_))
      return CannedServer::reply(412);
    if (got.verb == "PUT") return take(got.body);
    if (!file_) return CannedServer::reply(404);
    if (got.verb == "GET") return CannedServer::reply(200, *file_, kDate);
    if (got.verb == "DELETE") {
      write({});
      return CannedServer::reply(204);
    }
    const std::string properties = "<getcontentlength>" + std::to_string(file_->size()) +
                                   "</getcontentlength><getetag>" + (looksUntilOthersSave > 0 ? "W/" : "") + tag +
                                   "</getetag><getlastmodified>Mon, 01 Jun 2026 10:00:00 GMT</getlastmodified>";
    if (looksUntilOthersSave > 0 && --looksUntilOthersSave == 0) write(*file_ + "theirs");
    return CannedServer::reply(207, "<multistatus xmlns='DAV:'><response><href>/a.pdf</href><propstat><prop>" +
                                        properties + "</prop></propstat></response></multistatus>");
  }

  std::string take(const std::string& upload) {
    Fate fate = kTaken;
    if (!fates_.empty()) {
      fate = fates_.front();
      fates_.pop_front();
    }
    if (fate == kRefused) return CannedServer::reply(500);
    write(fate == kTaken || fate == kUnanswered ? upload : upload.substr(0, upload.size() / 2));
    if (fate == kSentAgain) return CannedServer::reply(412);
    if (fate == kFull) return CannedServer::reply(405);
    if (fate == kStalled) return CannedServer::kSilence;
    return fate == kTaken ? CannedServer::reply(204) : "";
  }

  static constexpr const char* kDate = "Last-Modified: Mon, 01 Jun 2026 10:00:00 GMT\r\n";
  mutable std::mutex mutex_;
  std::deque<Fate> fates_;
  const bool hasLocks_;
  std::optional<std::string> file_;
  int version_ = 1;
  const CannedServer server_{[this](const CannedServer::Request& got) { return answer(got); }};
};
