// The fonts of this machine, in the order in which everybody meets them: by family, the plain face first.
//
// The list comes from fontconfig's own records, so that no font file is opened for it.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"
#include "host/text/FontFaces.h"

struct PDSysFontRec {
  std::string file;
  int index = 0;
  std::string name;         // PostScript name
  std::string family;       // in English
  std::string shownFamily;  // in the user's language
  std::string format;       // "TrueType", "CFF", "Type 1"
  int32_t weight = 400;
  int32_t width = 100;  // 100 is normal
  int32_t script = 0;   // HSScript
  bool isItalic = false;
  bool isFixedPitch = false;
  bool isSymbolic = false;

  const viewer::FontFace* face() const { return viewer::FontFace::of(file, index); }  // null when the file has gone
  int8_t styleCode() const;
};

namespace viewer {

using SystemFont = PDSysFontRec;

bool hasAnyFont();  // quicker than to ask for them
const std::vector<SystemFont>& systemFonts();
// Answers the first font of that name, with or without the mark of a subset ("ABCDEF+Arial"); null when there is none.
const SystemFont* systemFontOfName(std::string_view name);
PDSysFontAttributes attributesOf(const SystemFont& font);  // raises when its file has gone
OSFontProperties propertiesOf(const SystemFont& font);
bool hasFontFamily(std::string_view family);  // case does not matter

}  // namespace viewer
