/*
 * Steps through the operations of a stream, keeps the graphics state, the text pen and the path up
 * to date, and turns what is painted into boxes in user space. readContent() hands each operation
 * to follow(), which offers it to the path first, then to the state, and then calls the virtual
 * functions, so that these see the state as the operation leaves it. A form is read in the same
 * way when an override calls enter(), which sets the outer state aside and puts it back.
 */
#include "host/content/ContentReader.h"

#include <algorithm>
#include <utility>

namespace viewer::content {

void ContentReader::read(const Object& streams, const Object& resources, Damage damage) {
  damage_ = damage;
  resources_ = resources;
  readContent(streams, effort_, damage, [this](const Operation& operation) { follow(operation); });
}

void ContentReader::enter(const Object& form) {
  // Forms can draw each other so often that nobody lives to see the end.
  constexpr size_t kDeepest = 100, kStepsOfForm = 2000;
  if (openForms_.size() == kDeepest || std::ranges::count(openForms_, identityOf(form))) return;
  effort_.spend(kStepsOfForm);
  const GraphicsState outerState = state_;
  const Object outerResources = resources_;
  const TextPen outerPen = pen_;
  // The form starts with an empty stack, so a surplus Q in it cannot take a state that the outer
  // content saved.
  std::vector<GraphicsState> outerSaved = std::exchange(saved_, {});
  openForms_.push_back(identityOf(form));

  state_.matrix = state_.matrix * matrixOf(entry(form, "/Matrix"));
  const Object own = entry(form, "/Resources");
  read(form, entriesOf(own).isNull() ? outerResources : own, damage_);

  openForms_.pop_back();
  saved_ = std::move(outerSaved);
  pen_ = outerPen;
  path_ = {};
  resources_ = outerResources;
  state_ = outerState;
}

void ContentReader::paintImage(const Object&) { paint(Box::around(matrix() * Box{0, 0, 1, 1})); }

void ContentReader::paintForm(const Object& form) {
  if (const std::optional<Box> box = Box::of(entry(form, "/BBox")))
    paint(Box::around(matrix() * matrixOf(entry(form, "/Matrix")) * *box));
}

void ContentReader::showText(const Operation& operation) {
  FontMeasures* const font = fontOf(state_.text.font);
  if (!font) return;
  pen_.show(
      operation, state_.text, *font, [](double) {},
      [&](std::string_view code, double) {
        paint(Box::around(matrix() * pen_.glyphMatrix(state_.text) * font->measuresOf(code).ink));
      });
}

Object ContentReader::resourceOf(const Operation& operation) const {
  const std::optional<ResourceName> name = operation.resource();
  return name ? entry(entry(resources_, name->first), name->second) : Object::newNull();
}

FontMeasures* ContentReader::fontOf(const Object& font) {
  if (entriesOf(font).isNull()) return nullptr;
  // A font that is refused leaves its slot empty, so the next use tries to measure it again.
  std::unique_ptr<FontMeasures>& known = fonts_[identityOf(font)];
  if (!known) known = FontMeasures::of(font, effort_);
  return known.get();
}

void ContentReader::follow(const Operation& operation) {
  const std::string& name = operation.name;
  if (path_.add(operation)) return;
  const Object resource = resourceOf(operation);
  // The state comes first: TD sets the leading, and the double quote the spacings, before the pen
  // gets the text state further down.
  state_.follow(operation, resource);

  if (name == "q") saved_.push_back(state_);
  if (name == "Q" && !saved_.empty()) state_ = std::exchange(saved_.back(), {}), saved_.pop_back();
  if (name == "BMC") beginMarked(Object::newNull());
  if (name == "BDC") beginMarked(operation.resource() ? resource : operation.object(1));
  if (name == "EMC") endMarked();
  if (name == "BI") paintImage(Object::newNull());
  if (name == "Do") hasName(resource, "/Subtype", "/Image") ? paintImage(resource) : paintForm(resource);

  const bool showsLine = name == "'" || name == "\"";
  if (name == "BT") pen_.begin();
  if (name == "Td" || name == "TD" || name == "Tm" || name == "T*" || showsLine)
    pen_.moveToLine(operation, state_.text);
  if (name == "Tj" || name == "TJ" || showsLine) showText(operation);
  if (name == "sh") paint(state_.clip);
  // W only leaves a mark, because the clip changes when the path ends, after the painting.
  if (name == "W" || name == "W*") isClip_ = true;
  if (operation.endsPath()) endPath(operation);
}

void ContentReader::endPath(const Operation& operation) {
  const Box box = std::exchange(path_, {}).boxUnder(matrix());
  // Half the line lies outside the path: a width of 2 under a scale of 3 adds 2 / 2 * 3 = 3 on
  // each side.
  const double edge = operation.strokes() ? state_.pen.width / 2 * largestScaleOf(matrix()) : 0;
  if (operation.fills() || operation.strokes()) paint(box.grown(edge));
  if (std::exchange(isClip_, false)) state_.clip = state_.clip.within(box);
}

}  // namespace viewer::content
