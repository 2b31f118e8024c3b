// Notes as a store has them, and the comments of a document in one line.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "host/script/ScriptRunner.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"

// `version` is the second of its date, and its text.
inline CAgg noteRecord(const CEStr& name, const char* author, int version = 1, int32_t page = 0) {
  return CAgg::HSAtomMap{{type_K, Text_K},
                         {page_K, page},
                         {name_K, name},
                         {author_K, author},
                         {point_K, CAgg::Vector{100.0, 700.0}},
                         {contents_K, std::to_string(version)},
                         {modDate_K, miTimeGetTime(1700000000 + version)}};
}

inline CPDAnnot* addNote(PDDoc document, const CEStr& name, const char* author, int version = 1) {
  return gCPDAnnotFactory->newAnnot(document, noteRecord(name, author, version), kUndoable);
}

inline std::string inOneLine(std::vector<std::string> words) {
  std::ranges::sort(words);
  std::string line;
  for (const std::string& word : words) line += (line.empty() ? "" : " ") + word;
  return line;
}

// "a:Ann:1 b:Bob:2": name, author and text.
inline std::string notesOf(PDDoc document) {
  std::vector<std::string> notes;
  gCPDAnnotFactory->internPDDoc(document);
  for (const CPDAnnot* note : gCPDAnnotFactory->getAnnotVector(document))
    notes.push_back(note->getParam(name_K).toEStr().utf8() + ":" + note->getParam(author_K).toEStr().utf8() + ":" +
                    note->getParam(contents_K).toEStr().utf8());
  return inOneLine(notes);
}

inline CPDAnnot* noteNamed(PDDoc document, const CEStr& name) {
  gCPDAnnotFactory->internPDDoc(document);
  for (CPDAnnot* note : gCPDAnnotFactory->getAnnotVector(document))
    if (note->getParam(name_K).toEStr() == name) return note;
  return nullptr;
}

// Runs the source as the console does, and answers the value of the last statement, or the error.
inline std::string console(PDDoc document, const std::string& source) {
  return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, document, source, "test.js").text;
}
