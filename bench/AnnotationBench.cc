// The comments of one document, half of them replies, in growing numbers: the time for each must not grow.
#include <memory>
#include <string>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/documents/UndoHistory.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "resources/strings/undo.h"

namespace {

// Even numbers stand alone, odd ones reply through /IRT. The integer division comes first, so
// twenty consecutive numbers share one parent: 21 to 39 give 1 * 10 = 10, and 1 to 19 give 0. A
// parent is a multiple of ten, hence even, so replies are never nested.
std::string note(int number) {
  const std::string text = std::to_string(number);
  return "/Subtype /Text /P 3 0 R /Rect [100 100 120 120] /C [1 1 0] /NM (name-" + text +
         ") /T (Ann Example) /Subj (Note) /Contents (Comment " + text + ") /M (D:20260314150926Z)" +
         (number % 2 ? " /IRT " + bench::reference(number / 20 * 10) : "");
}

class Comments {
 public:
  explicit Comments(int count) : document_(bench::fileWithComments(count, &note)) {
    gCPDAnnotFactory->internPDDoc(document_);
  }

  PDDoc document() const { return document_; }
  // Sends the notice of closing while document_ stays open, so the same document can be interned
  // again.
  void forgetHandles() const { viewer::notify(Notifications::modelDocumentWillClose, document()); }
  // Gives all of them one of two values, each time the other.
  void change(HSAtom property, const CAgg& one, const CAgg& other, uint32_t trace) {
    // The count rises before the test, so the first call gives "one" and the second gives "other".
    // The file starts with the subject "Note", and so "Other" has to be the first value for
    // subject_K.
    const CAgg& value = ++changes_ % 2 ? one : other;
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document())) annot->setParam(property, value, trace);
  }
  void changeAndUndo(HSAtom property, const CAgg& one, const CAgg& other) {
    {
      // The inner braces end the block before undo() runs, so that the changes of all comments are
      // complete as one step by then.
      const CPDUndoableBlock block(document(), IDS_UNDO_ANNOT_BLOCKCHANGE, IDS_REDO_ANNOT_BLOCKCHANGE);
      change(property, one, other, kUserEdit);
    }
    viewer::UndoHistory::of(document_.shown()).undo();
  }

 private:
  bench::ShownDocument document_;
  // Lives as long as the document, so the alternation continues from one run to the next.
  int changes_ = 0;
};

// The constructor has interned the document already, so each run gives the closing notice before
// it interns again.
void wrapAll(Comments& comments) {
  comments.forgetHandles();
  gCPDAnnotFactory->internPDDoc(comments.document());
}

void readAll(Comments& comments) {
  for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(comments.document())) bench::keep(annot->getParams());
}

// With kNoTrace and no undoable block, this is the figure to hold against changeEachAndUndo(),
// which sets the same values as a user's edit.
void changeEach(Comments& comments) { comments.change(subject_K, "Other", "Note", kNoTrace); }

void changeEachAndUndo(Comments& comments) { comments.changeAndUndo(subject_K, "Other", "Note"); }

// Neither rectangle equals the file's [100 100 120 120], to which undo returns, so each run really
// moves the comments.
void moveEachAndUndo(Comments& comments) {
  constexpr CFPRect kHere{.bottom = 300, .left = 300, .right = 320, .top = 320};
  constexpr CFPRect kThere{.bottom = 400, .left = 400, .right = 420, .top = 420};
  comments.changeAndUndo(rect_K, kHere, kThere);
}

// Two functions are nested: the outer one makes the comments once, the inner one is run repeatedly
// on them. std::function needs something it can copy, hence the shared pointer; all copies work on
// the same document and the same count of changes.
template <int Count>
std::function<bench::Measurement::Work()> with(void (*work)(Comments&)) {
  return [work] { return [work, comments = std::make_shared<Comments>(Count)] { work(*comments); }; };
}

const bench::Measurement all[] = {
    {"Comments: wrap all,  1,000", with<1'000>(&wrapAll)},
    {"Comments: wrap all, 10,000", with<10'000>(&wrapAll)},
    {"Comments: wrap all, 50,000", with<50'000>(&wrapAll)},
    {"Comments: read all properties,  1,000", with<1'000>(&readAll)},
    {"Comments: read all properties, 10,000", with<10'000>(&readAll)},
    {"Comments: read all properties, 50,000", with<50'000>(&readAll)},
    {"Comments: change one property of each,  1,000", with<1'000>(&changeEach)},
    {"Comments: change one property of each, 10,000", with<10'000>(&changeEach)},
    {"Comments: change one property of each, 50,000", with<50'000>(&changeEach)},
    {"Comments: the same as a step, and undo it,  1,000", with<1'000>(&changeEachAndUndo)},
    {"Comments: the same as a step, and undo it, 10,000", with<10'000>(&changeEachAndUndo)},
    {"Comments: the same as a step, and undo it, 50,000", with<50'000>(&changeEachAndUndo)},
    {"Comments: move each as a step, and undo it,  1,000", with<1'000>(&moveEachAndUndo)},
    {"Comments: move each as a step, and undo it, 10,000", with<10'000>(&moveEachAndUndo)},
    {"Comments: move each as a step, and undo it, 50,000", with<50'000>(&moveEachAndUndo)},
};

}  // namespace
