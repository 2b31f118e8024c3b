/*
 * Carries comments out of a document into a new FDF one, and from an FDF document or another PDF
 * into a document. An export collects its choice, reserves a copy for each chosen annotation and
 * then completes them one by one, as their handlers agree. An import runs in passes: it chooses
 * sources, copies them while matching them against what the page has, links replies to their
 * parents, and at last adds the copies with their pop-ups. The copying pass fills the maps from
 * sources and names to annotations that the linking pass reads, so the passes cannot change
 * places.
 */
#include "host/pdf/annotations/AnnotationExchange.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/ForeignNames.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/AnnotationHandlers.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/Permissions.h"
#include "host/pdf/objects/EqualContents.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectCopier.h"
#include "host/pdf/objects/ObjectDocuments.h"
#include "host/pdf/objects/PdfDates.h"
#include "host/pdf/objects/Rectangles.h"

namespace viewer {
namespace {

// Tells an optional monitor how far the work is. The monitor may be null, and so may each of the
// two procedures used here.
class Progress {
 public:
  Progress(const HSProgressMonitor* monitor, void* data, size_t duration) : monitor_(monitor), data_(data) {
    if (monitor_ && monitor_->setDuration) monitor_->setDuration(int32_t(duration), data_);
  }
  void step() {
    ++value_;
    tell();
  }
  // The monitor may let other windows live.
  void tell() const {
    if (monitor_ && monitor_->setValue) monitor_->setValue(value_, data_);
  }

 private:
  const HSProgressMonitor* monitor_;
  void* data_;
  int32_t value_ = 0;
};

bool isPopup(QPDFObjectHandle dictionary) { return dictionary.getKey("/Subtype").isNameAndEquals("/Popup"); }

// --- Out -----------------------------------------------------------------------------------------

class Export {
 public:
  explicit Export(Document& document) : document_(document) {}

  // An annotation that is listed twice is exported once, with the page of its first listing. The
  // choice must be complete before run(), because entryFor() asks chosen_ which links stay inside
  // the export.
  void choose(int32_t page, PDAnnot annotation) {
    if (chosen_.insert(annotation).second) annotations_.push_back({page, annotation});
  }

  // Answers null when nothing is left to export. Of the copies, only one at a time takes memory as objects.
  MoxDoc run(const HSProgressMonitor* monitor, void* monitorData, int32_t* count) {
    ObjectStore& store = target_.store();
    ObjectCopier copier(store.pdf());
    copier.setChooser([this](const QPDFObjectHandle&, const std::string& key, QPDFObjectHandle value) {
      return entryFor(key, value);
    });
    Progress progress(monitor, monitorData, annotations_.size());
    // Every copy is reserved before the first is completed, so that comments which refer to each
    // other, such as a note and its pop-up, can do so whichever comes first.
    for (const auto& [page, annotation] : annotations_) {
      // Gives the monitor its turn but still reports 0: only the completing loop below counts as
      // progress.
      progress.tell();
      target_.expect(copier.reserve(annotationDictionary(annotation)));
    }
    QPDFObjectHandle list = store.pdf().makeIndirectObject(QPDFObjectHandle::newArray());
    int32_t comments = 0;
    for (const auto& [page, annotation] : annotations_) {
      progress.step();
      QPDFObjectHandle source = annotationDictionary(annotation);
      // A pop-up shares the fate of its comment: when the handler refused the comment earlier in
      // this loop, the pop-up is left out too.
      if (isPopup(source) && refused_.contains(popupParentOf(annotation))) continue;
      QPDFObjectHandle copy = copier.complete(source);
      // The page object stays behind, since entryFor() drops /P. Its number, counted from 0, goes
      // along instead, and the import finds the page by it.
      copy.replaceKey("/Page", QPDFObjectHandle::newInteger(page));
      // The handler gets the copy before it is finished, so it can still change what is exported.
      // A refused copy never gets into the list.
      if (!handlerOf(annotation).willExport(annotation, annotationOf(store.handleOf(copy)))) {
        refused_.insert(annotation);
        continue;
      }
      target_.finish(copy);
      list.appendItem(copy);
      // Pop-ups are exported but not counted: a note with its pop-up makes 1.
      if (!isPopup(source)) ++comments;
    }
    if (count) *count = comments;
    if (list.getArrayNItems() == 0) return {};
    target_.finish(list);  // whoever takes a comment out of it later has the file written without that one
    QPDFObjectHandle root = store.pdf().getRoot();
    if (!root.getKey("/FDF").isDictionary()) root.replaceKey("/FDF", QPDFObjectHandle::newDictionary());
    root.getKey("/FDF").replaceKey("/Annots", list);
    return target_.open();
  }

 private:
  // Answers what replaces an entry that leads out of the exported comments; uninitialised for all others.
  QPDFObjectHandle entryFor(const std::string& key, QPDFObjectHandle value) {
    // Following /P would draw the page, and whatever it refers to, into the export.
    if (key == "/P") return QPDFObjectHandle::newNull();
    // A named parent is replaced by its name, even when it is exported as well: a reply to the
    // comment named (abc) gets /IRT (abc). That way the link also holds when the parent is only in
    // the receiving document.
    if (key == "/IRT" && value.isDictionary() && value.getKey("/NM").isString())
      return value.getKey("/NM").shallowCopy();
    // What is left are references to objects: pop-ups, their parents, and answered comments
    // without a name. They stay references when their target is exported too, and become null
    // otherwise.
    if ((key == "/Popup" || key == "/Parent" || key == "/IRT") && value.isDictionary() &&
        !chosen_.contains(annotationOf(document_.store().handleOf(value))))
      return QPDFObjectHandle::newNull();
    return {};
  }

  struct Chosen {
    int32_t page;
    PDAnnot annotation;
  };
  Document& document_;
  LongObjectDocument target_;
  std::vector<Chosen> annotations_;
  std::unordered_set<PDAnnot> chosen_;
  std::unordered_set<PDAnnot> refused_;
};

// The caller's array must have one list for each page of the document, because it is indexed by
// page number up to the page count.
MoxDoc exportAnnotations(PDDoc handle, const PDAnnotList* pages, const HSProgressMonitor* monitor, void* monitorData,
                         PDModel::AnnotationFilter* filter, void* filterData, int32_t* count) {
  Document& document = documentOf(handle);
  Export work(document);
  for (int32_t page = 0; page < document.part<PageList>().count(); ++page)
    for (int32_t i = 0; i < pages[page].count; ++i) {
      const PDAnnot annotation = pages[page].annotations[i];
      // The filter is asked last, so it does not see a handle that is no annotation.
      if (isAnnotation(annotation) && (!filter || filter(annotation, filterData))) work.choose(page, annotation);
    }
  return work.run(monitor, monitorData, count);
}

// --- In ------------------------------------------------------------------------------------------

// Annotations that are no comments: parts of the page itself, which must not come in with comments.
const std::set<std::string> kNoComments = {"/Popup",       "/Link",    "/Widget", "/Screen",    "/Movie",
                                           "/PrinterMark", "/TrapNet", "/3D",     "/RichMedia", "/Watermark"};

// The numbers that tell where a comment lies: its points, or else its box. An appearance that is made anew gives it
// another rectangle.
std::vector<double> placeOf(QPDFObjectHandle comment) {
  constexpr size_t kEnough = 200;  // no two drawings begin like that
  std::vector<double> place;
  const auto add = [&](QPDFObjectHandle value) {
    // Wrapping lets flat and nested lists take the same path: [1 2] gives 1, 2 and the /InkList
    // [[1 2] [3 4]] gives 1, 2, 3, 4. What is no number is passed over, also the null of a missing
    // key.
    QPDFObjectHandle parts = value.wrapInArray();
    for (int i = 0; i < parts.getArrayNItems() && place.size() < kEnough; ++i) {
      QPDFObjectHandle numbers = parts.getArrayItem(i).wrapInArray();
      for (int j = 0; j < numbers.getArrayNItems() && place.size() < kEnough; ++j)
        if (QPDFObjectHandle number = numbers.getArrayItem(j); number.isNumber()) place.push_back(numberOf(number));
    }
  };
  for (const char* key : {"/L", "/Vertices", "/InkList", "/QuadPoints"}) add(comment.getKey(key));
  const std::optional<HSFixedRect> rect = rectOf(comment.getKey("/Rect"));
  // Points win over the rectangle. With neither, the place is empty, and CommentsByLook takes such
  // a comment for no other.
  if (!place.empty() || !rect) return place;
  double left = toDouble(rect->left), top = toDouble(rect->top);
  double right = toDouble(rect->right), bottom = toDouble(rect->bottom);
  QPDFObjectHandle subtype = comment.getKey("/Subtype");
  // For icons only the upper left corner counts, so two that are drawn in different sizes from the
  // same corner still match.
  if (subtype.isNameAndEquals("/Text") || subtype.isNameAndEquals("/FileAttachment")) return {left, top};
  // A stamp is known by its centre, whatever its size: a box from 100 to 200 across and from 300
  // to 400 up gives 150, 350.
  if (subtype.isNameAndEquals("/Stamp")) return {(left + right) / 2, (top + bottom) / 2};
  // /RD holds the distances from the rectangle to the drawing inside it: left, top, right, bottom.
  // The y axis points up, so the top shrinks and the bottom grows. A box with left 10, top 100,
  // right 60, bottom 50 and /RD [2 2 2 2] gives 12, 98, 58, 52. At this point place holds nothing
  // but these numbers, so a size of 4 means a complete entry.
  add(comment.getKey("/RD"));
  if (place.size() == 4) {
    left += place[0];
    top -= place[1];
    right -= place[2];
    bottom += place[3];
  }
  return {left, top, right, bottom};
}

// Answers the text, the same however its lines end in the file; empty when there is none.
std::string textIn(QPDFObjectHandle comment, const char* key) {
  QPDFObjectHandle value = comment.getKey(key);
  std::string text = value.isString() ? value.getUTF8Value() : "";
  std::ranges::replace(text, '\n', '\r');
  return text;
}

bool isOlder(QPDFObjectHandle comment, QPDFObjectHandle present) {
  // When either date is missing or cannot be read, or both are the same moment, the comment does
  // not count as older.
  const auto date = readPdfDate(textIn(comment, "/M")), presentDate = readPdfDate(textIn(present, "/M"));
  return date && presentDate && date->moment() < presentDate->moment();
}

// Less than one unit apart: 100 and 100.9 are near, 100 and 101 are not. Rounding by other
// programs must not make a comment look moved.
bool isNear(double a, double b) { return std::abs(a - b) < 1; }

// The comments on a page by what a person knows them by: programs that give no names write the same one again each
// time.
class CommentsByLook {
 public:
  explicit CommentsByLook(const AnnotationList& list) {
    // Pop-ups are left out, since an import matches comments only; a pop-up follows its comment.
    for (int32_t index = 0; index < list.count(); ++index)
      if (QPDFObjectHandle dictionary = annotationDictionary(list.at(index)); !isPopup(dictionary))
        all_.emplace(textsOf(dictionary), Known{list.at(index), placeOf(dictionary)});
  }

  // Answers the comment that looks the same, or null. Each is found once: two equal ones that come in are two.
  PDAnnot take(QPDFObjectHandle comment, bool onlyWithoutName) {
    const std::vector<double> place = placeOf(comment);
    // The texts must agree exactly and so serve as the key. Places agree only nearly, which no
    // hash can find, so they are compared one by one among the comments with equal texts.
    for (auto [found, end] = all_.equal_range(textsOf(comment)); found != end; ++found) {
      const PDAnnot annotation = found->second.annotation;
      // Without a place only the texts would speak, and two empty notes by one author would pass
      // for the same. Places of different length do not match either.
      if (place.empty() || !std::ranges::equal(found->second.place, place, &isNear)) continue;
      // A comment that comes with a name may only match one without: a present one with another
      // name is another comment.
      if (onlyWithoutName && annotationDictionary(annotation).getKey("/NM").isString()) continue;
      // The handle was taken out above because erase() destroys the entry that holds it.
      all_.erase(found);
      return annotation;
    }
    return {};
  }

 private:
  static std::string textsOf(QPDFObjectHandle comment) {
    const std::string subtype = comment.getKey("/Subtype").isName() ? comment.getKey("/Subtype").getName() : "";
    // The zero characters keep the parts apart: author "ab" with text "c" is not author "a" with
    // text "bc".
    return subtype + '\0' + textIn(comment, "/T") + '\0' + textIn(comment, "/Contents");
  }
  struct Known {
    PDAnnot annotation;
    std::vector<double> place;
  };
  std::unordered_multimap<std::string, Known> all_;
};

// One comment on its way through the passes of Import. The copy stays null when the comment is
// already there or its handler refuses it; the later passes then skip it, and the old one stays on
// the page.
struct Incoming {
  int32_t page;
  QPDFObjectHandle source;
  PDAnnot annotation;  // the copy
  PDAnnot old;         // the same comment, as it was there before
};

class Import {
 public:
  Import(Document& document, ObjectStore& source) : document_(document), source_(source) {}

  void choose(int32_t page, QPDFObjectHandle dictionary, const HSAtom* subtypes, PDModel::ImportFilter* filter,
              void* filterData) {
    // Page numbers count from 0. The FDF import passes -1 for a comment without a usable page,
    // which ends here.
    if (!dictionary.isDictionary() || page < 0 || page >= document_.part<PageList>().count()) return;
    QPDFObjectHandle subtype = dictionary.getKey("/Subtype");
    if (!subtype.isName() || kNoComments.contains(subtype.getName())) return;
    if (subtypes) {
      // The list ends with kNoAtom, and a null list lets every subtype in. Names in the file begin
      // with a slash that atoms lack, so /Highlight is looked up as Highlight.
      const HSAtom type = atomOfStranger(subtype.getName().substr(1));
      while (*subtypes != kNoAtom && *subtypes != type) ++subtypes;
      if (*subtypes == kNoAtom) return;
    }
    const MoxObj source = source_.handleOf(dictionary);
    // Entered before the filter is asked, so the filter hears of each comment once, even if it
    // said no the first time.
    if (!chosen_.insert(source).second) return;  // a damaged list has it several times
    if (!filter || filter(source, filterData)) comments_.push_back({page, dictionary, {}, {}});
  }

  int32_t run(const HSProgressMonitor* monitor, void* monitorData) {
    // Each comment steps twice, once in copyAll() and once in the adding loop: 5 comments make a
    // duration of 10.
    Progress progress(monitor, monitorData, 2 * comments_.size());
    copyAll(progress);
    // Links go to what will lie on the page, so that every comment is complete when it is announced.
    for (const Incoming& comment : comments_) linkToParent(comment);
    // Counts what was added, replacements included, but not comments that were already there or
    // were refused.
    int32_t count = 0;
    for (const Incoming& comment : comments_) {
      progress.step();
      if (!comment.annotation) continue;
      add(comment);
      ++count;
    }
    return count;
  }

 private:
  void copyAll(Progress& progress) {
    ObjectCopier copier(document_.pdf());
    copier.setChooser([](const QPDFObjectHandle& container, const std::string& key, QPDFObjectHandle) {
      QPDFObjectHandle dictionary = container;
      // These links lead to the page, the parent and the pop-up of the source document, and the
      // copier would bring those along. They are cut here and made anew: /P below, /IRT in
      // linkToParent(), /Popup and /Parent in addPopup(). Dictionaries without a /Subtype keep
      // their entries of the same names.
      const bool isOwnLink = key == "/P" || key == "/IRT" || key == "/Popup" || key == "/Parent";
      return isOwnLink && dictionary.getKey("/Subtype").isName() ? QPDFObjectHandle::newNull() : QPDFObjectHandle();
    });
    for (Incoming& comment : comments_) {
      progress.step();
      const std::string name = nameOf(comment.source);
      if (!name.empty()) {
        // The name decides first. If the page does not know it, a comment there that looks the
        // same but has no name is taken for the earlier version.
        comment.old = onPage(comment.page).names.find(name);
        if (!comment.old) comment.old = byLook(comment.page).take(comment.source, true);
      }
      // Without a name, looking the same is enough to be the same. With one, the comment found
      // must also have equal contents; if they differ, a copy is made and later replaces it. For
      // example, a known name with changed /Contents leaves same null and old set.
      const PDAnnot same = name.empty()              ? byLook(comment.page).take(comment.source, false)
                           : isAlreadyThere(comment) ? comment.old
                                                     : PDAnnot();
      if (same) {
        copies_.emplace(source_.handleOf(comment.source), same);  // for its answers
        if (conflicts_) ++conflicts_->known;
        continue;
      }
      QPDFObjectHandle copy = copier.copy(comment.source);
      // The page, replies and the pop-up refer to the annotation, which needs an object of its own
      // for that. A source that stands directly in its list may give a direct copy.
      if (!copy.isIndirect()) copy = document_.pdf().makeIndirectObject(copy);
      // Only FDF knows /Page; in the document /P says where the comment lies.
      copy.removeKey("/Page");
      const PageReference page(document_, comment.page);
      const PDAnnot annotation = annotationOf(document_.store().handleOf(copy));
      // The handler may turn the comment away. Its copy is then on no page and in none of the
      // maps, so replies cannot link to it.
      if (!handlerOf(annotation).willImport(document_.handle(), page, annotation)) {
        // The present version stays. If the refused one was older it counts as left out, otherwise
        // as known.
        if (conflicts_ && comment.old)
          ++(isOlder(comment.source, annotationDictionary(comment.old)) ? conflicts_->leftOut : conflicts_->known);
        continue;
      }
      copy.replaceKey("/P", pageOf(page).object);
      document_.store().changed(dictionaryOf(annotation));
      comment.annotation = annotation;
      copies_.emplace(source_.handleOf(comment.source), annotation);
      // Names are kept by page. If two comments on one page come with the same name, the first
      // keeps the entry, as emplace() does not overwrite.
      if (!name.empty()) named_.emplace(std::pair(comment.page, name), annotation);
    }
  }

  // Whoever opens the same file of comments again has changed nothing.
  bool isAlreadyThere(const Incoming& comment) {
    if (!comment.old) return false;
    // Brings both forms of the link to a name: the string that FDF has, and the reference to a
    // parent that a document has. /IRT (abc) thus equals a reference to the comment named abc. No
    // link, or a parent without a name, gives an empty string.
    const auto answeredBy = [](QPDFObjectHandle dictionary) {
      QPDFObjectHandle parent = dictionary.getKey("/IRT");
      return parent.isString() ? parent.getStringValue() : nameOf(parent);
    };
    QPDFObjectHandle source = comment.source, present = annotationDictionary(comment.old);
    // Links are left out because they differ between documents even for the same comment. Parent
    // and pop-up are compared separately below.
    std::set<std::string> except{"/IRT", "/P", "/Page", "/Parent", "/Popup"};
    // If both are of one date, the document's has got the rest here: flags, a picture, a pop-up.
    const bool isDated = source.hasKey("/M");
    // Suppose the source has /M and /Contents, and the present one also /F and /AP. Then /F and
    // /AP are excepted, but a different /M or /Contents still makes it another version. Without /M
    // every entry counts except the links.
    if (isDated)
      for (const std::string& key : present.getKeys())
        if (!source.hasKey(key)) except.insert(key);
    return answeredBy(source) == answeredBy(present) &&
           ((isDated && !source.hasKey("/Popup")) || haveSamePopup(source, present)) &&
           equals_.areEqual(source, present, except);
  }

  // As far as an import takes it along.
  static bool haveSamePopup(QPDFObjectHandle one, QPDFObjectHandle other) {
    // A pop-up is reduced to its box and whether it is open, the two things addPopup() carries
    // over. No pop-up gives an empty list, which matches only another empty one. Open and closed
    // are 1 and 0, just too far apart for isNear().
    const auto valuesOf = [](QPDFObjectHandle comment) {
      QPDFObjectHandle popup = comment.getKey("/Popup");
      if (!popup.isDictionary()) return std::vector<double>();
      const HSFixedRect rect = rectOf(popup.getKey("/Rect")).value_or(HSFixedRect());
      QPDFObjectHandle open = popup.getKey("/Open");
      return std::vector{toDouble(rect.left), toDouble(rect.top), toDouble(rect.right), toDouble(rect.bottom),
                         open.isBool() && open.getBoolValue() ? 1.0 : 0.0};
    };
    return std::ranges::equal(valuesOf(one), valuesOf(other), &isNear);
  }

  void linkToParent(const Incoming& comment) {
    if (!comment.annotation) return;
    QPDFObjectHandle parent = entryOf(comment, "/IRT");
    PDAnnot answered;
    // The parent came in the same import: the reply goes to its copy, or to the present comment
    // that the parent was found equal to.
    if (auto copy = copies_.find(source_.handleOf(parent)); parent.isDictionary() && copy != copies_.end())
      answered = copy->second;
    if (!answered) {
      const std::string name = parent.isString() ? parent.getStringValue() : nameOf(parent);
      if (name.empty()) return;
      auto copy = named_.find(std::pair(comment.page, name));
      // A copy from this import goes before the comment on the page, because that one may be the
      // old version that add() is about to remove.
      answered = copy != named_.end() ? copy->second : onPage(comment.page).names.find(name);
    }
    // A comment whose /IRT bears its own name must not become its own parent.
    if (answered && answered != comment.annotation)
      annotationDictionary(comment.annotation).replaceKey("/IRT", annotationDictionary(answered));
  }

  // Adds a comment to its page. If it is a newer version of one there, it takes the place of the old one, whose replies
  // go by the name.
  void add(const Incoming& comment) {
    const PageReference page(document_, comment.page);
    if (comment.old) {
      // Only other words count as replaced, not a new colour or place.
      if (conflicts_ && textIn(comment.source, "/Contents") != textIn(annotationDictionary(comment.old), "/Contents"))
        ++conflicts_->replaced;
      QPDFObjectHandle old = annotationDictionary(comment.old);
      // An old version that was found by its look has no name yet. It gets the new one's before it
      // leaves, so that its replies have a name to go by.
      if (const std::string name = nameOf(comment.source); !name.empty() && nameOf(old).empty())
        PDModel::setAnnotationName(page, comment.old, name.data(), int32_t(name.size()));
      // The old version leaves before the new one comes, so the two do not stand on the page
      // together under one name. The new one goes to the end of the list, not to the old place.
      removeWithPopup(page, comment.old);
    }
    PDModel::addAnnotation(page, PDModel::kAtEnd, comment.annotation);
    addPopup(page, comment);
  }

  void addPopup(PDPage page, const Incoming& comment) {
    QPDFObjectHandle source = entryOf(comment, "/Popup");
    if (!source.isDictionary() || !isPopup(source)) return;
    // The pop-up is not copied but made new in the document, from the rectangle and the open state
    // of the source.
    const HSFixedRect rect = annotationRectOf(annotationOf(source_.handleOf(source)));
    const PDAnnot popup = PDModel::newAnnotation(page, atom("Popup"), &rect);
    QPDFObjectHandle copy = annotationDictionary(popup), parent = annotationDictionary(comment.annotation);
    // Both directions are linked before the pop-up is added, so whoever hears of it finds its
    // comment.
    copy.replaceKey("/Parent", parent);
    if (source.getKey("/Open").isBool()) copy.replaceKey("/Open", source.getKey("/Open").shallowCopy());
    parent.replaceKey("/Popup", copy);
    document_.store().changed(dictionaryOf(comment.annotation));
    PDModel::addAnnotation(page, PDModel::kAtEnd, popup);
  }

  PageAnnotations& onPage(int32_t page) {
    return document_.part<Annotations>().ofPage(document_.part<PageList>().at(page));
  }
  CommentsByLook& byLook(int32_t page) {
    // Built at the first question for a page and kept for the whole import. The questions come
    // from copyAll(), which ends before add() changes a page.
    return byLook_.try_emplace(page, onPage(page).list).first->second;  // as they were before anything came in
  }
  static QPDFObjectHandle entryOf(const Incoming& comment, const char* key) {
    QPDFObjectHandle source = comment.source;
    return source.getKey(key);
  }
  // An empty string means no name, also when the dictionary is missing or is a string, as /IRT is
  // in FDF.
  static std::string nameOf(QPDFObjectHandle dictionary) {
    if (!dictionary.isDictionary()) return "";
    QPDFObjectHandle name = dictionary.getKey("/NM");
    return name.isString() ? name.getStringValue() : "";
  }

  Document& document_;
  ObjectStore& source_;
  ImportConflicts* const conflicts_ = ImportConflicts::of(document_.handle());
  std::unordered_set<MoxObj> chosen_;
  std::vector<Incoming> comments_;
  std::map<int32_t, CommentsByLook> byLook_;
  EqualContents equals_;
  std::unordered_map<MoxObj, PDAnnot> copies_;                // by their sources
  std::map<std::pair<int32_t, std::string>, PDAnnot> named_;  // copies by page and name
};

// The bracket that every import has, and the question whether it may be.
template <class Choose>
int32_t importInto(PDDoc handle, ObjectStore& source, const HSProgressMonitor* monitor, void* monitorData,
                   Choose&& choose) {
  Document& document = documentOf(handle);
  // Asked before the first notification, so a forbidden import is not announced at all.
  if (!document.part<Permissions>().allows(kPermAnnotations, kPermImport))
    raise(PDModel::kErrorImportForbidden, "the document does not allow comments to be imported");
  int32_t count = 0;
  notify(Notifications::commentsWillBeImported, handle);
  const int32_t error = failureOf([&] {
    Import work(document, source);
    choose(work);
    count = work.run(monitor, monitorData);
  });
  ImportConflicts* const conflicts = ImportConflicts::of(handle);
  // Counted after the import but before listeners hear of its end, so the difference is what they
  // add in answer: 12 comments before and 14 after make kept grow by 2.
  const int32_t before = conflicts ? countComments(document) : 0;
  notify(Notifications::commentsWereImported, handle);
  if (conflicts) conflicts->kept += countComments(document) - before;
  // Raised only now, when the second notification is out and the count is made.
  if (error) raiseAgain(error);
  return count;
}

int32_t importFromFDF(PDDoc document, MoxDoc handle, const HSAtom* subtypes, const HSProgressMonitor* monitor,
                      void* monitorData, PDModel::ImportFilter* filter, void* filterData) {
  ObjectStore& source = ObjectStore::of(handle);
  return importInto(document, source, monitor, monitorData, [&](Import& work) {
    QPDFObjectHandle fdf = source.pdf().getRoot().getKey("/FDF");
    QPDFObjectHandle list = fdf.isDictionary() ? fdf.getKey("/Annots") : fdf;
    // An FDF document without comments is no error: the import is still announced and answers 0.
    if (!list.isArray()) return;
    for (QPDFObjectHandle& dictionary : list.getArrayAsVector()) {
      QPDFObjectHandle page = dictionary.isDictionary() ? dictionary.getKey("/Page") : dictionary;
      // /Page 3 means the fourth page.
      work.choose(page.isInteger() ? page.getIntValueAsInt() : -1, dictionary, subtypes, filter, filterData);
    }
  });
}

int32_t importFromDocument(PDDoc document, PDDoc from, const HSAtom* subtypes, const HSProgressMonitor* monitor,
                           void* monitorData, PDModel::ImportFilter* filter, void* filterData) {
  Document& source = documentOf(from);
  return importInto(document, source.store(), monitor, monitorData, [&](Import& work) {
    PageList& pages = source.part<PageList>();
    for (int32_t page = 0; page < pages.count(); ++page) {
      const AnnotationList& list = source.part<Annotations>().ofPage(pages.at(page)).list;
      // A comment goes to the page of the same number. From 10 pages into a document of 8, those
      // on the last two are dropped by choose().
      for (int32_t index = 0; index < list.count(); ++index)
        work.choose(page, objectOf(dictionaryOf(list.at(index))), subtypes, filter, filterData);
    }
  });
}

}  // namespace

bool isComment(PDAnnot annotation) {
  return !kNoComments.contains(annotationDictionary(annotation).getKey("/Subtype").getName());
}

// Counts from firstPage, which counts from 0, to the last page.
int32_t countComments(Document& document, int32_t firstPage) {
  int32_t count = 0;
  PageList& pages = document.part<PageList>();
  for (int32_t page = firstPage; page < pages.count(); ++page) {
    const AnnotationList& list = document.part<Annotations>().ofPage(pages.at(page)).list;
    for (int32_t index = 0; index < list.count(); ++index) count += isComment(list.at(index));
  }
  return count;
}

void removeWithPopup(PDPage page, PDAnnot comment) {
  // The pop-up is looked up before the loop starts, while the comment is still whole.
  for (PDAnnot annotation : {comment, popupOf(comment)}) {
    // The index is found anew for each, since the first removal moves those behind it.
    const int32_t index = annotationsOf(page).list.indexOf(annotation);
    if (index >= 0) PDModel::removeAnnotation(page, index);
  }
}

void provideAnnotationExchange() {
  gPDModelHFT->provide<PDModel::exportAnnotations, &exportAnnotations>();
  gPDModelHFT->provide<PDModel::importAnnotationsFromFDF, &importFromFDF>();
  gPDModelHFT->provide<PDModel::importAnnotationsFromDocument, &importFromDocument>();
}

}  // namespace viewer
