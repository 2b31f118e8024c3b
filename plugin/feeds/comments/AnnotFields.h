// Which property of a comment stands where in its element, and in what form. The same rows serve writing and reading.
// Their names are in feeds on servers: a row may be added, but none changed.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/CAgg.h"

struct AnnotField {
  struct Encoding {
    std::optional<CEStr> (*write)(const CAgg& value);  // nothing: the field is left out
    void (*read)(const CEStr& text, CAgg& value);      // may leave the value void: the record gets none
    bool isReadWhenMissing = false;                    // as an empty text
  };
  enum Place { kAttribute, kChild };

  const char* name;
  const CLazyAtom& key;
  const Encoding& encoding;
  Place place = kAttribute;
};

using AnnotFields = std::vector<AnnotField>;

// A kind of comment that travels in feeds.
struct AnnotElement {
  const CLazyAtom& type;
  const char* name;
  AnnotFields fields;  // those that all kinds have, too
};

const std::vector<AnnotElement>& AnnotElements();
const AnnotFields& PopupFields();

// Rich text as the markup that an item's description holds, and back. No runs are an empty text.
CEStr MarkupOfRuns(const CAgg& runs);
CAgg RunsOfMarkup(const CEStr& markup);
