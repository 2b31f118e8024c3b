#include "plugin/collab/stores/CReviewFolder.h"

#include <glib.h>

#include <algorithm>
#include <cstdio>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/QSHFT.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/CommentDates.h"
#include "plugin/collab/records/FollowedDocument.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/stores/CAggregatePM.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/files/FolderLock.h"
#include "plugin/core/miTime.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/feeds/comments/ReceivedComments.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/CommentWords.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "resources/strings/collab-manager.h"
#include "synchronizer/shared/files/SharedFolder.h"

namespace {

constexpr std::string_view kExtension = ".fdf";
constexpr std::string_view kDamaged = ".damaged", kBefore = ".before";  // behind that, for copies beside the file

bool standsForItself(char16_t unit) { return unit < 0x80 && std::isalnum(unit); }

int hexDigitOr0(char digit) { return std::max(0, g_ascii_xdigit_value(digit)); }

bool liesOnServer(const CHSPathName& path) { return path.platformPath().empty(); }

// Answers the file's name without its extension; empty for a file that holds no comments.
std::string keyOf(const CHSPathName& file) {
  const std::string name = liesOnServer(file) ? PercentDecodeURL(file.getFilename()) : file.getFilename();
  const std::size_t length = name.size() - std::min(name.size(), kExtension.size());
  return miSameUrlText(name.substr(length), kExtension, true) ? name.substr(0, length) : "";
}

CEStr textEntry(MoxObj dictionary, HSAtom key) { return CEStr(CHSText(Mox::entryValue(dictionary, key)).get()); }

bool isSameFile(const HSItemProperties& one, const HSItemProperties& other) {
  return one.modificationDateKnown && other.modificationDateKnown && one.length == other.length &&
         miTimeSeconds(one.modificationDate) == miTimeSeconds(other.modificationDate);
}

// Answers nothing when the file cannot be fetched.
std::optional<std::string> contentsOf(const CHSPathName& path) {
  std::string contents;
  const bool isFetched = guarded([&] {
    CHSFile file(path, kFileRead);
    contents = file.readBytes(int32_t(file.getEOF()));
  });
  return isFetched ? std::optional(std::move(contents)) : std::nullopt;
}

// Whether the file has its end: half a file lacks comments that nobody has deleted.
bool isWhole(std::string_view file) {
  constexpr std::string_view kEnd = "%%EOF";
  const std::size_t end = file.rfind(kEnd);
  return end != file.npos && file.find_first_not_of("\r\n ", end + kEnd.size()) == file.npos;
}

// What is missing in the file may have been deleted, or never been there: so it lists what was deleted.
constinit const CLazyAtom DeletedComments_K{"DeletedComments"}, DeletedWords_K{"DeletedWords"};

CommonComments deletionsIn(const FDFDocument& file) {
  const MoxObj entries = FDFDictionary(file);
  return {DatesOfText(textEntry(entries, DeletedComments_K)), MarksOfText(textEntry(entries, DeletedWords_K))};
}

void listDeletions(const FDFDocument& file, const CommonComments& deletions) {
  const MoxObj entries = FDFDictionary(file);
  EStrMoxDictPut(entries, DeletedComments_K, CEStr(TextOfDates(deletions.dates)).get());
  EStrMoxDictPut(entries, DeletedWords_K, CEStr(TextOfMarks(deletions.marks)).get());
}

void tellNotRead(const CHSPathName& file) {
  CHSText line = miGetZString(IDS_COLLAB_FILE_NOT_READ);
  line.replace("%s", file.getNewHSText(CHSPathName::kDisplay));
  QSHFT::printConsoleLine(line.utf8().c_str());
}

ExchangeOptions reportingTo(CAggregatePM& progress) {
  return {.monitor = &CAggregatePM::sm_progressMonitor, .monitorData = &progress, .waitsForWriter = false};
}

}  // namespace

CReviewFolder::CReviewFolder(PDDoc document, CEStr user, CHSPathName folder)
    : document_(document),
      user_(std::move(user)),
      folder_(std::move(folder)),
      comments_(CWorkflowMgr::get().follow(document)),
      replyLinks_(document) {}

// --- Names of files ------------------------------------------------------------------------------

std::string CReviewFolder::encodeName(const CEStr& reviewer) {
  std::string key;
  for (const char16_t unit : reviewer.utf16()) {
    if (unit == 0) break;
    char escape[8];
    std::snprintf(escape, sizeof escape, standsForItself(unit) ? "%c" : "_%04X", unsigned{unit});
    key += escape;
  }
  return key;
}

CEStr CReviewFolder::decodeName(std::string_view key) {
  std::u16string name;
  for (std::size_t i = 0; i < key.size(); ++i) {
    int unit = static_cast<unsigned char>(key[i]);
    if (unit == '_' && i + 4 < key.size()) {
      unit = 0;
      for (const char digit : key.substr(i + 1, 4)) unit = unit * 16 + hexDigitOr0(digit);
      i += 4;
    }
    name += char16_t(unit);
  }
  return CEStr(name);
}

CHSPathName CReviewFolder::fileOf(const std::string& key, std::string_view copy) const {
  CHSPathName file = folder_;
  file.appendFile(std::string_view(key + std::string(kExtension) + std::string(copy)));
  return file;
}

CHSPathName CReviewFolder::ownFile(std::string_view copy) const { return fileOf(encodeName(user_), copy); }

// --- Reading -------------------------------------------------------------------------------------
// None of it is a step of the history: an undo would take comments away that their files still have, and that are then
// not read again, or are deleted there with the next own file.

// A folder that nobody has made yet is an empty one; one that has had files and is missing now is away.
std::optional<std::vector<CReviewFolder::File>> CReviewFolder::listFiles() const {
  std::vector<File> files;
  const bool isListed = guarded([&] {
    for (auto& [path, properties] : folder_.listFiles())
      if (std::string key = keyOf(path); !key.empty())
        files.push_back({key, decodeName(key), std::move(path), properties});
  });
  HSItemProperties folder;
  if (isListed || (known_.empty() && folder_.getProps(folder) && !folder.exists)) return files;
  return {};
}

void CReviewFolder::read(const File& file, bool replaces, CAggregatePM& progress) {
  ExchangeOptions options = reportingTo(progress);
  options.accepts = [&](MoxObj comment) {
    const CAnnotRef ref = RefOfIncoming(comment);  // the own file speaks for the user
    if (textEntry(comment, T_K) == user_ && CPDAnnotMgr::nameExists(document_, ref.page, ref.name)) return false;
    replyLinks_.noteIncoming(ref, comment);
    return true;
  };
  const auto readFrom = [&](const CHSPathName& path) {
    return replaces ? CollabRefreshFDFNotes(document_, file.reviewer, path, options)
                    : CollabImportFDFNotes(document_, path, options);
  };
  int32_t count = readFrom(file.path);
  if (const CHSPathName before = fileOf(file.key, kBefore); count < 0 && before.isExistingFile())
    if (const auto there = contentsOf(file.path); there && !isWhole(*there)) count = readFrom(before);
  progress.requireDocument();
  if (count < 0) tellNotRead(file.path);
  HSItemProperties& known = known_[file.key] = file.properties;
  if (count < 0) known.modificationDateKnown = false;  // it is read again next time
}

CReviewFolder::Outcome CReviewFolder::load(bool skipOwn) {
  skipsOwn_ = skipOwn;
  std::optional<std::vector<File>> files = listFiles();
  if (!files) return Outcome::noFolder;
  std::erase_if(*files, [this](const File& file) { return isOwn(file); });
  const Temporarily receiving = comments_->receiving();
  readOwnFile();  // first, so that its names are taken. A failure is made good before the file is written
  const CPDUndoableBlock unrecorded(document_, true);

  CAggregatePM progress(document_, int32_t(files->size()));
  progress.setText(IDS_PROGRESS_FETCHING);
  for (const File& file : *files) read(file, false, progress);
  replyLinks_.restore();
  return Outcome::done;
}

CReviewFolder::Outcome CReviewFolder::receive() {
  const Temporarily receiving = comments_->receiving();
  readOwnFile();  // also without a folder: when that is gone for good, all is to be sent again
  std::optional<std::vector<File>> files = listFiles();
  if (!files) return Outcome::noFolder;
  std::erase_if(*files, [this](const File& file) { return isOwn(file); });
  const CPDUndoableBlock unrecorded(document_, true);

  // Files that are gone come first: another one may have their reviewer's name in another spelling.
  for (const auto& [key, properties] : std::map(known_)) {
    if (std::ranges::find(*files, key, &File::key) != files->end()) continue;
    replyLinks_.notePresent(document_);
    CollabRemoveNotes(document_, decodeName(key));
    known_.erase(key);
  }

  // A clock that was set back, or a backup, gives a file an older date.
  std::erase_if(*files, [this](const File& file) {
    const auto known = known_.find(file.key);
    return known != known_.end() && isSameFile(file.properties, known->second);
  });
  if (!files->empty()) {
    CAggregatePM progress(document_, int32_t(files->size()));
    progress.setText(IDS_PROGRESS_FETCHING);
    replyLinks_.notePresent(document_);
    for (const File& file : *files) read(file, true, progress);
  }
  replyLinks_.restore();  // what a reply waits for may also have come from an offline copy
  return Outcome::done;
}

// --- The own file --------------------------------------------------------------------------------

// Takes from the own file what has come and gone since it was last read or written: another viewer of the same person
// has published that. False when the file cannot be fetched. Of one that can be fetched but not understood, it takes
// what is whole.
bool CReviewFolder::readOwnFile() {
  const CHSPathName path = ownFile();
  HSItemProperties present;
  if (!path.getProps(present)) return false;
  if (ownFile_ && isSameFile(present, *ownFile_)) return true;
  if (!present.exists) {
    comments_->compareWithFile(user_, {});
    return true;
  }

  const bool takesNone = skipsOwn_ && !ownFile_;
  const Temporarily receiving = comments_->receiving();
  comments_->meet();
  const CPDUndoableBlock unrecorded(document_, true);
  CAggregatePM progress(document_, 1);
  ExchangeOptions options = reportingTo(progress);
  CommentDates there;
  options.accepts = [&](MoxObj comment) {
    miTimeMoxDictGetDate(comment, M_K, there[RefOfIncoming(comment)]);
    if (!takesNone) replyLinks_.noteIncoming(RefOfIncoming(comment), comment);
    return !takesNone;
  };
  FDFDocument file;
  bool isRead = guarded([&] { file = FDFOpen(path); });
  if (isRead) {
    // First: while a comment that was deleted there is still here, a note with its words would seem needless.
    const CommonComments deletions = deletionsIn(file);
    for (CPDAnnot* deleted : comments_->deletedThere(deletions)) RemoveDeletedComment(*deleted);
    comments_->lacks(deletions);
    isRead = CollabImportMoxDocNotes(document_, file, options) >= 0;
  }
  progress.requireDocument();
  if (isRead) {
    damaged_.clear();
  } else {
    std::optional<std::string> there = contentsOf(path);
    if (!there) return false;
    damaged_ = *std::move(there);
    tellNotRead(path);
    if (!isWhole(damaged_)) CollabImportFDFNotes(document_, ownFile(kBefore), options);
    guarded([&] { CollabImportMoxDocNotes(document_, FDFOpenDamaged(damaged_), options); });
    progress.requireDocument();
  }
  comments_->compareWithFile(user_, there);
  replyLinks_.restore();
  ownFile_ = present;
  return true;
}

// It may hold more than could be read.
bool CReviewFolder::keepDamagedFile() {
  if (damaged_.empty()) return true;
  if (!guarded([&] { CHSFile::replaceContents(ownFile(kDamaged), damaged_); })) return false;
  damaged_.clear();
  return true;
}

// A server may write in place, and the line may break. Half a file takes no copy's place.
bool CReviewFolder::keepFileOnServer() {
  if (!liesOnServer(folder_)) return true;
  const std::optional<std::string> there = contentsOf(ownFile());
  return there && (!isWhole(*there) || guarded([&] { CHSFile::replaceContents(ownFile(kBefore), *there); }));
}

void CReviewFolder::noteOwnFile() {
  HSItemProperties present;
  if (ownFile().getProps(present)) ownFile_ = present;
  // On a server this file may be what another viewer has written since: it is read next time.
  if (ownFile_ && liesOnServer(folder_)) ownFile_->modificationDateKnown = false;
}

// --- Writing -------------------------------------------------------------------------------------

void CReviewFolder::writeFolderInfo() const {
  CHSPathName path = folder_;
  path.appendFile("folderinfo.txt");
  if (HSItemProperties properties; !path.getProps(properties) || properties.exists) return;
  CHSFile file(path, kFileWrite | kFileCreate);
  file.write(URLWithoutLogin(DocumentURL(document_)));
  file.close();
  share(path);
}

void CReviewFolder::share(const CHSPathName& file) const {
  if (!liesOnServer(file)) shareWithReaders(folder_.platformPath(), FileDescriptor(file.platformPath(), O_RDONLY));
}

CReviewFolder::Outcome CReviewFolder::send() {
  if (!liesOnServer(folder_)) makeFolderLikeParent(folder_.platformPath());
  if (!folder_.isExistingFolder() && !CHSPathName(folder_).createFolder(false)) return Outcome::noFolder;
  const FolderLock lock(folder_);
  guarded([this] { writeFolderInfo(); });  // only for people who look into the folder
  // A server takes the file only in place of the one that was read. Another viewer of the same person may be quicker.
  constexpr int kMostTries = 3;
  for (int tries = 0; tries < kMostTries; tries++) {
    if (!readOwnFile() || !keepDamagedFile()) return Outcome::notWritten;
    if (writeOwnFile()) return Outcome::done;
    if (!liesOnServer(folder_)) break;
  }
  return Outcome::notWritten;
}

bool CReviewFolder::writeOwnFile() {
  CAggregatePM progress(document_, 1);
  progress.setText(IDS_PROGRESS_CHANGING);
  ExchangeOptions options = reportingTo(progress);
  options.ownOnly = true;
  options.reviewer = user_;
  options.ignoreFiltration = true;  // what the reviewer hides from view is not deleted
  const ExportedNotes notes = CollabExportNotes(document_, options);
  progress.requireDocument();
  if (notes.fdf) listDeletions(notes.fdf, comments_->deletions());
  const MoxObj comments = notes.count > 0 ? Mox::entryValue(FDFDictionary(notes.fdf), Annots_K) : MoxObj();
  for (int32_t at = comments && replyLinks_.areWaiting() ? Mox::arrayLength(comments) : 0; at-- > 0;) {
    const MoxObj comment = Mox::elementValue(comments, at);
    replyLinks_.writeInto(comment, RefOfIncoming(comment));
  }
  if (!keepFileOnServer() || ExportNotesTo(notes, ownFile()) < 0) return false;
  if (liesOnServer(folder_)) {
    const std::optional<std::string> there = contentsOf(ownFile());
    if (there && !isWhole(*there)) return false;
    if (there) ownFile(kBefore).rmFile();  // else the next one takes its place
  }
  share(ownFile());
  noteOwnFile();
  return true;
}
