/*
 * Reads code sets from XML files, merges a person's edits with what the files hold by now, and
 * writes the result. CodeFileReader fills the sets and noteAsWritten keeps a snapshot of them; on
 * saving, the folder is locked and read again, and change() uses the snapshot to tell the person's
 * edits from another viewer's. The sets are then written file by file, and a set without a file
 * gets a new one. Names and codes may be edited freely in between, but an edit counts only if
 * isDirty is set with it.
 */
#include "plugin/stamps/redaction/RedactCodeSet.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/files/FolderLock.h"
#include "plugin/platform/unix/FolderListing.h"
#include "plugin/viewer/HVAlertError.h"
#include "plugin/xml/CXMLParser.h"

namespace {

// The state that change() compares with later. It has to be taken after each reading and writing,
// or old edits would be taken for new ones.
void noteAsWritten(RedactCodeSet& set) {
  set.nameInFile = set.name;
  set.codesInFile = set.codes;
  set.isDirty = false;
}

// --- Reading -------------------------------------------------------------------------------------

class CodeFileReader : public CXMLParser {
 public:
  explicit CodeFileReader(const CHSPathName& path) : CXMLParser(nullptr), path_(path) {}

  RedactCodeSets read() {
    constexpr int32_t kBlock = 4096;
    bool isWhole = false;
    // A failed parse or an exception leaves isWhole false, but the sets gathered up to there are
    // kept. They are all marked as damaged, since they share the one file.
    guarded([&] {
      CHSFile file(path_, kFileRead);
      for (std::string block = file.readBytes(kBlock); !block.empty(); block = file.readBytes(kBlock))
        if (!parse(block, false)) return;
      // The end has to be announced: a file that breaks off inside an element gives no error in
      // the loop above and shows its damage here.
      isWhole = parse("", true);
    });
    for (RedactCodeSet& set : sets_) {
      noteAsWritten(set);
      set.fileIsDamaged = !isWhole;
    }
    return std::move(sets_);
  }

 private:
  void startElementHandler(const char* element, const char** attributes) override {
    const char* const name = getAtt(attributes, "Name");
    if (!name) return;
    if (!isInSet_ && !std::strcmp(element, "RedactionSet")) {
      sets_.push_back({.file = path_, .name = name, .attributes = othersOf(attributes)});
      isInSet_ = true;
    } else if (isInSet_ && !isInCode_ && !std::strcmp(element, "RedactionCode")) {
      // The open set is the last in the list. Codes outside a set or inside another code are
      // ignored.
      sets_.back().codes.push_back({name, othersOf(attributes)});
      isInCode_ = true;
    }
  }

  void endElementHandler(const char* element) override {
    if (!std::strcmp(element, "RedactionSet")) isInSet_ = false;
    if (!std::strcmp(element, "RedactionCode")) isInCode_ = false;
  }

  static RedactAttributes othersOf(const char** attributes) {
    RedactAttributes others;
    // The array holds names and values in turn and ends with a null, hence the steps of two.
    for (; *attributes; attributes += 2)
      if (std::strcmp(attributes[0], "Name")) others[attributes[0]] = attributes[1];
    return others;
  }

  const CHSPathName path_;
  RedactCodeSets sets_;
  bool isInSet_ = false, isInCode_ = false;
};

// --- Writing -------------------------------------------------------------------------------------

// Written as they are, tabs and line ends would come back as blanks, and other control codes would damage the file.
std::string attribute(const CHSText& name, CHSText value) {
  // This has to come before the loop: the "&" of a reference such as "&#9;" for a tab would
  // otherwise become "&amp;".
  CHSTextReplaceXMLChars(value);
  std::string text = name.utf8() + "=\"";
  // The cast below matters where char is signed: the bytes of letters outside ASCII would be
  // negative there and be dropped as control codes.
  for (const char byte : value.utf8()) {
    if (byte == '\t' || byte == '\n' || byte == '\r')
      text += "&#" + std::to_string(byte) + ";";
    else if (uint8_t(byte) >= ' ')
      text += byte;
  }
  return text + "\" ";
}

std::string openTag(const char* element, const CHSText& name, const RedactAttributes& attributes) {
  std::string text = std::string("<") + element + " " + attribute("Name", name);
  for (const auto& [key, value] : attributes) text += attribute(key, value);
  return text;
}

std::string fileOf(std::span<const RedactCodeSet> sets) {
  std::string text;
  for (const RedactCodeSet& set : sets) {
    if (set.isRemoved) continue;
    text += openTag("RedactionSet", set.name, set.attributes) + ">\n";
    for (const RedactCode& code : set.codes) text += openTag("RedactionCode", code.name, code.attributes) + "/>\n";
    text += "</RedactionSet>\n";
  }
  // XML allows one root element. A single set is its own root, while several need one round them.
  // Removed sets count here too, so two sets of which one is removed still get it.
  if (sets.size() > 1) text = "<RedactSpec>\n" + text + "</RedactSpec>\n";
  return "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n" + text;
}

// --- Folders -------------------------------------------------------------------------------------

CHSPathName codeFolder(CHSPathName::Category category, const char* language = HavrView::languageCode()) {
  CHSPathName folder;
  // An empty path stands for a folder that cannot be had; userFolder passes it on, and
  // nextFreeFile raises because of it.
  if (folder.initSpecialFolder(category, CHSPathName::kRoot, category == CHSPathName::kUser) != 0) return {};
  if (category == CHSPathName::kApplication) folder.appendFolder("DocSettings");
  folder.appendFolder("Redaction");
  if (language && *language) folder.appendFolder(language);
  return folder;
}

// Marks name their code by its place in the list, so the order has to last: "set_10" comes after "set_9".
std::vector<CHSPathName> filesIn(const CHSPathName& folder) {
  if (!folder.isExistingFolder()) return {};
  std::vector<std::string> names = mdReadDir(folder.platformPath(), "*");
  std::ranges::sort(names, [](auto& a, auto& b) { return strverscmp(a.c_str(), b.c_str()) < 0; });
  std::vector<CHSPathName> files;
  for (const std::string& name : names)
    if (CHSPathName file = CHSPathName::fromPlatformPath(name); file.isExistingFile()) files.push_back(std::move(file));
  return files;
}

// English ones serve where the user's language has none.
std::vector<CHSPathName> factoryFiles() {
  const std::vector<CHSPathName> files = filesIn(codeFolder(CHSPathName::kApplication));
  return files.empty() ? filesIn(codeFolder(CHSPathName::kApplication, "ENU")) : files;
}

CHSPathName userFolder() {
  CHSPathName folder = codeFolder(CHSPathName::kUser);
  if (!folder || folder.isExistingFolder() || !folder.createFolder(true)) return folder;
  // Reached just when the folder has been created by this call. Someone who has removed all sets
  // therefore does not get the factory's back. Each copy is guarded by itself, so one that fails
  // does not keep the others from being made.
  for (const CHSPathName& original : factoryFiles())
    guarded([&] {
      CHSFile file(original, kFileRead);
      CHSPathName copy = folder;
      copy.appendFile(CHSText(original.getFilename()));
      CHSFile::replaceContents(copy, file.readBytes(int32_t(file.getEOF())));
    });
  return folder;
}

CHSPathName nextFreeFile(const RedactCodeSets& sets) {
  const CHSPathName folder = userFolder();
  if (!folder) raiseHostError(kErrorFileNotFound);
  // A name is also taken while a set in the list bears it: a removed set keeps the path of its
  // deleted file until the end of the save.
  for (int number = 1;; ++number) {
    CHSPathName file = folder;
    file.appendFile("redaction_set_" + CHSText(number), "xml");
    if (!file.isExistingFile() && !file.isExistingFolder() && !std::ranges::count(sets, file, &RedactCodeSet::file))
      return file;
  }
}

// --- Saving --------------------------------------------------------------------------------------

bool has(const std::vector<RedactCode>& codes, const RedactCode& code) { return std::ranges::count(codes, code) > 0; }

// The change that the person has made to one set, made to the same set as its file has it now.
void change(RedactCodeSet& present, const RedactCodeSet& edited) {
  // If the file had A and B, the person has added C, and the file now has B and D, then A, B, C
  // loses A, which is gone from the file, and gains D, which the person has not seen. The result
  // is B, C, D.
  std::vector<RedactCode> codes = edited.isRemoved ? std::vector<RedactCode>() : edited.codes;
  std::erase_if(codes, [&](const RedactCode& code) {  // another viewer has removed it
    return has(edited.codesInFile, code) && !has(present.codes, code);
  });
  for (const RedactCode& code : present.codes)  // another viewer has added it
    if (!has(edited.codesInFile, code) && !has(codes, code)) codes.push_back(code);
  // A removed set survives if another viewer has given it a new code meanwhile; it then holds just
  // such codes.
  present.isRemoved = edited.isRemoved && codes.empty();
  if (edited.name != edited.nameInFile) present.name = edited.name;
  present.codes = std::move(codes);
  present.isDirty = true;
}

// All sets as they are to be written. One that cannot go back to its file becomes a new one.
RedactCodeSets withChanges(RedactCodeSets present, const RedactCodeSets& edited,
                           std::vector<std::string>& damagedFiles) {
  RedactCodeSets added;
  for (const RedactCodeSet& set : edited) {
    if (!set.isDirty) continue;
    // A set that has taken a change is dirty and is passed over from then on, so two changed sets
    // with one name in the same file do not both end up in it.
    const auto same = std::ranges::find_if(present, [&](const RedactCodeSet& one) {
      return set.file && one.file == set.file && one.nameInFile == set.nameInFile && !one.isDirty;
    });
    if (same != present.end() && !same->fileIsDamaged) {
      change(*same, set);
      continue;
    }
    // The damaged file stays as it is and is listed once, however many of its sets were changed.
    // The edited set goes on without a path and so gets a file of its own; a removed one is simply
    // not added.
    if (same != present.end() && !std::ranges::count(damagedFiles, set.file.platformPath()))
      damagedFiles.push_back(set.file.platformPath());
    if (!set.isRemoved)
      added.push_back({.name = set.name, .codes = set.codes, .attributes = set.attributes, .isDirty = true});
  }
  std::ranges::move(added, std::back_inserter(present));
  return present;
}

// The sets of one file stand side by side.
void saveGroup(std::span<RedactCodeSet> group, const RedactCodeSets& all) {
  const CHSPathName file = group.front().file ? group.front().file : nextFreeFile(all);
  // A file of which all sets are removed is deleted, not written empty.
  if (!std::ranges::all_of(group, &RedactCodeSet::isRemoved))
    CHSFile::replaceContents(file, fileOf(group));
  else if (file.isExistingFile() && !file.rmFile())
    raiseHostError(kErrorFileAccess);
  // Reached after success alone. If the writing raises, the sets stay dirty, and the next save
  // tries them again.
  for (RedactCodeSet& set : group) {
    set.file = file;
    noteAsWritten(set);
  }
}

}  // namespace

void CHSTextReplaceXMLChars(CHSText& text) {
  // "&" has to be the first: after "<" had become "&lt;", it would turn that into "&amp;lt;".
  constexpr std::pair<const char*, const char*> kEntities[] = {
      {"&", "&amp;"}, {">", "&gt;"}, {"<", "&lt;"}, {"'", "&apos;"}, {"\"", "&quot;"}};
  for (const auto& [character, entity] : kEntities) text.replace(character, entity);
}

RedactCodeSets ReadRedactCodeFile(const CHSPathName& file) {
  return file.isExistingFile() && LazyLoadXML() ? CodeFileReader(file).read() : RedactCodeSets();
}

RedactCodeSets LoadRedactCodeSets() {
  RedactCodeSets sets;
  for (const CHSPathName& file : filesIn(userFolder()))
    std::ranges::move(ReadRedactCodeFile(file), std::back_inserter(sets));
  return sets;
}

void ExportRedactCodeSet(const RedactCodeSet& set, const CHSPathName& file) {
  CHSFile::replaceContents(file, fileOf({&set, 1}));
}

RedactCodesSaved SaveRedactCodeSets(RedactCodeSets& sets) {
  RedactCodesSaved saved;
  // Held from the reading to the last write, so that no other holder of the lock can write in
  // between and lose its changes.
  const FolderLock lock(userFolder());
  // The list is replaced even if a write fails below. Pointers into it, such as those from
  // GetNthCodeSet, do not outlast this.
  sets = withChanges(LoadRedactCodeSets(), sets, saved.damagedFiles);
  // Each round takes the neighbours that share a file, since a file is written as a whole. A set
  // without a file is a group of its own, even beside another such set.
  for (auto first = sets.begin(); first != sets.end() && saved.isDone;) {
    const auto end =
        std::find_if(first + 1, sets.end(), [&](auto& set) { return !set.file || set.file != first->file; });
    const std::span<RedactCodeSet> group(std::exchange(first, end), end);
    const auto changed = std::ranges::find_if(group, &RedactCodeSet::isDirty);
    if (changed == group.end() || guarded([&] { saveGroup(group, sets); })) continue;
    saved.isDone = false;
    saved.reason = HVErrorText(Core::errorCode());
    saved.failedSet = changed->name;
  }
  // A removed set whose file could not be written is still dirty and stays for the next try.
  std::erase_if(sets, [](const RedactCodeSet& set) { return set.isRemoved && !set.isDirty; });
  return saved;
}
