/*
 * Reads the arguments of a helper call and writes its answer. Texts leave the script form on the
 * way in and return to it in answer(). Values made on the way belong to the engine, so helpers
 * have nothing to release.
 */
#include "host/script/helpers/Helpers.h"

#include "host/core/Errors.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptRunner.h"
#include "host/script/ScriptText.h"

namespace viewer {
namespace {

// Missing arguments and null count as empty here and are not converted to a text.
std::string textOrEmpty(QSValue value) {
  const QSValType type = QSHFT::valueType(value);
  return type == kQSUndefined || type == kQSNull ? "" : textOf(*value);
}

}  // namespace

std::string HelperCall::text(int32_t index) const { return textOrEmpty(at(index)); }

PDDoc HelperCall::document(int32_t index) const {
  QSObject object = at(index)->object();
  if (const PDDoc document = documentBehindObject(object)) return document;
  // A Doc object can outlive its document; the script then learns that it was closed, not that the
  // argument was wrong.
  if (object && std::string_view(QSHFT::className(object)) == "Doc")
    raise(kErrorDocumentGone, "The document is closed.");
  raise(kErrorBadParameter, "that is no document");
}

QSValue HelperCall::member(int32_t index, const char* name) const {
  QSValue value = QSHFT::newValue(result->context, kEngineOwns);
  // Without an object the fresh value is answered as it is, undefined.
  if (QSObject object = at(index)->object())
    QSHFT::getProperty(object, QSHFT::newStringValue(result->context, kEngineOwns, name), value);
  return value;
}

std::string HelperCall::memberText(int32_t index, const char* name) const { return textOrEmpty(member(index, name)); }

void HelperCall::answer(const std::string& text) const { result->content = toScript(text); }

}  // namespace viewer
