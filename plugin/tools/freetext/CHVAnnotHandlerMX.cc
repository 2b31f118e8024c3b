/*
 * Passes an annotation on to the handler for its intent, with the handler of the plain subtype as
 * the fallback.
 */
#include "plugin/tools/freetext/CHVAnnotHandlerMX.h"

#include <algorithm>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"

CHVAnnotHandlerMX::CHVAnnotHandlerMX(HSAtom subtype, StrIDS uiName, std::string iconName, ByIntent handlers)
    : subtype_(subtype), uiName_(uiName), iconName_(std::move(iconName)), handlers_(std::move(handlers)) {
  const auto isBad = [](const auto& entry) { return entry.first == kNoAtom || !entry.second; };
  // Checked before registering, so that lookUpHandler() can rely on an entry for the subtype and
  // on handlers that are not null.
  if (!handlers_.contains(subtype) || std::ranges::any_of(handlers_, isBad)) raiseHostError(kErrorBadParameter);
  registerHandler();
}

CHVAnnotAnnotHandler& CHVAnnotHandlerMX::lookUpHandler(PDAnnot annot) const {
  if (!PDModel::isAnnotationValid(annot)) raiseHostError(kErrorBadParameter);
  const MoxObj intent = Mox::entryValue(PDModel::annotationObject(annot), IT_K);
  // An intent that is missing, not a name or not in the map leads to the subtype's handler.
  const auto found = Mox::objectType(intent) == kMoxName ? handlers_.find(Mox::nameValue(intent)) : handlers_.end();
  return found != handlers_.end() ? *found->second : *handlers_.at(subtype_);
}

HVIconBundle CHVAnnotHandlerMX::getIconFromAnnot(PDAnnot annot, IconType type) {
  const HVIconBundle icon = lookUpHandler(annot).getIconFromAnnot(annot, type);
  return icon ? icon : getIcon(type);
}
