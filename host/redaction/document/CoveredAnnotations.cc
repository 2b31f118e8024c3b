#include "host/redaction/document/CoveredAnnotations.h"

#include <algorithm>
#include <unordered_set>

#include "host/core/Errors.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/pdf/pages/Pages.h"

namespace viewer::content {
namespace {

bool isPopup(const Object& annotation) { return hasName(annotation, "/Subtype", "/Popup"); }

bool isMarkOrItsPopup(const Object& annotation) {
  return isRedactionMark(isPopup(annotation) ? entry(annotation, "/Parent") : annotation);
}

bool belongsToMark(Object annotation) {
  constexpr int kLongestThread = 1000;
  if (isPopup(annotation)) annotation = entry(annotation, "/Parent");
  for (int i = 0; i < kLongestThread && annotation.isDictionary(); ++i, annotation = entry(annotation, "/IRT"))
    if (isRedactionMark(annotation)) return true;
  return false;
}

// An annotation that stays upright on a turned page swings round its upper left corner.
std::optional<Quad> uprightPlaceOf(const Object& annotation, const Object& page) {
  constexpr long long kNoRotate = 16;
  Object flags = entry(annotation, "/F");
  const std::optional<Box> box = Box::of(entry(annotation, "/Rect"));
  if (!box || !flags.isInteger() || !(flags.getIntValue() & kNoRotate)) return std::nullopt;
  Matrix swing = shiftBy({box->left, box->top});
  swing.rotatex90(rotationOf(page));
  return swing * Box{0, -box->height(), box->width(), 0};
}

std::string pathThrough(const std::vector<double>& numbers) {
  std::string path;
  for (size_t i = 0; i + 1 < numbers.size(); i += 2)
    path += pointText({numbers[i], numbers[i + 1]}, 4) + (i ? " l\n" : " m\n");
  return path;
}

// Answers what readers show of an annotation without an appearance: its points, wherever its rectangle is.
std::string usualDrawingOf(const Object& annotation) {
  const auto isOneOf = [&](std::initializer_list<const char*> subtypes) {
    return std::ranges::any_of(subtypes, [&](const char* one) { return hasName(annotation, "/Subtype", one); });
  };
  const bool isLine = isOneOf({"/Ink", "/Line", "/PolyLine"}), isShape = isOneOf({"/Square", "/Circle", "/Polygon"});
  const bool isFilled = !numbersOf(entry(annotation, "/IC")).empty();
  const char* const painter = isLine ? "S\n" : !isShape ? "f\n" : isFilled ? "b\n" : "s\n";
  std::string drawing = numberText(numberEntry(entry(annotation, "/BS"), "/W", 1), 4) + " w\n";
  std::vector<Object> lists = itemsOf(entry(annotation, "/InkList"));
  for (const char* key : {"/Vertices", "/L", "/CL"}) lists.push_back(entry(annotation, key));
  for (const Object& list : lists) drawing += pathThrough(numbersOf(list)) + (isLine || isShape ? painter : "S\n");
  const std::vector<double> quads = numbersOf(entry(annotation, "/QuadPoints"));
  for (size_t i = 0; i + 8 <= quads.size(); i += 8) {
    Box box;
    for (size_t corner = i; corner < i + 8; corner += 2) box.add(Point{quads[corner], quads[corner + 1]});
    drawing +=
        pathThrough({box.left, box.bottom, box.right, box.bottom, box.right, box.top, box.left, box.top}) + "f\n";
  }
  if (const auto box = Box::of(entry(annotation, "/Rect"));
      box && quads.empty() && !isOneOf({"/Ink", "/Line", "/PolyLine", "/Polygon"}))
    drawing +=
        pathThrough({box->left, box->bottom, box->right, box->bottom, box->right, box->top, box->left, box->top}) +
        painter;
  return drawing;
}

// For a mark on text, answers the middle half of each quadrilateral's height. Some programs write the corners row by
// row, others round the outline. There are none for other comments.
std::vector<Quad> markedLinesOf(const Object& annotation) {
  const auto isOne = [&](const char* subtype) { return hasName(annotation, "/Subtype", subtype); };
  if (!isOne("/Highlight") && !isOne("/Underline") && !isOne("/StrikeOut") && !isOne("/Squiggly")) return {};
  const std::vector<double> numbers = numbersOf(entry(annotation, "/QuadPoints"));
  std::vector<Quad> lines;
  for (size_t i = 0; i + 8 <= numbers.size(); i += 8) {
    const auto corner = [&](size_t which) { return Point{numbers[i + 2 * which], numbers[i + 2 * which + 1]}; };
    const Point begin = corner(0), end = corner(1);
    const bool isByRows = dot(end - begin, corner(3) - corner(2)) > 0;
    const Point across = corner(isByRows ? 2 : 3) - begin, acrossAtEnd = corner(isByRows ? 3 : 2) - end;
    lines.push_back({begin + 0.25 * across, end + 0.25 * acrossAtEnd, end + 0.75 * acrossAtEnd, begin + 0.75 * across});
  }
  return lines;
}

// The content that draws the appearance in its place, where it is "/It".
std::string placingOf(const Object& appearance, const Box& rect) {
  const Box box = Box::around(matrixOf(entry(appearance, "/Matrix")) *
                              Box::of(entry(appearance, "/BBox")).value_or(Box{0, 0, 1, 1}));
  const auto scale = [](double wanted, double given) { return given > 0 ? wanted / given : 1; };
  const Matrix toPage = shiftBy({rect.left, rect.bottom}) *
                        Matrix(scale(rect.width(), box.width()), 0, 0, scale(rect.height(), box.height()), 0, 0) *
                        shiftBy({-box.left, -box.bottom});
  return matrixText(toPage, 6) + " cm /It Do";
}

// Answers the box without the edge that marks of the same size leave uncovered.
Box coreOf(const Box& box) {
  constexpr double kEdge = 2;
  return box.grown(-std::min({kEdge, box.width() / 3, box.height() / 3}));
}

bool isCovered(const Object& annotation, const MarkedPage& page, Regions& regions, QPDF& pdf, Effort& effort) {
  // A pop-up is a window that may stand anywhere: its words lie where its comment does.
  if (belongsToMark(annotation) || (isPopup(annotation) && entry(annotation, "/Parent").isDictionary())) return false;
  if (const auto place = uprightPlaceOf(annotation, page.object); place && regions.take(*place)) return true;
  const std::optional<Box> rect = Box::of(entry(annotation, "/Rect"));
  // The value of a field may show less than it holds.
  if (rect && hasName(annotation, "/Subtype", "/Widget") && regions.cover(coreOf(*rect).corners()))
    return regions.take(rect->corners());
  // A field that readers draw may have its value anywhere in its box, and a link is all of it.
  const bool isWhole =
      hasName(annotation, "/Subtype", "/Link") || isDrawnFromValue(annotation, entry(pdf.getRoot(), "/AcroForm"));
  // A line under a word lies in its edge or below it, and its note speaks of the word.
  bool isOnCoveredText = false;
  for (const Quad& line : markedLinesOf(annotation)) isOnCoveredText |= regions.take(line);
  if (isOnCoveredText) return true;
  const std::vector<Object> appearances = isWhole || !rect ? std::vector<Object>() : appearancesOf(annotation);
  const auto isPaintedInto = [&](Regions& some) {
    return std::ranges::any_of(appearances, [&](const Object& one) {
      const Object resources = Object::newDictionary({{"/XObject", Object::newDictionary({{"/It", one}})}});
      return paintsInto(some, placingOf(one, *rect), resources, pdf, effort);
    });
  };
  if (!appearances.empty() && !regions.near(*rect).empty() && isPaintedInto(regions)) return true;
  const std::string usualDrawing = usualDrawingOf(annotation);
  const auto isUsuallyIn = [&](Regions& some) {
    return paintsInto(some, usualDrawing, Object::newDictionary(), pdf, effort);
  };
  if (appearances.empty()) return isUsuallyIn(regions);
  // An appearance that draws nothing anywhere says nothing about the place of a comment.
  Regions unnoted = regions, everywhere = Regions::everywhere();
  return isUsuallyIn(unnoted) && !isPaintedInto(everywhere) && isUsuallyIn(regions);
}

std::vector<Object> annotationsOfAllPages(Document& document) {
  PageList& pages = document.part<PageList>();
  std::vector<Object> all;
  for (int32_t page = 0; page < pages.count(); ++page)
    std::ranges::copy(itemsOf(entry(pages.at(page), "/Annots")), std::back_inserter(all));
  return all;
}

std::vector<Object> fieldsAndWidgetsOf(Document& document) {
  std::vector<Object> all;
  Seen seen;
  for (auto open = itemsOf(entry(entry(document.pdf().getRoot(), "/AcroForm"), "/Fields")); !open.empty();) {
    const Object field = open.back();
    open.pop_back();
    if (!seen.isNew(field)) continue;
    all.push_back(field);
    std::ranges::copy(itemsOf(entry(field, "/Kids")), std::back_inserter(open));
  }
  return all;
}

// Equal for fields of one full name that hold the same text; empty for those without any.
std::string nameAndTextOf(Object field, const std::unordered_map<Identity, Object>& parents) {
  constexpr int kDeepestField = 100;
  Object value = entry(field, "/V");
  std::string text = value.isString() ? value.getUTF8Value() : "";
  for (int depth = 0; depth < kDeepestField && !text.empty(); ++depth) {
    if (Object name = entry(field, "/T"); name.isString()) text += '\0' + name.getUTF8Value();
    const auto parent = parents.find(identityOf(field));
    if (parent == parents.end()) break;
    field = parent->second;
  }
  return text;
}

// The streams of all embedded files that the objects lead to: attachments, what they were made from, films and sounds
// that their actions play. Pages, fields and other annotations that they name have files of their own.
std::unordered_map<Identity, Object> filesIn(std::vector<Object> open) {
  const auto isOnItsOwn = [](const Object& one) {
    return !entry(one, "/Rect").isNull() || !entry(one, "/FT").isNull() || hasName(one, "/Type", "/Page");
  };
  std::unordered_map<Identity, Object> files;
  Seen seen;
  while (!open.empty()) {
    Object one = open.back();
    open.pop_back();
    if (!seen.isNew(one)) continue;
    for (Object& file : valuesOf(entry(one, "/EF")))
      if (file.isStream()) files.emplace(identityOf(file), file);
    for (Object& part : one.isArray() ? itemsOf(one) : valuesOf(entriesOf(one)))
      if ((part.isArray() || !entriesOf(part).isNull()) && !isOnItsOwn(part)) open.push_back(part);
  }
  return files;
}

template <class Test>
void eraseItems(Object array, Test isErased) {
  for (int i = array.isArray() ? array.getArrayNItems() : 0; i-- > 0;)
    if (isErased(array.getArrayItem(i))) array.eraseItem(i);
}

}  // namespace

bool isRedactionMark(const Object& annotation) { return hasName(annotation, "/Subtype", "/Redact"); }

std::vector<Object> appearancesOf(const Object& annotation) {
  std::vector<Object> forms;
  const auto add = [&](Object form) {
    if (form.isStream()) forms.push_back(form);
  };
  for (const Object& face : valuesOf(entry(annotation, "/AP"))) {
    add(face);
    std::ranges::for_each(valuesOf(face), add);
  }
  std::ranges::for_each(valuesOf(entry(annotation, "/MK")), add);
  return forms;
}

CoveredAnnotations::CoveredAnnotations(Document& document, std::span<MarkedPage> pages, Effort& effort)
    : document_(document), effort_(effort) {
  for (MarkedPage& page : pages) {
    effort.beginPage();
    addCovered(page, itemsOf(entry(page.object, "/Annots")));
  }
  addFlattenedWidgets(pages);
  if (gone_.empty()) return;
  addFields();
  addDependents();
}

// Annotations that only touch a mark stay: the frames and links of one line reach into the next.
void CoveredAnnotations::addCovered(MarkedPage& page, std::span<const Object> annotations) {
  constexpr double kEdge = 1.5;
  Regions inner = page.regions.inner(kEdge);
  for (Object annotation : annotations)
    if (annotation.isDictionary() && isCovered(annotation, page, inner, document_.pdf(), effort_)) add(annotation);
  for (size_t i = 0; i < inner.all().size(); ++i)
    if (inner.all()[i].hasCovered()) page.regions.all()[i].noteCovering();
}

// Programs that paint a form's values into its pages often leave the fields behind, with widgets that no page lists.
void CoveredAnnotations::addFlattenedWidgets(std::span<MarkedPage> pages) {
  const std::vector<Object> widgets = fieldsAndWidgetsOf(document_);
  if (widgets.empty()) return;
  std::unordered_set<Identity> listed;
  for (const Object& annotation : annotationsOfAllPages(document_)) listed.insert(identityOf(annotation));
  for (Object widget : widgets) {
    if (!widget.isDictionary() || !widget.hasKey("/Rect") || listed.contains(identityOf(widget))) continue;
    const int32_t named = document_.part<PageList>().numberOf(widget.getKey("/P"));
    for (MarkedPage& page : pages)
      if (named < 0 || named == page.number) addCovered(page, {&widget, 1});
  }
}

// All widgets of a field show its value, so they go together. Links may be missing in either direction.
void CoveredAnnotations::addFields() {
  std::unordered_map<Identity, Object> parents;
  std::unordered_multimap<Identity, Object> kids;
  const auto link = [&](Object parent, Object kid) {
    const bool isNew =
        parent.isDictionary() && kid.isDictionary() && parents.try_emplace(identityOf(kid), parent).second;
    if (isNew) kids.emplace(identityOf(parent), kid);
    return isNew;
  };
  for (Object node : annotationsOfAllPages(document_))
    if (hasName(node, "/Subtype", "/Widget"))
      while (link(entry(node, "/Parent"), node)) node = entry(node, "/Parent");
  const std::vector<Object> all = fieldsAndWidgetsOf(document_);
  for (const Object& field : all)
    for (const Object& kid : itemsOf(entry(field, "/Kids"))) link(field, kid);
  // Files that were merged hold one field several times.
  std::unordered_multimap<std::string, Object> twins;
  for (const Object& field : all)
    if (std::string filling = nameAndTextOf(field, parents); !filling.empty()) twins.emplace(std::move(filling), field);

  std::vector<Object> fields;
  for (const auto& [identity, widget] : gone_) {
    const auto parent = parents.find(identity);
    const bool isOwnField = parent == parents.end() || !entry(widget, "/T").isNull();
    fields.push_back(isOwnField ? widget : parent->second);
    for (auto above = parent; above != parents.end(); above = parents.find(identityOf(above->second)))
      if (!fieldsAbove_.try_emplace(identityOf(above->second), above->second).second) break;
  }
  for (Seen seen; !fields.empty();) {
    const Object field = fields.back();
    fields.pop_back();
    if (!seen.isNew(field)) continue;
    add(field);
    const std::string filling = nameAndTextOf(field, parents);
    for (auto [twin, end] = twins.equal_range(filling); twin != end; ++twin) fields.push_back(twin->second);
    twins.erase(filling);
    for (auto [kid, end] = kids.equal_range(identityOf(field)); kid != end; ++kid) fields.push_back(kid->second);
  }
}

void CoveredAnnotations::addDependents() {
  std::unordered_multimap<Identity, Object> dependents;
  for (const Object& annotation : annotationsOfAllPages(document_))
    for (Object owner :
         {entry(annotation, "/IRT"), isPopup(annotation) ? entry(annotation, "/Parent") : Object::newNull()})
      if (owner.isDictionary()) dependents.emplace(identityOf(owner), annotation);

  std::vector<Object> open;
  for (const auto& [identity, annotation] : gone_) open.push_back(annotation);
  const auto follow = [&](const Object& dependent) {
    if (!isMarkOrItsPopup(dependent) && add(dependent)) open.push_back(dependent);
  };
  while (!open.empty()) {
    const Object owner = open.back();
    open.pop_back();
    if (isPopup(entry(owner, "/Popup"))) follow(entry(owner, "/Popup"));
    for (auto [one, end] = dependents.equal_range(identityOf(owner)); one != end; ++one) follow(one->second);
  }
}

void CoveredAnnotations::remove() {
  if (gone_.empty()) return;
  removeFromPages();
  removeFromForm();
  removeAttachedFiles();
  // The kind and the place stay: by them a save knows the annotation for a deleted comment, and writes no link to it.
  for (auto& [identity, object] : gone_)
    for (const std::string& key : object.getKeys())
      if (key != "/Type" && key != "/Subtype" && key != "/Rect") object.removeKey(key);
}

void CoveredAnnotations::removeFromPages() {
  PageList& pages = document_.part<PageList>();
  const auto isGone = [this](const Object& annotation) { return contains(annotation); };
  for (int32_t number = 0; number < pages.count(); ++number) {
    const std::vector<Object> listed = itemsOf(entry(pages.at(number), "/Annots"));
    if (std::ranges::none_of(listed, isGone)) continue;
    const PageReference page(document_, number);
    for (auto one = listed.rbegin(); one != listed.rend(); ++one) {  // replies and pop-ups come first so
      if (!isGone(*one)) continue;
      const int32_t index = PDModel::annotationIndex(page, annotationOf(document_.store().handleOf(*one)));
      if (index >= 0) shielded([&] { PDModel::removeAnnotation(page, index); });
    }
  }
}

void CoveredAnnotations::removeFromForm() {
  const auto isGone = [this](const Object& field) { return contains(field); };
  for (bool goesOn = true; std::exchange(goesOn, false);) {
    for (auto& [identity, field] : fieldsAbove_) {
      for (const char* key : {"/V", "/DV", "/RV"}) field.removeKey(key);  // those below it inherit them
      eraseItems(field.getKey("/Kids"), isGone);
      if (itemsOf(field.getKey("/Kids")).empty() && add(field)) goesOn = true;
    }
  }
  Object catalog = document_.pdf().getRoot();
  for (const char* key : {"/Fields", "/CO"}) eraseItems(entry(catalog.getKey("/AcroForm"), key), isGone);
}

void CoveredAnnotations::removeAttachedFiles() {
  std::vector<Object> going, staying;
  for (const auto& [identity, annotation] : gone_) going.push_back(annotation);
  auto files = filesIn(std::move(going));
  if (files.empty()) return;
  std::ranges::copy_if(annotationsOfAllPages(document_), std::back_inserter(staying),
                       [this](const Object& annotation) { return !contains(annotation); });
  for (const auto& [identity, file] : filesIn(std::move(staying))) files.erase(identity);
  removeFiles(document_, files);
}

PDRedactionLosses CoveredAnnotations::losses() const {
  PDRedactionLosses losses;
  for (const auto& [identity, object] : gone_) {
    if (hasName(object, "/Subtype", "/Link"))
      ++losses.links;
    else if (hasName(object, "/Subtype", "/Widget") || entry(object, "/Subtype").isNull())
      losses.fields += entry(object, "/T").isString();
    else
      losses.comments += !isPopup(object);
  }
  return losses;
}

// The document may list the same file among its own.
void removeFiles(Document& document, const std::unordered_map<Identity, Object>& files) {
  const auto holdsOne = [&](const Object& specification) {
    return std::ranges::any_of(filesIn({specification}), [&](const auto& file) { return files.contains(file.first); });
  };
  for (const char* tree : {"EmbeddedFiles", "Renditions"}) removeNames(document, tree, holdsOne);
  eraseItems(document.pdf().getRoot().getKey("/AF"), holdsOne);
  for (const auto& [identity, file] : files) document.pdf().replaceObject(file.getObjGen(), Object::newNull());
}

}  // namespace viewer::content
