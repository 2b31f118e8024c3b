#include "host/widgets/Labels.h"

namespace viewer {
namespace {

// Before a blank, as in "Q & A", and at the end an ampersand is just that.
bool beginsMark(std::string_view label, size_t i) {
  return label[i] == '&' && i + 1 < label.size() && label[i + 1] != ' ';
}

}  // namespace

std::string withMnemonic(std::string_view label) {
  std::string result;
  for (size_t i = 0; i < label.size(); ++i) {
    if (label[i] == '_')
      result += "__";
    else if (!beginsMark(label, i))
      result += label[i];
    else if (label[i + 1] == '&')
      result += label[i++];
    else
      result += '_';
  }
  return result;
}

std::string withoutMnemonic(std::string_view label) {
  std::string result;
  for (size_t i = 0; i < label.size(); ++i) result += label[beginsMark(label, i) ? ++i : i];
  return result;
}

}  // namespace viewer
