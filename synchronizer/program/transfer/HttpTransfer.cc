/*
 * Carries out one order as a chain of requests, one at a time. `send` picks the next from what is
 * pending, a missing folder before the stage, and `handleAnswer` either reports through `done_` or
 * changes the state and comes back to `send`. Redirects move `url_`, log-ins replace `login_` and
 * missing folders lie on a stack, each with a counter that ends the chain.
 */
#include "synchronizer/program/transfer/HttpTransfer.h"

using namespace std::chrono_literals;
using namespace ResourceStatus;

namespace {

constexpr int kMostRedirects = 5, kMostLoginTries = 3, kMostFolders = 8;
constexpr int32_t kPartialContent = 206, kNotAllowed = 405;
// Indexed by `Order::Verb`, so these must stay in the order of that enum.
constexpr const char* kMethods[] = {"GET", "PROPFIND", "PUT", "DELETE"};

}  // namespace

HttpTransfer::HttpTransfer(EventLoop& loop, Logins& logins, std::string resourceUrl, Order order, Done done)
    : loop_(loop),
      logins_(logins),
      resourceUrl_(std::move(resourceUrl)),
      order_(std::move(order)),
      done_(std::move(done)),
      url_(order_.url),
      login_(logins.expectedFor(resourceUrl_)),
      pause_(loop, [this] { send(); }) {
  // An upload whose contents read as a feed begins with a look at what the server has; other
  // orders start with their own request.
  if (order_.verb == Order::kPut && order_.mayBeFeed && readFeedSummary(*order_.contents)) stage_ = kLooking;
  send();
}

void HttpTransfer::send() try {
  const std::optional<Login> login = isAtOwnServer() ? login_ : std::nullopt;
  const auto trial = login ? logins_.tryOut(resourceUrl_, *login) : Logins::Trial::kMaySend;
  // A request with this log-in is still out. `send` asks again every 20 ms, until the answer to
  // that one is noted or its trial has run out.
  if (trial == Logins::Trial::kWait) return pause_.start(20ms);
  if (trial == Logins::Trial::kIsRefused) return askForLogin(login->challenge.realm);
  const bool makesFolder = !missingFolders_.empty();
  const char* const method = makesFolder             ? "MKCOL"
                             : stage_ == kLooking    ? "GET"
                             : stage_ == kConfirming ? (order_.verb == Order::kRemove ? "HEAD" : "GET")
                                                     : kMethods[order_.verb];
  // This replaces the former request, so whatever is needed of its answer must be read before
  // `send` is called.
  request_.emplace(loop_, method, makesFolder ? missingFolders_.back() : url_, order_, login,
                   [this] { handleAnswer(); });
} catch (const std::exception& failure) {
  logFailure(failure);
  fail();
}

void HttpTransfer::handleAnswer() try {
  const int32_t status = request_->status();
  const bool isConditional = !order_.validators.etag.empty() || !order_.validators.lastModified.empty();
  const std::optional<Challenge> challenge = status == kUnauthorized ? request_->challenge() : std::nullopt;
  // Must come before the branches that send again, as it ends the trial for which others wait.
  // Only a 401 that names the same realm counts as a refusal.
  if (login_ && isAtOwnServer())
    logins_.noteAnswer(resourceUrl_, *login_, challenge && challenge->realm == login_->challenge.realm);
  if (status == kUnauthorized) return challenge && isAtOwnServer() ? logIn(*challenge) : done_({status});
  if (!missingFolders_.empty()) return handleFolderAnswer(status);
  if (status == kNotModified) return done_({isConditional ? status : kBadAnswer});
  if (status >= 300 && status < 400) return followRedirect();
  if (stage_ == kLooking) return handleLook(status);
  if (stage_ == kConfirming) return handleConfirmation(status);
  if (order_.verb == Order::kPut || order_.verb == Order::kRemove) return handleChange(status);
  if (isSuccess(status)) return readBody(status);
  done_({status});
} catch (const std::exception& failure) {
  logFailure(failure);
  fail();
}

void HttpTransfer::logIn(const Challenge& challenge) {
  const std::optional<Login> next = logins_.answer(resourceUrl_, challenge);
  // A log-in equal to the one just refused is not sent again and uses up no try. The counter
  // passes at 0, 1 and 2, so three new ones are taken at most.
  if (next && !(login_ && login_->isSameAs(*next)) && loginTries_++ < kMostLoginTries) {
    login_ = next;
    return send();
  }
  askForLogin(challenge.realm);
}

void HttpTransfer::askForLogin(const std::string& realm) {
  const bool wasTried = login_ && login_->challenge.realm == realm;
  done_({.status = kUnauthorized, .loginWanted = LoginWanted{realm, wasTried ? login_->authinfo : ""}});
}

// A redirect that is not followed must not keep its status, which viewers would take for a success. A change follows
// only where its own server says that the resource has moved: a page that asks for a log-in would swallow it.
void HttpTransfer::followRedirect() {
  const int32_t status = request_->status();
  const std::string location = request_->header("Location");
  const ResourceUrl next = url_.resolve(location);
  const bool isChange = order_.verb == Order::kPut || order_.verb == Order::kRemove;
  const bool hasMoved = (status == 301 || status == 307 || status == 308) && next.server() == url_.server();
  const bool isDowngrade = url_.scheme() == "https" && next.scheme() != "https";
  // The counter stands last and rises only for a redirect that is otherwise fit to follow: five
  // are followed, the sixth ends the transfer.
  if (location.empty() || !next.isHttp() || isDowngrade || (isChange && !hasMoved) || ++redirects_ > kMostRedirects)
    return done_({kNoAnswer});
  url_ = next;
  send();
}

// For /a/b/c.xml with neither folder there, the PUT and the MKCOL of /a/b get 409 and the MKCOL of
// /a succeeds; then /a/b is made and the PUT is sent again.
void HttpTransfer::makeFolderOf(const ResourceUrl& url) {
  if (++folderTries_ > kMostFolders) return done_({kConflict});
  missingFolders_.push_back(url.folder());
  send();
}

void HttpTransfer::handleFolderAnswer(int32_t status) {
  if (status == kConflict) return makeFolderOf(missingFolders_.back());
  if (isGood(status) && !isSuccess(status)) return done_({kConflict});
  // Somebody else may have made it meanwhile; servers have more than one way to say so.
  if (!isSuccess(status) && status != kNotAllowed && status != kForbidden) return done_({status});
  missingFolders_.pop_back();
  send();
}

void HttpTransfer::readBody(int32_t status) {
  const std::shared_ptr<NewFile> body = request_->body();
  if (!body || status == kPartialContent) return done_({body ? kBadAnswer : kDiskFull});
  const auto outcome = std::make_shared<Outcome>(Outcome{.status = status, .validators = request_->validators()});
  // The work has its own copies of the order and the URL and leaves any failure in the status of
  // `outcome`. A listing is read against the URL to which redirects have led.
  reading_.emplace(
      loop_,
      [outcome, body, order = order_, url = url_](const std::atomic<bool>&) {
        if (order.verb == Order::kList) return outcome->takeListing(*body, url);
        outcome->takeContents(body, order);
      },
      [this, outcome] { done_(std::move(*outcome)); }, [this] { fail(); });
}
