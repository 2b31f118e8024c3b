// Streams out of text, and forms out of streams. The writer of whole appearances is CLayout.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "host/api/HostTypes.h"
#include "plugin/appearance/geometry/HFFixedRect.h"

inline constexpr HSFixedRect kDefaultStreamBox = HFFixedRectSet(0, 0, 100 * kFixedOne, 100 * kFixedOne);

// A stream with /BBox and /Resources. Long text is compressed where wanted.
MoxObj PKCreateStreamFromString(MoxDoc document, std::string_view text, const HSFixedRect& box = kDefaultStreamBox,
                                bool compress = true);
// The lines one after the other, up to an empty one.
MoxObj PKCreateStreamFromStringArray(MoxDoc document, std::span<const std::string_view> lines,
                                     const HSFixedRect& box = kDefaultStreamBox, bool addNewlines = true,
                                     bool compress = true);

// Makes the stream, or a copy of it, a form. A matrix comes after the one that it has.
MoxObj PKStreamToXObject(MoxObj stream, const std::optional<HSFixedMatrix>& matrix = {},
                         const std::optional<HSFixedRect>& box = {}, bool copyFirst = false);
// A stream that draws the form.
MoxObj PKXObjectToStream(MoxObj form, const HSFixedMatrix& matrix = {}, const HSFixedRect& box = kDefaultStreamBox);

// A string of at most that many bytes, else a compressed stream; the null object for no bytes.
MoxObj PIMoxObjStringOrStream(MoxDoc document, std::string_view bytes, std::size_t mostInString);
