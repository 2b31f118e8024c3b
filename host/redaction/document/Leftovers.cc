/*
 * Finds out which originals are still drawn, and takes the others out of the document. The
 * constructor maps who refers to whom, climbs from the originals to whatever leads to them, and
 * then follows what each page draws along those paths alone. The map and the set of drawn
 * originals that result are what remove() works from, so each page must have been followed before
 * an original can count as left over.
 */
#include "host/redaction/document/Leftovers.h"

#include <algorithm>
#include <string_view>

#include "host/core/Refusal.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/pages/Pages.h"
#include "host/redaction/cutting/ImageSamples.h"

namespace viewer::content {
namespace {

bool isContainer(Object object) { return object.isDictionary() || object.isArray() || object.isStream(); }

// Visits the dictionaries, arrays and streams that an object holds, as far as they may be resources or lead to some.
template <class Visit>
void forEachPart(Object object, Visit visit) {
  constexpr std::string_view kLeadingNowhere[] = {"/Parent",         "/P",        "/Widths",    "/DescendantFonts",
                                                  "/FontDescriptor", "/Encoding", "/PieceInfo", "/Alternates"};
  // Items of an array get an empty key, so a caller that compares keys lets them through. A page
  // is not entered, or a reference to it would count as holding its resources.
  if (object.isArray()) {
    for (const Object& item : object.getArrayAsVector())
      if (isContainer(item)) visit("", item);
  } else if (!hasName(object, "/Type", "/Page")) {
    // In a list of resources these words are names like any other.
    const bool isList = entry(object, "/Subtype").isNull();
    // Without a /Subtype the key does not matter: a font that a list happens to call /P is
    // visited, while the /P of a widget, which has a /Subtype, is not.
    for (const auto& [key, value] : entriesOf(object).getDictAsMap())
      if (isContainer(value) && (isList || !std::ranges::count(kLeadingNowhere, key))) visit(key, value);
  }
}

// The resources of the page itself and of the nodes above it.
std::vector<Object> allResourcesOver(Object node) {
  constexpr size_t kHighestTree = 100;
  std::vector<Object> all;
  // The limit ends a /Parent chain that runs in a circle.
  for (; node.isDictionary() && all.size() < kHighestTree; node = node.getKey("/Parent"))
    all.push_back(node.getKey("/Resources"));
  return all;
}

}  // namespace

Leftovers::Leftovers(Document& document, Workshop& workshop, std::span<const MarkedPage> marked,
                     const CoveredAnnotations& annotations, const std::multimap<int, Object>& overlays)
    : document_(document), workshop_(workshop) {
  // The form's resources, or the named appearances, may still hold what an annotation showed.
  workshop.effort.beginPage();
  for (const auto& [identity, annotation] : annotations.all())
    for (const Object& form : appearancesOf(annotation))
      workshop.drawn.forEachIn(form,
                               [&](const ResourceName&, const Object& part, bool) { workshop.originals.of(part); });
  if (workshop.originals.all().empty()) return;

  PageList& pages = document.part<PageList>();
  std::vector<Drawing> drawings;
  // Adds one drawing for each page in order, so that its index is the page number; the lookups
  // below depend on it.
  for (int32_t number = 0; number < pages.count(); ++number) {
    workshop.effort.beginPage();
    const Object page = pages.at(number);
    Drawing& drawing = drawings.emplace_back(entry(page, "/Contents"), inheritedEntry(page, "/Resources"));
    for (const Object& annotation : itemsOf(entry(page, "/Annots")))
      if (!annotations.contains(annotation) && !isRedactionMark(annotation))
        std::ranges::copy(appearancesOf(annotation), std::back_inserter(drawing.forms));
    // Resources of higher nodes are mapped even where a nearer list hides them: remove() must find
    // their references too.
    std::ranges::for_each(allResourcesOver(page), [this](const Object& resources) { mapWhatLeadsFrom(resources); });
  }
  // Marked pages get new contents and resources. These must replace the ones just read before the
  // drawings are mapped and followed.
  for (const MarkedPage& page : marked) {
    drawings[size_t(page.number)].contents = page.contents;
    drawings[size_t(page.number)].resources = page.resources;
  }
  for (const auto& [page, form] : overlays) drawings[size_t(page)].forms.push_back(form);
  for (const Drawing& drawing : drawings) {
    workshop.effort.beginPage();
    mapWhatLeadsFrom(drawing.resources);
    for (const Object& form : drawing.forms) mapWhatLeadsFrom(form);
  }
  const Object formResources = entry(entry(document.pdf().getRoot(), "/AcroForm"), "/DR");
  mapWhatLeadsFrom(formResources);

  leadingToRemoved_ = leadingToOriginals(true);
  leadingToOthers_ = leadingToOriginals(false);
  // Must be counted before the first noteDrawn(): at zero, mayLeadToNews() passes over all that
  // leads only to originals without removed content.
  for (const auto& [identity, original] : workshop.originals.all()) othersUndrawn_ += !original.holdsRemoved();
  // Page -1 makes these fonts count as drawn without adding a page to showing_.
  Identities seen;
  for (const Object& font : valuesOf(entry(formResources, "/Font")))
    noteDrawn(font, -1, seen);  // fields will need them
  for (size_t page = 0; page < drawings.size(); ++page) {
    workshop.effort.beginPage();
    onPage(int(page), [&] { follow(drawings[page], int(page)); });
  }
  for (const auto& [identity, original] : workshop.originals.all()) judge(original);
}

// Records each reference, also to a part that is mapped already: an image listed by two
// dictionaries has two holders, and remove() can clear both. Only the first meeting puts a part on
// the stack, which ends loops. A holder is in mapped_ before it is opened, so mapped_.at() in
// remove() cannot miss.
void Leftovers::mapWhatLeadsFrom(const Object& start) {
  if (!isContainer(start) || !mapped_.try_emplace(identityOf(start), start).second) return;
  for (std::vector<Object> open{start}; !open.empty();) {
    const Object holder = open.back();
    open.pop_back();
    forEachPart(holder, [&](const std::string&, const Object& part) {
      holders_.emplace(identityOf(part), identityOf(holder));
      if (mapped_.try_emplace(identityOf(part), part).second) open.push_back(part);
    });
  }
}

// Climbs from the originals through holders_. If resources R hold a list X, and X holds an
// original image I, the answer is I, X and R.
Leftovers::Identities Leftovers::leadingToOriginals(bool holdingRemoved) const {
  std::vector<Identity> open;
  for (const auto& [identity, original] : workshop_.originals.all())
    if (original.holdsRemoved() == holdingRemoved) open.push_back(identity);
  Identities leading(open.begin(), open.end());
  while (!open.empty()) {
    auto [holder, end] = holders_.equal_range(open.back());
    for (open.pop_back(); holder != end; ++holder)
      if (leading.insert(holder->second).second) open.push_back(holder->second);
  }
  return leading;
}

// Originals that hold nothing removed, such as fonts, are no news any more once each was found on one page.
bool Leftovers::mayLeadToNews(const Object& object) const {
  // What leads to removed content stays news on every page, because showing_ must name all pages
  // that draw it.
  return leadingToRemoved_.contains(identityOf(object)) ||
         (othersUndrawn_ > 0 && leadingToOthers_.contains(identityOf(object)));
}

// The set of seen objects starts empty for each page, so an original with removed content that is
// drawn on pages 2 and 5 puts both into showing_.
void Leftovers::follow(const Drawing& drawing, int page) {
  Identities seen;
  const auto note = [&](const ResourceName&, const Object& resource, bool) { noteDrawn(resource, page, seen); };
  for (const Object& stream : itemsOf(drawing.contents)) noteDrawn(stream, page, seen);
  if (mayLeadToNews(drawing.resources))
    workshop_.drawn.forEach(workshop_.drawn.namesIn(drawing.contents), drawing.resources, note);
  for (const Object& form : drawing.forms)
    if (mayLeadToNews(form)) workshop_.drawn.forEachIn(form, note);
}

// Notes the resource with all that it is made of, such as an image's mask; what it only lists does not count.
void Leftovers::noteDrawn(const Object& resource, int page, Identities& seen) {
  for (std::vector<Object> open{resource}; !open.empty();) {
    const Object object = open.back();
    open.pop_back();
    if (!mayLeadToNews(object) || !seen.insert(identityOf(object)).second) continue;
    if (const auto found = workshop_.originals.all().find(identityOf(object));
        found != workshop_.originals.all().end()) {
      const bool holdsRemoved = found->second.holdsRemoved();
      // Only the first finding lowers the count; otherwise a font used on two pages would be
      // counted twice and end the search for others too early.
      if (drawn_.insert(found->first).second && !holdsRemoved) --othersUndrawn_;
      if (holdsRemoved && page >= 0) showing_.insert(page);
    }
    if (isContainer(object))
      forEachPart(object, [&](const std::string& key, const Object& part) {
        if (key != "/Resources") open.push_back(part);
      });
  }
}

// Counts the forms in which the original will be seen: each version, and one more if a page
// without a mark uses it. Two versions, or one and such a page, make 2, and the pages of all
// versions join showing_. One version alone makes 1 and adds none.
void Leftovers::judge(const Original& original) {
  // Copies that were cut in different places each show what another has lost.
  if (original.versions.size() + (original.pageWithoutIt >= 0) > 1)
    for (const auto& [signature, version] : original.versions)
      showing_.insert(version.pages.begin(), version.pages.end());
  // An original that is merely listed, but drawn nowhere, goes no further and so cannot cause the
  // refusal below.
  if (original.pageWithoutIt < 0 || !drawn_.contains(identityOf(original.object))) return;
  workshop_.effort.beginPage();
  onPage(original.pageWithoutIt, [&] {
    if (original.isUncuttable) refuse("A pattern or shading that cannot be cut is also used where no mark is.");
    if (hasName(original.object, "/Subtype", "/Image")) ImageSamples(original.object, workshop_.effort);
  });
}

bool Leftovers::isLeftOver(const Object& object) const {
  return workshop_.originals.all().contains(identityOf(object)) && !drawn_.contains(identityOf(object));
}

void Leftovers::remove() {
  for (const auto& [identity, original] : workshop_.originals.all()) {
    if (!isLeftOver(original.object)) continue;
    // Several holders can name the same original, and one holder can do so under several keys;
    // each such entry goes. getDictAsMap() answers a copy, so keys can be removed during the loop.
    for (auto [holder, end] = holders_.equal_range(identity); holder != end; ++holder)
      if (Object entries = entriesOf(mapped_.at(holder->second)); entries.isDictionary())
        for (const auto& [key, value] : entries.getDictAsMap())
          if (identityOf(value) == identity) entries.removeKey(key);
  }
  removeNames(document_, "AP", [this](const Object& form) { return isLeftOver(form); });
  // Whatever else refers to one, in any corner of the file, finds nothing.
  for (const auto& [identity, original] : workshop_.originals.all())
    if (original.holdsRemoved() && isLeftOver(original.object) && original.object.isIndirect())
      document_.pdf().replaceObject(original.object.getObjGen(), Object::newNull());
}

}  // namespace viewer::content
