/*
 * Makes indirect PDF streams, either from bytes in memory, which are first wrapped in a host
 * stream, or from a host stream of the caller. Both ways meet in newStream and differ in whether
 * compression depends on the size.
 */
#include "plugin/appearance/objects/MoxStream.h"

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostStream.h"

namespace {

MoxObj compressing(MoxDoc document) {
  // The attributes name Flate as the only filter, in an array of one element.
  const MoxObj attributes = Mox::newDictionary(document, false, 1), filters = Mox::newArray(document, false, 1);
  Mox::putElement(filters, 0, Mox::newName(document, false, FlateDecode_K));
  Mox::putEntry(attributes, Filter_K, filters);
  return attributes;
}

MoxObj newStream(MoxDoc document, HSStream source, MoxObj attributes, int32_t length) {
  return Mox::newStream(document, true, source, 0, true, attributes, MoxObj(), length);
}

}  // namespace

MoxObj MoxStreamNew(MoxDoc document, std::string_view data, std::size_t longestPlain) {
  const HostStream source(HavrSupport::openMemoryReadStream(data.data(), int64_t(data.size())));
  // With the default limit, 256 bytes stay plain and 257 are compressed.
  const MoxObj attributes = data.size() > longestPlain ? compressing(document) : MoxObj();
  return newStream(document, source.get(), attributes, int32_t(data.size()));
}

MoxObj MoxStreamNew(MoxDoc document, HSStream source, int32_t length) {
  return newStream(document, source, compressing(document), length);
}
