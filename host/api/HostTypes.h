// The values that cross the border between host and plug-in: handles, numbers, geometry, time.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>

// --- Handles -----------------------------------------------------------------------------------
// Documents, pages, objects and annotations are named by an index and a generation, never by a
// pointer, so that the host notices a stale one. Null is all zero. Eight bytes, passed by value.
template <class Tag>
struct HostHandle {
  uint32_t index = 0;
  uint32_t generation = 0;

  explicit operator bool() const { return index != 0 || generation != 0; }
  friend auto operator<=>(const HostHandle&, const HostHandle&) = default;
};

template <class Tag>
struct std::hash<HostHandle<Tag>> {
  size_t operator()(const HostHandle<Tag>& handle) const noexcept {
    return std::hash<uint64_t>()(uint64_t(handle.generation) << 32 | handle.index);
  }
};

using MoxObj = HostHandle<struct MoxObjTag>;          // one PDF object
using MoxDoc = HostHandle<struct MoxDocTag>;          // the object store that objects live in
using PDDoc = HostHandle<struct PDDocTag>;            // a PDF document
using PDPage = HostHandle<struct PDPageTag>;          // a counted reference to one of its pages
using PDAnnot = HostHandle<struct PDAnnotTag>;        // one annotation
using PDFont = HostHandle<struct PDFontTag>;          // a font dictionary, ready to measure with
using HVDoc = HostHandle<struct HVDocTag>;            // a document as the viewer shows it
using HVPageView = HostHandle<struct HVPageViewTag>;  // the area that shows its pages

// --- Opaque records of the host ----------------------------------------------------------------
using HSText = struct HSTextRec*;        // a text in any language
using HSCabinet = struct HSCabinetRec*;  // an ordered, typed map
using HSStream = struct HSStreamRec*;
using HSFile = struct HSFileRec*;              // an open file
using HSPath = struct HSPathRec*;              // a path in a file system; can hold a plain number
using HSFileSystem = struct HSFileSystemRec*;  // a file system; for registered ones, their record
using HSExtension = struct HSExtensionRec*;    // a loaded plug-in
using HVIconBundle = struct HVIconBundleRec*;  // the pictures of a button or menu item
using HSEncoding = const char*;                // "PDFDocEncoding", "Shift-JIS", "UTF-8"; compared by content

// --- Atoms -------------------------------------------------------------------------------------
using HSAtom = uint16_t;
inline constexpr HSAtom kNoAtom = 0xFFFF;  // none, or the end of a list

// --- Fixed-point numbers and geometry ----------------------------------------------------------
using HSFixed = int32_t;  // 16.16
inline constexpr HSFixed kFixedOne = 0x10000;

struct HSFixedPoint {
  HSFixed h = 0, v = 0;
  friend bool operator==(const HSFixedPoint&, const HSFixedPoint&) = default;
};
struct HSFixedRect {  // user space: top is the larger number
  HSFixed left = 0, top = 0, right = 0, bottom = 0;
  friend bool operator==(const HSFixedRect&, const HSFixedRect&) = default;
};
struct HSFixedQuad {
  HSFixedPoint topLeft, topRight, bottomLeft, bottomRight;
  friend bool operator==(const HSFixedQuad&, const HSFixedQuad&) = default;
};
struct HSFixedMatrix {  // h' = a h + c v + this.h;  v' = b h + d v + this.v
  HSFixed a = kFixedOne, b = 0, c = 0, d = kFixedOne, h = 0, v = 0;
  friend bool operator==(const HSFixedMatrix&, const HSFixedMatrix&) = default;
};
struct HVRect {  // device units: y grows downwards
  int32_t left = 0, top = 0, right = 0, bottom = 0;
  friend bool operator==(const HVRect&, const HVRect&) = default;
};

// --- Colour and time ---------------------------------------------------------------------------
enum PDColorSpace : int8_t { kColorGray = 0, kColorRGB = 1, kColorCMYK = 2, kColorNone = 127 };
struct PDColorValue {
  int8_t space = kColorNone;
  HSFixed value[4] = {0, 0, 0, 0};
};

struct HSTimeRec {  // fields may be -1 for "not known"
  int16_t year, month, date, hour, minute, second, millisecond;
  int16_t day;        // 0 is Sunday
  int16_t gmtOffset;  // in half hours
};

// --- Errors ------------------------------------------------------------------------------------
// Severity in the top four bits, system in bits 16 to 23, number in the low 16 bits.
inline constexpr int32_t kErrorGeneric = 1;
inline constexpr int32_t kErrorNoMemory = 2;
inline constexpr int32_t kErrorBadState = 0x40000001;
inline constexpr int32_t kErrorBadParameter = 0x40000003;
inline constexpr int32_t kErrorDocumentGone = 0x300A0014;
