/*
 * Rewrites labels that mark their shortcut letter with & for GTK, which marks it with an
 * underscore.
 */
#include "host/view/Labels.h"

namespace viewer {
namespace {

// "R&&D &File_1" becomes "R&D _File__1" with a mnemonic and "R&D File_1" without.
std::string convert(std::string_view label, std::string_view mark, std::string_view underscore) {
  std::string result;
  for (size_t i = 0; i < label.size(); ++i) {
    if (label[i] == '_')
      result += underscore;
    else if (label[i] != '&')
      result += label[i];
    else if (i + 1 < label.size() && label[i + 1] == '&')
      result += label[i++];
    else
      result += mark;
  }
  return result;
}

}  // namespace

std::string withMnemonic(std::string_view label) { return convert(label, "_", "__"); }
std::string withoutMnemonic(std::string_view label) { return convert(label, "", "_"); }

}  // namespace viewer
