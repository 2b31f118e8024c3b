/*
 * Looks texts up by number and strips the sign of the access key: "Save && &Close" becomes "Save
 * && Close", because the search goes on behind a pair.
 */
#include "plugin/platform/unix/LocalizedStrings.h"

std::string mdGetButtonString(StrIDS id) {
  std::string label = mdGetString(id);
  for (std::size_t sign = label.find('&'); sign != std::string::npos; sign = label.find('&', sign)) {
    if (label.compare(sign, 2, "&&") == 0)
      sign += 2;
    else
      label.erase(sign, 1);
  }
  return label;
}
