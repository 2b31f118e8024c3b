/*
 * Makes, opens, repairs, fills, saves and mails comment files as object documents of the host. The
 * setters of identifiers, file and scripts write into one dictionary below the catalog, which
 * FDFDictionary fetches or makes. Saving and mailing share a path: bytesOf writes the document to
 * a scratch file and reads it back, FDFSaveToFile puts those bytes at the target, and FDFMailTo
 * attaches a file saved that way.
 */
#include "plugin/review/exchange/FDFDocument.h"

#include <algorithm>
#include <memory>
#include <string>

#include "host/api/Mox.h"
#include "host/api/SendMail.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/files/miTempFile.h"

namespace {

constinit const CLazyAtom JavaScript_K{"JavaScript"};

constexpr int32_t kErrorNoMail = -1, kErrorTextTooLong = 3;
constexpr std::size_t kLongestMailText = 65536;

// The length is passed along because identifiers are raw bytes, in which a zero does not end the
// string.
MoxObj newString(MoxDoc fdf, std::string_view bytes) {
  return Mox::newString(fdf, false, bytes.data(), int32_t(bytes.size()));
}

std::string bytesOf(MoxDoc fdf) {
  const CTemporaryFile scratch("comments.fdf");
  // Declared after scratch, so it is destroyed first, before the temporary path is given up.
  CHSFile file(scratch.path, kFileRead | kFileWrite | kFileCreate);
  constexpr int32_t kWholeFile = 0x0B;
  const MoxSaveRecord record{.header = "%FDF-1.2"};
  Mox::saveObjectDocument(fdf, file.get(), kWholeFile, &record);
  // Saving went through this same file object, so reading has to be sent back to the start.
  file.setPos(0);
  return file.readBytes(int32_t(file.getEOF()));
}

}  // namespace

FDFDocument::~FDFDocument() {
  // An exception that left a destructor would end the program, hence the guard. After release()
  // the handle is null and nothing is closed.
  if (document_) guarded([this] { Mox::closeObjectDocument(document_); });
}

FDFDocument FDFCreate() {
  FDFDocument fdf(Mox::newObjectDocument());
  // Called for its side effect alone: a new document has the dictionary from the start.
  FDFDictionary(fdf);
  return fdf;
}

FDFDocument FDFOpen(const CHSPathName& path) {
  const MoxOpenRecord record{.fileSystem = path.getFileSystem(), .path = path.get(), .header = "%FDF-1"};
  return FDFDocument(Mox::openObjectDocument(&record));
}

// Comments come first in such a file, each as an object, and the list of them comes last. The new list names all
// objects: an import passes over those that are no comments.
FDFDocument FDFOpenDamaged(std::string_view bytes) {
  constexpr std::string_view kStart = " 0 obj", kEnd = "endobj";
  // Nine digits at most keep std::stoi, and the last + 1 below, within 32 bits.
  constexpr std::size_t kMostDigits = 9;
  const std::size_t end = bytes.rfind(kEnd);
  // Cuts behind the last complete object, so a half-written one is dropped. With no "endobj" at
  // all the text is empty and the result is a file with an empty list.
  std::string file(bytes.substr(0, end == bytes.npos ? 0 : end + kEnd.size())), all;
  int last = 0;
  for (std::size_t at = 0; (at = file.find(kStart, at)) != file.npos; ++at) {
    // Steps back over the digits before " 0 obj": "12 0 obj" gives 12 and adds "12 0 R " to the
    // list. When the digits begin the file, npos + 1 wraps to 0, which is the right start.
    const std::size_t before = at ? file.find_last_not_of("0123456789", at - 1) : file.npos;
    const std::string number = file.substr(before + 1, at - before - 1);
    if (number.empty() || number.size() > kMostDigits) continue;
    all += number + " 0 R ";
    last = std::max(last, std::stoi(number));
  }
  // One above the highest number found, so the new list cannot replace an object that was rescued.
  const std::string list = std::to_string(last + 1);
  file += "\n" + list + " 0 obj << /FDF << /Annots [" + all + "] >> >> endobj\ntrailer << /Root " + list +
          " 0 R >>\n%%EOF\n";
  const CTemporaryFile scratch("comments.fdf");
  CHSFile::replaceContents(scratch.path, file);
  return FDFOpen(scratch.path);
}

MoxObj FDFDictionary(MoxDoc fdf) { return PIMoxDictEnsure(Mox::documentCatalog(fdf), FDF_K); }

void FDFSetIDs(MoxDoc fdf, std::string_view permanent, std::string_view instance) {
  const MoxObj both = PIMoxArrayEnsure(FDFDictionary(fdf), ID_K);
  if (!permanent.empty()) Mox::putElement(both, 0, newString(fdf, permanent));
  if (!instance.empty()) Mox::putElement(both, 1, newString(fdf, instance));
}

void FDFSetFile(MoxDoc fdf, const CHSText& file) {
  Mox::putEntry(FDFDictionary(fdf), F_K, newString(fdf, file.getString()));
}

void FDFAddJavaScript(MoxDoc fdf, HSAtom key, const CHSText& script) {
  const MoxObj scripts = PIMoxDictEnsure(FDFDictionary(fdf), JavaScript_K), present = Mox::entryValue(scripts, key);
  const MoxObj stream = MoxStreamNew(fdf, script.getString(), SIZE_MAX);
  // A first script A stands alone under its key. Adding B turns the entry into [A B], adding C
  // gives [A B C].
  if (!present) return Mox::putEntry(scripts, key, stream);
  const MoxObj list = PIMoxArrayEnsure(scripts, key);
  // The two differ only when the entry was no array yet; then the script that stood there must go
  // in first, to keep the order.
  if (list != present) Mox::putElement(list, kMoxArrayEnd, present);
  Mox::putElement(list, kMoxArrayEnd, stream);
}

void FDFRemoveJavaScript(MoxDoc fdf, HSAtom key) {
  const MoxObj scripts = Mox::entryValue(FDFDictionary(fdf), JavaScript_K);
  if (Mox::objectType(scripts) != kMoxDictionary) return;
  const MoxObj present = Mox::entryValue(scripts, key);
  const int32_t count = Mox::objectType(present) == kMoxArray ? Mox::arrayLength(present) : 1;
  // An array is shortened while more than one script is in it; [A B] becomes [A], still an array.
  // The next removal takes the key away, as it does for a script that stands alone.
  count > 1 ? Mox::removeElement(present, count - 1) : Mox::removeEntry(scripts, key);
}

CHSPathName FDFSaveToFile(MoxDoc fdf, CHSPathName path) {
  if (!path) path = GetTempPathNameForPDForFDF('f');
  // The bytes are complete before the target is touched, so a failure to write out the document
  // leaves the target alone.
  CHSFile::replaceContents(path, bytesOf(fdf));
  return path;
}

void FDFMailTo(MoxDoc fdf, const FDFMessage& mail) {
  if (!gSendMailHFT) raiseHostError(kErrorNoMail);
  // Counted in characters, not bytes; exactly 65536 still passes. Both checks come before any file
  // is made.
  if (mail.subject.charLen() > kLongestMailText || mail.message.charLen() > kLongestMailText)
    raiseHostError(kErrorTextTooLong);
  // Has to live until the mail call returns, since that is given only the path.
  const CTemporaryFile attachment(mail.attachmentName.isEmpty() ? CHSText("comments.fdf") : mail.attachmentName);
  FDFSaveToFile(fdf, attachment.path);
  SendMail::sendMailWithFile({}, mail.showsWindow, mail.to.get(), mail.cc.get(), mail.bcc.get(), mail.subject.get(),
                             mail.message.get(), attachment.path.getFileSystem(), attachment.path.get());
}
