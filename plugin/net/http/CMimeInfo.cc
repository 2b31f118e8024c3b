#include "plugin/net/http/CMimeInfo.h"

#include <algorithm>

namespace {

constexpr const char *kAny = "????", *kViewer = "MRQL", *kImageEditor = "GIMP";

constexpr struct {
  const char *extension, *type, *creator, *mimeType;
} kBuiltIn[] = {
    {"AIFF", "AIFF", "TVOD", "audio/x-aiff"},
    {"au", "ULAW", "TVOD", "audio/basic"},
    {"AVI", "Vfw ", "TVOD", "video/x-msvideo"},
    {"BIN", "BINA", "SITx", "application/x-macbinary"},
    {"bmp", "BMPf", kImageEditor, "image/bmp"},
    {"CLASS", "Clss", kAny, "application/octet-stream"},
    {"doc", "WDBN", "MSWD", "application/msword"},
    {"DOC", "WDBN", "MSWD", "application/msword"},
    {"EPS", "EPSF", kAny, "application/postscript"},
    {"EXE", "PFCA", kAny, "application/octet-stream"},
    {"fdf", "FDF ", kViewer, "application/vnd.fdf"},
    {"GIF", "GIFf", kImageEditor, "image/gif"},
    {"gif", "GIFf", kImageEditor, "image/gif"},
    {"GZ", "Gzip", kAny, "application/x-gzip"},
    {"html", "TEXT", kAny, "text/html"},
    {"HTML", "TEXT", kAny, "text/html"},
    {"HQX", "TEXT", "BNHQ", "application/mac-binhex40"},
    {"JPG", "JPEG", kImageEditor, "image/jpeg"},
    {"JPEG", "JPEG", kImageEditor, "image/jpeg"},
    {"JS", "TEXT", kAny, "application/x-javascript"},
    {"MOV", "MooV", "TVOD", "video/quicktime"},
    {"MOOV", "MooV", "TVOD", "video/quicktime"},
    {"MP3", "MPEG", "TVOD", "audio/mpeg"},
    {"MPEG", "MPEG", "TVOD", "video/mpeg"},
    {"MPG", "MPEG", "TVOD", "video/mpeg"},
    {"pct", "PICT", kImageEditor, "image/pict"},
    {"PDF", "PDF ", kViewer, "application/pdf"},
    {"png", "PNGf", kImageEditor, "image/x-png"},
    {"PICT", "PICT", kImageEditor, "image/pict"},
    {"PPT", "SLD3", kAny, "application/mspowerpoint"},
    {"PS", "TEXT", kAny, "application/postscript"},
    {"QT", "MOOV", "TVOD", "video/quicktime"},
    {"QTVR", "MOOV", "TVOD", "video/quicktime"},
    {"RTF", "RTFf", "MSWD", "text/richtext"},
    {"script", "TEXT", kAny, "text/html"},
    {"SIT", "SITD", kAny, "application/x-stuffit"},
    {"TAR", "TARF", kAny, "application/x-tar"},
    {"TIF", "TIFF", kImageEditor, "image/tiff"},
    {"text", "TEXT", "ttxt", "text/plain"},
    {"TEXT", "TEXT", "ttxt", "text/plain"},
    {"TXT", "TEXT", "ttxt", "text/plain"},
    {"WAV", "WAVE", kAny, "audio/x-wav"},
    {"WRL", "TEXT", kAny, "x-world/x-vrml"},
    {"XBM", "XBMm", kAny, "image/x-xbm"},
    {"XL", "XLS3", "XCEL", "application/excel"},
    {"XLS", "XLS3", "XCEL", "application/excel"},
    {"XLS", "XLS4", "XCEL", "application/excel"},
    {"XML", "TEXT", kAny, "text/xml"},
    {"Z", "ZIVU", kAny, "application/x-compress"},
    {"ZIP", "pZIP", kAny, "application/zip"},
    {"sla", "SLAd", kAny, "application/vnd.scribus"},
    {"odg", "ODGd", kAny, "application/vnd.oasis.opendocument.graphics"},
    {"odp", "ODPd", kAny, "application/vnd.oasis.opendocument.presentation"},
    {"svg", "SVGd", kAny, "image/svg+xml"},
    {"xcf", "XCFd", kImageEditor, "image/x-xcf"},
    {"kra", "KRAd", kAny, "application/x-krita"},
    {"ora", "ORAd", kImageEditor, "image/openraster"},
    {"blend", "BLND", kAny, "application/x-blender"},
    {"smil", "SMIL", kAny, "application/smil+xml"},
};

template <class Fits>
const CMimeInfo* lastOf(const std::vector<CMimeInfo>& rows, Fits fits) {
  const auto found = std::find_if(rows.rbegin(), rows.rend(), fits);
  return found == rows.rend() ? nullptr : &*found;
}

const CMimeInfo* lastWith(const std::vector<CMimeInfo>& rows, const CEStr& (CMimeInfo::*column)() const,
                          const CEStr& text) {
  if (const CMimeInfo* exact = lastOf(rows, [&](const CMimeInfo& row) { return (row.*column)() == text; }))
    return exact;
  return lastOf(rows, [&](const CMimeInfo& row) { return (row.*column)().compareIgnoringCase(text) == 0; });
}

}  // namespace

CMimeInfoMgr::CMimeInfoMgr() {
  for (const auto& row : kBuiltIn)
    addEntry(row.extension, FourCharCode(row.type), FourCharCode(row.creator), row.mimeType);
}

const CMimeInfo* CMimeInfoMgr::fromExtension(const CEStr& name) const {
  return lastWith(rows_, &CMimeInfo::getExtension, name.substr(name.indexOf(u'.') + 1));
}

const CMimeInfo* CMimeInfoMgr::fromMimeType(const CEStr& mimeType) const {
  return lastWith(rows_, &CMimeInfo::getMimeType, mimeType);
}

const CMimeInfo* CMimeInfoMgr::fromTypeAndCreator(uint32_t type, uint32_t creator, bool* typeFound,
                                                  bool* creatorFound) const {
  const auto hasType = [&](const CMimeInfo& row) { return type == kAnyFileCode || type == row.getType(); };
  const auto hasCreator = [&](const CMimeInfo& row) { return creator == kAnyFileCode || creator == row.getCreator(); };
  const CMimeInfo* ofBoth = lastOf(rows_, [&](const CMimeInfo& row) { return hasType(row) && hasCreator(row); });
  const CMimeInfo *ofType = lastOf(rows_, hasType), *ofCreator = lastOf(rows_, hasCreator);
  if (typeFound) *typeFound = ofType != nullptr;
  if (creatorFound) *creatorFound = ofCreator != nullptr;
  return ofBoth ? ofBoth : ofType ? ofType : ofCreator;
}
