// A document that a test opens from the text of its objects.
#pragma once

#include <string>

#include "host/api/PDModel.h"
#include "host/core/files/Files.h"
#include "tests/fixtures/PdfText.h"

// Writes the objects to a new temporary file, opens that through PDModel and closes the document
// in the destructor; TestPage pairs acquirePage with releasePage in the same way. Both convert to
// the raw handle, which stays theirs: whoever takes it must neither close nor release it.
class TextDocument {
 public:
  TextDocument(const PdfText& text, int root) {
    const std::string name = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(name, text.file(root));
    const HSPath path = viewer::newLocalPath(name);
    document_ = PDModel::openDocument(path, viewer::localFileSystem(), nullptr, true);
    // The path served only for the opening, so it goes back at once to the file system that made
    // it.
    viewer::releasePath(viewer::localFileSystem(), path);
    PDModel::setDocumentFlags(document_, kDocTemporary);
  }
  ~TextDocument() { PDModel::closeDocument(document_); }
  TextDocument(const TextDocument&) = delete;
  TextDocument& operator=(const TextDocument&) = delete;

  operator PDDoc() const { return document_; }

 private:
  PDDoc document_;
};

// A page that goes back by itself.
class TestPage {
 public:
  TestPage(PDDoc document, int number) : page_(PDModel::acquirePage(document, number)) {}
  ~TestPage() { PDModel::releasePage(page_); }
  TestPage(const TestPage&) = delete;
  TestPage& operator=(const TestPage&) = delete;

  operator PDPage() const { return page_; }

 private:
  PDPage page_;
};
