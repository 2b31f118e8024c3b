#include "host/net/requests/RequestFiles.h"

#include <glib.h>

#include <algorithm>
#include <map>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/IdleCalls.h"
#include "host/core/Waits.h"
#include "host/core/files/Files.h"
#include "host/net/NetStart.h"
#include "host/net/requests/Request.h"
#include "host/net/requests/WaitWindow.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

struct RequestPath {
  Address address;
  std::string verb;
};

struct AsyncRead {
  HSFile file;
  void* buffer;
  int32_t offset, count;
  Wirola::ReadCompletion* completion;
  void* clientData;
};

class RequestFile;

struct State {
  std::vector<std::shared_ptr<RequestFile>> open;
  std::map<const void*, guint> awaited;  // other answers, with the timers that give them up
  RequestOutcome lastOutcome;
  bool isStarted = false;
  int logInsUnderWay = 0;
};

State& state() {
  static State& instance = *new State;
  return instance;
}

class RequestFile : public std::enable_shared_from_this<RequestFile> {
 public:
  explicit RequestFile(const RequestPath& path) : request(path.address, path.verb) {
    request.whenChanged = [this] { completeSoon(); };
  }

  int32_t read(void* buffer, int32_t count) {
    waitForNews();
    return request.take(buffer, count);
  }

  void readAsync(const AsyncRead& read) {
    if (asyncRead_) raise(kErrorBadState, "the request is being read already");
    asyncRead_ = read;
    isAsynchronous_ = true;
    request.send();
    completeSoon();
  }
  bool isAsynchronous() const { return isAsynchronous_; }

  // Nobody has to read a reply for the request to arrive.
  void close() {
    if (!isAsynchronous_ && request.status() == 0) waitForNews();
    state().lastOutcome = {request.status(), request.error(), request.wasLogInDeclined(),
                           request.header("Last-Modified").value_or(""), request.header("Date").value_or("")};
    abort();
  }

  void abort() {
    asyncRead_.reset();
    isAsynchronous_ = false;
    cancelDeferredCall(&complete, this);
    request.abort();
    window_.reset();
  }

  Request request;

 private:
  void waitForNews() {
    request.send();
    if (request.hasNews()) return;
    const auto self = shared_from_this();
    const IdleHold hold;
    const auto wait = beginWait(WaitFor::Server);
    if (!windowDue_) windowDue_ = Clock::now() + 1s;
    while (!request.hasNews()) request.needsLogIn() ? logIn() : waitOnce();
    if (request.hasEnded()) window_.reset();
  }

  // The main loop runs only behind a modal window: else a click could begin something new in the middle of our caller.
  void waitOnce() {
    if (!hasScreen()) return pollTransfers(1s);
    if (const auto left = *windowDue_ - Clock::now(); left > 0s)
      return pollTransfers(std::chrono::ceil<std::chrono::milliseconds>(left));
    if (!window_) window_.emplace(request.address().server, [this] { return request.bytesReceived(); });
    g_main_context_iteration(nullptr, TRUE);
    if (window_ && window_->isCancelled()) request.abort();
  }

  void logIn() {
    window_.reset();
    ++state().logInsUnderWay;
    if (!shielded([&] { request.logIn(); })) request.abort();
    --state().logInsUnderWay;
    windowDue_ = Clock::now() + 1s;
    for (const auto& other : state().open) other->completeSoon();
  }

  // Only one log-in dialog is open at a time: its answer may serve the requests that wait.
  bool canGoOn() const {
    return asyncRead_ && (request.hasNews() || (request.needsLogIn() && !state().logInsUnderWay));
  }

  void completeSoon() {
    if (canGoOn() && !std::exchange(isCompletionDue_, true)) callDeferred(&complete, this);
  }

  static void complete(void* data) {
    const auto self = static_cast<RequestFile*>(data)->shared_from_this();
    self->isCompletionDue_ = false;
    if (!self->canGoOn()) return;
    if (self->request.needsLogIn()) return self->logIn();
    const AsyncRead read = *std::exchange(self->asyncRead_, std::nullopt);
    const int32_t got = self->request.take(read.buffer, read.count);
    read.completion(read.file, read.buffer, read.offset, read.count, std::max(got, 0), std::min(got, 0),
                    read.clientData);
  }

  std::optional<AsyncRead> asyncRead_;
  bool isAsynchronous_ = false, isCompletionDue_ = false;
  std::optional<Clock::time_point> windowDue_;
  std::optional<WaitWindow> window_;
};

// --- The file system

RequestFile& fileOf(HSClientFile file) { return *static_cast<RequestFile*>(file); }
RequestPath* requestPathOf(HSPath path) { return reinterpret_cast<RequestPath*>(path); }

HSPath createPath(HSAtom kind, const void* source, const void*) {
  EFSOpenData data;
  if (source && kind == atom("EFSOpenData"))
    data = *static_cast<const EFSOpenData*>(source);
  else if (kind == atom("Cstring"))
    data.url = static_cast<const char*>(source);
  const std::optional<Address> address = Address::of(data.url ? data.url : "");
  const std::string verb = data.verb ? data.verb : "";
  if (!address || !(verb.empty() || isToken(verb))) return nullptr;
  return reinterpret_cast<HSPath>(new RequestPath{*address, verb});
}

int32_t open(HSPath path, int16_t, HSClientFile* file) {
  if (!path || !state().isStarted) return kErrorFileNotOpened;
  *file = state().open.emplace_back(std::make_shared<RequestFile>(*requestPathOf(path))).get();
  return 0;
}

int32_t close(HSClientFile file) {
  fileOf(file).close();
  std::erase(state().open, fileOf(file).shared_from_this());
  return 0;
}

int32_t read(void* buffer, int32_t, int32_t count, HSClientFile file, int32_t* error) {
  const int32_t got = fileOf(file).read(buffer, count);
  *error = std::min(got, 0);
  return std::max(got, 0);
}

int32_t write(const void* bytes, int32_t, int32_t count, HSClientFile file, int32_t* error) {
  Request& request = fileOf(file).request;
  if (count == 0) request.send();
  *error = count == 0 || (count > 0 && request.addToBody({static_cast<const char*>(bytes), size_t(count)})) ? 0 : -1;
  return *error ? 0 : count;
}

HSFileSystemRec gRequests{.open = &open,
                          .close = &close,
                          .read = &read,
                          .write = &write,
                          .disposePathName = [](HSPath path) { delete requestPathOf(path); },
                          .createPathName = &createPath};

RequestFile& fileOf(HSFile file) {
  if (fileSystemOf(file) != &gRequests) raise(kErrorBadParameter, "this file is no request");
  return fileOf(clientFileOf(file));
}

// --- Answers that come another way

gboolean giveUp(gpointer who) {
  state().awaited.erase(who);
  return G_SOURCE_REMOVE;
}

void awaitAnswer(const void* who, int32_t seconds) {
  if (const auto earlier = state().awaited.extract(who)) g_source_remove(earlier.mapped());
  if (seconds > 0) state().awaited[who] = g_timeout_add_seconds(guint(seconds), &giveUp, const_cast<void*>(who));
}

// --- The table

void stop() {
  state().isStarted = false;
  for (const auto& file : state().open) file->abort();
  endTransfers();
}

}  // namespace

RequestOutcome takeLastOutcome() { return std::exchange(state().lastOutcome, {}); }

void finishRequests() {
  while (!state().awaited.empty() || std::ranges::any_of(state().open, &RequestFile::isAsynchronous))
    g_main_context_iteration(nullptr, TRUE);
}

void provideRequests() {
  HavrSupport::registerFileSystem(nullptr, &gRequests);
  HostTable& table = *gWirolaHFT;
  table.provide<Wirola::start, [] { state().isStarted = true; }>();
  table.provide<Wirola::stop, &stop>();
  table.provide<Wirola::httpFileSystem, [] { return &gRequests; }>();
  table.provide<Wirola::bindRequest, [](HSFile file, int32_t client, void* clientData) {
    fileOf(file).request.bind(findClient(client), clientData);
  }>();
  table.provide<Wirola::setRequestHeader, [](HSFile file, const char* name, const char* value) {
    fileOf(file).request.setHeader(name ? name : "", value ? value : "");
  }>();
  table.provide<Wirola::readAsync, [](HSFile file, void* buffer, int32_t offset, int32_t count,
                                      Wirola::ReadCompletion* completion, void* clientData) {
    if (!buffer || count <= 0 || !completion) raise(kErrorBadParameter);
    fileOf(file).readAsync({file, buffer, offset, count, completion, clientData});
  }>();
  table.provide<Wirola::awaitAnswer, &awaitAnswer>();
  table.provide<Wirola::responseStatus, [](HSFile file) {
    const Request& request = fileOf(file).request;
    return request.status() ? request.status() : request.error();
  }>();
  table.provide<Wirola::responseHeader, [](HSFile file, const char* name) {
    const std::optional<std::string> value = name ? fileOf(file).request.header(name) : std::nullopt;
    return value ? heapCopy(*value) : nullptr;
  }>();
}

}  // namespace viewer
