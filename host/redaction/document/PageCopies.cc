#include "host/redaction/document/PageCopies.h"

#include "host/content/Content.h"
#include "host/pdf/pages/Pages.h"

namespace viewer::content {
namespace {

// Erases the elements of that name, with any prefix. Answers true when there was one.
bool eraseElements(std::string& xml, const std::string& name) {
  const size_t length = xml.size();
  for (size_t colon = 0; (colon = xml.find(':' + name, colon + 1)) != xml.npos;) {
    const size_t begin = xml.find_last_of("</ \"'>", colon);
    if (begin == xml.npos || xml[begin] != '<') continue;
    const std::string closing = "</" + xml.substr(begin + 1, colon - begin) + name + '>';
    const size_t end = xml.find(closing, colon);
    if (end == xml.npos) break;
    xml.erase(begin, end + closing.size() - begin);
    colon = begin;
  }
  return xml.size() != length;
}

}  // namespace

void removeCopiesOfPage(Object page) {
  for (const char* key : {"/Thumb", "/PieceInfo", "/Metadata", "/AF"}) page.removeKey(key);
  // Files for printing presses tell there to whom a letter goes: for its pages, and for the whole mailing.
  Seen seen;
  for (Object part = page.getKey("/DPart"); part.isDictionary() && seen.isNew(part); part = part.getKey("/Parent"))
    part.removeKey("/DPM");
}

void removeCopiesOfPages(Document& document) {
  constexpr size_t kLongestMetadata = size_t(64) << 20;
  Object catalog = document.pdf().getRoot();
  catalog.removeKey("/PieceInfo");
  for (const char* key : {"/AdditionalStreams", "/DocChecksum"}) document.pdf().getTrailer().removeKey(key);
  // Drawing programs hang the whole work on each of its pages.
  PageList& pages = document.part<PageList>();
  for (int32_t number = 0; number < pages.count(); ++number) pages.at(number).removeKey("/PieceInfo");

  Object metadata = catalog.getKey("/Metadata");
  std::string xml = soundData(metadata, kLongestMetadata).value_or("");
  bool hadCopies = false;
  for (const char* name : {"Thumbnails", "PageInfo", "TextLayers"}) hadCopies |= eraseElements(xml, name);
  if (hadCopies) metadata.replaceStreamData(xml, Object::newNull(), Object::newNull());
}

}  // namespace viewer::content
