// Object documents: PDF objects without pages, in memory and in files of their own kind, whose first
// line names it ("%CSO-1.0", "%FDF-1.2").
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "host/pdf/objects/ObjectStore.h"

namespace viewer {

// The document lives until closeObjectDocument.
MoxDoc newObjectDocument();
void closeObjectDocument(MoxDoc handle);

// Raises for a file that does not begin with the header or is not complete.
MoxDoc objectDocumentFrom(std::string bytes, std::string_view header);
// Hands over a file of all that the trailer leads to, piece by piece, with the header as first line.
void writeObjects(ObjectStore& store, std::string_view header, const std::function<void(std::string_view)>& take);

// Puts a long object document together. What is finished becomes text, from which the document reads it again when
// somebody asks: so only what is being made needs much memory.
//
//   LongObjectDocument made;
//   for (...) made.finish(made.store().pdf().makeIndirectObject(...));
//   made.store().pdf().getRoot().replaceKey(...);
//   return made.open();
class LongObjectDocument {
 public:
  LongObjectDocument();
  ~LongObjectDocument();
  LongObjectDocument(const LongObjectDocument&) = delete;
  LongObjectDocument& operator=(const LongObjectDocument&) = delete;

  ObjectStore& store() const { return ObjectStore::of(document_); }
  // Others may refer to this object before it is finished. If it never is, such references lead to null.
  void expect(const QPDFObjectHandle& object);
  // Writes the object with all that it leads to, except for what is expected.
  void finish(const QPDFObjectHandle& object);
  // Writes what the catalog leads to, and opens the whole. Only these last objects can be changed later without having
  // everything in memory.
  MoxDoc open();

 private:
  class Writing;
  const MoxDoc document_;
  std::unique_ptr<Writing> writing_;
};

void provideObjectDocuments();

}  // namespace viewer
