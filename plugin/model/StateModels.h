// The models of states that serve one document: those of all documents, in gCHVActionHandlers, and its own.
//
// Its own are what its scripts have defined. They never take the place of a model that all have, and end with the
// document.
#pragma once

#include "plugin/model/CHVActionHandler.h"

// Without a document, only the models that serve all documents.
std::map<HSAtom, const CHVActionHandler&> stateModelsOf(PDDoc document);
const CHVActionHandler* findStateModel(PDDoc document, HSAtom name);  // null for one that nobody has entered

void addOwnStateModel(PDDoc document, const CHVActionHandler& model);
void removeOwnStateModel(PDDoc document, HSAtom name);
