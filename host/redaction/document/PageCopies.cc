#include "host/redaction/document/PageCopies.h"

#include "host/pdf/pages/Pages.h"
#include "host/redaction/content/Content.h"

namespace viewer::removal {
namespace {

// True when there was one.
bool eraseElements(std::string& xml, const std::string& name) {
  const size_t length = xml.size();
  const std::string closing = "</" + name + '>';
  for (size_t begin = 0; (begin = xml.find('<' + name, begin)) != xml.npos;) {
    const size_t end = xml.find(closing, begin);
    if (end == xml.npos) break;
    xml.erase(begin, end + closing.size() - begin);
  }
  return xml.size() != length;
}

}  // namespace

void removeCopiesOfPage(Object page) {
  for (const char* key : {"/Thumb", "/PieceInfo", "/Metadata", "/AF"}) page.removeKey(key);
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
  bool hadPictures = false;
  for (const char* name : {"xmp:Thumbnails", "xap:Thumbnails", "xmp:PageInfo"}) hadPictures |= eraseElements(xml, name);
  if (hadPictures) metadata.replaceStreamData(xml, Object::newNull(), Object::newNull());
}

}  // namespace viewer::removal
