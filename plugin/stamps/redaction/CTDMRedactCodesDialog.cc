/*
 * Edits the code sets through two lists, one of sets and one of the codes in the single selected
 * set. Notify turns what the user does into a change of sets_, marks the set concerned as dirty
 * and brings the controls up to date; the sets' own files stay as they are until ValidateAndSave
 * passes everything to SaveRedactCodeSets. Places in the set list count shown sets only: a removed
 * set that has a file stays in sets_ without a place, so a place must go through GetNthCodeSet and
 * never index sets_ directly.
 */
#include "plugin/stamps/redaction/CTDMRedactCodesDialog.h"

#include <algorithm>
#include <span>

#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostMemory.h"
#include "plugin/stamps/redaction/RedactCodeLists.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "plugin/viewer/HVAlertError.h"
#include "resources/strings/redaction.h"

namespace {

// The gap must be spelt as in the string resource: the callers here use "%s" for names and "%n%"
// for numbers.
CHSText filled(StrIDS pattern, const char* gap, const CHSText& value) {
  CHSText text(miGetZString(pattern));
  text.replace(gap, value);
  return text;
}

// The record points to the filter, and the filter to the text of the description. The members must
// therefore stay in this order, and the object must stay in place, uncopied, until the host's
// dialog has returned.
struct XMLFileDialog {
  XMLFileDialog(HVWindow parent) : record{.parent = parent, .filters = &filter, .filterCount = 1} {}
  const CHSText description{miGetZString(IDS_XML_FILTER)};
  const HVFileFilter filter{description.get(), "xml"};
  HVFileDialog record;
};

std::vector<CHSPathName> askFilesToImport(HVWindow parent) {
  XMLFileDialog dialog(parent);
  dialog.record.severalAllowed = true;
  int32_t count = 0;
  HSPath* paths = nullptr;
  if (!HavrView::openFileDialog(&dialog.record, &count, &paths)) return {};
  // The array and the paths in it are owned apart: this takes the array, and each path is adopted
  // by its own CHSPathName.
  const HostBlock<HSPath> owned(paths);
  std::vector<CHSPathName> files;
  for (const HSPath path : std::span(paths, size_t(count))) files.push_back(CHSPathName::adopt(path, nullptr));
  return files;
}

CHSPathName askFileToExport(HVWindow parent, const RedactCodeSet& set) {
  // The set's name comes first, then the name of its file, then "xml.xml". A set called "A/B" is
  // offered as "A-B.xml", since a slash would separate folders.
  CHSText name = !set.name.isEmpty() ? set.name + ".xml" : set.file ? set.file.getFilename() : "xml.xml";
  name.replace("/", "-");
  XMLFileDialog dialog(parent);
  dialog.record.initialName = name.get();
  HSFileSystem fileSystem = nullptr;
  HSPath path = nullptr;
  return HavrView::saveFileDialog(&dialog.record, &fileSystem, &path) ? CHSPathName::adopt(path, fileSystem)
                                                                      : CHSPathName();
}

}  // namespace

int32_t CTDMRedactCodesDialog::DoModal() {
  const StTDMResourceContext context;
  return Modal(document_, "CTDMRedactCodesDlg", 10033);
}

void CTDMRedactCodesDialog::InitSelf() {
  FillSetListItem(getItem("slst"), sets_, firstSet_);
  // Has to follow the filling of the set list, because the codes shown are those of the set
  // selected there.
  showCodes(firstCode_);
}

// A name counts as soon as its field is left, so that OK does not lose it.
void CTDMRedactCodesDialog::Notify(ITDMNotifier notifier) {
  // Changes made by the program get 0 and go to the base class. Otherwise the setText calls in
  // mRefreshSelection could come back as renamings.
  switch (notifier.isUserChange() ? notifier.getItem().getId() : 0) {
    case itemId("slst"):
      return showCodes();
    case itemId("clst"):
      return mRefreshSelection();
    case itemId("adsb"):
      return addSet();
    case itemId("rmsb"):
      return removeSets();
    case itemId("rnst"):
    case itemId("rnsb"):
      return renameSet();
    case itemId("impb"):
      return importSets();
    case itemId("expb"):
      return exportSet();
    case itemId("adcb"):
      return addCode();
    case itemId("rmcb"):
      return removeCodes();
    case itemId("rnct"):
    case itemId("rncb"):
      return renameCode();
    default:
      CHavrTDMDialog::Notify(notifier);
  }
}

bool CTDMRedactCodesDialog::ValidateAndSave() {
  // Set before anything is written: a save that fails halfway may have changed some files, and
  // after a later cancel the caller must know to read them again.
  hasTriedToSave_ = true;
  const RedactCodesSaved saved = SaveRedactCodeSets(sets_);
  // Damaged files are reported even when the save succeeds; isDone alone decides the result.
  for (const std::string& file : saved.damagedFiles)
    CAlert::Message(document_, filled(IDS_REDACT_DAMAGED_FILE, "%s", file), nullptr, kAlertCaution);
  if (saved.isDone) return true;
  showSets(-1);  // another viewer may have changed some
  tellFailure(IDS_REDACT_SET_NOT_SAVED, saved.failedSet, saved.reason);
  return false;
}

void CTDMRedactCodesDialog::tellFailure(StrIDS what, const CHSText& setName, const CHSText& reason) const {
  CAlert::Message(document_, filled(what, "%s", setName) + "\n\n" + reason, nullptr, kAlertWrong);
}

// --- Sets ----------------------------------------------------------------------------------------

void CTDMRedactCodesDialog::addSet() {
  // The number counts removed sets that are still kept, the place does not. With three sets, one
  // of them removed, the new one gets number 4 and is selected at place 2.
  sets_.push_back({.name = filled(IDS_REDACT_NEW_SET, "%n%", CHSText(sets_.size() + 1)), .isDirty = true});
  showSets(countShownSets() - 1);
}

void CTDMRedactCodesDialog::removeSets() {
  const std::vector<int32_t> places = GetSelectedPlaces(getItem("slst"));
  // Goes from the last place to the first, because a set marked as removed loses its place and
  // those after it move up. Going forwards with places 1 and 2, the second step would hit the set
  // that was at place 3.
  for (auto place = places.rbegin(); place != places.rend(); ++place) {
    RedactCodeSet& set = *GetNthCodeSet(*place, sets_);
    set.isRemoved = set.isDirty = true;
  }
  // A set that never had a file can go at once. One with a file stays, marked, so that saving
  // learns of its removal.
  std::erase_if(sets_, [](const RedactCodeSet& set) { return set.isRemoved && !set.file; });
  showSets(-1);
}

void CTDMRedactCodesDialog::renameSet() {
  RedactCodeSet* const set = mGetActiveSet();
  const CHSText name = getItem("rnst").getText();
  // Leaving the field and pressing the button both lead here; whichever comes second finds the
  // name unchanged and does nothing.
  if (!set || name.isEmpty() || name == set->name) return;
  set->name = name;
  set->isDirty = true;
  getItem("slst").getList().getEntry(GetSelectedPlace(getItem("slst"))).setText(name);
}

void CTDMRedactCodesDialog::importSets() {
  const std::vector<CHSPathName> files = askFilesToImport(window_);
  const int32_t before = countShownSets();
  // The new entries get no file, so an imported set is not tied to the file that it came from, and
  // being dirty they are saved with the rest.
  for (const CHSPathName& file : files)
    for (RedactCodeSet& set : ReadRedactCodeFile(file))
      sets_.push_back({.name = set.name, .codes = std::move(set.codes), .attributes = set.attributes, .isDirty = true});
  // Selects the first imported set. The alert comes only if files were chosen and none of them
  // gave a set; a cancelled dialog stays silent.
  if (countShownSets() > before)
    showSets(before);
  else if (!files.empty())
    CAlert::Message(document_, IDS_REDACT_INVALID_XML);
}

void CTDMRedactCodesDialog::exportSet() {
  const RedactCodeSet* const set = mGetActiveSet();
  // Without a single selected set no file is asked for, so a file implies a set below. The export
  // takes the set as edited so far and leaves it dirty.
  const CHSPathName file = set ? askFileToExport(window_, *set) : CHSPathName();
  if (file && !guarded([&] { ExportRedactCodeSet(*set, file); }))
    tellFailure(IDS_REDACT_SET_NOT_EXPORTED, set->name, HVErrorText(Core::errorCode()));
}

// --- Codes ---------------------------------------------------------------------------------------

void CTDMRedactCodesDialog::addCode() {
  RedactCodeSet* const set = mGetActiveSet();
  if (!set) return;
  set->codes.push_back({filled(IDS_REDACT_NEW_CODE, "%n%", CHSText(set->codes.size() + 1))});
  set->isDirty = true;
  showCodes(int32_t(set->codes.size()) - 1);
}

void CTDMRedactCodesDialog::removeCodes() {
  RedactCodeSet* const set = mGetActiveSet();
  if (!set) return;
  const std::vector<int32_t> places = GetSelectedPlaces(getItem("clst"));
  // Backwards, since erasing moves the later codes up: with places 1 and 3, erasing 1 first would
  // make 3 mean the code that was at 4.
  for (auto place = places.rbegin(); place != places.rend(); ++place) set->codes.erase(set->codes.begin() + *place);
  set->isDirty = true;
  showCodes();
}

void CTDMRedactCodesDialog::renameCode() {
  RedactCode* const code = mGetActiveCode();
  const CHSText name = getItem("rnct").getText();
  if (!code || name.isEmpty() || name == code->name) return;
  code->name = name;
  mGetActiveSet()->isDirty = true;
  getItem("clst").getList().getEntry(GetSelectedPlace(getItem("clst"))).setText(name);
}

// --- What is shown -------------------------------------------------------------------------------

RedactCodeSet* CTDMRedactCodesDialog::mGetActiveSet() {
  // The result points into sets_, so it must not be kept across adding or erasing sets.
  return GetNthCodeSet(GetSelectedPlace(getItem("slst")), sets_);
}

RedactCode* CTDMRedactCodesDialog::mGetActiveCode() {
  RedactCodeSet* const set = mGetActiveSet();
  const int32_t place = GetSelectedPlace(getItem("clst"));
  return set && place >= 0 ? &set->codes.at(size_t(place)) : nullptr;
}

int32_t CTDMRedactCodesDialog::countShownSets() const {
  return int32_t(std::ranges::count(sets_, false, &RedactCodeSet::isRemoved));
}

void CTDMRedactCodesDialog::showSets(int32_t selected) {
  FillSetListItem(getItem("slst"), sets_, selected);
  showCodes();
}

void CTDMRedactCodesDialog::showCodes(int32_t selected) {
  FillCodeListItem(getItem("clst"), mGetActiveSet(), selected);
  mRefreshSelection();
}

void CTDMRedactCodesDialog::mRefreshSelection() {
  const RedactCodeSet* const set = mGetActiveSet();
  const RedactCode* const code = mGetActiveCode();
  // Removing works on any number of selected rows. The other controls need exactly one, and are
  // off and empty otherwise.
  getItem("rmsb").enable(!GetSelectedPlaces(getItem("slst")).empty());
  getItem("rmcb").enable(!GetSelectedPlaces(getItem("clst")).empty());
  for (const char* id : {"rnst", "rnsb", "expb", "adcb"}) getItem(id).enable(set);
  for (const char* id : {"rnct", "rncb"}) getItem(id).enable(code);
  getItem("rnst").setText(set ? set->name : CHSText());
  getItem("rnct").setText(code ? code->name : CHSText());
}
