// The requests before and after the one that changes something on a server.
#include "synchronizer/program/transfer/HttpTransfer.h"

using namespace std::chrono_literals;
using namespace ResourceStatus;

namespace {

constexpr int kMostLooks = 5;
constexpr int32_t kGone = 410, kPreconditionFailed = 412, kNotAllowed = 405, kNotImplemented = 501;

bool isMissing(int32_t status) { return status == kNotFound || status == kGone; }

}  // namespace

void HttpTransfer::handleLook(int32_t status) {
  stage_ = kMain;
  order_.contents = ownContents_;
  order_.precondition.clear();
  joined_ = std::make_shared<Outcome>();
  if (isMissing(status)) order_.precondition = "If-None-Match: *";
  // Some folders let one write, but not read.
  if (isMissing(status) || status == kForbidden || status == kNotAllowed || status == kNotImplemented) return send();
  if (!isSuccess(status)) return done_({status});

  const std::shared_ptr<NewFile> body = request_->body();
  if (!body) return done_({kDiskFull});
  const auto result = std::make_shared<Outcome::Joined>();
  reading_.emplace(
      loop_,
      [joined = joined_, result, body, order = order_](const std::atomic<bool>&) {
        *result = joined->joinContents(order, body->descriptor());
      },
      [this, result, present = request_->validators()] { sendOver(present, *result); }, [this] { fail(); });
}

void HttpTransfer::sendOver(const Validators& present, Outcome::Joined joined) {
  if (joined == Outcome::Joined::kFailed) return done_({joined_->status});
  if (joined_->contents) order_.contents = {joined_->contents, &joined_->contents->descriptor()};
  if (!present.etag.empty() && !present.etag.starts_with("W/")) {
    order_.precondition = "If-Match: " + present.etag;
  } else if (!present.lastModified.empty()) {
    order_.precondition = "If-Unmodified-Since: " + present.lastModified;
  } else if (joined == Outcome::Joined::kIsNoFeed) {
    return done_({kBadAnswer});            // a page that stands in for the file
  } else if (++lookTries_ < kMostLooks) {  // it has changed this very second, or the server knows no versions
    stage_ = kLooking;
    return pause_.start(1s);
  }
  send();
}

void HttpTransfer::handleChange(int32_t status) {
  const bool isUpload = order_.verb == Order::kPut;
  if (status == kConflict && isUpload && folderTries_ == 0) return makeFolderOf(url_);
  if (status == kPreconditionFailed && !order_.precondition.empty() && ++lookTries_ < kMostLooks) {
    stage_ = kLooking;
    if (lookTries_ == 1) return send();
    return pause_.start(1s);  // some servers take what was written this very second for changed, whatever one asks
  }
  // Whoever answers everything with 200 and a page has not taken it.
  if (isSuccess(status) && status != kCreated && status != kNoContent) {
    stage_ = kConfirming;
    if (isUpload) order_.largestBody = order_.contents->size();
    return send();
  }
  Outcome outcome = isSuccess(status) && joined_ ? std::move(*joined_) : Outcome();
  outcome.status = status;
  outcome.sent = ownContents_;
  done_(std::move(outcome));
}

// The former file may well be as long as the new one, so an upload has arrived when the server has its very bytes.
void HttpTransfer::handleConfirmation(int32_t status) {
  if (order_.verb == Order::kRemove) return handleChange(isSuccess(status) ? kBadAnswer : kNoContent);
  const std::shared_ptr<NewFile> body = isSuccess(status) ? request_->body() : nullptr;
  if (!body) return handleChange(kBadAnswer);
  const auto isSame = std::make_shared<bool>();
  reading_.emplace(
      loop_,
      [isSame, body, contents = order_.contents](const std::atomic<bool>&) {
        *isSame = contents->hasSameBytes(body->descriptor());
      },
      [this, isSame] { handleChange(*isSame ? kNoContent : kBadAnswer); }, [this] { fail(); });
}
