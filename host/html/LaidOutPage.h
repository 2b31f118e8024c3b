// An HTML page after its layout: plain shapes, words and links at their places, in pixels. This is all that comes back
// from the process that lays a stranger's HTML out.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace viewer::html {

struct Area {
  int32_t left = 0, top = 0, right = 0, bottom = 0;

  int32_t width() const { return right - left; }
  int32_t height() const { return bottom - top; }
  bool isEmpty() const { return right <= left || bottom <= top; }
  bool contains(int x, int y) const { return x >= left && x < right && y >= top && y < bottom; }
  Area cutTo(const Area& other) const;
  friend bool operator==(const Area&, const Area&) = default;
};

struct LaidOutPage {
  struct Bytes {  // a part of `pool`
    uint32_t begin = 0, length = 0;
  };
  struct Font {
    Bytes family;
    int32_t size, weight, isItalic, isUnderlined, isStruck, ascent;
  };
  struct Picture {
    Bytes pixels;  // as cairo has them in ARGB32
    int32_t width, height;
  };
  struct Mark {
    enum Kind : int32_t { kFill, kDisc, kCircle, kText, kPicture } kind;
    Area area, clip;
    uint32_t color = 0;  // 0xRRGGBBAA
    uint32_t index = 0;  // of its font or picture
    Bytes text = {};
  };
  struct LinkArea {
    Area area;
    Bytes url;  // absolute; all areas of one link have the same, and follow one another
  };

  int32_t width = 0, height = 0;
  uint32_t background = 0xFFFFFFFF;
  Bytes title;
  std::vector<Font> fonts;
  std::vector<Picture> pictures;
  std::vector<Mark> marks;  // in the order of drawing
  std::vector<LinkArea> links;
  std::vector<Area> frames;  // boxes with a border, which a sheet had better not cut
  std::string pool;

  Bytes keep(std::string_view bytes);
  std::string_view operator[](Bytes bytes) const;  // empty when they lie outside
  std::string text() const;                        // the words, in lines

  std::string toBytes() const;
  static std::optional<LaidOutPage> fromBytes(std::string_view bytes);  // none when they are not whole
};

}  // namespace viewer::html
