#include "host/pdf/saving/LeftOut.h"

#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/saving/WritableObjects.h"

namespace viewer {
namespace {

// Replies, pop-ups, actions and the structure tree may still lead to a comment that no page lists any more.
bool isDeletedComment(Document& document, QPDFObjectHandle object) {
  if (!object.isIndirect() || !object.isDictionary() || !object.hasKey("/Rect")) return false;
  QPDFObjectHandle subtype = object.getKey("/Subtype");
  if (!subtype.isName() || subtype.isNameAndEquals("/Widget") || subtype.isNameAndEquals("/Popup")) return false;
  return !document.part<Annotations>().pageOf(annotationOf(document.store().handleOf(object)));
}

// The flag goes with the first save. What that has left out is still in memory, and is to stay out of later ones.
class RedactionHistory {
 public:
  explicit RedactionHistory(Document& document) : document_(document) {}
  void willBeSaved() { isRedacted_ = isRedacted_ || document_.flags() & kDocRedacted; }
  bool isRedacted() const { return isRedacted_; }

 private:
  Document& document_;
  bool isRedacted_ = false;
};

}  // namespace

void noteSave(Document& document) { document.part<RedactionHistory>().willBeSaved(); }

// After a redaction nothing at all is to keep what may repeat the removed words: a deleted mark and its replies, a
// former version of a page, to which some link still leads, a hidden page for scripts to copy, or a field that only the
// structure tree remembers.
bool isLeftOut(Document& document, const std::string& key, QPDFObjectHandle value) {
  if ((key == "/IRT" || key == "/Parent" || key == "/Obj" || key == "/T") && isDeletedComment(document, value))
    return true;
  if (!value.isIndirect() || !document.part<RedactionHistory>().isRedacted() || !value.isDictionary()) return false;
  if (key == "/Obj" && value.getKey("/Subtype").isNameAndEquals("/Widget"))
    return !document.part<Annotations>().pageOf(annotationOf(document.store().handleOf(value)));
  if (value.isDictionaryOfType("/Template")) return true;
  if (value.isDictionaryOfType("/Page")) return document.part<PageList>().numberOf(value) < 0;
  const bool hasWords =
      value.getKey("/Subtype").isNameAndEquals("/Redact") || value.hasKey("/Contents") || value.hasKey("/IRT");
  return hasWords && isDeletedComment(document, value);
}

// Much of the file is read here for the first time.
bool mayHaveToLeaveOut(Document& document, SaveProgress& progress) {
  constexpr size_t kSlice = 500, kPercent = 50;
  if (document.part<RedactionHistory>().isRedacted()) return true;
  const std::vector<QPDFObjectHandle> objects = allObjectsOf(document.pdf());
  for (size_t i = 0; i < objects.size(); ++i) {
    if (i % kSlice == 0) progress.reaches(int(i * kPercent / objects.size()));
    if (isDeletedComment(document, objects[i])) return true;
  }
  return false;
}

}  // namespace viewer
