// The annotations that meet a region, and all that hangs on them: pop-ups, replies, attached files, a form's field.
// Redaction marks are not among them.
#pragma once

#include <span>
#include <unordered_map>

#include "host/api/viewer/Redaction.h"
#include "host/pdf/documents/Documents.h"
#include "host/redaction/cutting/ContentWalker.h"

namespace viewer::content {

bool isRedactionMark(const Object& annotation);
std::vector<Object> appearancesOf(const Object& annotation);  // for all its states

class CoveredAnnotations {
 public:
  CoveredAnnotations(Document& document, std::span<MarkedPage> pages, Effort& effort);

  // Answers the annotations and fields that go.
  const std::unordered_map<Identity, Object>& all() const { return gone_; }
  bool contains(const Object& object) const { return gone_.contains(identityOf(object)); }

  PDRedactionLosses losses() const;

  // Takes them off their pages and empties them, so that whatever still refers to one finds nothing.
  void remove();

 private:
  bool add(const Object& object) { return gone_.try_emplace(identityOf(object), object).second; }
  void addCovered(MarkedPage& page, std::span<const Object> annotations);
  void addFlattenedWidgets(std::span<MarkedPage> pages);
  void addFields();
  void addDependents();
  void removeFromPages();
  void removeFromForm();
  void removeAttachedFiles();

  Document& document_;
  Effort& effort_;
  std::unordered_map<Identity, Object> gone_;
  std::unordered_map<Identity, Object> fieldsAbove_;  // of those that go
};

// Removes streams of embedded files, wherever the document lists them.
void removeFiles(Document& document, const std::unordered_map<Identity, Object>& files);

}  // namespace viewer::content
