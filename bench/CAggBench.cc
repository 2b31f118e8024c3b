// The properties of a comment, as the plug-in keeps them and as plain containers would; a tree as XML gives it.
#include <map>
#include <string>
#include <variant>

#include "bench/Bench.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/CAgg.h"

namespace {

using Variant = std::variant<std::monostate, HSAtom, int32_t, bool, double, std::string, PDColorValue, HSTimeRec,
                             HSFixedRect, HSFixedQuad, std::vector<int>>;
using PlainMap = std::map<HSAtom, Variant>;

constexpr HSTimeRec kTime{2026, 3, 14, 15, 9, 26, 0, 6, 2};
constexpr HSFixedRect kRect{0, 100 * kFixedOne, 200 * kFixedOne, 0};
constexpr PDColorValue kYellow{kColorRGB, {kFixedOne, kFixedOne, 0, 0}};

// One body fills both kinds of container, so the two hold the same 31 properties; the
// measurements' names state that number. Text is the string type that suits the container. The
// casts to HSAtom and int32_t settle which alternative of Variant an assignment means.
template <class Map, class Text>
Map comment() {
  Map map;
  map[type_K] = HSAtom(Highlight_K);
  map[author_K] = Text("Ann Example");
  map[subject_K] = Text("Highlight");
  map[contents_K] = Text("Should this not be the other way round? See page 4.");
  map[name_K] = Text("f81d4fae-7dec-11d0-a765-00a0c91e6bf6");
  map[richContents_K] = Text("<body><p>Should this not be the other way round?</p></body>");
  map[creationDate_K] = kTime;
  map[modDate_K] = kTime;
  map[rect_K] = kRect;
  map[popupRect_K] = kRect;
  map[strokeColor_K] = kYellow;
  map[fillColor_K] = kYellow;
  map[page_K] = int32_t(4);
  map[seqNum_K] = int32_t(17);
  map[rotate_K] = int32_t(0);
  map[refType_K] = int32_t(0);
  map[opacity_K] = 0.5;
  map[width_K] = 1.0;
  map[borderEffectIntensity_K] = 0.0;
  map[style_K] = HSAtom(Solid_K);
  map[intent_K] = HSAtom(kNoAtom);
  map[state_K] = HSAtom(None_K);
  map[stateModel_K] = HSAtom(Marked_K);
  map[hidden_K] = false;
  map[print_K] = true;
  map[locked_K] = false;
  map[readOnly_K] = false;
  map[noView_K] = false;
  map[toggleNoView_K] = false;
  map[lockContents_K] = false;
  map[popupOpen_K] = true;
  return map;
}

// The map is not const because operator[] of std::map may insert. All five keys are set by
// comment(), so here nothing is added and the size stays the same between runs.
template <class Map>
void lookUp(Map& map) {
  for (HSAtom key : {HSAtom(author_K), HSAtom(rect_K), HSAtom(page_K), HSAtom(opacity_K), HSAtom(hidden_K)}) {
    bench::keep(map[key]);
  }
}

// Each element has ten nodes: its map, its name, a map of two attributes, a vector of two children with text.
CAgg tree(int elements) {
  CAgg result;
  for (int i = 0; i < elements; i++) {
    // Indexing creates what is missing, so the list of children grows by one with each pass. The
    // reference is used within its own pass and not kept while the list grows.
    CAgg& element = result["children"][i];
    element["name"] = "item";
    element["attr"]["id"] = i;
    element["attr"]["lang"] = "en";
    element["children"][0]["text"] = "Some text of the element";
    element["children"][1]["text"] = "and some more";
  }
  return result;
}

// What a run builds or copies is a temporary, so its destruction is part of the time. The copied
// values are captured in lambdas that are not mutable and are therefore const: they are copied,
// not moved from, and serve every run. For the comparison two equal trees are built separately; no
// difference ends it early, and it has to go through all 10,000 elements. The root and its list
// come on top of the 100,000 nodes.
const bench::Measurement all[] = {
    {"31 properties: build, CAgg", [] { return [] { bench::keep(comment<CAgg, CEStr>()); }; }},
    {"31 properties: build, std::map of std::variant",
     [] { return [] { bench::keep(comment<PlainMap, std::string>()); }; }},
    {"31 properties: copy, CAgg", [] { return [value = comment<CAgg, CEStr>()] { bench::keep(CAgg(value)); }; }},
    {"31 properties: copy, std::map of std::variant",
     [] { return [value = comment<PlainMap, std::string>()] { bench::keep(PlainMap(value)); }; }},
    {"31 properties: look up 5, CAgg", [] { return [value = comment<CAgg, CEStr>()]() mutable { lookUp(value); }; }},
    {"31 properties: look up 5, std::map of std::variant",
     [] { return [value = comment<PlainMap, std::string>()]() mutable { lookUp(value); }; }},
    {"Tree of 100,000 nodes: build", [] { return [] { bench::keep(tree(10'000)); }; }},
    {"Tree of 100,000 nodes: copy", [] { return [value = tree(10'000)] { bench::keep(CAgg(value)); }; }},
    {"Tree of 100,000 nodes: compare", [] { return [a = tree(10'000), b = tree(10'000)] { bench::keep(a == b); }; }},
};

}  // namespace
