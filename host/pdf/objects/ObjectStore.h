// The PDF objects of one document, and the handles by which everybody outside names them.
//
// A store holds a QPDF. Inside the host, code works with QPDFObjectHandle and turns it into a
// MoxObj at the border, and back:
//
//   MoxObj handle = store.handleOf(annotation);
//   QPDFObjectHandle object = objectOf(handle);   // raises when its document is closed
//
// Whoever writes into objects says so afterwards, with the dictionary, array or stream that was
// written: a save then adds just those to the file.
//
//   annotation.replaceKey("/F", QPDFObjectHandle::newInteger(4));
//   store.changed(annotation);
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFObjectHandle.hh>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/pdf/objects/AddressTable.h"
#include "host/pdf/objects/SharedValues.h"

namespace viewer {

class Document;

class ObjectStore {
 public:
  ObjectStore();  // an empty catalog, and no pages
  explicit ObjectStore(std::shared_ptr<QPDF> pdf);
  ~ObjectStore();
  ObjectStore(const ObjectStore&) = delete;
  ObjectStore& operator=(const ObjectStore&) = delete;

  // Answers null for a closed store, and takes any value.
  static ObjectStore* find(MoxDoc handle);
  static ObjectStore* find(MoxObj handle);
  // These raise for a closed store.
  static ObjectStore& of(MoxDoc handle);
  static ObjectStore& of(MoxObj handle);

  // Takes the contents of a file that could not be read at first. Nothing of the old contents is known to anybody.
  void takeContents(std::shared_ptr<QPDF> pdf) { pdf_ = std::move(pdf); }

  MoxDoc handle() const { return {serial_, 1}; }
  QPDF& pdf() { return *pdf_; }

  // Answers the PDF document that the objects belong to; null for an object document of its own.
  Document* document() const { return document_; }
  void setDocument(Document* document) { document_ = document; }

  // One object always has the same handle: an indirect one, and a direct value in its place. Null,
  // also behind a reference, gives the null handle. Naming the container helps to tell later which
  // object a change in a direct value belongs to.
  MoxObj handleOf(const QPDFObjectHandle& object);
  MoxObj handleOf(const QPDFObjectHandle& object, MoxObj container);
  // Answers the handle of a direct value just made, which no container holds yet.
  MoxObj handleOfNew(const QPDFObjectHandle& value);
  // Answers a name object for a key ("/Rect"), the same each time.
  MoxObj handleOfName(const std::string& name);
  // Answers the object, which is uninitialised for a handle that this store never gave out or has destroyed.
  const QPDFObjectHandle& object(MoxObj handle) const;
  // Answers the bytes of a string; they last as long as its handle.
  const std::string& text(MoxObj string);

  // New numbers, names, booleans and strings should come from here. Never make one of them indirect.
  SharedValues& values() { return values_; }
  // Answers an empty stream: one that was discarded, or a new one.
  QPDFObjectHandle newStream();

  // True when some container holds the value already; also for all indirect objects.
  bool isPlaced(MoxObj value) const;
  // Call this when the direct value went into the container.
  void place(const QPDFObjectHandle& value, MoxObj container);
  // Forgets a direct value, unless some container holds it; its handle is stale from then on.
  void forget(MoxObj direct);
  // Forgets a direct value or a form, with the direct values and forms in it, but for what a container holds then.
  // That happens some hundred discards later: whoever replaces a value may still be looking at the old one.
  void discard(const QPDFObjectHandle& value);
  // Call this when the container held the value until now. What changes all the time and is only ever read is
  // discarded: numbers in arrays, and the plain entries of annotations. Anything else a caller may keep, to put it
  // back.
  void replaced(QPDFObjectHandle container, QPDFObjectHandle old);

  // Call this after every change. It sets the modified marks, also the document's flag 1.
  void changed(const QPDFObjectHandle& container);
  void changed(MoxObj container);
  void changed();  // for those who cannot tell what: the next save writes the whole file anew

  bool isModified() const { return modified_; }
  void setModified(bool modified) { modified_ = modified; }

  // Answers what a save must add to the file that was read. It tells nothing when everything may differ.
  const std::set<QPDFObjGen>& changedObjects() const { return changedObjects_; }
  bool everythingMayDiffer() const { return everythingMayDiffer_; }
  // Call this when the whole document was written as it is now.
  void forgetChanges();

 private:
  // The object that a handle stands for. Places are never used twice.
  struct Place {
    QPDFObjectHandle object;
    QPDFObjGen owner;  // the indirect object that holds a direct value, or kNobody, or not known
  };
  // All places, in blocks that stay where they are: there may be millions, and each is looked at all the time.
  class Places {
   public:
    uint32_t count() const { return count_; }  // of all there have been
    uint32_t used() const { return used_; }
    Place& operator[](uint32_t number) const {
      Block* block = blocks_[(number - 1) / kBlock].get();
      return block ? block->places[(number - 1) % kBlock] : gone_;
    }
    uint32_t add(Place place);  // its number; the first is 1
    void remove(uint32_t number);
    template <class Visit>
    void forEachUsed(Visit visit) const;

   private:
    static constexpr uint32_t kBlock = 64;
    struct Block {
      Place places[kBlock];
      uint32_t removed = 0;
    };
    std::vector<std::unique_ptr<Block>> blocks_;  // null when all its places were removed
    mutable Place gone_;
    uint32_t count_ = 0, used_ = 0;
  };
  uint32_t placeOf(const QPDFObjectHandle& object) const;  // 0: none yet
  uint32_t addPlace(const QPDFObjectHandle& object, QPDFObjGen owner);
  void removePlace(uint32_t place);
  void release(QPDFObjectHandle& value, int depth = 0);
  QPDFObjGen ownerOf(MoxObj handle) const;
  void settle(const QPDFObjectHandle& value, QPDFObjGen owner);
  void settleContents(QPDFObjectHandle container, QPDFObjGen owner);
  void noteChange(QPDFObjGen owner);

  std::shared_ptr<QPDF> pdf_;
  Places places_;       // of handle.index
  AddressTable index_;  // of places, those that were removed too
  SharedValues values_{[this](QPDFObjectHandle& value) { release(value); }};
  std::deque<QPDFObjectHandle> discarded_;
  std::vector<QPDFObjectHandle> spareStreams_;
  std::unordered_map<uint32_t, std::string> texts_;
  std::unordered_map<std::string, QPDFObjectHandle> names_;
  std::set<QPDFObjGen> changedObjects_;
  QPDFObjGen lastChanged_;  // mostly there are many changes in a row to one object
  Document* document_ = nullptr;
  uint32_t serial_;
  bool modified_ = false;
  bool everythingMayDiffer_ = false;
};

// Answers the object behind a handle; a null object for the null handle. Raises for a closed document.
QPDFObjectHandle objectOf(MoxObj handle);
// Does the same for any value whatever, without raising: uninitialised when there is no such object.
QPDFObjectHandle objectIfAny(MoxObj handle);

// Answers a QPDF that keeps quiet and reads objects when they are asked for, also once new ones are made.
std::shared_ptr<QPDF> newPDF();
// Call this when a file has been read into the QPDF: new objects get numbers that the file does not use. Answers the
// first of them.
int reserveNumbers(QPDF& pdf);

}  // namespace viewer
