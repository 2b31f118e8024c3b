// The pages of open documents, and the counted references by which everybody outside names them.
//
//   PageList& pages = document.part<PageList>();
//   QPDFObjectHandle page = pages.at(3);       // inside the host
//   Page page = pageOf(handle);                // behind a PDPage; raises for a stale one
//
// A page keeps its object and its handle when pages before it come or go.
#pragma once

#include <cstdint>
#include <functional>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>
#include <unordered_map>

#include "host/api/HostTypes.h"
#include "host/pdf/documents/Documents.h"

namespace viewer {

class PageList {
 public:
  explicit PageList(Document& document) : document_(document) {}
  ~PageList();

  int32_t count();
  QPDFObjectHandle at(int32_t number);             // raises when there is no such page
  int32_t numberOf(const QPDFObjectHandle& page);  // -1 when the document does not list it
  uint64_t version() const { return version_; }    // grows when pages come or go

  // The blank page comes behind the page of that number; -1 puts it in front.
  QPDFObjectHandle insertBlank(int32_t after, const HSFixedRect& mediaBox);
  void remove(int32_t first, int32_t last);

  // Answers a reference for the caller. All who refer to one page hold equal handles.
  PDPage acquire(const QPDFObjectHandle& page);

 private:
  friend void releasePage(PDPage handle);

  Document& document_;
  std::unordered_map<int, int32_t> numbers_;  // by object number; empty until somebody asks
  std::unordered_map<int, PDPage> acquired_;  // by object number
  uint64_t version_ = 1;
};

// A page that somebody refers to. Its number is -1 after the page was deleted.
struct Page {
  Document* document = nullptr;
  QPDFObjectHandle object;
  int32_t references = 0;

  int32_t number() const { return document->part<PageList>().numberOf(object); }
};
Page pageOf(PDPage handle);  // raises for one that was given back
void retainPage(PDPage handle);
void releasePage(PDPage handle);

// Refers to a page for as long as it lives.
class PageReference {
 public:
  PageReference(Document& document, int32_t number)
      : handle_(document.part<PageList>().acquire(document.part<PageList>().at(number))) {}
  ~PageReference() { releasePage(handle_); }
  PageReference(const PageReference&) = delete;
  PageReference& operator=(const PageReference&) = delete;

  operator PDPage() const { return handle_; }

 private:
  PDPage handle_;
};

// Answers an entry of the page or, when it has none, of the nodes above it; a null object when there is none.
QPDFObjectHandle inheritedEntry(QPDFObjectHandle page, const std::string& key);
int32_t rotationOf(const QPDFObjectHandle& page);  // 0, 90, 180, 270
HSFixedRect mediaBoxOf(const QPDFObjectHandle& page);
HSFixedRect cropBoxOf(const QPDFObjectHandle& page);
// The matrix leads from user space to the page as it is shown, its lower left corner at the origin.
HSFixedMatrix shownMatrixOf(const QPDFObjectHandle& page);

// An observer is told right after every change that a person could see, so that the view draws just that anew.
class PageObserver {
 public:
  virtual ~PageObserver() = default;
  virtual void annotationChanged(Document& document, int32_t page, PDAnnot annotation) {}  // came, went, or differs
  virtual void pageContentsChanged(Document& document, int32_t page) {}
  virtual void pagesChanged(Document& document) {}  // inserted or deleted
};
void addPageObserver(PageObserver& observer);
void removePageObserver(PageObserver& observer);
void tellPageObservers(const std::function<void(PageObserver&)>& tell);

void providePages();

}  // namespace viewer
