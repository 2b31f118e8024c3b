/*
 * Looks up state models in two places, the shared gCHVActionHandlers and a map for each document,
 * and lets the shared ones win. A document's own map appears with its first use and goes when the
 * document is about to close.
 */
#include "plugin/model/StateModels.h"

#include "host/api/Notifications.h"
#include "plugin/core/PluginIdentity.h"

namespace {

using Models = std::map<HSAtom, CHVActionHandler>;

std::map<PDDoc, Models>& ownModels() {
  static auto& all = *new std::map<PDDoc, Models>;
  // The initializer runs once, so the first call alone starts listening.
  [[maybe_unused]] static const bool isListening =
      (Notifications::modelDocumentWillClose.listen(
           gExtensionID, [](PDDoc document, void*) { all.erase(document); }, nullptr),
       true);
  return all;
}

const CHVActionHandler* findIn(const Models& models, HSAtom name) {
  const auto found = models.find(name);
  return found != models.end() ? &found->second : nullptr;
}

}  // namespace

// The references to a document's own models end when the model is removed or the document closes.
std::map<HSAtom, const CHVActionHandler&> stateModelsOf(PDDoc document) {
  std::map<HSAtom, const CHVActionHandler&> models(gCHVActionHandlers.begin(), gCHVActionHandlers.end());
  // insert skips names already present, which keeps the shared model.
  if (const auto own = ownModels().find(document); own != ownModels().end())
    models.insert(own->second.begin(), own->second.end());
  return models;
}

const CHVActionHandler* findStateModel(PDDoc document, HSAtom name) {
  if (const CHVActionHandler* const ofAll = findIn(gCHVActionHandlers, name)) return ofAll;
  const auto own = ownModels().find(document);
  return own != ownModels().end() ? findIn(own->second, name) : nullptr;
}

void addOwnStateModel(PDDoc document, const CHVActionHandler& model) {
  if (!gCHVActionHandlers.contains(model.getModel())) ownModels()[document][model.getModel()] = model;
}

void removeOwnStateModel(PDDoc document, HSAtom name) { ownModels()[document].erase(name); }
