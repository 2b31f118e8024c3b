/*
 * Reads author, date, colour and rich text from a comment's dictionary, and writes typed text back
 * together with a new date. writeContents encloses its work in one undo group and may add a
 * TextChange, which holds the entries before and after. Undo and Redo of that step go by the date:
 * it has to be the one that the step left. Pop-ups are looked up or made here too, through
 * changeQuietly, and the failure of a change ends there, so requiredPopupOf looks again at the
 * result.
 */
#include "host/view/notes/NoteContents.h"

#include <algorithm>
#include <ctime>
#include <map>
#include <optional>

#include "host/api/HavrTextServices.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/core/Clock.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/pdf/objects/PdfDates.h"
#include "host/text/RichContents.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/widgets/Colors.h"

namespace viewer {
namespace {

constexpr GdkColor kUsualColor{0, 0xFFFF, 0xDC00, 0x5900};
constexpr double kNewWidth = 180, kNewHeight = 120, kDistance = 6;  // points

// One number in /C is grey, three are RGB and four are CMYK. Any other count, also that of a
// missing or empty array, gives the usual colour.
GdkColor colorOf(PDAnnot comment) {
  QPDFObjectHandle entry = annotationDictionary(comment).getKey("/C");
  const int count = entry.isArray() ? entry.getArrayNItems() : 0;
  if (count != 1 && count != 3 && count != 4) return kUsualColor;
  PDColorValue color{count == 1 ? kColorGray : count == 3 ? kColorRGB : kColorCMYK, {}};
  for (int i = 0; i < count; ++i) color.value[i] = toFixed(numberOf(entry.getArrayItem(i)));
  return gdkColorOf(color);
}

// A missing entry and one of another type both give an empty text, so callers need not tell them
// apart.
std::string entryText(PDAnnot comment, const char* key) {
  QPDFObjectHandle entry = annotationDictionary(comment).getKey(key);
  return entry.isString() ? entry.getUTF8Value() : "";
}

// Answers the date as a clock here showed it, and as people here write it. A date without a zone is local time.
std::string shownDate(const std::string& entry) {
  const std::optional<PdfDate> date = readPdfDate(entry);
  if (!date) return "";
  const HSTimeRec time = date->secondsAhead ? localClock(date->moment()) : date->time;
  const HeapString text(HavrView::dateText(&time));
  return text.get();
}

// The AnnotationChange lives to the end of the function, so it encloses both the new entry and the
// word to the store.
void setDate(PDAnnot comment) {
  const AnnotationChange change(comment, "M");
  QPDFObjectHandle dictionary = annotationDictionary(comment);
  dictionary.replaceKey("/M", QPDFObjectHandle::newString(pdfDateOf(std::time(nullptr))));
  ObjectStore::of(dictionaryOf(comment)).changed(dictionary);
}

// The text of a comment lies in several entries: they go back in one step.
class UndoGroup {
 public:
  explicit UndoGroup(HVDoc document) : document_(document) { UndoHistory::of(document_).beginGroup(); }
  ~UndoGroup() { UndoHistory::of(document_).endGroup("", ""); }
  // A copy would end the same group a second time.
  UndoGroup(const UndoGroup&) = delete;
  UndoGroup& operator=(const UndoGroup&) = delete;

 private:
  HVDoc document_;
};

// Dates are compared as moments, so the same moment written in two zones is equal. A missing date
// and an unreadable one both give no value, and two of those are equal as well.
std::optional<std::time_t> momentOf(QPDFObjectHandle date) {
  const std::optional<PdfDate> read = date.isString() ? readPdfDate(date.getUTF8Value()) : std::nullopt;
  return read ? std::optional(read->moment()) : std::nullopt;
}
std::optional<std::time_t> whenChanged(PDAnnot comment) { return momentOf(annotationDictionary(comment).getKey("/M")); }

// The step in the history. A plug-in remembers the text of the comments that it drives, but not their date.
struct TextChange {
  using Entries = std::map<std::string, QPDFObjectHandle>;  // null where there is none
  PDAnnot comment;
  Entries before, after;

  // The date is recorded for every comment, because isPossible looks it up with at(). The text is
  // added just for comments with a handler of their own.
  static Entries entriesOf(PDAnnot comment) {
    QPDFObjectHandle dictionary = annotationDictionary(comment);
    Entries entries{{"/M", dictionary.getKey("/M")}};
    if (hasOwnHandler(comment))
      for (const char* key : {"/Contents", "/RC"}) entries[key] = dictionary.getKey(key);
    return entries;
  }

  // The member to restore is a template argument, so one function serves Undo and Redo and still
  // fits a plain function pointer.
  template <Entries TextChange::*Chosen>
  static bool restore(HVUndoStep step) {
    const auto& self = *static_cast<const TextChange*>(step->data);
    QPDFObjectHandle dictionary = annotationDictionary(self.comment);
    for (const auto& [key, value] : self.*Chosen) {
      // The name goes without its slash: "/Contents" becomes "Contents".
      const AnnotationChange change(self.comment, key.c_str() + 1);
      // A null value removes the key in QPDF, so an entry that the comment did not have before is
      // gone again after Undo.
      dictionary.replaceKey(key, value);
    }
    ObjectStore::of(dictionaryOf(self.comment)).changed(dictionary);
    return true;
  }
  // A step is possible only while the comment has the date that the step left. Another date belongs to a newer version,
  // which has come from another computer.
  template <Entries TextChange::*Left>
  static bool isPossible(HVUndoStep step) {
    const auto& self = *static_cast<const TextChange*>(step->data);
    // isAnnotation comes first, since the date can be read only from a comment that still exists.
    return isAnnotation(self.comment) && whenChanged(self.comment) == momentOf((self.*Left).at("/M"));
  }
};

// Undo starts from the state after the change, Redo from the one before. If a comment of 9:00 gets
// a new text at 10:00, Undo requires 10:00 and puts back 9:00, and Redo requires 9:00 and puts
// back 10:00. The step owns its TextChange until release deletes it.
const HVUndoHandler kTextChangeHandler{
    .type = "NoteText",
    .verifyUndo = &TextChange::isPossible<&TextChange::after>,
    .undo = &TextChange::restore<&TextChange::before>,
    .verifyRedo = &TextChange::isPossible<&TextChange::before>,
    .redo = &TextChange::restore<&TextChange::after>,
    .getUndoTitle = [](HVUndoStep, HSText title) { setText(title, "&Undo Change Text"); },
    .getRedoTitle = [](HVUndoStep, HSText title) { setText(title, "&Redo Change Text"); },
    .release = [](HVUndoStep step) { delete static_cast<const TextChange*>(step->data); }};

// Null when the annotation has no store or its store has no document.
Document* documentWith(PDAnnot annotation) {
  const ObjectStore* const store = ObjectStore::find(dictionaryOf(annotation));
  return store ? store->document() : nullptr;
}

void addPopup(Document& document, PDAnnot comment) {
  const PDPage page = PDModel::acquirePage(document.handle(), PDModel::annotationPageNumber(comment));
  const HSFixedRect rect = popupRectOf(comment);
  // A failure ends inside shielded, so the page acquired above is released in either case.
  shielded([&] {
    const PDAnnot popup = PDModel::newAnnotation(page, atom("Popup"), &rect);
    Mox::putEntry(PDModel::annotationObject(popup), atom("Parent"), PDModel::annotationObject(comment));
    Mox::putEntry(PDModel::annotationObject(comment), atom("Popup"), PDModel::annotationObject(popup));
    PDModel::addAnnotation(page, PDModel::kAtEnd, popup);
  });
  PDModel::releasePage(page);
}

}  // namespace

NoteHeading headingOf(PDAnnot comment) {
  const std::string changed = shownDate(entryText(comment, "/M"));
  // The date of creation stands in when /M is missing or unreadable. If that fails too, the date
  // stays empty.
  return {entryText(comment, "/T"), changed.empty() ? shownDate(entryText(comment, "/CreationDate")) : changed,
          colorOf(comment)};
}

RichText contentsOf(PDAnnot comment) {
  const OwnedCabinet runs(HavrTextServices::annotationRichContents(comment));
  return runsOf(runs.get());
}

// Whoever answers for the comment knows whose it is, and what a review permits.
bool mayChangeContents(HVDoc document, PDAnnot comment) {
  return !(callHandler(viewHandlerOf(comment), &HVAnnotHandler::getFlags, comment) & kAnnotNotEditable) &&
         !(PDModel::annotationFlags(comment) & (kAnnotReadOnly | kAnnotLockedContents)) && isTextWhole(comment) &&
         PDModel::requestPermission(HavrView::modelDocumentOf(document), kPermAnnotations, kPermModify, nullptr) ==
             kPermGranted;
}

void writeContents(HVDoc document, PDAnnot comment, const RichText& text) {
  shielded([&] {
    const UndoGroup group(document);
    // Taken before setDate, or Undo would bring back the new date instead of the old one.
    const TextChange::Entries before = TextChange::entriesOf(comment);
    setDate(comment);  // first: whoever hears of the new text reads the date, too
    HavrTextServices::setAnnotationRichContents(comment, cabinetOf(text).get());
    UndoHistory& history = UndoHistory::of(document);
    if (hasOwnHandler(comment) || !history.isGroupEmpty())  // the text of a comment that is just being made has no step
      history.add(&kTextChangeHandler, new TextChange{comment, before, TextChange::entriesOf(comment)});
  });
}

void leaveContentsToRedo(HVDoc document, PDAnnot comment, RichText text) {
  // The function runs later, so it holds copies of all it needs. It does nothing if the comment
  // has by then gone, has another date or may not be changed.
  UndoHistory::of(document).leaveToRedo(
      "&Redo Change Text", [document, comment, text = std::move(text), changed = whenChanged(comment)] {
        if (isAnnotation(comment) && whenChanged(comment) == changed && mayChangeContents(document, comment))
          writeContents(document, comment, text);
      });
}

void changeQuietly(PDAnnot annotation, const std::function<void()>& change) {
  Document* const document = documentWith(annotation);
  // Declared outside the shielded call, so it lasts until the change is over, even one that fails.
  // Without a document the change is still made.
  std::optional<QuietChange> quiet;
  if (document) quiet.emplace(document->unsavedChanges());
  shielded(change);
}

HSFixedRect popupRectOf(PDAnnot comment) {
  if (const PDAnnot popup = popupOf(comment)) return annotationRectOf(popup);
  const HSFixedRect own = annotationRectOf(comment);
  constexpr double kFurthest = 30'000;  // also where the comment lies further out than fixed-point numbers reach
  // The limits leave room for the size that is added below: the right edge reaches 30180 at most,
  // the bottom -30120 at least. A comment with its right edge at 100 and its top at 700 gets a
  // place from 106 to 286 across and from 700 down to 580.
  const double left = std::clamp(toDouble(own.right) + kDistance, -kFurthest, kFurthest);
  const double top = std::clamp(toDouble(own.top), -kFurthest, kFurthest);
  return {toFixed(left), toFixed(top), toFixed(left + kNewWidth), toFixed(top - kNewHeight)};
}

PDAnnot requiredPopupOf(PDAnnot comment) {
  Document* const document = documentWith(comment);
  if (!popupOf(comment) && document)
    changeQuietly(comment, [&] {
      makeReferable(comment);
      addPopup(*document, comment);
    });
  // Reached without a pop-up when there is no document to put it in, or when making it failed
  // above.
  if (!popupOf(comment)) raise(kErrorBadParameter, "the comment has no pop-up");
  return popupOf(comment);
}

}  // namespace viewer
