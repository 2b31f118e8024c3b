// A page on which a test sets text with the layout services, and what other readers make of it.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/api/HavrTextServices.h"
#include "host/api/PDModel.h"
#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"
#include "host/pdf/pages/Pages.h"

// Runs the command in a shell with its error output merged in. Everything is read before pclose()
// waits for the exit, so a command that prints much cannot block on a full pipe. A failing exit
// status marks the test as failed but does not stop it, and the output is still returned.
inline std::string printedBy(const std::string& command) {
  std::string output;
  FILE* pipe = popen((command + " 2>&1").c_str(), "r");
  // The character stays an int until the comparison, so that a byte 0xFF is not taken for EOF.
  for (int c; (c = std::fgetc(pipe)) != EOF;) output += char(c);
  EXPECT_EQ(pclose(pipe), 0) << command << "\n" << output;
  return output;
}

// Pages count upwards, so top is the larger number: the whole page is boxOf(0, 595, 420, 0).
inline HSFixedRect boxOf(double left, double top, double right, double bottom) {
  using viewer::toFixed;
  return {toFixed(left), toFixed(top), toFixed(right), toFixed(bottom)};
}

// Owns a text for a call.
class TestText {
 public:
  // Not explicit, so a temporary can stand where a call wants an HSText; it lives until that call
  // has returned.
  TestText(std::string_view utf8) : text_(viewer::newText(utf8)) {}
  TestText(const char* utf8) : TestText(std::string_view(utf8)) {}
  operator HSText() const { return text_.get(); }

 private:
  viewer::OwnedText text_;
};

// The text of a page gathers in contents_ and its resources in two dictionaries; the page itself
// gets them only in save().
class TextPage {
 public:
  static constexpr double kWidth = 420, kHeight = 595;

  TextPage() : document_(PDModel::newDocument()) {
    const HSFixedRect box = boxOf(0, kHeight, kWidth, 0);
    page_ = PDModel::newPage(document_, -1, &box);
    open();
  }
  ~TextPage() {
    // The context works on the document's object store, so it is closed before the document.
    HavrTextServices::closeContext(context_);
    PDModel::releasePage(page_);
    PDModel::closeDocument(document_);
  }
  // A copy would close the same context and document a second time.
  TextPage(const TextPage&) = delete;
  TextPage& operator=(const TextPage&) = delete;

  ATSContext context() const { return context_; }
  PDDoc document() const { return document_; }
  MoxDoc store() const { return PDModel::objectStore(document_); }

  // Adds what a flow gave to the page.
  std::string add(HSText content) {
    // Takes over the text: it is copied to UTF-8 first, then destroyed, so the caller must not use
    // it again.
    const std::string operators = viewer::utf8Of(content);
    viewer::destroyText(content);
    contents_ += operators;
    return operators;
  }
  std::string flow(const char* text, const HSFixedRect& box, const ATSTextAttributesRec& attributes) {
    return add(HavrTextServices::flowText(context_, TestText(text), &attributes, &box, false));
  }

  // The operators of another context: its fonts are the same.
  void reopen() {
    // The records belong to the context that is about to close, and contents_ still names the
    // fonts in them.
    takeFonts();
    HavrTextServices::closeContext(context_);
    open();
  }

  // Saves the page and gives the name of the file.
  std::string save() {
    takeFonts();
    viewer::ObjectStore& store = viewer::ObjectStore::of(this->store());
    QPDFObjectHandle page = viewer::objectOf(PDModel::pageObject(page_));
    // A second save writes the whole of contents_ again, not just what was added since the first.
    page.replaceKey("/Contents", QPDFObjectHandle::newStream(&store.pdf(), contents_));
    page.replaceKey("/Resources", QPDFObjectHandle::newDictionary({{"/Font", fonts_}, {"/XObject", images_}}));
    store.changed(page);
    const std::string name = viewer::temporaryPlatformPath("pdf");
    const HSPath path = viewer::newLocalPath(name);
    PDSaveParameters parameters{.flags = kSaveFull, .newPath = path, .fileSystem = viewer::localFileSystem()};
    PDModel::saveDocumentWithParameters(document_, &parameters);
    viewer::releasePath(viewer::localFileSystem(), path);
    PDModel::setDocumentFlags(document_, kDocTemporary);
    return name;
  }

  // Collects first, so it is up to date even before a save. The handle shares its dictionary with
  // the page's, so a change through it shows in both.
  QPDFObjectHandle fonts() {
    takeFonts();
    return fonts_;
  }

 private:
  // Overwrites context_ without closing it; reopen() closes the old one first.
  void open() { context_ = HavrTextServices::openContext(store(), 0, 1); }
  // Fonts go to one dictionary and every other kind to the other, under the names that the
  // operators use. A name that is already there is replaced, so this may run as often as needed.
  void takeFonts() {
    int32_t count = 0;
    ATSResourceRec* const records = HavrTextServices::contextResources(context_, &count);
    for (int32_t i = 0; i < count; ++i)
      (records[i].kind == viewer::atom("Font") ? fonts_ : images_)
          .replaceKey("/" + std::string(viewer::atomText(records[i].name)), viewer::objectOf(records[i].object));
    HavrSupport::freeBlock(records);
  }

  PDDoc document_;
  PDPage page_;
  ATSContext context_ = nullptr;
  std::string contents_;
  QPDFObjectHandle fonts_ = QPDFObjectHandle::newDictionary(), images_ = QPDFObjectHandle::newDictionary();
};
