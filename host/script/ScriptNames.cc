// Words of scripts as atoms.
#include <map>

#include "host/api/viewer/ScriptLimits.h"
#include "host/core/Errors.h"
#include "host/core/ForeignNames.h"
#include "host/core/HostStart.h"
#include "host/script/ScriptEngine.h"
#include "host/script/ScriptStart.h"

namespace viewer {
namespace {

// New ones, for as long as the document is open. Scripts of feeds belong to no document, and share one ration.
constexpr int kMostOfADocument = 4096;

QSContext guestBehind(QSContext context) {
  return context && context->realm->isGuest() ? context : ScriptEngine::get().currentGuest();
}

HSAtom atomOfScript(QSContext context, const char* word) {
  if (const HSAtom known = existingAtom(word); known != kNoAtom) return known;
  QSContext guest = guestBehind(context);
  if (!guest && !context) return atom(word);
  if (!guest) {
    const HSAtom made = atomOfPerson(word);
    if (made == kNoAtom) raise(kErrorNoMemory, "Scripts have used too many different names, or one that is too long.");
    return made;
  }
  static std::map<PDDoc, int> madeFor;
  int& count = madeFor[guest->realm->first->document];
  const HSAtom made = count < kMostOfADocument ? atomOfStranger(word) : kNoAtom;
  if (made == kNoAtom)
    raise(kErrorNoMemory, "The scripts of this document have used too many different names, or one that is too long.");
  ++count;
  return made;
}

}  // namespace

void provideScriptNames() { gQSHFT->provide<QSHFT::atomOfScript, &atomOfScript>(); }

}  // namespace viewer
