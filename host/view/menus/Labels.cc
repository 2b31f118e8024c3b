/*
 * Translates the "&" that marks an access key into the "_" of GTK, or drops it.
 */
#include "host/view/menus/Labels.h"

namespace viewer {

// "&Save_as && quit" becomes "_Save__as & quit".
std::string withMnemonic(std::string_view label) {
  std::string result;
  for (size_t i = 0; i < label.size(); ++i) {
    if (label[i] == '_')
      result += "__";
    else if (label[i] != '&')
      result += label[i];
    else if (i + 1 < label.size() && label[i + 1] == '&')
      result += label[i++];
    else
      result += '_';
  }
  return result;
}

// "A && B" becomes "A & B"; a lone "&" at the end goes.
std::string withoutMnemonic(std::string_view label) {
  std::string result;
  for (size_t i = 0; i < label.size(); ++i)
    if (label[i] != '&' || ++i < label.size()) result += label[i];
  return result;
}

}  // namespace viewer
