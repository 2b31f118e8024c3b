// What the content of CLayout refers to, and the forms and page contents that come of it.
#include <algorithm>
#include <map>
#include <ranges>
#include <string>
#include <tuple>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/layout/Patterns.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/appearance/objects/PKStream.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/richtext/fonts/FontStore.h"

namespace {

// Keeps the list of what the content names, and turns content and list into a form or into
// contents of a page. Drawing methods write a name into the content, and createResources later
// puts the object under the same name into the resources, so both have to agree. Parts that are
// equal in many forms are shared within a document. The opacity methods build on this: one draws a
// form inside new layouts, and the other finds its way back by the names and the content that
// these wrote.
constinit const CLazyAtom AIS_K{"AIS"};
constinit const CLazyAtom BM_K{"BM"};
constinit const CLazyAtom ca_K{"ca"};
constinit const CLazyAtom K_K{"K"};
constinit const CLazyAtom Transparency_K{"Transparency"};

constinit const CLazyAtom MWFOForm_K("MWFOForm"), Properties_K("Properties");

HSAtom numberedName(std::string prefix, std::size_t number) {
  return Core::atomFromText((prefix += std::to_string(number)).c_str());
}

// The object of the resource itself, or what the document has under its name.
MoxObj objectOf(const CLayout::ResourceRec& resource, MoxDoc document) {
  if (resource.object) return resource.object;
  // Fonts and patterns may be listed by name alone; the store of the document then finds or makes
  // them. Other kinds need an object of their own.
  if (resource.kind == Font_K) return FontGetOrNew(FontGetDefaultStore(document), resource.name);
  if (resource.kind == Pattern_K) return PatternGetOrNew(FontGetDefaultStore(document), resource.name);
  return MoxObj();
}

// Equal parts of the resources of a document are one object: most forms have the same. It is known by what it says when
// it is made, and nobody writes into it afterwards.
using Part = std::tuple<HSAtom, HSAtom, HSFixed, HSFixed>;

MoxObj sharedPart(MoxDoc document, const Part& part, MoxType type, const auto& make) {
  constexpr std::size_t kMostDocuments = 16;
  // Each caller passes a lambda of its own type, so each has its own copy of this function and of
  // this map. That is why plainResources can call procedureSet while its own entry is being made.
  // The limit on documents holds for each map by itself.
  static std::map<MoxDoc, std::map<Part, MoxObj>> known;
  if (known.size() >= kMostDocuments && !known.contains(document))
    known.erase(known.begin());  // the one that was opened first
  MoxObj& object = known[document][part];
  // A new entry holds a null object and fails this test, so it is made here. An object that no
  // longer has the expected type is replaced in the same way.
  if (Mox::objectType(object) != type) object = make();
  return object;
}

MoxObj procedureSet(MoxDoc document, bool hasText) {
  // The second atom tells the two sets apart, one with Text and one without.
  return sharedPart(document, {ProcSet_K, hasText ? HSAtom(Text_K) : kNoAtom, 0, 0}, kMoxArray, [&] {
    const MoxObj procedures = Mox::newArray(document, true, 2);
    Mox::putElement(procedures, 0, Mox::newName(document, false, PDF_K));
    if (hasText) Mox::putElement(procedures, 1, Mox::newName(document, false, Text_K));
    return procedures;
  });
}

// What a form has that refers to nothing.
MoxObj plainResources(MoxDoc document) {
  return sharedPart(document, {Resources_K, kNoAtom, 0, 0}, kMoxDictionary, [&] {
    const MoxObj resources = Mox::newDictionary(document, true, 1);
    Mox::putEntry(resources, ProcSet_K, procedureSet(document, false));
    return resources;
  });
}

MoxObj graphicsState(MoxDoc document, HSAtom blendMode, HSFixed fill, HSFixed stroke) {
  // All three values are part of the key, so states that differ in any of them get objects of
  // their own. A negative opacity or kNoAtom means that the entry is left out.
  return sharedPart(document, {ExtGState_K, blendMode, fill, stroke}, kMoxDictionary, [&] {
    const MoxObj state = Mox::newDictionary(document, true, 5);
    PIMoxPutName(state, Type_K, ExtGState_K);
    PIMoxPutBoolean(state, AIS_K, false);
    if (blendMode != kNoAtom) PIMoxPutName(state, BM_K, blendMode);
    if (fill >= 0) Mox::putEntry(state, ca_K, Mox::newFixed(document, false, fill));
    if (stroke >= 0) Mox::putEntry(state, CA_K, Mox::newFixed(document, false, stroke));
    return state;
  });
}

// Turns the form about its middle, and puts the lower left corner to the origin.
HSFixedMatrix matrixOfForm(const HSFixedRect& box, int16_t rotation) {
  HSFixedMatrix matrix;
  if (rotation != 0) {
    HSFixedPoint middle = HFFixedRectGetMidPoint(box);
    HFFixedMatrixTranslate(matrix, -middle.h, -middle.v);
    HFFixedMatrixRotate(matrix, rotation);
    // A box from 0,0 to 100,40 has its middle at 50,20. After a quarter turn it is 40 wide and 100
    // high, and its middle has to go to 20,50 for the corner to be at 0,0 again.
    if (rotation % 180 != 0) std::swap(middle.h, middle.v);  // width and height have changed places
    HFFixedMatrixTranslate(matrix, middle.h, middle.v);
  }
  HFFixedMatrixTranslate(matrix, HFFixedDifference(0, box.left), HFFixedDifference(0, box.bottom));
  return matrix;
}

// Ends the search in maybeUnwrapFromOpacity even if forms draw each other in a circle.
constexpr int kDeepestWrapping = 10000;

// The null object when the form has none of that name.
MoxObj drawnForm(MoxObj form, HSAtom name) {
  const MoxObj resources = Mox::entryValue(Mox::streamDictionary(form), Resources_K);
  const MoxObj drawn = Mox::entryValue(Mox::entryValue(resources, XObject_K), name);
  return Mox::objectType(drawn) == kMoxStream ? drawn : MoxObj();
}

// Whether the form only draws another one, as the group of maybeWrapForOpacity does. One that was turned does more.
bool onlyDrawsForm(MoxObj form) {
  const HSFixedMatrix matrix = PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K);
  // The shift in the matrix is not looked at, since createStream writes one for any box that does
  // not start at the origin. The text has to be exactly what doForm writes for Form_K; if names or
  // operators were written differently, groups would no longer be recognised. The stream is read
  // last, after the cheaper tests.
  return matrix.a == kFixedOne && matrix.b == 0 && matrix.c == 0 && matrix.d == kFixedOne && drawnForm(form, Form_K) &&
         HostStream(Mox::openStream(form, kMoxStreamDecoded)).readToEnd() == "/Form Do\n";
}

}  // namespace

// --- What the content refers to ----------------------------------------------------------------------

void CLayout::addResource(HSAtom kind, HSAtom name, HSAtom alias, MoxObj object) {
  // Kind, name and alias together identify a resource. If they are there already, the object
  // passed now is ignored and the first one stays.
  const bool isThere = std::ranges::any_of(
      resources_, [=](const ResourceRec& r) { return r.kind == kind && r.name == name && r.alias == alias; });
  if (!isThere) resources_.push_back({kind, name, alias, object});
}

HSAtom CLayout::generateResourceName(HSAtom kind, const char* prefix) const {
  // The number is the count of resources of this kind, so after two XObjects the next name ends in
  // 2. Asking twice without adding one in between gives the same name.
  return numberedName(prefix, std::size_t(std::ranges::count(resources_, kind, &ResourceRec::kind)));
}

void CLayout::createResources(MoxDoc document, MoxObj resources) {
  const std::vector<ResourceRec>& list = getResourceList();
  const bool hasText = std::ranges::find(list, HSAtom(Font_K), &ResourceRec::kind) != list.end();
  Mox::putEntry(resources, ProcSet_K, procedureSet(document, hasText));

  for (const ResourceRec& resource : std::views::reverse(list)) {  // the first one of a name stays
    MoxObj object = objectOf(resource, document);
    // An object of another document cannot be referred to from here, so a copy goes in.
    if (Mox::documentOfObject(object) != document) object = Mox::copyObject(object, document, true);
    // The alias, where there is one, is the name that the content uses.
    const HSAtom key = resource.alias == kNoAtom ? resource.name : resource.alias;
    Mox::putEntry(PIMoxDictEnsure(resources, resource.kind), key, object);
  }

  for (std::size_t i = 0; i < opacities_.size(); ++i) {
    const OpacityInfoRec& opacity = opacities_[i];
    // The place in opacities_ makes the name, R0 for the first, so changing the order of the list
    // would change what a name stands for.
    Mox::putEntry(PIMoxDictEnsure(resources, ExtGState_K), numberedName("R", i),
                  graphicsState(document, opacity.blendMode, opacity.fill, opacity.stroke));
  }
}

// --- Drawing with them ---------------------------------------------------------------------------------

void CLayout::doForm(HSAtom name, bool updateBounds) {
  addName(name);
  addOperator("Do");
  if (!updateBounds) return;
  // The resource has to be added before the form is drawn with updateBounds; otherwise the box
  // does not grow.
  const auto drawn =
      std::ranges::find_if(resources_, [name](const ResourceRec& r) { return r.kind == XObject_K && r.name == name; });
  if (drawn == resources_.end()) return;
  guarded([&] {
    if (Mox::objectType(drawn->object) != kMoxStream) return;
    const MoxObj form = Mox::streamDictionary(drawn->object);
    // A stream without a BBox is taken for an image, which PDF draws into the unit square. The box
    // of a form is turned by its own Matrix first, as it is when the form is drawn.
    const bool isImage = !Mox::hasEntry(form, BBox_K);
    const HSFixedRect inside = isImage ? HFFixedRectSet(0, 0, kFixedOne, kFixedOne) : PIMoxGetRect(form, BBox_K);
    const HSFixedMatrix matrix = PIMoxGetMatrix(form, Matrix_K);
    HSFixedRect box;
    HavrSupport::transformRect(&box, &matrix, &inside);
    updateBBox(box.left, box.top, false);
    updateBBox(box.right, box.bottom, false);
  });
}

void CLayout::addMarkedContent(HSAtom tag, MoxObj properties, std::string_view plain, std::string_view described) {
  addName(tag);
  // Without a dictionary only the tag is written, with the operator that takes no properties.
  if (Mox::objectType(properties) != kMoxDictionary) return addOperator(plain);
  const HSAtom name = generateResourceName(Properties_K, "P");
  // The new name goes in as the alias and the resource name stays empty, so createResources files
  // the dictionary under the name written next.
  addResource(Properties_K, kNoAtom, name, properties);
  addName(name);
  addOperator(described);
}

void CLayout::mcPoint(HSAtom tag, MoxObj properties) { addMarkedContent(tag, properties, "MP", "DP"); }

void CLayout::mcSequence(HSAtom tag, MoxObj properties) {
  // No tag means the end of the sequence that was begun last.
  if (tag == kNoAtom) return addOperator("EMC");
  addMarkedContent(tag, properties, "BMC", "BDC");
}

// --- Streams, forms, pages -----------------------------------------------------------------------------

void CLayout::makeTransparencyGroup(bool isolated, bool knockout) {
  isGroup_ = true;
  isolated_ = isolated;
  knockout_ = knockout;
}

MoxObj CLayout::createRawStream(MoxDoc document) const {
  MoxObj stream;
  // Without content, or when making the stream fails, the result is the null object.
  if (!content_.empty()) guarded([&] { stream = MoxStreamNew(document, content_); });
  return stream;
}

MoxObj CLayout::createStream(MoxDoc document, int16_t rotation) {
  const MoxObj stream = createRawStream(document);
  if (!stream) return stream;
  const bool isMade = guarded([&] {
    // When nothing has set a box, the form gets an empty one instead of the marker kNoBox.
    const HSFixedRect box = box_ == kNoBox ? HSFixedRect() : getAdjustedBBox();
    const MoxObj form = PKStreamToXObject(stream, matrixOfForm(box, rotation), box);
    // A form that refers to nothing takes the shared dictionary. Any other gets one of its own,
    // because createResources writes into it and the shared one must stay as it is.
    if (getResourceList().empty() && opacities_.empty()) {
      Mox::putEntry(form, Resources_K, plainResources(document));
    } else {
      createResources(document, PIMoxDictEnsure(form, Resources_K));
    }
    if (!isGroup_) return;
    const MoxObj group = PIMoxDictEnsure(form, Group_K);
    PIMoxPutName(group, S_K, Transparency_K);
    // Both entries are false by default in PDF, so they are written only when true.
    if (isolated_) PIMoxPutBoolean(group, I_K, true);
    if (knockout_) PIMoxPutBoolean(group, K_K, true);
  });
  // When any step fails the caller gets the null object, not a form that is half finished.
  return isMade ? stream : MoxObj();
}

void CLayout::addPageContents(PDPage page) {
  if (content_.empty()) return;
  const MoxDoc document = PDModel::objectStore(PDModel::pageDocument(page));
  const MoxObj resources = Mox::newDictionary(document, false, 4);
  createResources(document, resources);
  PDModel::appendPageContents(page, content_.data(), int32_t(content_.size()), resources);
}

// --- Opacity of a whole form -----------------------------------------------------------------------------

MoxObj CLayout::maybeWrapForOpacity(MoxObj form, HSFixed opacity, HSAtom blendMode) {
  // A negative opacity means none is set, as in graphicsState. A blend mode other than Normal
  // still needs the wrapping, even at full opacity.
  const bool isOpaque = opacity < 0 || opacity >= kFixedOne;
  if (isOpaque && blendMode == Normal_K) return form;
  const MoxDoc document = Mox::documentOfObject(form);
  MoxObj group = form;
  // Opacity acts on a group as a whole. Without one it would act on each object of the form, and
  // overlapping shapes would show through each other.
  if (!Mox::hasEntry(Mox::streamDictionary(form), Group_K)) {
    CLayout layout;
    layout.makeTransparencyGroup(false, false);
    layout.addXObjectResource(Form_K, kNoAtom, form);
    layout.doForm(Form_K, true);
    group = layout.createStream(document);
  }

  CLayout wrapper;
  wrapper.setOpacities(opacity, opacity);
  // Opacity and blend mode are set before the form is drawn, since they act only on what is
  // painted after them.
  wrapper.setBlendMode(blendMode);
  wrapper.addXObjectResource(MWFOForm_K, kNoAtom, group);
  wrapper.doForm(MWFOForm_K, true);
  return wrapper.createStream(document);
}

MoxObj CLayout::maybeUnwrapFromOpacity(MoxObj form) {
  guarded([&] {
    // A form that was never wrapped has nothing under this name and is returned unchanged.
    MoxObj inside = drawnForm(form, MWFOForm_K);
    // Earlier versions put a group round the last one at each change of the opacity.
    for (int depth = 0; inside && depth < kDeepestWrapping; depth++) {
      form = inside;
      // For a form wrapped once, the first round steps to the group, which only draws /Form, and
      // the second to the original. The search stops at the first form that does anything more
      // than draw another.
      inside = onlyDrawsForm(form) ? drawnForm(form, Form_K) : MoxObj();
    }
  });
  return form;
}
