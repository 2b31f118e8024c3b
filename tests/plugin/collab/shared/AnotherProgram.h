// Somebody who takes no part in the review writes into a file of it with another program.
#pragma once

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFWriter.hh>
#include <string>
#include <vector>

#include "host/core/files/Files.h"

class AnotherProgram {
 public:
  explicit AnotherProgram(std::string file) : file_(std::move(file)), bytes_(viewer::readWholeFile(file_)) {
    pdf_.processMemoryFile("mailed", bytes_.data(), bytes_.size());
  }

  std::vector<std::string> comments() {
    std::vector<std::string> names;
    for (QPDFObjectHandle note : notes()) names.push_back(note.getKey("/NM").getUTF8Value());
    return names;
  }
  // Some programs leave the date.
  AnotherProgram& write(const std::string& comment, const std::string& text, const std::string& date = "") {
    for (QPDFObjectHandle note : notes()) {
      if (note.getKey("/NM").getUTF8Value() != comment) continue;
      note.replaceKey("/Contents", QPDFObjectHandle::newUnicodeString(text));
      if (!date.empty()) note.replaceKey("/M", QPDFObjectHandle::newString(date));
    }
    return *this;
  }
  void save() { QPDFWriter(pdf_, file_.c_str()).write(); }

 private:
  // On the first page.
  std::vector<QPDFObjectHandle> notes() {
    QPDFObjectHandle page = pdf_.getAllPages()[0];
    std::vector<QPDFObjectHandle> named;
    for (QPDFObjectHandle note : page.getKey("/Annots").getArrayAsVector())
      if (note.getKey("/NM").isString()) named.push_back(note);
    return named;
  }

  const std::string file_, bytes_;
  QPDF pdf_;
};
