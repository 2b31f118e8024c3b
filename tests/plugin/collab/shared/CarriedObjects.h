// Comments that carry a file or a picture, and what they carry.
#pragma once

#include "host/api/Mox.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/core/HostStream.h"
#include "tests/support/sync/Reviewer.h"

// The stream and its entries are made in the same object store of the document, since
// value.toMoxObj gets that store too. Without entries, the dictionary stays as MoxStreamNew has
// left it.
inline MoxObj newStreamOf(PDDoc document, const std::string& bytes, const CAgg::Map& entries = {}) {
  const MoxDoc store = PDModel::objectStore(document);
  const MoxObj stream = MoxStreamNew(store, bytes);
  for (const auto& [key, value] : entries)
    Mox::putEntry(Mox::streamDictionary(stream), Core::atomFromText(key.c_str()), value.toMoxObj(store));
  return stream;
}

// Reads the stream decoded, so the result compares with the bytes given to newStreamOf; an object
// of another type yields "(none)".
inline std::string bytesOf(MoxObj stream) {
  return Mox::objectType(stream) == kMoxStream ? HostStream(Mox::openStream(stream, kMoxStreamDecoded)).readToEnd()
                                               : "(none)";
}

inline CPDAnnot* attachFile(const Reviewer& person, const CEStr& name, const std::string& bytes) {
  // The outer F is the file name, the one inside EF is the embedded stream, and fileOf takes the
  // same way back.
  const CAgg file = CAgg::Map{{"F", "counts.csv"}, {"EF", CAgg::Map{{"F", newStreamOf(person.document(), bytes)}}}};
  return person.add(FileAttachment_K, name,
                    CAgg::HSAtomMap{{point_K, CAgg::Vector{450, 700}},
                                    {FSMoxObj_K, file.toMoxObj(PDModel::objectStore(person.document()))}});
}

inline std::string fileOf(const CPDAnnot* comment) {
  const MoxObj file = comment ? comment->getParam(FSMoxObj_K).toMoxObj() : MoxObj();
  return file ? bytesOf(Mox::entryValue(Mox::entryValue(file, EF_K), F_K)) : "(none)";
}

inline constexpr const char* kOwnPicture = "0 0.5 0 rg 0 0 100 50 re f 1 g 10 10 30 30 re f";

inline CPDAnnot* stampOwnPicture(const Reviewer& person, const CEStr& name) {
  // The BBox is the 100 by 50 that the first rectangle of kOwnPicture fills; the rect is 120 by
  // 60, so it shows 1.2 times as large.
  const CAgg::Map form{{"Subtype", Form_K}, {"BBox", CAgg::Vector{0, 0, 100, 50}}};
  return person.add(Stamp_K, name,
                    CAgg::HSAtomMap{{rect_K, CAgg::Vector{400, 560, 520, 620}},
                                    {AP_K, "#Mine"},
                                    {APMoxObj_K, newStreamOf(person.document(), kOwnPicture, form)}});
}

// Unlike fileOf, this needs a stamp that is not null.
inline std::string pictureOf(const CPDAnnot* stamp) { return bytesOf(stamp->getParam(APMoxObj_K).toMoxObj()); }
