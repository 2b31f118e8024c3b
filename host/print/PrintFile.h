// The PDF file that goes to the printer, or becomes "Print to File". Pages come over as the document has them, with all
// their fonts and pictures; on each lie the annotations that print, as drawings like any other.
//
//   PrintFile file(document, path);
//   file.addPage(3, job.annotationsOf(3));
//   file.addSheet(sheet, 595, 842, false);
//   file.finish();
#pragma once

#include <fstream>
#include <map>

#include "host/pdf/documents/PrintJob.h"
#include "host/pdf/objects/FileSyntax.h"
#include "host/print/Sheets.h"
#include "host/view/render/Pixels.h"

namespace viewer {

class PrintFile {
 public:
  PrintFile(Document& document, const std::string& path);

  // These two come before the first sheet with that page.
  void addPage(int32_t number, const std::vector<PrintedAnnotation>& annotations);
  void addPicture(int32_t number, const Pixels& picture, double width, double height);

  // The sheet is on paper of that size. A printer gets turned sheets as the paper runs through it; a reader shows them
  // upright.
  void addSheet(const Sheet& sheet, double width, double height, bool isForReader);
  void finish();  // raises when the disk is full

 private:
  int addStream(const std::string& entries, const std::string& data);  // its number
  std::string textOf(const DictionaryEntries& entries);
  int addContents(QPDFObjectHandle page);

  Document& document_;
  std::ofstream out_;
  FileText text_;
  FileObjects objects_;
  std::map<int32_t, int> forms_;  // of the pages, as shown, their lower left corner at the origin
  std::string group_;             // how the colours of the pages mix
  std::string kids_;
  int sheets_ = 0;
};

}  // namespace viewer
