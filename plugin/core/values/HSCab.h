// CAgg trees as cabinets of the host, and back: settings, annotation defaults, records of reviews.
//
// A map becomes a cabinet with the same keys, a vector one with the keys "0", "1", "2" ... A cabinet with
// such keys, and an empty one, comes back as a vector.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/api/HSExtra.h"
#include "plugin/core/values/CAgg.h"

struct DestroyCabinet {
  void operator()(HSCabinet cabinet) const { HSExtra::destroyCabinet(cabinet); }
};
// Owns a cabinet; release() where a host operation takes it over.
using HSCabinetOwner = std::unique_ptr<HSCabinetRec, DestroyCabinet>;

HSCabinetOwner CAgg2HSCab(CAgg value);
HSCabinetOwner HSCabFromPDColorValue(const PDColorValue& color);

CAgg HSCab2CAgg(HSCabinet cabinet);              // maps have string keys
CAgg HSCabToCAggWithAtomMap(HSCabinet cabinet);  // maps have atom keys

// Keys of cabinets, and names of their files, consist of ASCII letters, digits and "_". All else in a name
// is escaped: "a.b" is "a_002eb".
std::string HSCabEncodeName(const CEStr& name);
CEStr HSCabDecodeName(std::string_view key);
