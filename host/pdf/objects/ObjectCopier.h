// Deep copies of PDF objects, within a document or into another one.
//
// A copy takes along all that the object refers to; what is shared or goes in circles stays so. It
// does not climb into the tree of pages: an annotation names its page, the page its parent, and the
// parent every other page. A reference to a page stays as it is within one document, and is left
// out of copies in another.
#pragma once

#include <functional>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>
#include <unordered_map>
#include <vector>

namespace viewer {

class ObjectCopier {
 public:
  // A chooser is asked for each entry of a dictionary before it is copied. It may answer another value, which goes into
  // the copy as it is, or an uninitialised object to have the entry copied.
  using Chooser = std::function<QPDFObjectHandle(const QPDFObjectHandle& container, const std::string& key,
                                                 QPDFObjectHandle value)>;

  explicit ObjectCopier(QPDF& target) : target_(target) {}
  // After this, references to objects of the target are kept instead of copied.
  void shareWithinTarget() { shares_ = true; }
  void setChooser(Chooser chooser) { choose_ = std::move(chooser); }

  // Between on and off, all copiers for that target know what the others have brought in from other documents.
  static void shareCopies(QPDF& target, bool on);
  static bool sharesCopies(const QPDF& target) { return sharedCopies().contains(&target); }

  // Answers an indirect object for an indirect one, and a direct value for a direct one.
  QPDFObjectHandle copy(QPDFObjectHandle source);

  // For objects that are copied one after the other, and refer to each other: an empty copy for each first, which
  // complete() fills and answers.
  QPDFObjectHandle reserve(QPDFObjectHandle source);
  QPDFObjectHandle complete(QPDFObjectHandle source);

 private:
  QPDFObjectHandle copyOf(QPDFObjectHandle source);
  QPDFObjectHandle indirectCopyOf(QPDFObjectHandle source);
  QPDFObjectHandle emptyCopyOf(QPDFObjectHandle source);
  void fill(QPDFObjectHandle source, QPDFObjectHandle copy);
  void fillAll();

  struct Pair {
    QPDFObjectHandle source, copy;  // as long as the source is held, no other object gets its address
  };
  using Copies = std::unordered_map<const QPDFObject*, Pair>;  // of indirect objects
  static std::unordered_map<const QPDF*, Copies>& sharedCopies();
  Copies& copiesFor(const QPDFObjectHandle& source);

  QPDF& target_;
  Chooser choose_;
  Copies copies_;
  std::vector<Pair> unfilled_;  // chains of references may be longer than the stack is deep
  bool shares_ = false;
};

}  // namespace viewer
