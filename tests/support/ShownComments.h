// A document on screen, with a history, written down as the text of its annotations; and what tests ask about them.
#pragma once

#include <algorithm>
#include <cctype>
#include <initializer_list>
#include <string>
#include <vector>

#include "host/api/HavrView.h"
#include "host/core/files/Files.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/WithPlugin.h"

class ShownComments {
 public:
  using Page = std::vector<std::string>;

  // For each page the annotations that it lists. "P1" stands for the first page, "A1" for the first annotation of all:
  // "/P P1 /IRT A2". A text that begins with "page" has entries of the page itself.
  ShownComments(std::initializer_list<Page> pages) { open(textOf(pages).file(1)); }
  // A copy of a file.
  explicit ShownComments(const std::string& file) { open(viewer::readWholeFile(file)); }
  // Opens the same document again, after saving it.
  explicit ShownComments(const ShownComments* document) {
    PDSaveParameters parameters;
    parameters.flags = kSaveFull;
    PDModel::saveDocumentWithParameters(*document, &parameters);
    open(viewer::readWholeFile(PDModel::documentFile(*document)));
  }
  ~ShownComments() { HavrView::closeDocument(shown_, true); }
  ShownComments(const ShownComments&) = delete;
  ShownComments& operator=(const ShownComments&) = delete;

  operator PDDoc() const { return document_; }
  HVDoc shown() const { return shown_; }

  bool isModified() const { return PDModel::documentFlags(document_) & kDocNeedsSave; }
  viewer::UndoHistory& history() const { return viewer::UndoHistory::of(shown_); }

  PDAnnot annotation(int page, int index) const { return PDModel::annotationAt(CSmartPDPage(document_, page), index); }
  CPDAnnot* comment(int page, int index) const { return gCPDAnnotFactory->fromPDAnnot(page, annotation(page, index)); }
  // Answers the subjects of the comments of a page that have handles, in the order of its list, with a blank behind
  // each.
  std::string subjects(int page) const {
    std::string all;
    for (CPDAnnot* comment : gCPDAnnotFactory->getAnnotVectorForPage(document_, page))
      all += comment->getParam(subject_K).toEStr().utf8() + " ";
    return all;
  }

  static PdfText textOf(const std::vector<Page>& pages) {
    constexpr int kFirstPage = 3;
    const int firstAnnotation = kFirstPage + int(pages.size());
    std::string kids;
    for (size_t i = 0; i < pages.size(); i++) kids += reference(kFirstPage + int(i));
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count " + std::to_string(pages.size()) + " /Kids [" + kids +
             "] >>");
    std::vector<std::string> annotations;
    for (const Page& page : pages) {
      std::string list, entries;
      for (const std::string& item : page) {
        if (item.starts_with("page")) {
          entries += item.substr(4);
          continue;
        }
        list += reference(firstAnnotation + int(annotations.size()));
        annotations.push_back(item);
      }
      text.add("<< /Type /Page /Parent 2 0 R /Annots [" + list + "]" + entries + " >>");
    }
    for (const std::string& annotation : annotations)
      text.add("<< /Type /Annot " + resolved(annotation, kFirstPage, firstAnnotation) + " >>");
    return text;
  }

 private:
  void open(const std::string& file) {
    const std::string path = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(path, file);
    shown_ = viewer::openShown(path);
    document_ = HavrView::modelDocumentOf(shown_);
    PDModel::setDocumentFlags(document_, kDocTemporary);
  }

  static std::string reference(int number) { return " " + std::to_string(number) + " 0 R"; }
  static std::string resolved(std::string text, int firstPage, int firstAnnotation) {
    for (size_t i = 0; i + 2 < text.size(); i++) {
      if (text[i] != ' ' || (text[i + 1] != 'P' && text[i + 1] != 'A') || !std::isdigit(text[i + 2])) continue;
      const size_t end = std::min(text.find_first_not_of("0123456789", i + 2), text.size());
      const int number = std::stoi(text.substr(i + 2, end - i - 2));
      text.replace(i, end - i, reference((text[i + 1] == 'P' ? firstPage : firstAnnotation) + number - 1));
    }
    return text;
  }

  HVDoc shown_;
  PDDoc document_;
};
