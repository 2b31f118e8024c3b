/*
 * Runs the script heaps and keeps native records in step with the objects in them. Each realm has
 * one Duktape heap, made when first needed, and its contexts are threads in that heap with globals
 * of their own. Code that may throw runs under protect(), and settle() turns the outcome into an
 * answer or a noted exception. An object is kept alive by a place in its realm's pinned array
 * while its record is held or in scope; the end of a scope lets go of the rest. Realms end only
 * once nothing runs in them and no scope is open.
 */
#include "host/script/ScriptEngine.h"

#include <algorithm>
#include <optional>

#include "host/core/Errors.h"
#include "host/script/Globals.h"
#include "host/script/ScriptEvents.h"

namespace viewer {
namespace {

// 256 << 20 is 268,435,456 bytes.
constexpr size_t kMostMemory = 256 << 20;  // for scripts without rights, beyond what is in use

}  // namespace

// Counts as one holder of the record for as long as it lives. A null object is allowed and counts
// nothing.
ObjectReference::ObjectReference(QSObject object) : object_(object) {
  if (object_) ScriptEngine::get().hold(object_);
}
ObjectReference::~ObjectReference() {
  if (object_) ScriptEngine::get().release(object_);
}

ScriptEngine& ScriptEngine::get() {
  static ScriptEngine& instance = *new ScriptEngine;  // outlives every static object that still holds something
  return instance;
}

// --- Duktape -------------------------------------------------------------------------------------

ScriptHeap& ScriptEngine::heapOf(ScriptRealm& realm) {
  // Also makes a new heap for a realm whose former one has ended.
  if (!realm.heap) {
    realm.heap = std::make_unique<ScriptHeap>();
    const Outcome outcome = realm.heap->protect(realm.heap->base(), [&realm](duk_context* ctx) {
      duk_push_heap_stash(ctx);
      duk_push_array(ctx);
      // The bare address stays valid because the heap's stash refers to the array, and Duktape
      // does not move objects.
      realm.pinned = duk_get_heapptr(ctx, -1);
      duk_put_prop_string(ctx, -2, "pinned");
    });
    if (outcome != Outcome::done) raise(kErrorNoMemory);
    duk_pop(realm.heap->base());
  }
  return *realm.heap;
}

ScriptRealm& ScriptEngine::realmOf(duk_context* ctx) const {
  // The heap must belong to a realm in the list; the result of the search is used without a test
  // for its end.
  const ScriptHeap* heap = &ScriptHeap::of(ctx);
  return **std::ranges::find(realms_, heap, [](const auto& realm) { return realm->heap.get(); });
}

// While native code runs inside a script of this realm, work goes on upon the innermost stack
// rather than on the context's own.
duk_context* ScriptEngine::stackFor(QSContext context) {
  const std::vector<duk_context*>& stacks = context->realm->stacks;
  return stacks.empty() ? threadOf(context) : stacks.back();
}

duk_context* ScriptEngine::threadOf(QSContext context) {
  // An ended context falls back on the first one of its realm. For contexts of an ended guest that
  // is the application's, as endHeap() moves them there.
  if (context->hasEnded) context = context->realm->first;
  if (!context->thread) makeThread(context);
  return context->thread;
}

duk_context* ScriptEngine::freeThreadOf(QSContext context, ObjectReference& held) {
  duk_context* thread = threadOf(context);
  // A thread among the stacks is in the middle of a native call. A fresh one, which shares its
  // globals, is made instead, and the caller must keep "held" for as long as it uses it.
  if (std::ranges::count(context->realm->stacks, thread) == 0) return thread;
  duk_context* fresh = nullptr;
  attempt(context, [&](duk_context*) {
    duk_push_thread(thread);
    fresh = duk_get_context(thread, -1);
    held = ObjectReference(objectAt(thread, -1));
    duk_pop(thread);
  });
  if (!fresh) raise(kErrorNoMemory);
  return fresh;
}

// Brackets one run of script code. It picks the account on which the time is charged: that of a
// click under way at this waiting depth, else a guest's own, which adds up over its runs, else one
// just for this entry.
ScriptEngine::Entry::Entry(QSContext context) : realm_(*context->realm), running_(get().currentOr(context)) {
  ScriptEngine& engine = get();
  const bool isClick = !engine.clicks_.empty() && engine.clicks_.back().waitingDepth == ScriptHeap::Waiting::depth();
  UsedScriptTime& used = isClick ? engine.clicks_.back().usedTime : realm_.isGuest() ? realm_.usedTime : ownTime_;
  // Guests run under the limit whatever the event. Scripts of the application get it only when
  // isTrustedEvent() denies; otherwise they get patience for an event of the person, and neither
  // for other events.
  if (realm_.isGuest() || !isTrustedEvent())
    limit_.emplace(engine.heapOf(realm_), engine.longestTime_, used, kMostMemory, realm_.isGuest());
  else if (isEventOfPerson())
    patience_.emplace(engine.heapOf(realm_), engine.longestTime_);
  // Keeps endIdleRealms() and settle() from ending the heap under the running script.
  ++realm_.entries;
  engine.guestsUnderWay_ += realm_.isGuest();
}

ScriptEngine::Entry::~Entry() {
  --realm_.entries;
  get().guestsUnderWay_ -= realm_.isGuest();
}

// Brackets native code that a script has called. Its stack becomes the one stackFor() answers, so
// these brackets must close in the reverse order of their opening.
ScriptEngine::Inside::Inside(duk_context* ctx)
    : nativeCode_(ScriptHeap::of(ctx)), realm_(get().realmOf(ctx)), running_(get().currentOr(realm_.first)) {
  realm_.stacks.push_back(ctx);
  ++get().nativeDepth_;
}

ScriptEngine::Inside::~Inside() {
  --get().nativeDepth_;
  realm_.stacks.pop_back();
}

// Takes the one value, result or error, that protect() left on the stack. Every outcome but a
// broken heap leaves the stack as it was before.
bool ScriptEngine::settle(duk_context* ctx, QSContext context, Outcome outcome) {
  if (outcome == Outcome::brokenHeap) {
    ScriptRealm& realm = *context->realm;
    const char* reason = realm.heap->whyBroken();
    // Ends the heap only if no other call is still inside it. A guest's realm is gone afterwards,
    // so it must not be touched below.
    if (realm.entries == 0 && realm.stacks.empty()) endHeap(realm);
    raise(kErrorBadState, reason);
  }
  if (outcome == Outcome::failed) takeError(ctx, context);
  duk_pop(ctx);  // undefined: nothing that could run a finaliser
  return outcome == Outcome::done;
}

// Replaces the error on top of the stack by undefined, which settle() then pops, and notes it as
// the context's exception.
void ScriptEngine::takeError(duk_context* ctx, QSContext context) {
  QSValueRec exception{context, {}};
  std::string message;
  int32_t line = 0;
  const auto read = [&](duk_context* ctx) {
    pull(ctx, -1, exception);
    if (duk_is_object(ctx, -1)) {
      duk_get_prop_string(ctx, -1, "lineNumber");
      line = duk_get_int_default(ctx, -1, 0);
      duk_pop(ctx);
    }
    // This turns the value on the stack into a string, so the exception has to be pulled before.
    message = duk_safe_to_string(ctx, -1);
  };
  const Outcome outcome = [&] {
    const Entry entry(context);  // the error may be an object with methods
    return context->realm->heap->protect(ctx, read, 1);
  }();
  // Does not return, since settle() raises for a broken heap.
  if (outcome == Outcome::brokenHeap) settle(ctx, context, outcome);
  if (outcome == Outcome::failed) {  // an error about the error
    duk_push_undefined(ctx);
    duk_replace(ctx, -2);
  }
  // After an error about the error, this passes on whatever was read before it.
  setException(context, std::move(exception), message, line);
}

// --- Values --------------------------------------------------------------------------------------

void ScriptEngine::push(duk_context* ctx, QSObject object) {
  if (!object) return duk_push_null(ctx);
  if (!object->object) raise(kErrorBadState, "The script object is gone.");
  // An address means nothing in another heap, so objects cannot cross from one realm to another.
  if (object->realm->heap.get() != &ScriptHeap::of(ctx)) raise(kErrorBadState, "The object belongs to other scripts.");
  duk_push_heapptr(ctx, object->object);
}

void ScriptEngine::push(duk_context* ctx, const QSValueRec& value) {
  // The numbers follow the order of the variant's alternatives: undefined, null, boolean, number,
  // string, object. A change of that order has to be made here too.
  switch (value.content.index()) {
    case 0:
      return duk_push_undefined(ctx);
    case 1:
      return duk_push_null(ctx);
    case 2:
      return duk_push_boolean(ctx, std::get<bool>(value.content));
    case 3:
      return duk_push_number(ctx, std::get<double>(value.content));
    case 4: {
      const std::string& text = std::get<std::string>(value.content);
      duk_push_lstring(ctx, text.data(), text.size());
      return;
    }
    default:
      return push(ctx, value.object());
  }
}

// May throw by a jump, so it has to run under protect(), with no C++ object alive in the frames
// that the jump would skip.
void ScriptEngine::pull(duk_context* ctx, duk_idx_t index, QSValueRec& value) {
  if (!value.context) value.context = current();
  duk_size_t textLength = 0;
  duk_get_lstring(ctx, index, &textLength);
  // Asked before the text is copied out of the heap's own accounting: a string of 1000 bytes asks
  // for 1008, anything else for 8.
  if (!ScriptHeap::of(ctx).mayHandOver(sizeof(double) + textLength)) (void)duk_range_error(ctx, "too much");
  switch (duk_get_type(ctx, index)) {
    case DUK_TYPE_NULL:
      value.content = Null();
      break;
    case DUK_TYPE_BOOLEAN:
      value.content = bool(duk_get_boolean(ctx, index));
      break;
    case DUK_TYPE_NUMBER:
      value.content = duk_get_number(ctx, index);
      break;
    case DUK_TYPE_STRING: {
      // Duktape gives symbols the type of strings. Their inner bytes are no text, so they become
      // undefined.
      if (duk_is_symbol(ctx, index)) {
        value.content = Undefined();
        break;
      }
      duk_size_t length = 0;
      const char* text = duk_get_lstring(ctx, index, &length);
      value.content.emplace<std::string>(text, length);
      break;
    }
    case DUK_TYPE_OBJECT: {
      QSObject object = objectAt(ctx, index);  // may leave by a jump: no reference is alive yet
      value.content = ObjectReference(object);
      break;
    }
    // Buffers, pointers and light functions arrive as undefined too.
    default:
      value.content = Undefined();
  }
}

// --- Objects -------------------------------------------------------------------------------------

QSObject ScriptEngine::findObject(void* address) const {
  const auto found = objects_.find(address);
  return found == objects_.end() ? nullptr : found->second;
}

// Answers the one record of an object, so that equal objects give equal handles. A record that was
// kept without a pin gets a new one.
QSObject ScriptEngine::objectAt(duk_context* ctx, duk_idx_t index) {
  void* address = duk_get_heapptr(ctx, index);
  QSObject known = findObject(address);
  if (known && known->pin >= 0) return known;
  // Comes before the new record is made, so that a jump leaves neither a leak nor a record without
  // its pin.
  const int32_t place = pin(ctx, index);  // last of what may leave by a jump
  if (!known) {
    known = new QSObjectRec;
    known->realm = &realmOf(ctx);
    known->context = currentOr(known->realm->first);
    known->object = known->target = address;
    objects_.emplace(address, known);
  }
  known->pin = place;
  // Nobody holds the record yet. The end of the scope lets it go unless somebody does by then.
  lookLater(known);
  return known;
}

// Enters the record under the target's address as well, so that proxy and target lead to the same
// handle.
QSObject ScriptEngine::proxyAt(duk_context* ctx, duk_idx_t index, void* target) {
  QSObject object = objectAt(ctx, index);
  object->target = target;
  objects_.emplace(target, object);
  return object;
}

void ScriptEngine::exchange(QSObject one, QSObject other) {
  // Done first for both, as it may raise while nothing has changed yet. The mark itself is not
  // swapped, so it has to be true of both objects.
  for (QSObject each : {one, other}) tellEnd(each);
  std::swap(one->context, other->context);
  std::swap(one->realm, other->realm);
  std::swap(one->object, other->object);
  std::swap(one->target, other->target);
  std::swap(one->pin, other->pin);
  // Holders, private data and finaliser stay with the records; only the script objects behind them
  // change, so their addresses must lead to the new owners.
  for (QSObject each : {one, other}) objects_[each->object] = objects_[each->target] = each;
}

int32_t ScriptEngine::pin(duk_context* ctx, duk_idx_t index) {
  ScriptRealm& realm = realmOf(ctx);
  // The pushes below would shift a negative index.
  index = duk_normalize_index(ctx, index);
  // Freed places are used first. With three pins and none free the place is 3 and the count
  // becomes 4; with place 1 free it is 1 and the count stays.
  const int32_t place = realm.freePins.empty() ? realm.pins : realm.freePins.back();
  duk_push_heapptr(ctx, realm.pinned);
  duk_dup(ctx, index);
  duk_put_prop_index(ctx, -2, duk_uarridx_t(place));
  duk_pop(ctx);
  // Noted only after the array has been written, since that may leave by a jump.
  if (realm.freePins.empty())
    ++realm.pins;
  else
    realm.freePins.pop_back();
  return place;
}

// The object may go at once, and its record too.
void ScriptEngine::unpin(QSObject object) {
  // Cleared first, because the record may no longer exist after the protected call.
  const int32_t place = std::exchange(object->pin, -1);
  if (place < 0 || object->realm->heap->isBroken()) return;
  ScriptRealm& realm = *object->realm;
  realm.freePins.push_back(place);
  duk_context* ctx = realm.stacks.empty() ? realm.heap->base() : realm.stacks.back();
  ++realm.entries;  // finalisers may run
  const Outcome outcome = realm.heap->protect(ctx, [&realm, place](duk_context* ctx) {
    duk_push_heapptr(ctx, realm.pinned);
    duk_push_undefined(ctx);
    duk_put_prop_index(ctx, -2, duk_uarridx_t(place));
  });
  --realm.entries;
  // The result or error is dropped: letting go has nobody to report to.
  if (outcome != Outcome::brokenHeap) duk_pop(ctx);
}

void ScriptEngine::release(QSObject object) {
  // A record in scope is looked at when the scope ends, so nothing needs doing here.
  if (--object->holders > 0 || object->isInScope) return;
  if (depth_ > 0)
    lookLater(object);  // its handle is not used again within the bracket
  else
    look(object);
}

void ScriptEngine::lookLater(QSObject object) {
  // The mark keeps a record from standing in the scope twice, where the first look could delete it
  // under the second.
  if (std::exchange(object->isInScope, true)) return;
  scope_.emplace_back(object);
}

void ScriptEngine::look(QSObject object) {
  if (object->holders > 0) return;
  // A kept record only loses its pin. It stays in the table, and objectGoes() ends it when the
  // script object is collected.
  if (object->object && object->isKept()) return unpin(object);
  // Before unpinning: a finaliser that runs then finds no record, and so cannot touch the one
  // about to be deleted.
  forget(object);
  unpin(object);
  delete object;
}

void ScriptEngine::forget(QSObject object) {
  if (object->object) objects_.erase(object->object);
  if (object->target) objects_.erase(object->target);
  object->object = object->target = nullptr;
}

// Sets the finaliser on the target, the address by which objectGoes() finds the record. Repeated
// calls change nothing.
void ScriptEngine::tellEnd(QSObject object) {
  if (object->tellsEnd) return;
  object->tellsEnd = attempt(object->context, [object](duk_context* ctx) {
    duk_push_heapptr(ctx, object->target);
    duk_push_c_function(ctx, &objectGoes, 1);
    duk_set_finalizer(ctx, -2);
  });
  if (!object->tellsEnd) raise(kErrorNoMemory);
}

void ScriptEngine::runFinalizer(QSObject object) {
  // Taken out before the call, so that it runs once even if the object's end is reached again from
  // within.
  if (QSHFT::Finalizer* finalizer = std::exchange(object->finalizer, nullptr)) shielded([&] { finalizer(object); });
}

// Objects that scripts derive from ours come here too; they have no record.
duk_ret_t ScriptEngine::objectGoes(duk_context* ctx) {
  ScriptEngine& engine = get();
  QSObject object = engine.findObject(duk_get_heapptr(ctx, 0));
  if (!object) return 0;
  engine.endObject(ctx, object);
  // Left from here because the brackets in endObject() have closed by now; a jump would skip their
  // destructors.
  if (ScriptHeap& heap = ScriptHeap::of(ctx); heap.isBroken()) heap.leaveBroken();
  return 0;
}

void ScriptEngine::endObject(duk_context* ctx, QSObject object) {
  Inside inside(ctx);
  Scope scope;
  objects_.erase(object->object);  // a proxy is gone before its target
  object->object = object->target;
  lookLater(object);
  runFinalizer(object);
  // After the finaliser, which may still use the object through its record. A record with holders
  // stays on, without an object.
  forget(object);
}

// --- Contexts ------------------------------------------------------------------------------------

QSContext ScriptEngine::application() {
  if (!application_)
    application_ = newContext(*realms_.emplace_back(std::make_unique<ScriptRealm>(ScriptRealm::kApplication)));
  return application_;
}

bool ScriptEngine::isRunning() const {
  // A script that waits, as for a dialog, noted another depth and does not count as running. It
  // does again once the wait is over.
  return !running_.empty() && running_.back().waitingDepth == ScriptHeap::Waiting::depth();
}

QSContext ScriptEngine::current() { return isRunning() ? running_.back().context : application(); }

// Looks outward from the innermost run, so that a guest is found even when it has called into code
// of the application.
QSContext ScriptEngine::currentGuest() const {
  for (auto each = running_.rbegin(); each != running_.rend(); ++each) {
    if (each->waitingDepth != ScriptHeap::Waiting::depth()) break;
    if (each->context->realm->isGuest()) return each->context;
  }
  return nullptr;
}

// Takes the running context only if it is of the same realm, so that no object gets a context with
// another heap.
QSContext ScriptEngine::currentOr(QSContext context) {
  return isRunning() && running_.back().context->realm == context->realm ? running_.back().context : context;
}

QSContext ScriptEngine::newContext(ScriptRealm& realm) {
  QSContext context = contexts_.emplace_back(std::make_unique<QSContextRec>()).get();
  context->realm = &realm;
  if (!realm.first) realm.first = context;
  return context;
}

QSContext ScriptEngine::newGuest(ScriptRealm::Kind kind) {
  // The application has to exist before any guest, because endHeap() hands a guest's contexts over
  // to its realm.
  application();
  return newContext(*realms_.emplace_back(std::make_unique<ScriptRealm>(kind)));
}

void ScriptEngine::makeThread(QSContext context) {
  const Bracket bracket;
  ScriptRealm& realm = *context->realm;
  duk_context* base = realm.stacks.empty() ? heapOf(realm).base() : realm.stacks.back();
  const Outcome outcome = realm.heap->protect(base, [&](duk_context* ctx) {
    // The thread gets its own globals but shares the heap, so contexts of a realm can exchange
    // objects.
    duk_push_thread_new_globalenv(ctx);
    duk_context* thread = duk_get_context(ctx, -1);
    QSObject threadObject = objectAt(ctx, -1);
    // Pins the thread, which nothing else would keep once the stack is popped.
    context->threadObject = ObjectReference(threadObject);
    duk_push_global_object(thread);
    QSObject global = objectAt(thread, -1);
    duk_pop(thread);
    // The record may have been given the context that was running, or the realm's first.
    global->context = context;
    context->global = ObjectReference(global);
    // Set last, so that a context whose set-up failed has no thread and the next use tries again.
    context->thread = thread;
  });
  if (!settle(base, context, outcome)) raise(kErrorNoMemory);
  fillGlobals(context);
  // Goes through a copy, since a procedure may add others.
  for (const ContextProcedure& each : std::vector(contextProcedures_)) run(each, context);
}

void ScriptEngine::run(const ContextProcedure& each, QSContext context) {
  if (context->realm->kind == ScriptRealm::kSandbox) return;
  Scope scope;
  const Running running(context);
  shielded([&] { each.procedure(context, each.clientData); });
}

void ScriptEngine::addContextProcedure(QSHFT::ContextProcedure* procedure, void* clientData) {
  contextProcedures_.push_back({procedure, clientData});
  // By index, because a procedure may add contexts and so move the list's storage. Contexts
  // without a thread get their turn in makeThread().
  for (size_t index = 0; index < contexts_.size(); ++index)
    if (QSContext context = contexts_[index].get(); context->thread) run(contextProcedures_.back(), context);
}

bool ScriptEngine::isKnown(QSContext context) const {
  return std::ranges::any_of(contexts_, [context](const auto& each) { return each.get() == context; });
}

std::vector<QSContext> ScriptEngine::contexts() const {
  std::vector<QSContext> all;
  for (const auto& context : contexts_) all.push_back(context.get());
  return all;
}

void ScriptEngine::endContext(QSContext context) {
  if (context->hasEnded) return;
  // The first context stands for the whole realm, which then waits until it is idle. Any other
  // just loses its thread, while its record stays.
  if (context == context->realm->first) {
    context->realm->isEnding = true;
    return endIdleRealms();
  }
  context->hasEnded = true;
  leaveThread(*context);
}

void ScriptEngine::leaveThread(QSContextRec& context) {
  context.thread = nullptr;
  context.hasException = false;
  context.exception = {};
  context.application = {};
  context.global = {};
  context.threadObject = {};
}

void ScriptEngine::setException(QSContext context, QSValueRec exception, const std::string& message, int32_t line) {
  exception.context = context;
  context->exception = std::move(exception);
  context->hasException = true;
  // The exception is in place before the handlers hear of it. They may change their own list,
  // hence the copy.
  for (const QSContextRec::Handler& each : std::vector(context->handlers))
    shielded([&] { each.procedure(context, line, 0, message.c_str(), each.clientData); });
}

// --- Scopes --------------------------------------------------------------------------------------

void ScriptEngine::endScope(size_t begin) {
  while (scope_.size() > begin) {
    const Owned last = std::move(scope_.back());  // what it lets go may be looked at again in this very loop
    scope_.pop_back();
    if (const QSObject* object = std::get_if<QSObject>(&last)) {
      (*object)->isInScope = false;
      look(*object);
    }
  }
  // Lowered only after the loop: until then, what is released joins the scope instead of being
  // looked at within the look at another.
  --depth_;
  endIdleRealms();
}

void ScriptEngine::leaveBracket() {
  // Inner brackets only count. What was made in them lives until the outermost one ends.
  if (depth_ == 1)
    endScope(0);
  else if (depth_ > 1)
    --depth_;
}

QSValue ScriptEngine::own(std::unique_ptr<QSValueRec> value) {
  QSValue result = value.get();
  scope_.emplace_back(std::move(value));
  return result;
}

QSObject ScriptEngine::own(ObjectReference object) {
  QSObject result = object.get();
  if (result) scope_.emplace_back(std::move(object));
  return result;
}

const char* ScriptEngine::own(std::string text) {
  // The text gets an address of its own, as a short string stored in the list itself would move
  // when the list grows.
  auto kept = std::make_unique<std::string>(std::move(text));
  const char* result = kept->c_str();
  scope_.emplace_back(std::move(kept));
  return result;
}

HSText ScriptEngine::own(OwnedText text) {
  HSText result = text.get();
  scope_.emplace_back(std::move(text));
  return result;
}

// --- The end -------------------------------------------------------------------------------------

void ScriptEngine::end() {
  // Backwards, so that the application's realm, the first, ends last. Guests vanish from the list
  // meanwhile: with three realms the count goes 3, 2, 1, and the minimum covers the case that more
  // have gone.
  for (size_t count = realms_.size(); count > 0; count = std::min(count - 1, realms_.size()))
    endHeap(*realms_[count - 1]);
  contextProcedures_.clear();
}

// Realms do not end inside a scope: native code may still be reading what the last script of a realm answered.
void ScriptEngine::endIdleRealms() {
  const auto isDue = [](const auto& realm) { return realm->isEnding && realm->entries == 0 && realm->stacks.empty(); };
  while (depth_ == 0) {
    // Searched anew each time, because ending a realm changes the list.
    const auto found = std::ranges::find_if(realms_, isDue);
    if (found == realms_.end()) return;
    endHeap(**found);
  }
}

// Records that somebody still holds stay, without an object. A guest's realm goes with its heap.
void ScriptEngine::endHeap(ScriptRealm& realm) {
  ++realm.entries;  // so that nothing ends it a second time meanwhile
  for (const auto procedure : endProcedures_) procedure(realm);
  // A proxy's record is in the table under two addresses; comparing with the target takes it once.
  // The references keep the records alive through the finalisers.
  const auto objectsOfRealm = [&] {
    std::vector<ObjectReference> all;
    for (const auto& [address, object] : objects_)
      if (object->realm == &realm && address == object->target) all.emplace_back(object);
    return all;
  };
  const Scope scope;
  for (auto all = objectsOfRealm(); !all.empty(); all = objectsOfRealm()) {  // finalisers may make more
    // All finalisers run before the first object is forgotten, so that they can still reach each
    // other's objects.
    for (const ObjectReference& each : all) runFinalizer(each.get());
    for (const ObjectReference& each : all) {
      each.get()->privateData.clear();
      // Without a pin, unpin() returns before it reads the realm, which may be gone when the scope
      // looks at the record.
      each.get()->pin = -1;  // its place belongs to another one in the next heap
      forget(each.get());
    }
  }
  for (const auto& context : contexts_) {
    if (context->realm != &realm) continue;
    leaveThread(*context);
    if (!realm.isGuest()) continue;
    context->hasEnded = true;
    // Old handles to the context stay usable: threadOf() then leads them to the application.
    context->realm = application_->realm;
  }
  // Only now, after the contexts have dropped their references into it.
  realm.heap.reset();
  realm.freePins.clear();
  realm.pins = 0;
  --realm.entries;
  if (realm.isGuest()) std::erase_if(realms_, [&](const auto& each) { return each.get() == &realm; });
}

}  // namespace viewer
