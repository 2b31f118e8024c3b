/*
 * Writes the script that an invitation carries, putting each text in as a literal through
 * toSourceString so that it cannot end its own quotes.
 */
#include "plugin/collab/script/invitation/StartScript.h"

#include <cstdio>

#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/invitations.h"

std::string toSourceString(const CHSText& text) {
  std::string literal = "\"";
  for (const char16_t unit : text.units()) {
    if (unit == '"' || unit == '\\') literal += '\\';
    if (unit >= ' ' && unit <= '~') {
      literal += char(unit);
    } else {
      char escape[sizeof "\\uFFFF"];
      std::snprintf(escape, sizeof escape, "\\u%04X", unsigned(unit));
      literal += escape;
    }
  }
  return literal + '"';
}

// The record keeps the store line, and runs it whenever the document is opened again.
CHSText StartScript::source() const {
  const std::string storeLine = "Collab.createAnnotStore({ cName: " + toSourceString(storeType) +
                                ", cSettings: " + toSourceString(storeSettings) +
                                ", cFolder: " + toSourceString(storeFolder) + " });";
  // The store line is used twice: once as code that runs now, and once quoted again as an
  // argument, so its inner quotes gain a backslash.
  const std::string joining = storeLine + " Collab.registerReview(this, " + toSourceString(initiator) + ", " +
                              toSourceString(storeLine) + ", " + toSourceString(to) + ", " + toSourceString(cc) +
                              ", \"\", new Date(" + std::to_string(sentAt) + "));";
  if (checkExpression.isEmpty()) return joining;
  return "if(!(" + checkExpression.utf8() + ")){ app.alert(" +
         toSourceString(miGetZString(IDS_SEND_FOR_REVIEW_VERSION_ERR)) + ") } else { " + joining + "}";
}
