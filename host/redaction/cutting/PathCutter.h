// Takes regions out of fills, strokes and clips. Letters may be outlines, so no point inside a region is left.
#pragma once

#include <optional>
#include <string>

#include "host/content/GraphicsState.h"
#include "host/content/Path.h"
#include "host/redaction/geometry/Polygons.h"

namespace viewer::content {

// Each answer is content in the state's user space: none for a path that meets no region, empty when nothing is left.
class PathCutter {
 public:
  PathCutter(Regions& regions, const Box& page, const GraphicsState& state, Effort& effort);

  // Answers the path that is left. A clip that only lies round a region stays as it is.
  std::optional<std::string> filled(const Path& path, FillRule rule);
  std::optional<std::string> clipping(const Path& path, FillRule rule);
  // Answers the path with the operators that stroke it.
  std::optional<std::string> stroked(const Path& path);

  // Answers the operations, kept out of the regions by a clip.
  std::string keptOut(const std::string& operations, const SomeRegions& regions) const;

 private:
  struct Stretch {
    Subpath line;
    double distance;  // from the start of its subpath
  };
  std::optional<std::string> cutArea(const Path& path, FillRule rule, bool isFill);
  std::string restOfArea(const Polygon& outline, const SomeRegions& regions, FillRule rule);
  std::vector<Stretch> stretchesOf(const Subpath& subpath, const SomeRegions& regions) const;
  SomeRegions regionsUnderInk(const Path& path);
  std::string textOf(const Polygon& onPage) const;

  Regions& regions_;
  const Box page_;
  const GraphicsState& state_;
  Effort& effort_;
};

}  // namespace viewer::content
