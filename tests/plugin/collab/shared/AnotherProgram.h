// Somebody who takes no part in the review writes into a file of it with another program.
#pragma once

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFWriter.hh>
#include <set>
#include <string>
#include <vector>

#include "host/core/files/Files.h"

// Edits a PDF with qpdf and without the plugin, so that tests can see what becomes of words that
// somebody else has put into a file. The constructor reads the whole file and parses it, the other
// methods change the parsed document, and nothing reaches the disk before save(), which writes
// over the same path. Comments are looked for on the first page, by their /NM. bytes_ is declared
// before pdf_, since qpdf goes on reading from that buffer for as long as pdf_ exists, also while
// it saves.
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
      // A name that no comment has changes nothing and raises no error. If several have it, each
      // of them gets the text.
      if (note.getKey("/NM").getUTF8Value() != comment) continue;
      // The other keys stay as they were, among them whatever the plugin has noted there about
      // earlier words.
      note.replaceKey("/Contents", QPDFObjectHandle::newUnicodeString(text));
      if (!date.empty()) note.replaceKey("/M", QPDFObjectHandle::newString(date));
    }
    return *this;
  }
  void add(const std::string& comment, const std::string& author, const std::string& text, const std::string& date) {
    QPDFObjectHandle note = QPDFObjectHandle::parse("<< /Type /Annot /Subtype /Text /Rect [9 9 29 29] /F 4 >>");
    // These strings are stored byte by byte, unlike the text in write(), so they should be plain
    // ASCII.
    for (const auto& [key, value] : {std::pair{"/NM", comment}, {"/T", author}, {"/Contents", text}, {"/M", date}})
      note.replaceKey(key, QPDFObjectHandle::newString(value));
    annotations().appendItem(pdf_.makeIndirectObject(note));
  }
  // With the window that may belong to it.
  void remove(QPDFObjectHandle note) {
    // Goes from the end to the start, because erasing an entry moves those behind it forward.
    for (int at = annotations().getArrayNItems() - 1; at >= 0; at--) {
      const QPDFObjectHandle one = annotations().getArrayItem(at);
      if (one.isSameObjectAs(note) || one.isSameObjectAs(note.getKey("/Popup"))) annotations().eraseItem(at);
    }
  }
  // Some write anew what they know of a comment, and nothing else.
  static void dropMarks(QPDFObjectHandle note) {
    const std::set<std::string> known{"/Type", "/Subtype", "/Rect",   "/Contents",     "/NM",   "/M",   "/F",
                                      "/T",    "/Popup",   "/P",      "/CreationDate", "/Subj", "/IRT", "/RT",
                                      "/C",    "/Name",    "/Parent", "/Open",         "/AP"};
    // getKeys() returns a set of its own, so keys can be removed while the loop runs.
    for (const std::string& key : note.getKeys())
      if (!known.contains(key)) note.removeKey(key);
  }
  void save() { QPDFWriter(pdf_, file_.c_str()).write(); }

  // On the first page.
  std::vector<QPDFObjectHandle> notes() {
    std::vector<QPDFObjectHandle> named;
    // An annotation without a name, such as a popup window, is left out.
    for (QPDFObjectHandle note : annotations().getArrayAsVector())
      if (note.getKey("/NM").isString()) named.push_back(note);
    return named;
  }

 private:
  QPDFObjectHandle annotations() {
    // The first page must have an /Annots array, or add() has nothing to append to.
    QPDFObjectHandle page = pdf_.getAllPages()[0];
    return page.getKey("/Annots");
  }

  const std::string file_, bytes_;
  QPDF pdf_;
};
