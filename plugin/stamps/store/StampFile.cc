/*
 * Reads and changes a stamp document through its tree of keys and pages. Opening looks at the
 * first bytes before the host gets the file, and reading turns each key with its page into a
 * StampEntry, so that one bad page does not spoil the others. Changes stay in the open document
 * until save() writes them; save() first keeps the old bytes of an existing file, and restore()
 * puts them back. Both can close the document, after which there is nothing left to read or
 * change. The functions at the end add pages, whose numbers suit putKey().
 */
#include "plugin/stamps/store/StampFile.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/Pictures.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/layout/HFPDFormFromPage.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/appearance/objects/PIMoxObjCopy.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/DocumentInfo.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/stamps/store/CStamp.h"
#include "resources/strings/stamps.h"

namespace {

constinit const CLazyAtom Compressed_K{"Compressed"};

constinit const CLazyAtom Actions_K("AA"), Calculate_K("C"), Fields_K("Fields");

std::string bytesOf(MoxObj string) {
  // The length is needed because a PDF text in UTF-16 contains zero bytes.
  int32_t length = 0;
  const char* const bytes = Mox::stringValue(string, &length);
  return {bytes, std::size_t(length)};
}

// Answers -1 for whatever is not a dictionary, such as the null object of a key that was not
// found.
int32_t pageNumberOf(MoxObj object) {
  return Mox::objectType(object) == kMoxDictionary ? PDModel::pageNumberFromObject(object) : -1;
}

// A folder may hold films as well: they are not read as a whole to find that out.
bool beginsLikePDF(const CHSPathName& path) {
  HSItemProperties properties;
  if (!path.getProps(properties) || !properties.exists) raiseHostError(kErrorFileNotFound);
  // The mark may stand anywhere in the first 1024 bytes, so other bytes before it do no harm. An
  // empty file is refused without being opened.
  return properties.length > 0 && CHSFile(path, kFileRead).readBytes(1024).find("%PDF-") != std::string::npos;
}

std::string contentsOf(const CHSPathName& path) {
  CHSFile file(path, kFileRead);
  return file.readBytes(int32_t(file.getEOF()));
}

void append(MoxObj array, MoxObj value) { Mox::putElement(array, kMoxArrayEnd, value); }

// A copied page brings its fields along, but the form of the document does not know them yet. Each
// one with a calculate action is entered in Fields, and in CO, the calculation order, so fields
// are calculated in the order of the annotations.
void enrolCalculatedFields(MoxObj annotations) {
  if (Mox::objectType(annotations) != kMoxArray) return;
  for (int32_t i = 0; i < Mox::arrayLength(annotations); ++i) {
    const MoxObj field = Mox::elementValue(annotations, i);
    if (Mox::objectType(field) != kMoxDictionary) continue;
    const MoxObj actions = Mox::entryValue(field, Actions_K);
    if (Mox::objectType(actions) != kMoxDictionary || !Mox::hasEntry(actions, Calculate_K)) continue;
    const MoxObj form = PIMoxDictEnsureEx(Mox::documentCatalog(Mox::documentOfObject(field)), InteractiveForm_K, true);
    append(PIMoxArrayEnsure(form, Fields_K), field);
    append(PIMoxArrayEnsure(form, CO_K), field);
  }
}

}  // namespace

// --- Keys --------------------------------------------------------------------------------------------------

std::string StampEntry::keyOf(const CEStr& name, const CHSText& displayName) {
  return (CHSText(name.utf8()) + CStamp::getDisplayNameSeparator() + displayName).getString();
}

// Only the first separator counts: "Seal=Big=Red" has the name "Seal" and the display name
// "Big=Red". Without a separator the whole key is the name.
CEStr StampEntry::name() const {
  const CHSText text(key, CHSText::kPDText);
  return CHSText(text.units().substr(0, text.units().find(CStamp::NAME_DISPLAYNAME_SEPARATOR))).utf8();
}

CHSText StampEntry::displayName() const {
  const CHSText text(key, CHSText::kPDText);
  const std::size_t separator = text.units().find(CStamp::NAME_DISPLAYNAME_SEPARATOR);
  return separator == std::u16string_view::npos ? text : CHSText(text.units().substr(separator + 1));
}

// --- Opening -----------------------------------------------------------------------------------------------

StampFile::StampFile(CHSPathName path) : path_(std::move(path)) {
  if (!beginsLikePDF(path_)) raiseHostError(kErrorFileNotOpened);
  document_.open(path_, true);
}

StampFile::StampFile(CHSPathName path, const CHSText& category) : path_(std::move(path)) {
  document_.create();
  setCategory(category);
  // A page of 612 by 792 points, which is US Letter. The object around it lets go of the page at
  // once.
  const CSmartPDPage blank(document_.createPage(-1, HFFixedRectSet(0, 0, 612 * kFixedOne, 792 * kFixedOne)));
}

StampFile::~StampFile() { close(); }

void StampFile::close() {
  // The member is emptied before the host closes the document, so a second call, as from the
  // destructor after save(), does nothing.
  if (const PDDoc open = std::exchange(document_, {})) guarded([open] { PDModel::closeDocument(open); });
}

// --- Reading -----------------------------------------------------------------------------------------------

bool StampFile::hasStampTree() const { return PDModel::isNameTreeValid(tree()); }

// The title comes first, then the name of the file, and last a fixed text, so the answer does not
// depend on the file having a title.
CHSText StampFile::category() const {
  if (CHSText text = documentInfoTitle(document_); !text.isEmpty()) return text;
  const std::string baseName = path_.getBaseName();
  return baseName.empty() ? miGetZString(IDS_NO_CATEGORY) : baseName;
}

std::vector<StampEntry> StampFile::entries() const {
  using Pairs = std::vector<std::pair<MoxObj, MoxObj>>;
  // The walk through the tree only collects; the pages are looked at after it has ended.
  Pairs pairs;
  if (hasStampTree())
    PDModel::enumerateNameTree(
        tree(),
        [](MoxObj key, MoxObj page, void* found) {
          static_cast<Pairs*>(found)->emplace_back(key, page);
          // True lets the walk go on to the next key.
          return true;
        },
        &pairs);
  std::vector<StampEntry> all;
  for (const auto& [key, page] : pairs)
    if (Mox::objectType(key) == kMoxString) all.push_back(entryOf(bytesOf(key), page));
  return all;
}

StampEntry StampFile::entryOf(std::string key, MoxObj page) const {
  StampEntry entry{.file = path_, .key = std::move(key), .page = pageNumberOf(page)};
  if (entry.page < 0) return entry;
  // When something raises in here, the entry is still returned, with what was found up to then.
  // The box comes first, so a failure there also leaves isCompressed false.
  guarded([&] {
    // The host would take a page without a size for a sheet of paper.
    if (const HSFixedRect own = HFMoxGetCropBox(page);
        own.left != own.right && own.bottom != own.top && HasPermmissionToBeSourceForMoxAppearance(document_))
      PDModel::pageShownBox(CSmartPDPage(document_, entry.page), &entry.box);
    const MoxObj mark = Mox::entryValue(page, Compressed_K);
    // A mark that is missing or no boolean counts as not compressed.
    entry.isCompressed = Mox::objectType(mark) == kMoxBoolean && Mox::booleanValue(mark);
  });
  return entry;
}

int32_t StampFile::pageOf(const std::string& key) const {
  return hasStampTree() ? pageNumberOf(PDModel::nameTreeValue(tree(), key.data(), int32_t(key.size()))) : -1;
}

// --- Changing ----------------------------------------------------------------------------------------------

void StampFile::putKey(const std::string& key, int32_t page) {
  PDModel::putNameTreeValue(tree(true), Mox::newString(document_.getMoxDoc(), false, key.data(), int32_t(key.size())),
                            PDModel::pageObject(CSmartPDPage(document_, page)));
}

void StampFile::removeKey(const std::string& key) {
  // Has to be asked before the key goes, since the key is what leads to the page.
  const int32_t page = pageOf(key);
  PDModel::removeNameTreeValue(tree(true), key.data(), int32_t(key.size()));
  // The removed key is no longer among the entries, so a match here means that another key shows
  // the same page.
  if (page < 0 || document_.getNumPages() == 1 || std::ranges::count(entries(), page, &StampEntry::page)) return;
  // Fields of the document may still lead to the page that goes, and would keep its picture in the file.
  const MoxObj dictionary = PDModel::pageObject(CSmartPDPage(document_, page));
  // Later pages move up: once page 2 is gone, the former page 3 is page 2. Numbers from an earlier
  // entries() or pageOf() are stale then.
  document_.deletePages(page, page);
  for (const HSAtom entry : {HSAtom(Contents_K), HSAtom(Resources_K)}) Mox::removeEntry(dictionary, entry);
}

bool StampFile::downsample() {
  if (!PDModel::downsampleImages(document_, nullptr, nullptr)) return false;
  // Reached only after the host has succeeded, so a failure leaves the pages unmarked.
  for (int32_t page = 0; page < document_.getNumPages(); ++page)
    PIMoxPutBoolean(PDModel::pageObject(CSmartPDPage(document_, page)), Compressed_K, true);
  return true;
}

void StampFile::save() {
  // Taken before the file is overwritten. A new document has no file yet, so nothing is kept and
  // restore() removes what save() wrote. With several saves, only the state before the last one
  // can come back.
  if (document_.getFile()) bytesBefore_ = contentsOf(path_);
  // Collecting garbage leaves out objects that nothing refers to any more, such as the contents
  // removeKey() has detached.
  if (!entries().empty()) return document_.save(path_, kSaveFull | kSaveCollectGarbage);
  close();
  if (const int32_t error = HavrSupport::removeFile(path_.getFileSystem(), path_.get())) raiseHostError(error);
}

void StampFile::restore() {
  close();
  // Without old bytes the file was new, and restoring means removing it.
  guarded([this] { bytesBefore_ ? CHSFile::replaceContents(path_, *bytesBefore_) : void(path_.rmFile()); });
}

// --- Pages -------------------------------------------------------------------------------------------------

int32_t appendPageOfForm(PDDoc destination, MoxObj form) {
  // Pages count from zero and are added after a given one: with 3 pages the new one goes after
  // page 2 and becomes page 3.
  const int32_t number = PDModel::countPages(destination);
  const CSmartPDPage page(CLayout::createPDPageFromMoxApp(destination, number - 1, form));
  return number;
}

int32_t appendCopyOfPage(PDDoc destination, PDDoc source, int32_t number) {
  const CSmartPDPage page(source, number);
  HSFixedRect box;
  PDModel::pageMediaBox(page, &box);
  const int32_t added = PDModel::countPages(destination);
  // The media box is given here, which is why it is not among the entries copied below.
  const CSmartPDPage copy(PDModel::newPage(destination, added - 1, &box));
  const MoxObj from = PDModel::pageObject(page), to = PDModel::pageObject(copy);
  for (const CLazyAtom* key : {&CropBox_K, &Rotate_K, &Resources_K, &Contents_K, &Group_K, &Annots_K, &Compressed_K})
    HFMoxObjCopyEntry(from, *key, to, false, true);
  enrolCalculatedFields(Mox::entryValue(to, Annots_K));
  // The contents were put straight into the dictionary, so the host has to be told of them.
  PDModel::notifyPageContentsChanged(copy);
  return added;
}
