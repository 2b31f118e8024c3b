// Reads the operators of a default appearance (/DA) into a TextAppearance_t. Only what they set is changed.
//
// Whoever renames a font asks it which one a comment names; DAFromString reads all the rest with it.
#pragma once

#include <string>

#include "host/api/HostTypes.h"
#include "plugin/appearance/objects/TextAppearance.h"

class DAParser {
 public:
  // What has no place in a default appearance is refused, or passed over. Strictly read, operators of pages count too.
  enum Reading { kStrict, kLenient };

  explicit DAParser(MoxObj da);  // raises for what is no string
  explicit DAParser(std::string text, Reading reading = kStrict);

  // Raises for operators without their operands.
  void parseString(TextAppearance_t& appearance) const;

 private:
  std::string text_;
  Reading reading_;
};
