// The codes that a mark can show as its overlay text, in named sets, and the XML files that hold them:
//
//   <RedactionSet Name="Common Reasons" >
//   <RedactionCode Name="Trade secret" />
//   </RedactionSet>
//
// Each user has a folder of such files, which begins as a copy of the factory's.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "plugin/core/files/CHSPathName.h"

using RedactAttributes = std::map<CHSText, CHSText>;  // all but "Name"; they are written back as they came

struct RedactCode {
  CHSText name;
  RedactAttributes attributes = {};
  friend bool operator==(const RedactCode&, const RedactCode&) = default;
};

struct RedactCodeSet {
  CHSPathName file = {};  // none yet for a new set
  CHSText name = {};
  std::vector<RedactCode> codes = {};
  RedactAttributes attributes = {};
  bool isDirty = false;
  bool isRemoved = false;      // it keeps its place until its file has been written without it
  bool fileIsDamaged = false;  // which therefore is never written: what follows the damage would be lost

  // What the file had when it was last read or written: the rest is the person's change.
  CHSText nameInFile = {};
  std::vector<RedactCode> codesInFile = {};
};

using RedactCodeSets = std::vector<RedactCodeSet>;

RedactCodeSets LoadRedactCodeSets();  // of the user's folder
// The sets in a file. If the file is damaged, those before the damage; none when it cannot be read.
RedactCodeSets ReadRedactCodeFile(const CHSPathName& file);
void ExportRedactCodeSet(const RedactCodeSet& set, const CHSPathName& file);  // raises

struct RedactCodesSaved {
  bool isDone = true;
  CHSText failedSet, reason;              // where it has stopped, and why
  std::vector<std::string> damagedFiles;  // that still hold sets which were changed or removed
};
// Makes the changes to what the files hold by now: what another viewer has added meanwhile stays, and comes into the
// list. Writes the files of the sets that have changed, each wholly or not at all. After a failure it can be called
// again for the rest.
RedactCodesSaved SaveRedactCodeSets(RedactCodeSets& sets);

void CHSTextReplaceXMLChars(CHSText& text);  // the five that have entities
