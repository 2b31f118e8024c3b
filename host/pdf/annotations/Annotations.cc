/*
 * Answers the host's calls about annotations and keeps, for each document, the lists, names and
 * reply threads of its pages. Changes of an entry run through AnnotationChange, which announces
 * them before and after; finishChange() then brings the page's index up to date, tells the
 * listeners and at last the view. Adding and removing check their arguments first, notify, and
 * leave the edit to Annotations, which keeps list, names, threads and the map from annotation to
 * page in agreement. Pages are read when somebody asks for them, and a search through all pages is
 * the last resort.
 */
#include "host/pdf/annotations/Annotations.h"

#include <exception>
#include <optional>
#include <qpdf/QPDF.hh>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/Appearances.h"
#include "host/core/Errors.h"
#include "host/core/ForeignNames.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/documents/DocumentHold.h"
#include "host/pdf/objects/NumberArrays.h"
#include "host/pdf/objects/Rectangles.h"

namespace viewer {
namespace {

// Answers null for anything that is no dictionary, so callers test only the type of the value.
QPDFObjectHandle entryOf(PDAnnot annotation, const char* key) {
  QPDFObjectHandle dictionary = objectIfAny(dictionaryOf(annotation));
  return dictionary.isInitialized() && dictionary.isDictionary() ? dictionary.getKey(key) : QPDFObjectHandle::newNull();
}

// What the entry leads to may be missing or something else; both give the null annotation.
PDAnnot annotationBehind(PDAnnot annotation, const char* key) {
  const QPDFObjectHandle other = entryOf(annotation, key);
  const PDAnnot found = annotationOf(ObjectStore::of(dictionaryOf(annotation)).handleOf(other));
  return isAnnotation(found) ? found : PDAnnot();
}

bool namesAppearance(PDAnnot annotation) {
  QPDFObjectHandle looks = entryOf(annotation, "/AP");
  if (!looks.isDictionary()) return false;
  QPDFObjectHandle normal = looks.getKey("/N");
  // A reference counts even if its object turns out to be null; only a missing or directly written
  // null /N does not.
  return normal.isIndirect() || !normal.isNull();
}

SharedValues& valuesFor(PDAnnot annotation) { return ObjectStore::of(dictionaryOf(annotation)).values(); }

// The key comes without its slash, as the listeners get it as an atom. The order matters: a wrong
// annotation raises before anybody is notified, the store hears of the old value while it is still
// in place, and the end of the scope announces the finished change.
void writeEntry(PDAnnot annotation, const char* key, const QPDFObjectHandle& value) {
  QPDFObjectHandle dictionary = annotationDictionary(annotation);
  const AnnotationChange change(annotation, key);
  ObjectStore& store = ObjectStore::of(dictionaryOf(annotation));
  const std::string name = std::string("/") + key;
  if (dictionary.hasKey(name)) store.replaced(dictionary, dictionary.getKey(name));
  dictionary.replaceKey(name, value);
  store.changed(dictionaryOf(annotation));
}

// Takes a comment or the pop-up itself. No pop-up, or one without a boolean /Open, counts as
// closed.
bool isPopupOpen(PDAnnot annotation) {
  QPDFObjectHandle open = entryOf(isAnnotation(annotation) ? popupOf(annotation) : PDAnnot(), "/Open");
  return open.isBool() && open.getBoolValue();
}

// Tells the view that the annotation looks different, came or went. Its page is looked for only when somebody wants to
// know.
template <class Find>
void tellView(Document& document, PDAnnot annotation, Find findPage) {
  shielded([&] {
    std::optional<int32_t> page;
    tellPageObservers([&](PageObserver& observer) {
      // The page is looked up once, however many observers there are; -1 means that the annotation
      // lies on no page, and then nobody is told.
      if (!page) page = findPage();
      if (*page >= 0) observer.annotationChanged(document, *page, annotation);
    });
  });
}

// Also ends changes that callers announce and write themselves. The index of names and threads
// comes first, so that a listener who asks for a name already gets the new state.
void finishChange(PDAnnot annotation, HSAtom key, int32_t error) {
  ObjectStore* store = ObjectStore::find(dictionaryOf(annotation));
  Document* document = store ? store->document() : nullptr;
  if (document) shielded([&] { document->part<Annotations>().entryWritten(dictionaryOf(annotation), key); });
  annotationDidChange(annotation, key, error);
  if (document) tellView(*document, annotation, [&] { return document->part<Annotations>().pageNumberOf(annotation); });
}

void addAnnotation(PDPage handle, int32_t position, PDAnnot annotation) {
  const Page page = pageOf(handle);
  PageAnnotations& onPage = annotationsOf(handle);
  // Called for its check alone: it raises if this is no annotation.
  annotationDictionary(annotation);
  if (&ObjectStore::of(dictionaryOf(annotation)) != &page.document->store())
    raise(kErrorBadParameter, "the annotation belongs to another document");
  if (onPage.list.contains(annotation)) raise(kErrorBadParameter, "the page lists this annotation already");
  const int32_t count = onPage.list.count();
  // The place is checked before the first notification, so a wrong one leaves no announcement
  // without its counterpart.
  const int32_t index = position == PDModel::kAtEnd ? count : position;
  if (index < 0 || index > count) raise(kErrorBadParameter, "there is no such place in the page's list");

  requireNoHold(page.document->handle());
  notify(Notifications::annotationWillBeAdded, handle, index, annotation);
  // The failure is held back until the listeners have heard of it, and raised again afterwards.
  // The view learns only of an annotation that was really added.
  const int32_t error = failureOf([&] {
    const bool append = position == PDModel::kAtEnd;
    // A listener may have changed the list meanwhile, so the end is looked up again. A fixed index
    // that now lies beyond the end appends, as the list's insert() does.
    page.document->part<Annotations>().insert(onPage, append ? onPage.list.count() : index, annotation);
  });
  notify(Notifications::annotationWasAdded, handle, annotation, error);
  if (error) raiseAgain(error);
  tellView(*page.document, annotation, [&] { return page.number(); });
}

void removeAnnotation(PDPage handle, int32_t index) {
  const Page page = pageOf(handle);
  PageAnnotations& onPage = annotationsOf(handle);
  if (index < 0 || index >= onPage.list.count()) raise(kErrorBadParameter, "the page has no such annotation");
  requireNoHold(page.document->handle());
  // The annotation is remembered because its index may no longer fit once the listeners have run.
  const PDAnnot annotation = onPage.list.at(index);
  notify(Notifications::annotationWillBeRemoved, handle, index);
  // A listener may have changed the list, or removed this very annotation.
  const int32_t now = onPage.list.indexOf(annotation);
  if (now < 0) return;
  page.document->part<Annotations>().remove(onPage, now);
  tellView(*page.document, annotation, [&] { return page.number(); });
}

// The annotation belongs to the page's document but is not listed on the page yet; addAnnotation()
// does that.
PDAnnot newAnnotation(PDPage page, HSAtom subtype, const HSFixedRect* rect) {
  const PDAnnot annotation = pageOf(page).document->part<Annotations>().make(subtype, *rect);
  notify(Notifications::annotationWasCreated, annotation);
  return annotation;
}

PDAnnot annotationOfName(PDPage page, const char* name, int32_t length) {
  return annotationsOf(page).names.find({name, size_t(length)});
}

// Long arrays of annotations have holes until they are written.
class BeforeSaving : public DocumentObserver {
  void documentWillBeSaved(Document& document, const PDSaveParameters&) override {
    document.part<Annotations>().willBeSaved();
  }
};

}  // namespace

// /Subtype must be a name. /Type may be missing or be no name at all, but a name other than /Annot
// rules the dictionary out.
bool isAnnotation(PDAnnot annotation) {
  static const std::string kSubtype = "/Subtype", kType = "/Type";  // this is asked all the time
  QPDFObjectHandle dictionary = objectIfAny(dictionaryOf(annotation));
  if (!dictionary.isInitialized() || !dictionary.isDictionary() || !dictionary.getKey(kSubtype).isName()) return false;
  QPDFObjectHandle type = dictionary.getKey(kType);
  return type.isNameAndEquals("/Annot") || !type.isName();
}

QPDFObjectHandle annotationDictionary(PDAnnot annotation) {
  if (!isAnnotation(annotation)) raise(kErrorBadParameter, "this is no annotation");
  return objectOf(dictionaryOf(annotation));
}

HSAtom subtypeOf(PDAnnot annotation) {
  QPDFObjectHandle subtype = entryOf(annotation, "/Subtype");
  // The name in the file begins with a slash, which the atom leaves out.
  return subtype.isName() ? atomOfStranger(std::string_view(subtype.getName()).substr(1)) : kNoAtom;
}

// A missing or unusable /Rect gives a default rectangle instead of an error.
HSFixedRect annotationRectOf(PDAnnot annotation) {
  return rectOf(entryOf(annotation, "/Rect")).value_or(HSFixedRect());
}

// A pop-up answers itself, so callers may pass either one of the pair.
PDAnnot popupOf(PDAnnot annotation) {
  QPDFObjectHandle subtype = entryOf(annotation, "/Subtype");
  return subtype.isName() && subtype.getName() == "/Popup" ? annotation : annotationBehind(annotation, "/Popup");
}

PDAnnot popupParentOf(PDAnnot annotation) {
  QPDFObjectHandle subtype = entryOf(annotation, "/Subtype");
  return subtype.isName() && subtype.getName() == "/Popup" ? annotationBehind(annotation, "/Parent") : annotation;
}

// --- Pages and their lists -----------------------------------------------------------------------

PageAnnotations& Annotations::ofPage(const QPDFObjectHandle& page) {
  std::unique_ptr<PageAnnotations>& known = pages_[page.getObjectID()];
  if (!known) known = std::make_unique<PageAnnotations>(document_.store(), page);
  if (known->list.refresh()) {
    known->names.forget();
    known->threads.forget();
    for (int32_t index = 0; index < known->list.count(); ++index) {
      pageOf_.insert_or_assign(known->list.at(index), known.get());
      offPage_.erase(known->list.at(index));
    }
  }
  return *known;
}

// Entries of pageOf_ stay when a new reading drops an annotation, so the list itself has the last
// word.
PageAnnotations* Annotations::knownPageOf(PDAnnot annotation) const {
  auto found = pageOf_.find(annotation);
  return found != pageOf_.end() && found->second->list.contains(annotation) ? found->second : nullptr;
}

// Tries the cheap ways first. An annotation known to lie on no page, or one not found although all
// pages were read at the present version of the page list, needs no search.
PageAnnotations* Annotations::pageOf(PDAnnot annotation) {
  if (PageAnnotations* known = knownPageOf(annotation)) return known;
  PageList& pages = document_.part<PageList>();
  if (offPage_.contains(annotation) || allReadAt_ == pages.version() || !isAnnotation(annotation)) return nullptr;
  // Most annotations name their page, and most tell the truth.
  if (const int32_t named = pages.numberOf(entryOf(annotation, "/P")); named >= 0) {
    ofPage(pages.at(named));
    if (PageAnnotations* known = knownPageOf(annotation)) return known;
  }
  // /P was missing or wrong, so all pages are read. The version noted afterwards spares the next
  // unknown annotation the same search.
  for (int32_t number = 0; number < pages.count(); ++number) ofPage(pages.at(number));
  allReadAt_ = pages.version();
  return knownPageOf(annotation);
}

int32_t Annotations::pageNumberOf(PDAnnot annotation) {
  const PageAnnotations* onPage = pageOf(annotation);
  return onPage ? document_.part<PageList>().numberOf(onPage->page) : -1;
}

PDAnnot Annotations::make(HSAtom subtype, const HSFixedRect& rect) {
  const std::string name = std::string("/") + atomText(subtype);
  QPDFObjectHandle dictionary = QPDFObjectHandle::newDictionary();
  SharedValues& values = document_.store().values();
  dictionary.replaceKey("/Type", values.name("/Annot"));
  dictionary.replaceKey("/Subtype", values.name(name));
  dictionary.replaceKey("/Rect", sharedNumbers(document_.store(), normalised(rect)));
  // A new pop-up starts closed and gets its flags at once.
  if (name == "/Popup") {
    dictionary.replaceKey("/F", values.integer(kAnnotPrint | kAnnotNoZoom | kAnnotNoRotate));
    dictionary.replaceKey("/Open", values.boolean(false));
  }
  const MoxObj made = document_.store().handleOf(document_.pdf().makeIndirectObject(dictionary));
  document_.store().changed(made);
  // Noted as lying on no page, or the first question for its page would read the whole document.
  offPage_.insert(annotationOf(made));
  return annotationOf(made);
}

// Imports, and then Undo and Redo, put one version of a comment in the place of another.
void Annotations::giveReplies(PageAnnotations& page, PDAnnot annotation) {
  if (page.answered.empty()) return;
  QPDFObjectHandle dictionary = annotationDictionary(annotation), name = dictionary.getKey("/NM");
  // The entry is taken out whatever follows, so one removed comment hands over its replies once at
  // most.
  const auto before =
      name.isString() ? page.answered.extract(name.getUTF8Value()) : decltype(page.answered)::node_type();
  // When the very same annotation returns, its replies still point to it.
  if (!before || before.mapped() == annotation) return;
  // If a comment with two replies was removed and another of the same name comes, both replies get
  // the newcomer as their /IRT. The loop runs over a copy, because each write reaches
  // threads.changed() through finishChange().
  for (const PDAnnot reply : std::vector(page.threads.repliesTo(before.mapped()))) writeEntry(reply, "IRT", dictionary);
}

// Replies are handed over before the newcomer is listed. The list comes before the names, which
// sort by its slots.
void Annotations::insert(PageAnnotations& page, int32_t index, PDAnnot annotation) {
  giveReplies(page, annotation);
  page.list.insert(index, annotation);
  page.names.added(annotation);
  page.threads.added(annotation);
  pageOf_.insert_or_assign(annotation, &page);
  offPage_.erase(annotation);
}

void Annotations::remove(PageAnnotations& page, int32_t index) {
  const PDAnnot annotation = page.list.at(index);
  const std::vector<PDAnnot>& replies = page.threads.repliesTo(annotation);
  for (const PDAnnot reply : replies)  // they are saved without their link
    document_.store().changed(annotationDictionary(reply));
  // Asked now, since replies refers to what the threads hold and they are about to change.
  const bool isAnswered = !replies.empty();
  // Names have to let go while the annotation still has its slot; the list comes last.
  page.names.willBeRemoved(annotation);
  page.threads.willBeRemoved(annotation);
  page.list.remove(index);
  // Remembers a removed comment that had replies under its name, for giveReplies() to find when a
  // successor is inserted.
  if (QPDFObjectHandle name = entryOf(annotation, "/NM");
      isAnswered && name.isString() && !page.names.find(name.getStringValue()))  // else a namesake would get them
    page.answered.insert_or_assign(name.getUTF8Value(), annotation);
  pageOf_.erase(annotation);
  offPage_.insert(annotation);
}

void Annotations::entryWritten(MoxObj dictionary, HSAtom key) {
  static const HSAtom name = atom("NM"), answered = atom("IRT"), answerKind = atom("RT"), list = atom("Annots");
  // Another array may list annotations that no page had before, so the next unknown one is
  // searched for again. The page's list notices the new array itself in refresh().
  if (key == list) allReadAt_ = 0;
  if (key != name && key != answered && key != answerKind) return;
  // Only pages already read matter here; the others take up the entry when they are read.
  PageAnnotations* onPage = knownPageOf(annotationOf(dictionary));
  if (!onPage) return;
  if (key == name)
    onPage->names.changed(annotationOf(dictionary));
  else
    onPage->threads.changed(annotationOf(dictionary));
}

// Replacing an element keeps identity and length of the array, which refresh() could not tell from
// no change. So the list is made to read again, and a search of all pages is allowed once more.
void Annotations::arrayWritten(const QPDFObjectHandle& array) {
  for (auto& [number, page] : pages_) {
    if (!page->list.isArray(array)) continue;
    page->list.forget();
    allReadAt_ = 0;
    return;
  }
}

void Annotations::willBeSaved() {
  for (auto& [number, page] : pages_) page->list.compact();
}

PageAnnotations& annotationsOf(PDPage handle) {
  const Page page = pageOf(handle);
  return page.document->part<Annotations>().ofPage(page.object);
}

// --- Changes ---------------------------------------------------------------------------------------

void makeReferable(PDAnnot annotation) {
  const QPDFObjectHandle dictionary = objectIfAny(dictionaryOf(annotation));
  if (!dictionary.isInitialized() || dictionary.isIndirect() || !isAnnotation(annotation)) return;
  ObjectStore& store = ObjectStore::of(dictionaryOf(annotation));
  if (!store.document() || !store.document()->part<Annotations>().pageOf(annotation)) return;
  store.changed(dictionaryOf(annotation));  // what held it
  store.pdf().makeIndirectObject(dictionary);
  store.changed(dictionary);
}

// The count of exceptions under way is kept for the destructor. If a listener raises here, the
// destructor does not run and no end is announced.
AnnotationChange::AnnotationChange(PDAnnot annotation, const char* key)
    : annotation_(annotation), key_(atom(key)), exceptions_(std::uncaught_exceptions()) {
  makeReferable(annotation_);
  annotationWillChange(annotation_, key_);
}

AnnotationChange::~AnnotationChange() {
  // Compares with the count at the start: if the change began while one exception was under way
  // and there is still one, it succeeded; with two it failed.
  const bool failed = std::uncaught_exceptions() > exceptions_;
  finishChange(annotation_, key_, failed ? kErrorGeneric : 0);
}

void provideAnnotations() {
  // Static, as the observer stays registered after this function returns.
  static BeforeSaving beforeSaving;
  addDocumentObserver(beforeSaving);

  HostTable& model = *gPDModelHFT;
  model.provide<PDModel::isAnnotationValid, &isAnnotation>();
  model.provide<PDModel::annotationSubtype, &subtypeOf>();
  model.provide<PDModel::namesAppearance, &namesAppearance>();
  model.provide<PDModel::annotationRect,
                [](PDAnnot annotation, HSFixedRect* rect) { *rect = annotationRectOf(annotation); }>();
  // Corners may come in any order; they are normalised before they are written.
  model.provide<PDModel::setAnnotationRect, [](PDAnnot annotation, const HSFixedRect* rect) {
    writeEntry(annotation, "Rect", sharedNumbers(ObjectStore::of(dictionaryOf(annotation)), normalised(*rect)));
  }>();
  model.provide<PDModel::isSameAnnotation, [](PDAnnot a, PDAnnot b) { return a == b; }>();
  model.provide<PDModel::annotationObject, &dictionaryOf>();
  model.provide<PDModel::annotationFromObject, &annotationOf>();
  model.provide<PDModel::annotationFlags, [](PDAnnot annotation) {
    QPDFObjectHandle flags = entryOf(annotation, "/F");
    return flags.isInteger() ? uint32_t(flags.getIntValue()) : 0u;
  }>();
  model.provide<PDModel::setAnnotationFlags, [](PDAnnot annotation, uint32_t flags) {
    writeEntry(annotation, "F", valuesFor(annotation).integer(flags));
  }>();

  model.provide<PDModel::annotationAt, [](PDPage page, int32_t index) {
    const AnnotationList& list = annotationsOf(page).list;
    if (index < 0 || index >= list.count()) raise(kErrorBadParameter, "the page has no such annotation");
    return list.at(index);
  }>();
  model.provide<PDModel::annotationIndex,
                [](PDPage page, PDAnnot annotation) { return annotationsOf(page).list.indexOf(annotation); }>();
  model.provide<PDModel::annotationSequence,
                [](PDPage page, PDAnnot annotation) { return annotationsOf(page).list.indexOf(annotation); }>();
  model.provide<PDModel::countAnnotations, [](PDPage page) { return annotationsOf(page).list.count(); }>();
  model.provide<PDModel::annotationPageNumber, [](PDAnnot annotation) {
    ObjectStore* store = ObjectStore::find(dictionaryOf(annotation));
    return store && store->document() ? store->document()->part<Annotations>().pageNumberOf(annotation) : -1;
  }>();

  // For callers who write the dictionary themselves: this call goes before their edit,
  // notifyAnnotationDidChange after it.
  model.provide<PDModel::notifyAnnotationWillChange, [](PDAnnot annotation, HSAtom key) {
    makeReferable(annotation);
    annotationWillChange(annotation, key);
  }>();
  model.provide<PDModel::notifyAnnotationDidChange, &finishChange>();

  model.provide<PDModel::isPopupOpen, &isPopupOpen>();
  // Works for a comment as well as for its pop-up; without a pop-up writeEntry() raises.
  model.provide<PDModel::setPopupOpen,
                [](PDAnnot popup, bool open) { writeEntry(popupOf(popup), "Open", valuesFor(popup).boolean(open)); }>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::popupOfCommentIsOpen, &isPopupOpen>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::popupIsOpen, &isPopupOpen>();

  model.provide<PDModel::newAnnotation, &newAnnotation>();
  model.provide<PDModel::addNewAnnotation, [](PDPage page, int32_t position, HSAtom subtype, const HSFixedRect* rect) {
    const PDAnnot annotation = newAnnotation(page, subtype, rect);
    addAnnotation(page, position, annotation);
    return annotation;
  }>();
  model.provide<PDModel::addAnnotation, &addAnnotation>();
  model.provide<PDModel::removeAnnotation, &removeAnnotation>();

  model.provide<PDModel::annotationOfName, &annotationOfName>();
  // The length is passed on, so a name may contain zero bytes, as UTF-16 does. The index of names
  // follows through finishChange().
  model.provide<PDModel::setAnnotationName, [](PDPage, PDAnnot annotation, const char* name, int32_t length) {
    writeEntry(annotation, "NM", QPDFObjectHandle::newString(std::string(name, size_t(length))));
  }>();
}

}  // namespace viewer
