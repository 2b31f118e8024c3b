// A document of one empty page, open as the viewer opens it, for as long as it lives.
#pragma once

#include <string>

#include "host/api/HavrView.h"
#include "host/core/files/Files.h"
#include "host/view/page/ShownDocuments.h"
#include "tests/fixtures/PdfText.h"

class OpenedDocument {
 public:
  // The entries are part of the file before it is opened, so an /OpenAction or /Names given here
  // takes effect during construction.
  explicit OpenedDocument(const std::string& catalogEntries = "") {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R " + catalogEntries + " >>");
    text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
    text.add("<< /Type /Page /Parent 2 0 R >>");
    const std::string path = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(path, text.file(1));
    shown_ = viewer::openShown(path);
    PDModel::setDocumentFlags(get(), kDocTemporary);
  }
  ~OpenedDocument() { close(); }
  // A copy would hold the same handle and close the document a second time.
  OpenedDocument(const OpenedDocument&) = delete;
  OpenedDocument& operator=(const OpenedDocument&) = delete;

  PDDoc get() const { return HavrView::modelDocumentOf(shown_); }
  HVDoc shown() const { return shown_; }
  // May be called early and more than once: the handle is emptied, so the destructor then finds
  // nothing to close.
  void close() {
    if (shown_) HavrView::closeDocument(shown_, true);
    shown_ = {};
  }

 private:
  HVDoc shown_;
};
