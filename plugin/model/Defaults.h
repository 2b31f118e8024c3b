// The properties that new comments start with: the built-in ones, and what the user has changed of them, which lies in
// the preferences. gCPDAnnotFactory keeps them in between.
//
// They come in layers by name: "Annot" for all comments, "Line" for a subtype, "Line:LineDimension" for an intent.
#pragma once

#include "plugin/core/values/CAgg.h"

CAgg DefaultsLoad();        // see CPDAnnotFactory::getAllDefaults
CAgg DefaultsGetBuiltIn();  // the layer of a subtype is complete, that of an intent says what differs from it
// Called after each change, with all layers before and after it. Stores at once what differs, but nothing that is as
// built in.
void DefaultsSave(const CAgg& before, const CAgg& after);

// "Underline" or "Squiggly": what the underline tool makes. It lies in the plug-in's own layer, "Marqel".
HSAtom DefaultsGetUnderlineStyle();
void DefaultsSetUnderlineStyle(HSAtom subtype);
