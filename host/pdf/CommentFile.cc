/*
 * Opens an FDF file as a document of objects and answers questions from its /FDF dictionary. The
 * constructor checks the header, then parses; the document stays open until the destructor closes
 * it. The questions read their values through entry, and what the file lacks comes back as null,
 * an empty text, false or 0.
 */
#include "host/pdf/CommentFile.h"

#include <glib.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "host/api/viewer/LongWork.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/pdf/objects/ObjectDocuments.h"

namespace viewer {
namespace {

constexpr std::string_view kHeader = "%FDF-1";

// Null for anything but a dictionary, so that calls can be nested: /F may be a plain string.
QPDFObjectHandle entryOf(QPDFObjectHandle dictionary, const char* key) {
  return dictionary.isDictionary() ? dictionary.getKey(key) : QPDFObjectHandle::newNull();
}

}  // namespace

// The ending .fdf is enough, whatever the file holds. Otherwise the first six bytes decide; a
// shorter file leaves zeros in start and does not match.
bool CommentFile::isOne(const std::string& path) {
  if (g_ascii_strcasecmp(std::filesystem::path(path).extension().c_str(), ".fdf") == 0) return true;
  std::error_code isNone;
  if (!std::filesystem::is_regular_file(path, isNone)) return false;  // a pipe would wait for its writer
  char start[kHeader.size()] = {};
  std::ifstream(path, std::ios::binary).read(start, sizeof start);
  return std::string_view(start, sizeof start) == kHeader;
}

CommentFile::CommentFile(const std::string& path) {
  std::string bytes = readWholeFile(path);
  if (!bytes.starts_with(kHeader)) raise(kErrorBadParameter, "It is no file of comments (FDF).");
  if (!shielded([&] { objects_ = objectDocumentFrom(std::move(bytes), kHeader); }))
    raise(kErrorBadParameter, "The file is damaged or not complete.");
}

CommentFile::~CommentFile() { closeObjectDocument(objects_); }

QPDFObjectHandle CommentFile::entry(const char* key) const {
  return entryOf(ObjectStore::of(objects_).pdf().getRoot().getKey("/FDF"), key);
}

// The first string wins: /UF, then /UF and /F inside a dictionary /F, then /F as a string itself.
std::string CommentFile::documentName() const {
  for (QPDFObjectHandle name : {entry("/UF"), entryOf(entry("/F"), "/UF"), entryOf(entry("/F"), "/F"), entry("/F")})
    if (name.isString()) return name.getUTF8Value().c_str();  // no path goes on behind a zero
  return "";
}

// The first half of /ID, as raw bytes and not as text.
std::string CommentFile::documentIdentifier() const {
  QPDFObjectHandle both = entry("/ID");
  return both.isArray() && both.getArrayItem(0).isString() ? both.getArrayItem(0).getStringValue() : "";
}

bool CommentFile::bringsDocument() const { return entryOf(entry("/F"), "/EF").isDictionary(); }

// Pages count from 0: with a pageCount of 10, /Page 9 is there and /Page 10 is counted. Pop-ups
// are left out. A stop raises, so no partial count is answered.
int CommentFile::countCommentsBeyond(int32_t pageCount) const {
  QPDFObjectHandle list = entry("/Annots");
  if (!list.isArray()) return 0;
  return int(std::ranges::count_if(list.getArrayAsVector(), [pageCount](QPDFObjectHandle annotation) {
    if (HavrViewUserInterface::LongWork::isToStop()) raise(kErrorNeedsNoMessage);
    QPDFObjectHandle page = entryOf(annotation, "/Page");
    return page.isInteger() && page.getIntValue() >= pageCount &&
           !annotation.getKey("/Subtype").isNameAndEquals("/Popup");
  }));
}

QPDFObjectHandle CommentFile::scripts() const { return entryOf(entry("/JavaScript"), "/AfterPermsReady"); }

}  // namespace viewer
