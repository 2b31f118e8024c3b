/*
 * Writes small PDF files as text and opens such a file in the viewer with the plug-in running.
 * Objects get their numbers from the order in which they are added, so the builders must add them
 * in the order that the references expect. A shown document goes through a temporary file and is
 * closed by its destructor.
 */
#include "bench/ShownDocument.h"

#include "bench/StartPlugin.h"
#include "host/api/HavrView.h"
#include "host/core/files/Files.h"
#include "host/view/page/ShownDocuments.h"
#include "tests/fixtures/PdfText.h"

namespace bench {
namespace {

// Objects 1 and 2 are the catalog and the page tree.
constexpr int kFirstPage = 3;
// Holds for a file with one page: that page is object 3, so comment 0 is object 4 and comment 7 is
// object 11.
constexpr int kFirstComment = kFirstPage + 1;

std::string references(int first, int count) {
  std::string list;
  for (int i = 0; i < count; i++) list += std::to_string(first + i) + " 0 R ";
  return list;
}

// Already refers to the pages, so the caller must add exactly `count` of them next.
PdfText textWithPages(int count) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count " + std::to_string(count) + " /Kids [" +
           references(kFirstPage, count) + "] >>");
  return text;
}

}  // namespace

std::string fileWithPages(int count) {
  PdfText text = textWithPages(count);
  for (int i = 0; i < count; i++) text.add("<< /Type /Page /Parent 2 0 R >>");
  return text.file(1);
}

std::string fileWithComments(int count, const std::function<std::string(int number)>& entries) {
  PdfText text = textWithPages(1);
  text.add("<< /Type /Page /Parent 2 0 R /Annots [" + references(kFirstComment, count) + "] >>");
  for (int i = 0; i < count; i++) text.add("<< /Type /Annot " + entries(i) + " >>");
  return text.file(1);
}

std::string reference(int comment) { return references(kFirstComment + comment, 1); }

ShownDocument::ShownDocument(const std::string& file) {
  // Must come before the document is opened, so that the plug-in is there for it.
  startPlugin();
  const std::string path = viewer::temporaryPlatformPath("pdf");
  viewer::writeWholeFile(path, file);
  shown_ = viewer::openShown(path);
  document_ = HavrView::modelDocumentOf(shown_);
  PDModel::setDocumentFlags(document_, kDocTemporary);
}

ShownDocument::~ShownDocument() { HavrView::closeDocument(shown_, true); }

}  // namespace bench
