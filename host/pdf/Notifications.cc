/*
 * Keeps the listeners to notifications and calls them by priority, then by age. A Broadcast holds
 * no list: its next asks Listeners for the one behind the last place, so listeners may come and go
 * during a call. Changes of annotations pass through ChangePairs, which puts nested ones in
 * sequence, and events of documents through DocumentNotifications.
 */
#include "host/pdf/Notifications.h"

#include <algorithm>
#include <limits>
#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/DocumentHold.h"

namespace viewer {
namespace {

// All listeners, in the order of calling, and by identity, so that withdrawing needs no search: there is a listener for
// each annotation that somebody keeps a name of.
class Listeners {
 public:
  // What a listener is withdrawn by. The same one can be registered several times, hence the
  // multimap below.
  struct Identity {
    int32_t number;
    HostProcedure procedure;
    void* clientData;
    bool operator==(const Identity&) const = default;
  };
  using Place = std::pair<int32_t, uint64_t>;  // priority, serial

  static Listeners& instance() {
    static Listeners& listeners = *new Listeners;  // plug-ins withdraw until the process ends
    return listeners;
  }

  // Lower priorities are called first, equal ones in the order of registration: priorities 5, 0, 0
  // with serials 1, 2, 3 are called as 2, 3, 1.
  void add(int32_t priority, HSExtension owner, const Identity& listener) {
    const Place place{priority, ++lastSerial_};
    byNumber_[listener.number].emplace(place, listener);
    places_.emplace(listener, Registration{place, owner});
  }
  // Takes away one registration; a listener that was added twice needs two calls. An unknown one
  // is ignored.
  void remove(const Identity& listener) {
    auto found = places_.find(listener);
    if (found == places_.end()) return;
    byNumber_[listener.number].erase(found->second.place);
    places_.erase(found);
  }
  // Erases from both maps in one pass, since each registration must stand in both or in neither.
  void removeAllOf(HSExtension owner) {
    std::erase_if(places_, [&](const auto& registration) {
      const auto& [listener, known] = registration;
      if (known.owner != owner) return false;
      byNumber_[listener.number].erase(known.place);
      return true;
    });
  }
  // The first listener behind the place that is not newer than the serial, or null.
  const std::pair<const Place, Identity>* after(int32_t number, const Place& place, uint64_t lastSerial) const {
    auto list = byNumber_.find(number);
    if (list == byNumber_.end()) return nullptr;
    // The listener at this place may have withdrawn meanwhile; upper_bound finds the following one
    // all the same. With a last serial of 7, a listener with serial 8 is skipped.
    auto next = list->second.upper_bound(place);
    while (next != list->second.end() && next->first.second > lastSerial) ++next;
    return next == list->second.end() ? nullptr : &*next;
  }
  uint64_t lastSerial() const { return lastSerial_; }

 private:
  struct Registration {
    Place place;
    HSExtension owner;
  };
  struct Hash {
    size_t operator()(const Identity& identity) const {
      const size_t procedure = std::hash<const void*>()(reinterpret_cast<const void*>(identity.procedure));
      return (procedure * 31 + std::hash<void*>()(identity.clientData)) * 31 + size_t(identity.number);
    }
  };
  std::unordered_map<int32_t, std::map<Place, Identity>> byNumber_;
  std::unordered_multimap<Identity, Registration, Hash> places_;
  uint64_t lastSerial_ = 0;
};

// Sends the halves of annotation changes so that every listener hears them one pair after another.
class ChangePairs {
 public:
  static ChangePairs& instance() {
    static ChangePairs& pairs = *new ChangePairs;
    return pairs;
  }

  // Closes the change around this one for the listeners before it opens the new one; didChange
  // opens the outer one again. If B changes within A, they hear: will A, did A, will B, did B,
  // will A, did A.
  void willChange(PDAnnot annotation, HSAtom key) {
    const Change change{annotation, key};
    if (!open_.empty()) sendDid(open_.back(), 0);
    std::erase(open_, change);  // one that is opened again lost its end to a failure
    open_.push_back(change);
    sendWill(change);
  }

  void didChange(PDAnnot annotation, HSAtom key, int32_t error) {
    const Change change{annotation, key};
    // An end that does not fit the innermost start gets a start of its own. With A and B open, the
    // end of A sends: did B, will A, did A, will B.
    const bool isInnermost = !open_.empty() && open_.back() == change;
    if (!isInnermost) willChange(annotation, key);
    // Taken off before the sending, so that a change which a listener makes meanwhile does not
    // count as nested in this one.
    open_.pop_back();
    sendDid(change, error);
    if (open_.empty()) return;
    // A copy, because listeners can change open_ while they are called.
    const Change outer = open_.back();
    sendWill(outer);
  }

 private:
  struct Change {
    PDAnnot annotation;
    HSAtom key;
    bool operator==(const Change&) const = default;
  };
  struct Sending {
    Change change;
    bool isDid;
    int32_t error;
    Broadcast broadcast;
  };

  void sendWill(const Change& change) {
    send({change, false, 0, Broadcast(Notifications::annotationWillChange.number)});
  }
  void sendDid(const Change& change, int32_t error) {
    send({change, true, error, Broadcast(Notifications::annotationDidChange.number)});
  }

  // Sends one half of a pair of notifications. If a listener causes another one meanwhile, all others hear the present
  // one first.
  void send(Sending sending) {
    // A listener of the running half has caused this one. The rest of that half is sent from here,
    // with its own broadcast; when control comes back to its loop, next finds nobody left. If the
    // first of three listeners makes a change, the other two hear the present half before anyone
    // hears the new one.
    if (running_) finish(*running_);
    running_ = &sending;
    finish(sending);
    if (running_ == &sending) running_ = nullptr;
  }
  static void finish(Sending& sending) {
    const auto& [annotation, key] = sending.change;
    while (sending.broadcast.next()) {
      if (sending.isDid)
        sending.broadcast.call<PDAnnot, HSAtom, int32_t>(annotation, key, sending.error);
      else
        sending.broadcast.call<PDAnnot, HSAtom>(annotation, key);
    }
  }

  // Begun and not ended, the innermost last.
  std::vector<Change> open_;
  // Points into the stack frame of a send that is still at work.
  Sending* running_ = nullptr;
};

class DocumentNotifications : public DocumentObserver {
  void documentDidOpen(Document& document) override { notify(Notifications::modelDocumentDidOpen, document.handle()); }
  void documentWillBeSaved(Document& document, const PDSaveParameters& parameters) override {
    notify(Notifications::modelDocumentWillBeSaved, document.handle(), &parameters);
  }
  void documentWasSaved(Document& document, int32_t error) override {
    notify(Notifications::modelDocumentWasSaved, document.handle(), error);
  }
  void documentWillClose(Document& document) override {
    notify(Notifications::modelDocumentWillClose, document.handle());
  }
  void documentCloses(Document& document) override { notify(Notifications::modelDocumentCloses, document.handle()); }
};

}  // namespace

// Fixes the newest serial now: whoever registers during the broadcast does not hear it.
Broadcast::Broadcast(int32_t number)
    : number_(number), end_(Listeners::instance().lastSerial()), priority_(std::numeric_limits<int32_t>::min()) {}

bool Broadcast::next() {
  const auto* listener = Listeners::instance().after(number_, {priority_, serial_}, end_);
  if (!listener) return false;
  std::tie(priority_, serial_) = listener->first;
  // Copied, because the listener may withdraw during its call, which erases the entry.
  procedure_ = listener->second.procedure;
  clientData_ = listener->second.clientData;
  return true;
}

void annotationWillChange(PDAnnot annotation, HSAtom key) {
  // The hold is checked before anything is sent or noted in open_. An annotation without a
  // document has none to check.
  const ObjectStore* const store = ObjectStore::find(dictionaryOf(annotation));
  if (store && store->document()) requireNoHold(store->document()->handle());
  ChangePairs::instance().willChange(annotation, key);
}
void annotationDidChange(PDAnnot annotation, HSAtom key, int32_t error) {
  ChangePairs::instance().didChange(annotation, key, error);
}

// This also reaches broadcasts under way, as next looks into the lists anew each time.
void forgetListenersOf(HSExtension owner) { Listeners::instance().removeAllOf(owner); }

void provideNotifications() {
  static DocumentNotifications documents;
  addDocumentObserver(documents);

  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::registerNotificationWithPriority,
               [](int32_t number, int32_t priority, HSExtension owner, HostProcedure listener, void* clientData) {
                 Listeners::instance().add(priority, owner, {number, listener, clientData});
               }>();
  // The extension is not compared: number, procedure and client data must be those of the
  // registration.
  view.provide<HavrView::unregisterNotification,
               [](int32_t number, HSExtension, HostProcedure listener, void* clientData) {
                 Listeners::instance().remove({number, listener, clientData});
               }>();
}

}  // namespace viewer
