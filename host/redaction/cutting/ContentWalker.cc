/*
 * Rewrites content streams without what they paint into the regions of a page, and notes what
 * became of the old objects. A Walker goes through one stream in order, follows the graphics
 * state, and leaves text, paths and images to their cutters; for a form it starts another Walker
 * on the same Walk. What was lost or kept is added to the shared Tally, and its change since the
 * start of a group tells whether the group's operators may go as well. The three functions at the
 * end are the ways in: they call run() first and then take the new text and resources, or just the
 * tally.
 */
#include "host/redaction/cutting/ContentWalker.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "host/core/Refusal.h"
#include "host/pdf/objects/StreamData.h"
#include "host/pdf/pages/Pages.h"
#include "host/redaction/cutting/ImageCut.h"
#include "host/redaction/cutting/PathCutter.h"

namespace viewer::content {
namespace {

constexpr size_t kDeepestForm = 100, kStepsOfForm = 100, kStepsOfState = 10;
constexpr double kBeyondThePage = 100;
// A clip to a rectangle without area: nothing painted after it shows until the state is restored.
constexpr char kEmptyClip[] = "0 0 0 0 re W n";

// How often something went, and how often something stayed.
struct Tally {
  // Groups keep a copy of the tally from their start and compare. From 2 lost and 5 kept to 2 lost
  // and 7 kept, nothing was lost and something was kept.
  size_t lost = 0, kept = 0;
  Fate since(const Tally& earlier) const { return {lost != earlier.lost, kept != earlier.kept}; }
};

// Data that the walkers of one page share.
struct Walk {
  MarkedPage& page;
  Workshop& workshop;
  Box bounds;              // all of the page that can be seen, and more
  bool onlyLooks = false;  // nobody wants the result: pictures need not be cut
  Tally tally = {};
  // The forms being drawn at the moment, outermost first. cutForm() finds circles and too great a
  // depth by it.
  std::vector<Identity> openForms = {};
  // A form drawn often is parsed once per page. Walkers hold references to these values while
  // forms further in are added, which an unordered_map allows: it may rehash, but its elements
  // stay where they are.
  std::unordered_map<Identity, Content> contents = {};
};

Object compressedStream(QPDF& pdf, const std::string& text) {
  Object stream = pdf.newStream();
  stream.getDict().replaceKey("/Filter", Object::newName("/FlateDecode"));
  setStoredData(stream, encodedData(text, stream.getDict()));
  return stream;
}

// Answers a new dictionary, because the given one may be shared with things that must not change.
// A value without entries counts as an empty dictionary.
Object withEntry(const Object& dictionary, const std::string& key, const Object& value) {
  Object copy = Object::newDictionary(entriesOf(dictionary).isNull() ? std::map<std::string, Object>()
                                                                     : entriesOf(dictionary).getDictAsMap());
  copy.replaceKey(key, value);
  return copy;
}

// A list of properties without anything that could repeat the words of its content.
Object withoutTexts(const Object& properties) {
  // Takes over a fixed list of keys, each only with the expected type, so others such as
  // /ActualText and /Alt fall away. The /MCID has to stay because the structure tree refers to the
  // content by it.
  Object rest = Object::newDictionary();
  if (Object number = entry(properties, "/MCID"); number.isInteger())
    rest.replaceKey("/MCID", Object::newInteger(number.getIntValue()));
  if (Object language = entry(properties, "/Lang"); language.isString())
    rest.replaceKey("/Lang", Object::newString(language.getStringValue()));
  for (const char* key : {"/Type", "/Subtype"})
    if (Object name = entry(properties, key); name.isName()) rest.replaceKey(key, Object::newName(name.getName()));
  return rest;
}

// A hatching shows its cell again and again beside the mark. A cell of this size may be a drawing that shows once.
bool hasLargeCell(const Object& pattern, const Matrix& toPage) {
  // Measures the longer step as it shows on the page: a step of 20 at a scale of 3 gives 60, a
  // hatching, and at a scale of 6 it gives 120, a large cell.
  constexpr double kLargestHatching = 100;
  const double step =
      std::max(std::abs(numberEntry(pattern, "/XStep", 0)), std::abs(numberEntry(pattern, "/YStep", 0)));
  return step * largestScaleOf(toPage * matrixOf(entry(pattern, "/Matrix"))) > kLargestHatching;
}

struct Paint {
  Object pattern = Object::newNull();
  bool hasLargeCell = false;
  // Null when no operation that may be erased has set the colour. Inside a form it may point into
  // the Rewriting of the stream around it, as the state is handed on: so what the form paints also
  // counts for a colour set outside.
  Setting* setting = nullptr;
  bool choosesSpace = false;  // the setting is one like "rg", which a later "sc" may rely on
};

// Each sets a part of the text state.
constexpr std::string_view kTextSettings[] = {"Tf", "Tc", "Tw", "Tz", "Ts", "Tr"};

// The graphics state, with the operations that have set it.
struct State : GraphicsState {
  Paint fill, stroke;
  std::array<Setting*, std::size(kTextSettings)> textSettings{};
};

// Goes through one content stream, drawn in one place.
class Walker {
 public:
  // `owner` is the page or form to which the numbers of marked content belong.
  Walker(Walk& walk, const Content& content, Object resources, Object owner, State state)
      : walk_(walk),
        workshop_(walk.workshop),
        regions_(walk.page.regions),
        content_(content),
        resources_(std::move(resources)),
        owner_(std::move(owner)),
        firstMatrix_(state.matrix),
        state_(std::move(state)),
        rewriting_(content),
        text_(rewriting_, regions_, walk.page.glyphs) {}

  void run();
  const Rewriting& rewriting() const { return rewriting_; }
  // Answers a text that is the same for two walks that make the same stream.
  std::string signature() const;
  // Answers the resources for the new text. What is no longer drawn is noted among the originals.
  Object newResources();

 private:
  struct Group {  // q, BT or marked content that is open
    size_t place;
    Tally before;
  };
  struct Transform {  // the last "cm" since q
    Group group;
    // `matrix` may hold several steps in one, of which the earlier ones were erased, and `outer`
    // is the matrix that was in force before them.
    Matrix matrix, outer;
  };
  struct Saved {
    Group group;
    State state;
    bool standsAlone;  // no text or path is under way
    std::optional<Transform> transform;
  };
  using Handler = void (Walker::*)();
  static const std::unordered_map<std::string, Handler>& handlers();

  const Operation& operation() const { return rewriting_.at(place_); }
  double number(size_t index) const { return operation().number(index); }
  Group groupFromHere() const { return {place_, walk_.tally}; }
  Object resourceOf(const Operation& operation) const;
  std::string newName(const std::string& kind, const Object& resource);
  PathCutter pathCutter() { return {regions_, walk_.bounds, state_, workshop_.effort}; }
  void count(Fate fate);
  void noteFilesOf(const Object& loser);
  void serve(Setting* setting, Fate fate);
  void paintWith(Paint& paint, Fate fate);
  void noteUncuttable(const Object& paint, Fate fate);

  void save();
  void restore();
  void transform();
  std::optional<Transform> eraseIdleTransform();
  void setPen() { state_.follow(operation(), {}); }
  void setColor();
  void setParameters();
  void setTextState();
  void beginText();
  void endText();
  void moveText() { text_.move(place_, state_); }
  void showText();
  void beginMarked() { marked_.push_back(groupFromHere()); }
  void endMarked();
  void eraseMarkedPoint() { rewriting_.erase(place_); }  // nothing shows where it belongs, nor what its texts repeat
  void closeMarked(const Group& group, bool hasEnd);
  void setClip();
  void paintPath();
  void paintShading();
  void paintObject();
  void paintInlineImage();
  void paintImage(const Object& entries, const std::function<Object()>& image);
  std::optional<Object> cutForm(Object form, State state);
  void closeWhatIsOpen();

  Walk& walk_;
  Workshop& workshop_;
  Regions& regions_;
  const Content& content_;
  const Object resources_, owner_;
  const Matrix firstMatrix_;  // patterns are placed by it
  State state_;
  Rewriting rewriting_;
  TextCutter text_;

  size_t place_ = 0;
  std::vector<Saved> saved_;
  std::vector<Group> marked_;
  std::optional<Group> textObject_;
  std::optional<Transform> transform_;  // none when a clip or a mask was placed by it
  // What the letters that clip have lost and kept in the open text object. endText() reads and
  // resets it.
  Fate textClip_;
  Path path_;
  std::vector<size_t> pathPlaces_;
  std::optional<FillRule> clipRule_;
  std::map<ResourceName, Object> added_;
  std::unordered_map<Identity, std::string> namesOfAdded_;
};

// Made once, at the first call. An operator that is in no group stays in the stream untouched, so
// one that paints or changes the followed state needs a handler here. Operators that build a path
// are taken by path_ before this table is asked.
const std::unordered_map<std::string, Walker::Handler>& Walker::handlers() {
  static const auto all = [] {
    const std::pair<Handler, std::vector<const char*>> groups[] = {
        {&Walker::save, {"q"}},
        {&Walker::restore, {"Q"}},
        {&Walker::transform, {"cm"}},
        {&Walker::setPen, {"w", "j", "M", "d"}},
        {&Walker::setColor, {"g", "G", "rg", "RG", "k", "K", "cs", "CS", "sc", "SC", "scn", "SCN"}},
        {&Walker::setParameters, {"gs"}},
        {&Walker::setTextState, {"Tf", "Tc", "Tw", "Tz", "TL", "Ts", "Tr"}},
        {&Walker::beginText, {"BT"}},
        {&Walker::endText, {"ET"}},
        {&Walker::moveText, {"Td", "TD", "Tm", "T*"}},
        {&Walker::showText, {"Tj", "TJ", "'", "\""}},
        {&Walker::beginMarked, {"BMC", "BDC"}},
        {&Walker::endMarked, {"EMC"}},
        {&Walker::eraseMarkedPoint, {"MP", "DP"}},
        {&Walker::setClip, {"W", "W*"}},
        {&Walker::paintPath, {"S", "s", "f", "F", "f*", "B", "B*", "b", "b*", "n"}},
        {&Walker::paintShading, {"sh"}},
        {&Walker::paintObject, {"Do"}},
        {&Walker::paintInlineImage, {"BI"}}};
    std::unordered_map<std::string, Handler> made;
    for (const auto& [handler, names] : groups)
      for (const char* name : names) made[name] = handler;
    return made;
  }();
  return all;
}

// Handlers find their operation by place_. Path operators are just collected, since what becomes
// of them is decided by the painter that follows.
void Walker::run() {
  for (; place_ < content_.operations().size(); ++place_) {
    workshop_.effort.spend(1);
    // The answer is not needed here. The call refuses a stream that names a missing resource, also
    // where no handler would look it up.
    resourceOf(operation());
    if (path_.add(operation())) {
      pathPlaces_.push_back(place_);
    } else if (const auto handler = handlers().find(operation().name); handler != handlers().end()) {
      (this->*handler->second)();
    }
  }
  closeWhatIsOpen();
  // This has to wait for the end, because any later operation may still make use of a setting.
  rewriting_.eraseIdleSettings();
}

void Walker::closeWhatIsOpen() {
  if (!pathPlaces_.empty()) {  // it is never painted
    for (const size_t place : pathPlaces_) rewriting_.erase(place);
    if (pathCutter().clipping(path_, FillRule::kNonZero)) count({.isLost = true});
  }
  eraseIdleTransform();
  if (textObject_) rewriting_.append("ET");
  // Each missing EMC and Q is added, so that the stream ends balanced and whatever is appended to
  // the page does not start inside a left-over group.
  for (; !marked_.empty(); marked_.pop_back()) closeMarked(marked_.back(), false);
  for (size_t i = 0; i < saved_.size(); ++i) rewriting_.append("Q");
}

// --- Resources -----------------------------------------------------------------------------------------

Object Walker::resourceOf(const Operation& operation) const {
  // Answers an uninitialised object when the operation names no resource. A colour space may be a
  // name or an array, so it is the one kind that need not have entries.
  const std::optional<ResourceName> name = operation.resource();
  if (!name) return {};
  Object resource = entry(entry(resources_, name->first), name->second);
  if (resource.isNull() || (name->first != "/ColorSpace" && entriesOf(resource).isNull()))
    refuse("It uses a font, a picture or another resource that is missing.");
  return resource;
}

// A resource keeps the name it got first in this stream. A new name must be free among the old
// resources of its kind and the added ones: with two added, the search starts at /Cut3 and counts
// on.
std::string Walker::newName(const std::string& kind, const Object& resource) {
  std::string& name = namesOfAdded_[identityOf(resource)];
  for (size_t count = added_.size() + 1; name.empty(); ++count) {
    const ResourceName free(kind, "/Cut" + std::to_string(count));
    if (entry(entry(resources_, kind), free.second).isNull() && added_.try_emplace(free, resource).second)
      name = free.second;
  }
  return name;
}

// The identity of the resources belongs to it, because a form without its own takes those around
// it, where the same name may stand for something else.
std::string Walker::signature() const {
  std::string signature = rewriting_.text();
  for (const auto& [name, resource] : added_) signature += Object(resource).unparse();
  return signature + std::to_string(uintptr_t(identityOf(resources_)));
}

Object Walker::newResources() {
  // Setting /ProcSet to its own value yields a copy of the dictionary. The inner dictionaries are
  // still the shared ones, so the loop copies each kind before the first addition to it, and
  // ownKinds remembers which are done.
  Object all = withEntry(resources_, "/ProcSet", entry(resources_, "/ProcSet"));
  std::set<std::string> ownKinds;
  for (const auto& [name, resource] : added_) {
    if (ownKinds.insert(name.first).second)
      all.replaceKey(name.first, withEntry(all.getKey(name.first), name.second, resource));
    all.getKey(name.first).replaceKey(name.second, resource);
  }
  // The new text is parsed again to learn which names it still uses. An old resource that was
  // named before and is not now goes to the originals, and the result is limited to the names in
  // use.
  const std::set<ResourceName> names = Content(rewriting_.text(), workshop_.effort).resourceNames();
  for (const ResourceName& name : content_.resourceNames())
    if (Object old = entry(entry(resources_, name.first), name.second); !names.contains(name) && !old.isNull())
      workshop_.originals.of(old);
  return workshop_.drawn.only(names, all);
}

// --- What went and what stayed ---------------------------------------------------------------------------

void Walker::count(Fate fate) {
  walk_.tally.lost += fate.isLost;
  walk_.tally.kept += fate.isKept;
}

// The file that something was made from tells as much as the thing itself showed, so it goes, too.
void Walker::noteFilesOf(const Object& loser) {
  std::ranges::copy(itemsOf(entry(loser, "/AF")), std::back_inserter(walk_.page.attached));
}

// The flags add up over all uses, so one thing that stays is enough to mark the setting as needed.
// Null is allowed, as not every colour or text state has a setting.
void Walker::serve(Setting* setting, Fate fate) {
  if (!setting) return;
  setting->servedLost |= fate.isLost;
  setting->servesKept |= fate.isKept;
}

void Walker::paintWith(Paint& paint, Fate fate) {
  serve(paint.setting, fate);
  if (fate.isLost && !paint.pattern.isNull() && (paint.hasLargeCell || workshop_.drawn.isUncuttable(paint.pattern)))
    noteUncuttable(paint.pattern, fate);
}

// If a part stays, the paint stays in use with it, so the page is refused unless leaveABox()
// settles it. If everything went, the paint is noted as something that this page no longer shows.
void Walker::noteUncuttable(const Object& paint, Fate fate) {
  if (fate.isKept && regions_.leaveABox()) return;
  if (fate.isKept) refuse("A mark covers only a part of a pattern or shading that cannot be cut.");
  // The cell of a pattern may hold an image or a form that other things list too.
  workshop_.drawn.forEachIn(paint,
                            [&](const ResourceName&, const Object& part, bool) { workshop_.originals.of(part); });
  Original& original = workshop_.originals.of(paint);
  original.isUncuttable = true;
  original.pageWithoutIt = walk_.page.number;
}

// --- The graphics state ----------------------------------------------------------------------------------

void Walker::save() {
  workshop_.effort.spend(kStepsOfState + state_.pen.dashes.size());
  // A group starts without a "cm" of its own. That of the group around it waits in Saved, and
  // restore() takes it back.
  saved_.push_back({groupFromHere(), state_, !textObject_ && pathPlaces_.empty(), std::exchange(transform_, {})});
}

// A group of which nothing is left goes as a whole: its matrix tells where a letter stood.
void Walker::restore() {
  // A Q without its q is erased, which keeps the pairs in balance.
  if (saved_.empty()) return rewriting_.erase(place_);
  const Saved saved = std::move(saved_.back());
  saved_.pop_back();
  // This must come before the next line, which puts the outer "cm" in place of the one inside the
  // group.
  eraseIdleTransform();
  transform_ = saved.transform;
  state_ = saved.state;
  const Fate fate = walk_.tally.since(saved.group.before);
  // With a covered picture in "q 1 0 0 1 72 700 cm /A Do Q", all four operations go. The group
  // stays if either end lies inside a text object or a path. Marked content operators are left to
  // closeMarked(), since their partner may lie outside the group.
  if (!fate.isLost || fate.isKept || !saved.standsAlone || textObject_ || !pathPlaces_.empty()) return;
  workshop_.effort.spend(place_ - saved.group.place);
  for (size_t place = saved.group.place; place <= place_; ++place) {
    const std::string& name = rewriting_.at(place).name;
    if (name != "BMC" && name != "BDC" && name != "EMC") rewriting_.erase(place);
  }
}

// Steps from one removed letter to the next would tell their widths.
std::optional<Walker::Transform> Walker::eraseIdleTransform() {
  // Erases the last "cm" if something was lost since and nothing kept; one after which nothing was
  // painted stays. The step is answered so that transform() can make up for it in the next one.
  // Either way it is forgotten, and a second call does nothing.
  const std::optional<Transform> last = std::exchange(transform_, {});
  if (!last || !pathPlaces_.empty()) return std::nullopt;
  const Fate fate = walk_.tally.since(last->group.before);
  if (!fate.isLost || fate.isKept) return std::nullopt;
  rewriting_.erase(last->group.place);
  return last;
}

void Walker::transform() {
  const Matrix step = operation().matrix();
  // Two steps become one, so that what follows stands where it stood: after a step of 5, a lost
  // letter and a step of 7, the first is erased and the second is written as 12.
  if (const std::optional<Transform> idle = eraseIdleTransform()) {
    transform_ = {groupFromHere(), idle->matrix * step, idle->outer};
    rewriting_.replace(place_, matrixText(transform_->matrix, decimalsFor(idle->outer)) + " cm");
  } else {
    transform_ = {groupFromHere(), step, state_.matrix};
  }
  state_.follow(operation(), {});
  // One element that is infinite or not a number makes the sum so, too, and a single test covers
  // all six.
  const Matrix& m = state_.matrix;
  if (!std::isfinite(m.a + m.b + m.c + m.d + m.e + m.f)) refuse("It has numbers that are too large.");
}

void Walker::setColor() {
  const std::string& name = operation().name;
  // Lower case sets the colour for filling, upper case that for strokes: "rg" and "RG".
  Paint& paint = name[0] >= 'a' ? state_.fill : state_.stroke;
  const bool choosesSpace = name == "cs" || name == "CS", staysInSpace = name[0] == 's' || name[0] == 'S';
  const Object pattern = staysInSpace ? resourceOf(operation()) : Object();
  // An "sc" gives numbers for the space that an earlier "rg" has chosen. Without that "rg" they
  // would be read in another space, so it is marked as needed. A "cs" gets no setting and thus is
  // not a candidate for erasing.
  if (staysInSpace && paint.choosesSpace) serve(paint.setting, {.isKept = true});
  paint = {.setting = choosesSpace ? nullptr : rewriting_.newSetting(place_), .choosesSpace = !staysInSpace};
  if (!pattern.isInitialized()) return;
  paint.pattern = pattern;
  paint.hasLargeCell = hasLargeCell(pattern, firstMatrix_);
}

void Walker::setParameters() {
  const Object parameters = resourceOf(operation());
  state_.follow(operation(), parameters);
  // A font given here takes the place of the one from "Tf", so text from here on no longer speaks
  // for that operation.
  if (itemsOf(entry(parameters, "/Font")).size() == 2) state_.textSettings.front() = nullptr;  // of the font

  Object mask = entry(parameters, "/SMask");
  if (!mask.isDictionary()) return;
  transform_.reset();
  // The group of the mask is cut like a form drawn here. If its kept parts counted, a group whose
  // visible things are all gone would stay because of its mask; its lost parts do count.
  const size_t kept = walk_.tally.kept;
  State inside = state_;
  inside.clip = walk_.bounds;  // it may be used under another clip
  const std::optional<Object> group = cutForm(mask.getKey("/G"), inside);
  walk_.tally.kept = kept;  // a mask paints nothing by itself
  // The parameters are copied under a new name, as the old ones may be used elsewhere with the
  // whole mask.
  if (group)
    rewriting_.replace(place_,
                       newName("/ExtGState", withEntry(parameters, "/SMask", withEntry(mask, "/G", *group))) + " gs");
}

// --- Text ------------------------------------------------------------------------------------------------

void Walker::setTextState() {
  state_.follow(operation(), resourceOf(operation()));
  // "TL" is followed in the state but is not in the list, so it gets no setting.
  const auto part = std::ranges::find(kTextSettings, operation().name);
  if (part != std::end(kTextSettings))
    state_.textSettings[size_t(part - std::begin(kTextSettings))] = rewriting_.newSetting(place_);
}

void Walker::beginText() {
  if (textObject_) {
    rewriting_.replace(place_, "ET\nBT");  // readers begin anew
    count({.isKept = true});               // so that the pair stays
  } else {
    textObject_ = groupFromHere();
  }
  text_.begin();
}

void Walker::endText() {
  if (!textObject_) return rewriting_.erase(place_);
  const Fate fate = walk_.tally.since(textObject_->before), clip = std::exchange(textClip_, {});
  // When no letter stays, the moves go with the pair, as they would still tell where the letters
  // stood.
  if (fate.isLost && !fate.isKept) {
    text_.eraseMoves();
    rewriting_.erase(textObject_->place);
    rewriting_.erase(place_);
  }
  // Without its letters the clip would let everything through.
  if (clip.isLost && !clip.isKept) rewriting_.replace(place_, std::string(fate.isKept ? "ET\n" : "") + kEmptyClip);
  textObject_.reset();
}

void Walker::showText() {
  const TextState& text = state_.text;
  if (!Object(text.font).isDictionary()) refuse("It has text without a font.");
  // The measures of a font are made at its first use and kept in the workshop, where later pages
  // find them.
  auto& [font, measures] = workshop_.fonts[identityOf(text.font)];
  if (!measures) std::tie(font, measures) = std::pair(text.font, FontMeasures::of(text.font, workshop_.effort));
  // The cost grows with the length and the regions: 100 bytes of text and 128 regions take 100 *
  // (2 + 2) = 400 steps.
  workshop_.effort.spend(operation().text.size() * (2 + regions_.all().size() / 64));

  const Fate fate = text_.show(place_, state_, *measures);
  count(fate);
  // An operation without glyphs that stays needs a font all the same.
  const bool stays = fate.isKept || !rewriting_.isReplaced(place_);
  for (Setting* setting : state_.textSettings) serve(setting, {fate.isLost, stays});
  // Glyphs that are drawings may use either colour whatever the text mode, so both count as used.
  if (text.fills() || measures->isOfDrawings()) paintWith(state_.fill, fate);
  if (text.strokes() || measures->isOfDrawings()) paintWith(state_.stroke, fate);
  if (text.clips()) textClip_ = {textClip_.isLost || fate.isLost, textClip_.isKept || fate.isKept};
}

// --- Marked content ----------------------------------------------------------------------------------------

void Walker::endMarked() {
  if (marked_.empty()) return rewriting_.erase(place_);
  closeMarked(marked_.back(), true);
  marked_.pop_back();
}

void Walker::closeMarked(const Group& group, bool hasEnd) {
  const Operation& begin = rewriting_.at(group.place);
  const Fate fate = walk_.tally.since(group.before);
  Object properties = begin.name == "BMC" ? Object::newNull() : begin.resource() ? resourceOf(begin) : begin.object(1);
  Object number = entry(properties, "/MCID");
  // Content with a number is referred to from the structure tree. It is noted with its owner, and
  // its operators stay even when nothing is left between them.
  if (fate.isLost && number.isInteger()) walk_.page.cutContent.push_back({owner_, number.getIntValueAsInt()});
  if (fate.isLost) std::ranges::copy(itemsOf(entry(properties, "/MCAF")), std::back_inserter(walk_.page.attached));
  if (fate.isLost && !fate.isKept && number.isNull()) {
    rewriting_.erase(group.place);
    if (hasEnd) rewriting_.erase(place_);
    return;
  }
  const bool isLayer = hasName(properties, "/Type", "/OCG") || hasName(properties, "/Type", "/OCMD");
  // Properties may repeat lost words, so they are written anew in the stream without texts. A
  // layer named as a resource keeps its own, since its visibility hangs on that very object.
  if (fate.isLost && !properties.isNull() && !(isLayer && begin.resource()))
    rewriting_.replace(group.place, textOf(begin.object(0)) + ' ' + textOf(withoutTexts(properties)) + " BDC");
  if (!hasEnd) rewriting_.append("EMC");
}

// --- Paths and shadings ------------------------------------------------------------------------------------

void Walker::setClip() {
  // "W" takes effect with the painter that comes next, so the rule is kept until paintPath(). Its
  // place joins those of the path and is erased with them.
  clipRule_ = operation().name == "W" ? FillRule::kNonZero : FillRule::kEvenOdd;
  pathPlaces_.push_back(place_);
}

void Walker::paintPath() {
  const std::string& painter = operation().name;
  const bool fills = operation().fills(), strokes = operation().strokes();
  const FillRule rule = painter.ends_with('*') ? FillRule::kEvenOdd : FillRule::kNonZero;
  PathCutter cutter = pathCutter();
  // Each of the three results is nothing when the regions leave it alone, an empty text when no
  // part remains, and otherwise the text of the rest. A path that ends in "n" is tried as a clip
  // even without "W": it shows nothing, but its outline would remain.
  const auto filled = fills ? cutter.filled(path_, rule) : std::nullopt;
  const auto stroked = strokes ? cutter.stroked(path_) : std::nullopt;
  const auto clip = clipRule_ || painter == "n" ? cutter.clipping(path_, clipRule_.value_or(rule)) : std::nullopt;

  const auto use = [&](Paint& paint, const std::optional<std::string>& rest) {
    const Fate fate{rest.has_value(), !rest || !rest->empty()};
    count(fate);
    paintWith(paint, fate);
  };
  if (fills) use(state_.fill, filled);
  if (strokes) use(state_.stroke, stroked);
  if (clip) count({.isLost = true});

  if (filled || stroked || clip) {
    // One painter may fill, stroke and clip. Once any of these has changed, each is written by
    // itself: for a "B" whose fill alone was cut, the rest of the fill with "f" and then the whole
    // path with "S". The clip comes last, as it must not limit the painting before it.
    const std::string whole = path_.text(decimalsFor(state_.matrix));
    std::string text;
    if (fills && filled != "") text += filled.value_or(whole) + (rule == FillRule::kEvenOdd ? "f*\n" : "f\n");
    if (strokes && stroked != "") text += stroked.value_or(whole + 'S') + '\n';
    if (clipRule_)
      text += clip == "" ? kEmptyClip : clip.value_or(whole) + (clipRule_ == FillRule::kEvenOdd ? "W* n" : "W n");
    for (const size_t place : pathPlaces_) rewriting_.erase(place);
    rewriting_.replace(place_, text);
  }
  // The box around the path stands for its exact shape, so the followed clip may be too large but
  // not too small, and nothing that shows is overlooked.
  if (clipRule_ && !path_.subpaths().empty()) state_.clip = state_.clip.within(path_.boxUnder(state_.matrix));
  if (clipRule_) transform_.reset();
  path_ = {};
  pathPlaces_.clear();
  clipRule_.reset();
}

void Walker::paintShading() {
  const Object shading = resourceOf(operation());
  // A shading fills the whole clip, so the clip and its own /BBox tell where it paints. If the
  // regions cover that area, it goes; if they only meet it, it is drawn with them kept out.
  Box area = state_.clip;
  if (const auto box = Box::of(entry(shading, "/BBox"))) area = area.within(Box::around(state_.matrix * *box));
  if (area.isEmpty() || !regions_.take(area.corners())) return count({.isKept = true});
  const Fate fate{true, !regions_.cover(area.corners())};
  count(fate);
  if (workshop_.drawn.isUncuttable(shading)) noteUncuttable(shading, fate);
  rewriting_.replace(place_, fate.isKept ? pathCutter().keptOut(operation().text, regions_.near(area)) : "");
}

// --- Images and forms ----------------------------------------------------------------------------------------

void Walker::paintObject() {
  Object object = resourceOf(operation());
  if (hasName(object, "/Subtype", "/Image") && object.isStream()) return paintImage(object, [&] { return object; });
  if (!hasName(object, "/Subtype", "/Form")) refuse("It draws an object of an unknown kind.");
  const Tally before = walk_.tally;
  // The copy gets a new name, because the same form may be drawn again where it loses nothing. If
  // no part of it stays, the drawing is erased, and with no copy the operation is left as it
  // stands.
  if (const std::optional<Object> copy = cutForm(object, state_))
    rewriting_.replace(place_, walk_.tally.since(before).isKept ? newName("/XObject", *copy) + " Do" : "");
}

void Walker::paintInlineImage() {
  paintImage(operation().object(0), [this] {
    return imageOfInline(operation().object(0), operation().object(1).getStringValue(), resources_, workshop_.pdf);
  });
}

// The image is asked for through a function, so that an inline one is turned into an object only
// when a region meets it.
void Walker::paintImage(const Object& entries, const std::function<Object()>& objectOfImage) {
  const auto finish = [&](Fate fate) {
    count(fate);
    const auto isTrue = [&](const char* key) {
      return entry(entries, key).isBool() && entry(entries, key).getBoolValue();
    };
    // A stencil is painted in the fill colour, so that colour is used here. /IM is the short form
    // of the key in inline images.
    if (isTrue("/ImageMask") || isTrue("/IM")) paintWith(state_.fill, fate);
  };
  const Quad place = state_.matrix * Box{0, 0, 1, 1};
  if (!regions_.take(place)) return finish({.isKept = true});
  if (walk_.onlyLooks) return count({.isLost = true});

  const Object image = objectOfImage();
  noteFilesOf(image);
  const std::optional<Matrix> fromPage = inverseOf(state_.matrix);
  // When a clip crops a picture, its hidden rest goes with all that shows.
  const Box shown = Box::around(place).within(state_.clip);
  // The picture goes as a whole if its matrix has no inverse, if the regions cover it, or if they
  // cover what the clip lets through: one from 0 to 300, clipped to 100 to 200, goes under a mark
  // from 90 to 210.
  const bool isGone = !fromPage || regions_.cover(place) || (!shown.isEmpty() && regions_.cover(shown.corners()));
  finish({true, !isGone});
  const int page = walk_.page.number;
  for (const char* key : {"/SMask", "/Mask"})  // other images may share them
    if (entry(image, key).isStream()) workshop_.originals.of(entry(image, key)).pageWithoutIt = page;
  if (isGone) {
    workshop_.originals.of(image).pageWithoutIt = page;
    return rewriting_.erase(place_);
  }

  const SomeRegions met = regions_.meeting(place);
  const ImageCut cut(image, *fromPage, met, workshop_.effort);
  // There is nothing to change in the image itself, so the old one is drawn with the regions kept
  // out.
  if (cut.isEmpty()) return rewriting_.replace(place_, pathCutter().keptOut(operation().text, met));
  // Pages on which the same image is cut alike share one copy. It is made when the version has no
  // page yet, and each page is added right after.
  Original::Version& version = workshop_.originals.of(image).versions[cut.signature()];
  if (version.pages.empty()) {
    const ImageCut::Copy copy = cut.make(workshop_.pdf, workshop_.effort);
    version = {copy.image, copy.isBlank, {}};
  }
  version.pages.insert(page);
  walk_.page.copies[identityOf(image)] = version.copy;
  const std::string drawing = newName("/XObject", version.copy) + " Do";
  rewriting_.replace(place_, version.isBlank ? drawing : pathCutter().keptOut(drawing, met));
}

// The copy; none when the form loses nothing.
std::optional<Object> Walker::cutForm(Object form, State state) {
  if (!form.isStream()) refuse("It uses a font, a picture or another resource that is missing.");
  if (std::ranges::count(walk_.openForms, identityOf(form))) refuse("It has forms that draw each other.");
  if (walk_.openForms.size() >= kDeepestForm) refuse("It has forms that lie too deep in each other.");
  workshop_.effort.spend(kStepsOfForm + state.pen.dashes.size());
  const Content& content = walk_.contents.try_emplace(identityOf(form), form, workshop_.effort).first->second;
  // Noted even if it loses nothing: checkRemoval() hides the replacement texts in the forms of
  // this list. The copy is added below for the same reason.
  walk_.page.forms.try_emplace(identityOf(form), form);

  state.matrix = state.matrix * matrixOf(entry(form, "/Matrix"));
  if (const auto box = Box::of(entry(form, "/BBox"))) state.clip = state.clip.within(Box::around(state.matrix * *box));
  Object own = entry(form, "/Resources");
  // A form without resources uses those of the stream around it. Numbers of marked content belong
  // to the form if it has /StructParents, and otherwise to the owner further out.
  Walker inside(walk_, content, own.isDictionary() ? own : resources_,
                entry(form, "/StructParents").isNull() ? owner_ : form, std::move(state));
  const Tally before = walk_.tally;
  walk_.openForms.push_back(identityOf(form));
  inside.run();
  walk_.openForms.pop_back();
  const Fate fate = walk_.tally.since(before);
  if (!fate.isLost) return std::nullopt;

  noteFilesOf(form);
  workshop_.effort.spend(content.operations().size());
  Original& original = workshop_.originals.of(form);
  Original::Version& version = original.versions[inside.signature()];
  // The copy tells whether this version has been made. Its pages cannot, as they stay empty while
  // no part of the form is kept.
  if (!version.copy.isInitialized()) {
    version.copy = compressedStream(workshop_.pdf, inside.rewriting().text());
    // Only the listed keys are taken over, so others, such as /Metadata or /PieceInfo, do not
    // reach the copy.
    for (const char* key :
         {"/Type", "/Subtype", "/FormType", "/BBox", "/Matrix", "/Group", "/OC", "/StructParent", "/StructParents"})
      version.copy.getDict().replaceKey(key, entry(form, key));
    version.copy.getDict().replaceKey("/Resources", inside.newResources());
  }
  if (fate.isKept) version.pages.insert(walk_.page.number);
  walk_.page.copies[identityOf(form)] = version.copy;
  walk_.page.forms[identityOf(version.copy)] = version.copy;
  return version.copy;
}

}  // namespace

void cutContents(MarkedPage& page, Workshop& workshop) {
  // The regions count as part of the page even where they reach out of its media box, and so does
  // a margin around both.
  Box bounds = Box::of(mediaBoxOf(page.object));
  bounds.add(page.regions.box());
  Walk walk{page, workshop, bounds.grown(kBeyondThePage)};
  State state;
  state.clip = walk.bounds;

  const std::vector<Object> streams = itemsOf(entry(page.object, "/Contents"));
  const Content content(entry(page.object, "/Contents"), workshop.effort);
  Walker walker(walk, content, inheritedEntry(page.object, "/Resources"), page.object, state);
  walker.run();
  page.contents = compressedStream(workshop.pdf, walker.rewriting().text());
  page.resources = walker.newResources();
  // Contents and resources are replaced in any case, but the old streams are noted only if
  // something was lost. /Contents may be an array, so each changed stream gets its own version.
  if (walk.tally.lost == 0) return;
  for (const auto& [part, text] : walker.rewriting().changedParts())
    workshop.originals.of(streams.at(part)).versions[text].pages.insert(page.number);
}

bool paintsInto(Regions& regions, const std::string& text, const Object& resources, QPDF& pdf, Effort& effort) {
  effort.beginPage();
  Workshop workshop(pdf, effort);
  MarkedPage page{0, Object::newNull(), regions};
  Walk walk{page, workshop, regions.box().grown(kBeyondThePage), true};
  State state;
  state.clip = walk.bounds;
  try {
    const Content content(text, effort);
    Walker(walk, content, resources, page.object, state).run();
  } catch (const Refusal&) {
    // What cannot be read may paint anywhere, so it counts as painting into each of the regions.
    std::ranges::for_each(page.regions.all(), &Region::noteCovering);
    ++walk.tally.lost;
  }
  regions = std::move(page.regions);
  return walk.tally.lost > 0;
}

void cropForm(Object form, const Box& box, Workshop& workshop) {
  workshop.effort.beginPage();
  // Everything outside the box is the region here. Unlike cutForm(), this changes the form itself,
  // after the walk has ended without a refusal.
  MarkedPage page{0, form, Regions::allBut(box)};
  Walk walk{page, workshop, page.regions.box()};
  State state;
  state.clip = walk.bounds;
  const Content content(form, workshop.effort);
  Walker walker(walk, content, entry(form, "/Resources"), form, state);
  walker.run();
  Object entries = form.getDict();
  entries.replaceKey("/Resources", walker.newResources());
  // The filter must be set before encodedData() is given the entries. The old /DecodeParms
  // belonged to the old data and would mislead a reader of the new.
  entries.replaceKey("/Filter", Object::newName("/FlateDecode"));
  entries.removeKey("/DecodeParms");
  setStoredData(form, encodedData(walker.rewriting().text(), entries));
}

}  // namespace viewer::content
