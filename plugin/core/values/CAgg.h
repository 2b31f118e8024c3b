// One value of any kind: what the subsystems hand to each other.
//
// Parameters of annotations, preferences, XML trees, feed items and script values are all CAgg trees.
// A value owns what is in it, and copying it copies the whole tree. Who needs a certain kind asks for
// it: the value becomes that kind where it stands. Nothing fails: what has no such form becomes the
// kind's default (0, false, an empty text, an empty map).
//
//   CAgg params;
//   params[author_K] = "Ann";
//   params[opacity_K] = 0.5;
//   params[quads_K][0] = HSFixedQuad{...};
//   for (auto& [key, value] : params.toHSAtomMap()) ...
//   int32_t pageNumber = params[page_K].toHSInt32();
//
//   CAgg request = CAgg::Map{{"verb", "GET"}, {"tries", 3}, {"hosts", CAgg::Vector{"a", "b"}}};
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <memory>
#include <utility>
#include <variant>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/api/PDModel.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/CMoxObjShadow.h"

class CLazyAtom;

class CAgg {
 public:
  enum CAggType : int32_t {
    kVoid = 0,
    kMoxObj = 1,
    kMoxDoc = 2,
    kPDAnnot = 3,
    kPDPage = 4,
    kPDDoc = 5,
    kCHSText = 6,
    kEStr = 7,
    kHSAtom = 8,
    kHSInt32 = 9,
    kHSBool = 10,
    kDouble = 11,
    kPDColorValueRec = 12,
    kHSTimeRec = 13,
    kFixedRect = 14,
    kFixedPoint = 15,
    kFixedQuad = 16,
    kFixedMatrix = 17,
    kCMoxObjShadow = 18,
    kMap = 19,
    kHSAtomMap = 20,
    kVector = 21,
    kHSStm = 22,
    kHVIcon = 23,
    kPDTextSelectRangeRec = 24,
    kCFPRect = 25,
  };

  // How deep containers may lie in each other. Trees of any depth are copied, compared and destroyed; what reads
  // them from files or from the net refuses deeper ones, and what writes them leaves the rest out.
  static constexpr int kDeepest = 250;

  // References into a map stay good while its other entries come and go; those into a vector, until it grows.
  using Map = std::map<CEStr, CAgg, CEStrLessNumbersFirst>;
  using HSAtomMap = std::map<HSAtom, CAgg>;
  using Vector = std::vector<CAgg>;

  // Several kinds, in no order: {CAgg::kHSInt32, CAgg::kEStr}.
  class Kinds {
   public:
    constexpr Kinds(CAggType kind) : bits_(1u << kind) {}
    constexpr Kinds(std::initializer_list<CAggType> kinds) {
      for (CAggType kind : kinds) bits_ |= 1u << kind;
    }
    constexpr bool has(CAggType kind) const { return bits_ >> kind & 1; }
    constexpr Kinds operator~() const { return Kinds(~bits_); }
    constexpr bool operator==(const Kinds&) const = default;

   private:
    constexpr explicit Kinds(uint32_t bits) : bits_(bits) {}
    uint32_t bits_ = 0;
  };

  // --- Making one ------------------------------------------------------------------------------
  CAgg() = default;  // void
  CAgg(MoxObj object) : value_(std::in_place_index<kMoxObj>, object) {}
  CAgg(MoxDoc document) : value_(std::in_place_index<kMoxDoc>, document) {}
  CAgg(PDAnnot annotation) : value_(std::in_place_index<kPDAnnot>, annotation) {}
  CAgg(PDPage page) : value_(std::in_place_index<kPDPage>, page) {}  // with a reference of its own on the page
  CAgg(PDDoc document) : value_(std::in_place_index<kPDDoc>, document) {}
  CAgg(CHSText text) : value_(std::in_place_index<kCHSText>, std::move(text)) {}
  template <std::convertible_to<CEStr> Text>  // a literal, a std::string ...
  CAgg(Text&& text) : value_(std::in_place_index<kEStr>, std::forward<Text>(text)) {}
  CAgg(HSAtom atom) : value_(std::in_place_index<kHSAtom>, atom) {}
  CAgg(const CLazyAtom& atom);
  CAgg(int32_t number) : value_(std::in_place_index<kHSInt32>, number) {}
  CAgg(bool value) : value_(std::in_place_index<kHSBool>, value) {}
  CAgg(double number) : value_(std::in_place_index<kDouble>, number) {}
  CAgg(const PDColorValue& color) : value_(std::in_place_index<kPDColorValueRec>, color) {}
  CAgg(const HSTimeRec& time) : value_(std::in_place_index<kHSTimeRec>, time) {}
  CAgg(const HSFixedRect& rect) : value_(std::in_place_index<kFixedRect>, rect) {}
  CAgg(const HSFixedPoint& point) : value_(std::in_place_index<kFixedPoint>, point) {}
  CAgg(const HSFixedQuad& quad) : value_(std::in_place_index<kFixedQuad>, quad) {}
  CAgg(const HSFixedMatrix& matrix) : value_(std::in_place_index<kFixedMatrix>, matrix) {}
  CAgg(CMoxObjShadow shadow) : value_(std::in_place_index<kCMoxObjShadow>, std::move(shadow)) {}
  CAgg(Map entries) : value_(std::in_place_index<kMap>, std::move(entries)) {}
  CAgg(HSAtomMap entries) : value_(std::in_place_index<kHSAtomMap>, std::move(entries)) {}
  CAgg(Vector elements) : value_(std::in_place_index<kVector>, std::move(elements)) {}
  template <class Element>
  CAgg(const std::vector<Element>& elements) : CAgg(Vector(elements.begin(), elements.end())) {}
  // With `close` the stream is closed when the last copy of the value goes; else it belongs to somebody else.
  CAgg(HSStream stream, bool close);
  CAgg(HVIconBundle icon) : value_(std::in_place_index<kHVIcon>, icon) {}
  CAgg(const PDTextSelectRange& range) : value_(std::in_place_index<kPDTextSelectRangeRec>, range) {}
  CAgg(const CFPRect& rect) : value_(std::in_place_index<kCFPRect>, rect) {}

  // Other numbers say what they mean: int32_t(size), double(seconds). Other pointers are no values.
  template <std::integral Number>
  CAgg(Number) = delete;
  template <class Any>
  requires(!std::convertible_to<Any*, CEStr>) CAgg(Any*)
  = delete;
  CAgg(std::nullptr_t) = delete;

  // Defined in the source file, or nearly every file of the plug-in would compile them for all kinds.
  CAgg(const CAgg& other);
  CAgg(CAgg&& other) noexcept;
  CAgg& operator=(const CAgg& other);
  CAgg& operator=(CAgg&& other) noexcept;
  ~CAgg();

  // Equal kinds with equal content: the integer 1 is not the double 1.0. Objects are the same object.
  friend bool operator==(const CAgg& a, const CAgg& b);

  CAggType getType() const { return CAggType(value_.index()); }

  // --- The value as a certain kind ---------------------------------------------------------------
  // Converts the value in place and answers a reference to what it holds, to read or to assign. Of a
  // constant or a passing value they answer a converted copy.
  //
  // With a target document, the PDF object lies there, copied if need be. A plain value needs a target to become an
  // object; without one it gives the null object.
  MoxObj& toMoxObj(MoxDoc target = {}) & { return to<kMoxObj>(target); }
  MoxObj toMoxObj(MoxDoc target = {}) const& { return copyTo<kMoxObj>(target); }
  CMoxObjShadow& toCMoxObjShadow(MoxDoc target = {}) & { return to<kCMoxObjShadow>(target); }
  CMoxObjShadow toCMoxObjShadow(MoxDoc target = {}) const& { return copyTo<kCMoxObjShadow>(target); }
  MoxDoc& toMoxDoc() & { return to<kMoxDoc>(); }
  MoxDoc toMoxDoc() const& { return copyTo<kMoxDoc>(); }
  PDAnnot& toPDAnnot() & { return to<kPDAnnot>(); }
  PDAnnot toPDAnnot() const& { return copyTo<kPDAnnot>(); }
  PDPage toPDPage() & { return to<kPDPage>().get(); }  // the value keeps the reference on the page
  PDDoc& toPDDoc() & { return to<kPDDoc>(); }
  PDDoc toPDDoc() const& { return copyTo<kPDDoc>(); }
  CHSText& toCHSText() & { return to<kCHSText>(); }
  CHSText toCHSText() const& { return copyTo<kCHSText>(); }
  CEStr& toEStr() & { return to<kEStr>(); }
  CEStr toEStr() const& { return copyTo<kEStr>(); }
  HSAtom& toHSAtom() & { return to<kHSAtom>(); }
  HSAtom toHSAtom() const& { return copyTo<kHSAtom>(); }
  int32_t& toHSInt32() & { return to<kHSInt32>(); }
  int32_t toHSInt32() const& { return copyTo<kHSInt32>(); }
  bool& toHSBool() & { return to<kHSBool>(); }
  bool toHSBool() const& { return copyTo<kHSBool>(); }
  double& todouble() & { return to<kDouble>(); }
  double todouble() const& { return copyTo<kDouble>(); }
  PDColorValue& toPDColorValueRec() & { return to<kPDColorValueRec>(); }
  PDColorValue toPDColorValueRec() const& { return copyTo<kPDColorValueRec>(); }
  HSTimeRec& toHSTimeRec() & { return to<kHSTimeRec>(); }
  HSTimeRec toHSTimeRec() const& { return copyTo<kHSTimeRec>(); }
  HSFixedRect& toFixedRect() & { return to<kFixedRect>(); }
  HSFixedRect toFixedRect() const& { return copyTo<kFixedRect>(); }
  HSFixedPoint& toFixedPoint() & { return to<kFixedPoint>(); }
  HSFixedPoint toFixedPoint() const& { return copyTo<kFixedPoint>(); }
  HSFixedQuad& toFixedQuad() & { return to<kFixedQuad>(); }
  HSFixedQuad toFixedQuad() const& { return copyTo<kFixedQuad>(); }
  HSFixedMatrix& toFixedMatrix() & { return to<kFixedMatrix>(); }
  HSFixedMatrix toFixedMatrix() const& { return copyTo<kFixedMatrix>(); }
  PDTextSelectRange& toPDTextSelectRangeRec() & { return to<kPDTextSelectRangeRec>(); }
  PDTextSelectRange toPDTextSelectRangeRec() const& { return copyTo<kPDTextSelectRangeRec>(); }
  CFPRect& toCFPRect() & { return to<kCFPRect>(); }
  CFPRect toCFPRect() const& { return copyTo<kCFPRect>(); }
  HVIconBundle& toHVIcon() & { return to<kHVIcon>(); }
  HVIconBundle toHVIcon() const& { return copyTo<kHVIcon>(); }
  HSStream toHSStm() & { return to<kHSStm>()->stream; }  // null when there is none

  Map& toMap() & { return to<kMap>(); }
  HSAtomMap& toHSAtomMap() & { return to<kHSAtomMap>(); }
  Vector& toVector() & { return to<kVector>(); }
  // The same with every value or element converted to one of the kinds.
  Map& toMapOf(Kinds kinds) &;
  HSAtomMap& toHSAtomMapOf(Kinds kinds) &;
  Vector& toVectorOf(Kinds kinds) &;

  // What the value holds, or null when it is of another kind. Converts nothing:
  //   if (const CAgg::Map* entries = value.getIf<CAgg::kMap>()) ...
  template <CAggType Kind>
  auto* getIf() {
    return std::get_if<Kind>(&value_);
  }
  template <CAggType Kind>
  const auto* getIf() const {
    return std::get_if<Kind>(&value_);
  }

  // A value of one of the kinds stays as it is. Any other becomes the one that suits it best, whatever their order.
  void convert(Kinds kinds);
  // A value of one of the kinds becomes whatever else suits it best.
  void convertAway(Kinds kinds);
  // Cuts every tie to open documents and streams, at any depth: objects become shadows, streams texts.
  // Annotations, pages and documents stay as they are.
  void makeIndependent();

  // --- Entries and elements ----------------------------------------------------------------------
  // A missing entry is made, as a void value. Both kinds of map take both kinds of key; any other value
  // becomes a map first, or a vector for a number. A number that no vector can have names a void value that
  // is not kept.
  CAgg& operator[](HSAtom key);
  CAgg& operator[](const CEStr& key);
  template <std::convertible_to<CEStr> Key>
  CAgg& operator[](const Key& key) {
    return (*this)[CEStr(key)];
  }
  template <std::integral Index>
  CAgg& operator[](Index index) {
    return element(std::in_range<int32_t>(index) ? int32_t(index) : -1);
  }

  // These make nothing: a missing entry reads as a void value.
  const CAgg& operator[](HSAtom key) const;
  const CAgg& operator[](const CEStr& key) const;
  template <std::convertible_to<CEStr> Key>
  const CAgg& operator[](const Key& key) const {
    return (*this)[CEStr(key)];
  }
  template <std::integral Index>
  const CAgg& operator[](Index index) const {
    return element(std::in_range<int32_t>(index) ? int32_t(index) : -1);
  }

  bool has(HSAtom key) const { return find(key) != nullptr; }
  bool has(const CEStr& key) const { return find(key) != nullptr; }
  bool hasSameValue(HSAtom key, const CAgg& value) const;
  void remove(HSAtom key);             // makes it an atom-keyed map
  void remove(const CEStr& key);       // makes it a string-keyed map
  bool isCollectionTypeEmpty() const;  // a map without entries; an empty vector is none

  // --- Two maps ------------------------------------------------------------------------------------
  // This value becomes the same kind of map as the other: a string-keyed one when the other is none. With
  // `nested`, a map within both maps is treated in the same way; else it is replaced, or compared, as a whole.
  void combine(CAgg other, bool nested);     // takes over all entries of the other
  void intersect(CAgg other);                // keeps only the entries that the other has too
  void difference(CAgg other, bool nested);  // keeps only the entries that the other has not

  // --- Regrouping ------------------------------------------------------------------------------------
  Vector& map2VectorPERLStyle();  // key, value, key, value ...
  Map& vector2MapPERLStyle();
  HSAtomMap& vector2HSAtomMapPERLStyle();
  Vector& splitVector(int32_t size);  // into vectors of that size; the last may be shorter
  Vector& joinVector();               // the elements of all elements

 private:
  // One reference on a page.
  class PageReference {
   public:
    explicit PageReference(PDPage page);
    PageReference(const PageReference& other) : PageReference(other.page_) {}
    PageReference(PageReference&& other) noexcept : page_(std::exchange(other.page_, {})) {}
    PageReference& operator=(PageReference other) noexcept {
      std::swap(page_, other.page_);
      return *this;
    }
    ~PageReference();
    PDPage get() const { return page_; }
    bool operator==(const PageReference& other) const;

   private:
    PDPage page_;
  };

  // Shared by all copies of a value, so that the stream is closed once.
  struct StreamHolder {
    HSStream stream;
    bool close;
    StreamHolder(HSStream stream, bool close) : stream(stream), close(close) {}
    StreamHolder(const StreamHolder&) = delete;
    StreamHolder& operator=(const StreamHolder&) = delete;
    ~StreamHolder();
    friend bool operator==(const StreamHolder& a, const StreamHolder& b) { return a.stream == b.stream; }
  };

  // The kinds stand in the order of CAggType.
  using Value = std::variant<std::monostate, MoxObj, MoxDoc, PDAnnot, PageReference, PDDoc, CHSText, CEStr, HSAtom,
                             int32_t, bool, double, PDColorValue, HSTimeRec, HSFixedRect, HSFixedPoint, HSFixedQuad,
                             HSFixedMatrix, CMoxObjShadow, Map, HSAtomMap, Vector, std::shared_ptr<StreamHolder>,
                             HVIconBundle, PDTextSelectRange, CFPRect>;
  template <CAggType Kind>
  using Held = std::variant_alternative_t<Kind, Value>;

  bool isContainer() const { return getType() >= kMap && getType() <= kVector; }
  bool holdsSame(const CAgg& other) const;
  void copyContainer(const CAgg& source);
  void clear() noexcept;
  void convert(Kinds kinds, MoxDoc target);

  template <CAggType Kind>
  Held<Kind>& to(MoxDoc target = {}) {
    if (getType() != Kind || target) convert(Kind, target);
    return *getIf<Kind>();
  }
  template <CAggType Kind>
  Held<Kind> copyTo(MoxDoc target = {}) const {
    CAgg copy(*this);
    return std::move(copy.to<Kind>(target));
  }

  const CAgg* find(HSAtom key) const;
  const CAgg* find(const CEStr& key) const;
  CAgg& element(int32_t index);
  const CAgg& element(int32_t index) const;

  Value value_;
};
