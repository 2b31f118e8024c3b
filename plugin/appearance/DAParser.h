// Reads the operators of a default appearance (/DA) into a TextAppearance_t. Only what they set is changed.
//
// The font store asks it which font a comment names; DAFromString reads all the rest with it.
#pragma once

#include <string>

#include "host/api/HostTypes.h"
#include "plugin/appearance/TextAppearance.h"

class DAParser {
 public:
  enum Unknown { kRefuseUnknown, kSkipUnknown };  // operators that have no place in a default appearance

  explicit DAParser(MoxObj da);  // raises for what is no string
  explicit DAParser(std::string text, Unknown unknown = kRefuseUnknown);

  // Raises for operators without their operands.
  void parseString(TextAppearance_t& appearance) const;

 private:
  std::string text_;
  Unknown unknown_ = kRefuseUnknown;
};
