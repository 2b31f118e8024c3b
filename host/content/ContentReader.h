// Goes through what content paints, for those that only look: each override learns of one kind of thing and where it
// is. The removal, which also writes, has a walk of its own.
#pragma once

#include <map>
#include <memory>

#include "host/content/Path.h"
#include "host/content/TextPen.h"

namespace viewer::content {

class ContentReader {
 public:
  virtual ~ContentReader() = default;
  ContentReader(const ContentReader&) = delete;
  ContentReader& operator=(const ContentReader&) = delete;

 protected:
  // Nothing shows outside the clip, which is in user space.
  ContentReader(Effort& effort, const Matrix& matrix, const Box& clip) : effort_(effort) {
    state_.matrix = matrix;
    state_.clip = clip;
  }

  // Reads the contents of a page, a form or a glyph.
  void read(const Object& streams, const Object& resources, Damage damage);
  // Reads what a form draws, in its place. Call this while the form is being painted. If a form draws itself, the
  // reading ends there.
  void enter(const Object& form);

  const Matrix& matrix() const { return state_.matrix; }

  // This gets the box of every painted thing, in user space, unless one of the next three functions keeps it.
  virtual void paint(const Box& box) {}
  virtual void paintImage(const Object& image);  // null for one that lies in the content itself
  virtual void paintForm(const Object& form);
  virtual void showText(const Operation& operation);

  virtual void beginMarked(const Object& properties) {}
  virtual void endMarked() {}

 private:
  Object resourceOf(const Operation& operation) const;
  void follow(const Operation& operation);
  void endPath(const Operation& operation);
  FontMeasures* fontOf(const Object& font);

  Effort& effort_;
  Damage damage_ = Damage::kRefused;
  Object resources_;
  GraphicsState state_;
  std::vector<GraphicsState> saved_;
  TextPen pen_;
  Path path_;
  bool isClip_ = false;  // the path will be one
  std::vector<Identity> openForms_;
  std::map<Identity, std::unique_ptr<FontMeasures>> fonts_;
};

}  // namespace viewer::content
