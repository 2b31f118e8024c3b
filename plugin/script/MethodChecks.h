// What a native method checks first. A check that answers false has raised the script's error: the method must answer
// false, too.
#pragma once

#include "host/api/QSHFT.h"

// Encloses the script of a button that is asked for its mark. The toolbars ask again whenever a comment or a button
// changes: a script that did so there would keep the viewer busy without end.
class MarkedScript {
 public:
  MarkedScript() { ++underWay_; }
  ~MarkedScript() { --underWay_; }
  MarkedScript(const MarkedScript&) = delete;
  MarkedScript& operator=(const MarkedScript&) = delete;

  // Whatever changes comments or buttons asks this first.
  static bool allowsChange(QSObject object, const char* name) {
    return underWay_ == 0 || QSHFT::raiseError(object, name, nullptr, kQSFailed, 0, "cMarked can change nothing");
  }

 private:
  static inline int underWay_ = 0;
};

inline bool ParseScriptArguments(QSObject object, const char* name, QSArguments arguments,
                                 const QSParameter* parameters) {
  QSParameterError error;
  return QSHFT::parseArguments(object, name, arguments, parameters, &error) ||
         QSHFT::raiseParameterError(object, name, &error);
}
