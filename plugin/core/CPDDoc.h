// A PDF document with its operations as members.
//
// Publishing, alerts and the comment stores in folders hand documents around in it. It is the bare
// handle: copying it adds no reference, and its end closes nothing. What fails raises.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "host/api/PDModel.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/text/CHSText.h"

class CPDDoc {
 public:
  CPDDoc() = default;
  CPDDoc(PDDoc document) : document_(document) {}
  explicit CPDDoc(PDAnnot annot);  // the document that has the annotation
  operator PDDoc() const { return document_; }

  bool isValid() const;  // safe for any handle, also one of a closed document
  MoxDoc getMoxDoc() const { return PDModel::objectStore(document_); }
  HSFile getFile() const { return PDModel::documentFile(document_); }  // null when never saved
  HVDoc getHVDoc() const;                                              // null when no window shows it

  void open(const CHSPathName& path, bool repair, PDModel::AuthenticateProcedure* authenticate = nullptr);
  void create() { document_ = PDModel::newDocument(); }  // without pages
  void save(uint32_t flags);                             // flags of PDSaveFlags
  void save(const CHSPathName& path, uint32_t flags);
  void close();
  void acquire() const { PDModel::retainDocument(document_); }
  void release() const { PDModel::releaseDocument(document_); }

  uint32_t getFlags() const { return PDModel::documentFlags(document_); }
  void setFlags(uint32_t flags) const { PDModel::setDocumentFlags(document_, flags); }  // adds them
  bool isPermitted(int32_t object, int32_t operation) const;

  int32_t getNumPages() const { return PDModel::countPages(document_); }
  PDPage acquirePage(int32_t index) const { return PDModel::acquirePage(document_, index); }
  PDPage createPage(int32_t after, const HSFixedRect& mediaBox) const {
    return PDModel::newPage(document_, after, &mediaBox);
  }
  void deletePages(int32_t first, int32_t last) const {
    PDModel::deletePages(document_, first, last, nullptr, nullptr);
  }

  // An entry of the document information, such as "Title"; no text removes it.
  void setInfo(const char* key, const CHSText& text) const;

 private:
  PDDoc document_;
};
