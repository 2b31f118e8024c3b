// The annotations of a document: which page lists them, what they are called, whom they answer.
//
// An annotation is named by the handle of its dictionary, so both can be had from each other at no
// cost. Each page's list is read when somebody first asks for it, its names and threads when
// somebody first looks for one; from then on they follow every change.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>

#include "host/pdf/annotations/AnnotationList.h"
#include "host/pdf/annotations/AnnotationNames.h"
#include "host/pdf/annotations/CommentThreads.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {

inline PDAnnot annotationOf(MoxObj dictionary) { return {dictionary.index, dictionary.generation}; }
inline MoxObj dictionaryOf(PDAnnot annotation) { return {annotation.index, annotation.generation}; }

// This is safe for any value.
bool isAnnotation(PDAnnot annotation);
// Answers the dictionary; raises for a value that is no annotation.
QPDFObjectHandle annotationDictionary(PDAnnot annotation);
HSAtom subtypeOf(PDAnnot annotation);  // kNoAtom when it has none
HSFixedRect annotationRectOf(PDAnnot annotation);
// Answers a pop-up itself, or the pop-up of a comment; null when there is none.
PDAnnot popupOf(PDAnnot annotation);
// Answers the comment that a pop-up belongs to, or a comment itself.
PDAnnot popupParentOf(PDAnnot annotation);

struct PageAnnotations {
  PageAnnotations(ObjectStore& store, const QPDFObjectHandle& page) : page(page), list(store, page) {}

  QPDFObjectHandle page;
  AnnotationList list;
  AnnotationNames names{list};
  CommentThreads threads{list};
  std::unordered_map<std::string, PDAnnot> answered;  // comments that are gone and have replies here, by name
};

class Annotations {
 public:
  explicit Annotations(Document& document) : document_(document) {}

  PageAnnotations& ofPage(const QPDFObjectHandle& page);
  // Answers the page that lists the annotation, or null.
  PageAnnotations* pageOf(PDAnnot annotation);
  int32_t pageNumberOf(PDAnnot annotation);  // -1 when no page lists it

  PDAnnot make(HSAtom subtype, const HSFixedRect& rect);  // on no page
  void insert(PageAnnotations& page, int32_t index, PDAnnot annotation);
  void remove(PageAnnotations& page, int32_t index);

  // Call this after an entry of a dictionary was written, whoever wrote it.
  void entryWritten(MoxObj dictionary, HSAtom key);
  // Call this after an array was written, which may be the list of some page.
  void arrayWritten(const QPDFObjectHandle& array);

  void willBeSaved();

 private:
  PageAnnotations* knownPageOf(PDAnnot annotation) const;
  void giveReplies(PageAnnotations& page, PDAnnot annotation);

  Document& document_;
  std::unordered_map<int, std::unique_ptr<PageAnnotations>> pages_;  // by object number
  std::unordered_map<PDAnnot, PageAnnotations*> pageOf_;             // for annotations in the lists that were read
  std::unordered_set<PDAnnot> offPage_;                              // known to be on no page
  uint64_t allReadAt_ = 0;  // version of the page list at which all lists were read
};

PageAnnotations& annotationsOf(PDPage page);

// Some files hold annotations as values in the list of their page, where no other object can refer to them. This makes
// such a one an object of its own; it keeps its handle.
void makeReferable(PDAnnot annotation);

// Encloses a change that the host itself makes to one entry of an annotation: listeners hear of it before and after,
// names and threads follow, and the view draws the annotation anew.
class AnnotationChange {
 public:
  AnnotationChange(PDAnnot annotation, const char* key);
  ~AnnotationChange();
  AnnotationChange(const AnnotationChange&) = delete;
  AnnotationChange& operator=(const AnnotationChange&) = delete;

 private:
  PDAnnot annotation_;
  HSAtom key_;
  int exceptions_;
};

void provideAnnotations();

}  // namespace viewer
