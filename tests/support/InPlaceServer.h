// A WebDAV server with one file, which it writes in place: what breaks off leaves half of it there.
//
//   InPlaceServer server("old", InPlaceServer::kHasLocks);
//   server.expect({InPlaceServer::kCutOff});   // of the next uploads; the later ones are taken
//
// These leave half of it there, too, with an answer: kSentAgain, where a second try is refused for what the first has
// left; kFull, since some servers answer 405 when the disk is full; kForbidden; kPage, from a gateway in the middle;
// and kConfirmed. With kChanged the server makes something else of what it gets.
//
// Like some real ones, it takes the body for empty when it is asked whether to go on.
#pragma once

#include <atomic>
#include <chrono>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <utility>

#include "tests/support/CannedServer.h"

class InPlaceServer {
 public:
  enum Fate {
    kTaken,
    kUnanswered,
    kChanged,
    kCutOff,
    kSentAgain,
    kFull,
    kForbidden,
    kPage,
    kConfirmed,
    kStalled,
    kRefused
  };
  static constexpr bool kHasLocks = true;

  InPlaceServer(std::optional<std::string> file, bool hasLocks, std::deque<Fate> fates = {})
      : fates_(std::move(fates)), hasLocks_(hasLocks), file_(std::move(file)) {}
  ~InPlaceServer() { isSlow = false; }

  std::string url() const { return server_.url("a.pdf"); }
  std::optional<std::string> file() const {
    const std::lock_guard guard(mutex_);
    return file_;
  }
  void expect(std::deque<Fate> fates) {
    const std::lock_guard guard(mutex_);
    fates_ = std::move(fates);
  }
  void othersSave(std::string bytes) {
    const std::lock_guard guard(mutex_);
    write(std::move(bytes));
  }
  std::atomic<bool> isSlow = false;  // as long as that holds, nothing is answered
  // For so many looks the file is too young for a strong tag. Right behind them somebody else saves, within its second.
  std::atomic<int> looksUntilOthersSave = 0;

 private:
  void write(std::optional<std::string> bytes) {
    file_ = std::move(bytes);
    ++version_;
  }

  std::string answer(const CannedServer::Request& got) {
    while (isSlow) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    const std::lock_guard guard(mutex_);
    const std::string tag = '"' + std::to_string(version_) + '"';
    if (got.verb == "LOCK")
      return hasLocks_ ? CannedServer::reply(200, "", "Lock-Token: <a:lock>\r\n") : CannedServer::reply(405);
    if (got.verb == "UNLOCK") return CannedServer::reply(204);
    const std::string match = got.header("If-Match");
    if ((!match.empty() && match != tag) || (got.header("If-None-Match") == "*" && file_))
      return CannedServer::reply(412);
    if (got.verb == "PUT") return take(got.header("Expect").empty() ? got.body : "");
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
    const bool isWhole = fate == kTaken || fate == kUnanswered;
    write(isWhole ? upload : fate == kChanged ? "%PDF-2.0" : upload.substr(0, upload.size() / 2));
    if (fate == kStalled) return CannedServer::kSilence;
    if (fate == kUnanswered || fate == kCutOff) return "";
    static const std::map<Fate, int> kRefusals{{kSentAgain, 412}, {kFull, 405}, {kForbidden, 403}, {kPage, 200}};
    const auto refusal = kRefusals.find(fate);
    return CannedServer::reply(refusal == kRefusals.end() ? 204 : refusal->second);
  }

  static constexpr const char* kDate = "Last-Modified: Mon, 01 Jun 2026 10:00:00 GMT\r\n";
  mutable std::mutex mutex_;
  std::deque<Fate> fates_;
  const bool hasLocks_;
  std::optional<std::string> file_;
  int version_ = 1;
  const CannedServer server_{[this](const CannedServer::Request& got) { return answer(got); }};
};
