/*
 * Makes icons from line drawings or from image streams, and gives them the colours in which they
 * are shown. Between the steps, pixels travel as rows of opacity, red, green, blue: pixelsOf
 * writes them, and pictureOfPixels reads them. newBundle and ownBundle fill a Bundle, whose
 * pictures are reached through kOwnProcedures. newIconPicture reads an icon through whatever
 * procedures it has, then recolor replaces the fixed colours kIconInk and kIconSwatch, and
 * mixtures of the two, by the wanted ones. provideIcons enters the makers in the function tables.
 */
#include "host/widgets/Icons.h"

#include <cairo.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <string>

#include "host/api/viewer/HostIcons.h"
#include "host/core/Errors.h"
#include "host/core/files/Streams.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Screen.h"
#include "host/widgets/TextScale.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

constexpr int kSize = 24;
// At this width and height a picture takes 4096 * 4096 * 4 bytes, which is 64 MiB.
constexpr int kLargestIcon = 4096;
constexpr size_t kBytesPerPixel = 4;

// GdkColor has 16 bits for a channel. Times 257, 255 becomes 65535 and 0 stays 0, so the whole
// range is used; the upper byte of the result is the old value again.
GdkColor colorOf(const IconColor& c) { return {0, guint16(c[0] * 257), guint16(c[1] * 257), guint16(c[2] * 257)}; }

// --- The host's own icons: line drawings on a field of 24 by 24 ------------------------------------

void line(cairo_t* c, std::initializer_list<std::array<double, 2>> points) {
  // Without a new sub-path, the first point would be joined to the end of the shape before it.
  // After it there is no current point, so the first cairo_line_to only moves there.
  cairo_new_sub_path(c);
  for (auto [x, y] : points) cairo_line_to(c, x, y);
}

void sheet(cairo_t* c) {
  line(c, {{6.5, 3.5}, {14.5, 3.5}, {18.5, 7.5}, {18.5, 20.5}, {6.5, 20.5}, {6.5, 3.5}});
  line(c, {{14.5, 3.5}, {14.5, 7.5}, {18.5, 7.5}});
}

void lens(cairo_t* c) {
  cairo_new_sub_path(c);
  cairo_arc(c, 10.5, 10.5, 6, 0, 2 * M_PI);
  line(c, {{15, 15}, {20.5, 20.5}});
}

// An x with a small 2 beside it.
void indexedCross(cairo_t* c, double crossTop, double indexTop) {
  line(c, {{2.25, crossTop}, {12.75, crossTop + 12}});
  line(c, {{12.75, crossTop}, {2.25, crossTop + 12}});
  cairo_new_sub_path(c);
  // The end angle is smaller than the start, so cairo adds a full turn to it: the arc runs from
  // the left over the top to the lower right, where the next line goes on down to the foot of the
  // 2.
  cairo_arc(c, 18.75, indexTop + 2.25, 2.25, M_PI, M_PI / 4);
  cairo_line_to(c, 16.5, indexTop + 7.5);
  cairo_line_to(c, 21.75, indexTop + 7.5);
}

// The functions only lay a path; stroke draws it. Names with "_Sm_" are drawn by ownBundle at 16
// pixels, where a pixel is 1.5 units wide. Their upright and level lines therefore lie on odd
// multiples of 0.75, the middle of a pixel: 3.75 / 1.5 = 2.5.
const std::map<std::string, void (*)(cairo_t*)> kDrawings = {
    {"Open",
     [](cairo_t* c) {
       line(c, {{3.5, 18.5}, {3.5, 5.5}, {9.5, 5.5}, {11.5, 7.5}, {18.5, 7.5}, {18.5, 10.5}});
       line(c, {{3.5, 18.5}, {6.5, 10.5}, {21.5, 10.5}, {18.5, 18.5}, {3.5, 18.5}});
     }},
    {"Save",
     [](cairo_t* c) {
       line(c, {{4.5, 4.5}, {16.5, 4.5}, {19.5, 7.5}, {19.5, 19.5}, {4.5, 19.5}, {4.5, 4.5}});
       line(c, {{7.5, 19.5}, {7.5, 13.5}, {16.5, 13.5}, {16.5, 19.5}});
       line(c, {{8.5, 4.5}, {8.5, 8.5}, {14.5, 8.5}, {14.5, 4.5}});
     }},
    {"PreviousPage",
     [](cairo_t* c) {
       line(c, {{6.5, 14.5}, {12, 9}, {17.5, 14.5}});
     }},
    {"NextPage",
     [](cairo_t* c) {
       line(c, {{6.5, 9.5}, {12, 15}, {17.5, 9.5}});
     }},
    {"ZoomOut",
     [](cairo_t* c) {
       lens(c);
       line(c, {{7.5, 10.5}, {13.5, 10.5}});
     }},
    {"ZoomIn",
     [](cairo_t* c) {
       lens(c);
       line(c, {{7.5, 10.5}, {13.5, 10.5}});
       line(c, {{10.5, 7.5}, {10.5, 13.5}});
     }},
    {"FitWidth",
     [](cairo_t* c) {
       line(c, {{3.5, 4.5}, {3.5, 19.5}});
       line(c, {{20.5, 4.5}, {20.5, 19.5}});
       line(c, {{6.5, 12}, {17.5, 12}});
       line(c, {{9.5, 9}, {6.5, 12}, {9.5, 15}});
       line(c, {{14.5, 9}, {17.5, 12}, {14.5, 15}});
     }},
    {"FitPage", &sheet},
    {"Hand",
     [](cairo_t* c) {
       cairo_move_to(c, 8.5, 12.5);
       cairo_line_to(c, 8.5, 6);
       cairo_curve_to(c, 8.5, 4.2, 11, 4.2, 11, 6);
       cairo_line_to(c, 11, 11);
       cairo_line_to(c, 11, 4.8);
       cairo_curve_to(c, 11, 3, 13.5, 3, 13.5, 4.8);
       cairo_line_to(c, 13.5, 11);
       cairo_line_to(c, 13.5, 5.8);
       cairo_curve_to(c, 13.5, 4, 16, 4, 16, 5.8);
       cairo_line_to(c, 16, 11.5);
       cairo_line_to(c, 16, 8.2);
       cairo_curve_to(c, 16, 6.6, 18.5, 6.6, 18.5, 8.2);
       cairo_line_to(c, 18.5, 14.5);
       cairo_curve_to(c, 18.5, 22, 10, 22.5, 8, 18.5);
       cairo_line_to(c, 4.9, 13.6);
       cairo_curve_to(c, 4, 12, 6, 10.6, 7.2, 12);
       cairo_line_to(c, 8.5, 13.6);
     }},
    {"Select",
     [](cairo_t* c) {
       line(c, {{9, 4.5}, {15, 4.5}});
       line(c, {{12, 4.5}, {12, 19.5}});
       line(c, {{9, 19.5}, {15, 19.5}});
     }},
    {"A_TextBold_Sm_N.png",
     [](cairo_t* c) {
       for (double x : {6.75, 8.25}) {  // twice, for weight
         // At 16 pixels the two stems lie at 4.5 and 5.5, so that they fill two neighbouring
         // columns.
         line(c, {{x, 11.25}, {x, 3.75}});
         cairo_arc(c, x + 4.5, 7.5, 3.75, -M_PI / 2, M_PI / 2);
         cairo_line_to(c, x, 11.25);
         cairo_arc(c, x + 5.25, 15.75, 4.5, -M_PI / 2, M_PI / 2);
         cairo_line_to(c, x, 20.25);
         cairo_close_path(c);
       }
     }},
    {"A_TextItalic_Sm_N.png",
     [](cairo_t* c) {
       line(c, {{10.5, 3.75}, {18, 3.75}});
       line(c, {{14.25, 3.75}, {9.75, 20.25}});
       line(c, {{6, 20.25}, {13.5, 20.25}});
     }},
    {"A_TextUnderline_Sm_N.png",
     [](cairo_t* c) {
       cairo_move_to(c, 17.25, 3.75);
       cairo_arc(c, 12, 12, 5.25, 0, M_PI);
       cairo_line_to(c, 6.75, 3.75);
       line(c, {{5.25, 21.75}, {18.75, 21.75}});
     }},
    {"A_TextSuperscript_Sm_N.png", [](cairo_t* c) { indexedCross(c, 8.25, 2.25); }},
    {"A_TextSubscript_Sm_N.png", [](cairo_t* c) { indexedCross(c, 3.75, 14.25); }},
};

// The caller sets the colour and the scale first. The line width counts in units of the field, so
// it grows with the icon: 1.5 pixels at a size of 24, one pixel at 16.
void stroke(cairo_t* cairo, void (*drawing)(cairo_t*)) {
  drawing(cairo);
  cairo_set_line_width(cairo, 1.5);
  cairo_set_line_cap(cairo, CAIRO_LINE_CAP_ROUND);
  cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
  cairo_stroke(cairo);
}

// Draws on a transparent surface and answers a new picture with an opacity channel, which the
// caller owns. Whatever the size, the drawing still sees a field of kSize units.
GdkPixbuf* draw(void (*drawing)(cairo_t*), const GdkColor& color, int size = kSize) {
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size, size);
  cairo_t* cairo = cairo_create(surface);
  cairo_scale(cairo, double(size) / kSize, double(size) / kSize);
  gdk_cairo_set_source_color(cairo, &color);
  stroke(cairo, drawing);
  cairo_destroy(cairo);
  // Drawing has to be finished before the bytes of the surface are read directly.
  cairo_surface_flush(surface);

  // Converts colours times opacity, in machine order, to plain red, green, blue, opacity.
  GdkPixbuf* picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, TRUE, 8, size, size);
  // The two row strides are asked for separately, as either library may pad its rows in its own
  // way.
  for (int y = 0; y < size; ++y) {
    const auto* from = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface) +
                                                         y * cairo_image_surface_get_stride(surface));
    guchar* to = gdk_pixbuf_get_pixels(picture) + y * gdk_pixbuf_get_rowstride(picture);
    for (int x = 0; x < size; ++x, to += 4) {
      // The whole drawing has one colour, so that colour is written as it is and only the opacity
      // comes from cairo. This spares dividing by the opacity, which would lose digits in faint
      // pixels.
      to[0] = guchar(color.red >> 8);
      to[1] = guchar(color.green >> 8);
      to[2] = guchar(color.blue >> 8);
      to[3] = guchar(from[x] >> 24);
    }
  }
  cairo_surface_destroy(surface);
  return picture;
}

// --- Icon bundles ----------------------------------------------------------------------------------

GdkPixbuf* load(GdkPixbufLoader* loader, std::string_view bytes) {
  const bool written =
      gdk_pixbuf_loader_write(loader, reinterpret_cast<const guchar*>(bytes.data()), bytes.size(), nullptr);
  // A loader has to be closed before it is released, also after a failed write. So the result of
  // the write is kept and not tested first.
  const bool closed = gdk_pixbuf_loader_close(loader, nullptr);
  GdkPixbuf* picture = written && closed ? gdk_pixbuf_loader_get_pixbuf(loader) : nullptr;
  // The picture belongs to the loader and would go with it, so it needs a reference of its own
  // before the loader is released.
  if (picture) g_object_ref(picture);
  g_object_unref(loader);
  return picture;
}

// The picture as large as the texts of this screen want it, from its drawing (SVG) where there is one.
GdkPixbuf* enlarged(const GdkPixbuf* picture, const std::string& drawing) {
  const int width = scaled(gdk_pixbuf_get_width(picture)), height = scaled(gdk_pixbuf_get_height(picture));
  // The loader is null where GDK has no reader for SVG; the picture is then stretched, as it is
  // when there is no drawing.
  if (GdkPixbufLoader* const loader = drawing.empty() ? nullptr : gdk_pixbuf_loader_new_with_type("svg", nullptr)) {
    gdk_pixbuf_loader_set_size(loader, width, height);
    GdkPixbuf* const drawn = load(loader, drawing);
    // A drawing that did not come out at the size asked for is dropped, so both ways lead to the
    // same width and height.
    if (drawn && gdk_pixbuf_get_width(drawn) == width && gdk_pixbuf_get_height(drawn) == height) return drawn;
    if (drawn) g_object_unref(drawn);
  }
  return gdk_pixbuf_scale_simple(picture, width, height, GDK_INTERP_BILINEAR);
}

// Being derived from the public record, a Bundle can be handed out as an HVIconBundle. The cast
// back is valid only for an icon whose procedures are kOwnProcedures.
struct Bundle : HVIconBundleRec {
  std::array<GdkPixbuf*, 3> pictures{};  // beside texts of the usual size
  std::array<std::string, 3> drawings;
  void (*lines)(cairo_t*) = nullptr;  // of the host's own
  std::array<GdkPixbuf*, 3> largePictures{};
  double scale = 1;  // of those

  // Answers a picture that the bundle goes on owning, or null for a state that has none. At a text
  // scale of 1 it is the stored one.
  GdkPixbuf* picture(size_t state) {
    if (textScale() == 1 || !pictures[state]) return pictures[state];
    if (std::exchange(scale, textScale()) != scale)
      for (GdkPixbuf*& large : largePictures)
        if (large) g_object_unref(std::exchange(large, nullptr));
    // The larger picture is made when it is first asked for. Line drawings are stroked anew at the
    // larger size and so stay sharp; others go through enlarged.
    if (!largePictures[state])
      largePictures[state] = lines ? draw(lines, colorOf(kIconInk), scaled(gdk_pixbuf_get_width(pictures[state])))
                                   : enlarged(pictures[state], drawings[state]);
    return largePictures[state];
  }
  // The last one in the colours of the theme: a page may show the same icon at each of its comments.
  GdkPixbuf* shown = nullptr;
  // State, scale and ink together tell whether the picture in shown still fits; newIconPicture
  // compares all three.
  HVIconState shownState = kIconNormal;
  double shownScale = 1;
  GdkColor shownInk{};
};

// Writes the rows without padding, opacity first. A picture without an opacity channel counts as
// opaque: a red pixel 255, 0, 0 becomes FF FF 00 00.
std::string pixelsOf(GdkPixbuf* picture) {
  std::string bytes;
  const int channels = gdk_pixbuf_get_n_channels(picture);
  for (int y = 0; y < gdk_pixbuf_get_height(picture); ++y) {
    const guchar* from = gdk_pixbuf_get_pixels(picture) + y * gdk_pixbuf_get_rowstride(picture);
    for (int x = 0; x < gdk_pixbuf_get_width(picture); ++x, from += channels)
      bytes += {char(channels == 4 ? from[3] : 0xFF), char(from[0]), char(from[1]), char(from[2])};
  }
  return bytes;
}

const HVIconProcedures kOwnProcedures = {
    .measure =
        [](HVIconBundle icon, int32_t* width, int32_t* height) {
          // The same enlarged picture is measured here and streamed below, so that the reader cuts
          // the bytes into rows of the right width.
          const GdkPixbuf* picture = static_cast<Bundle*>(icon)->picture(kIconNormal);
          *width = gdk_pixbuf_get_width(picture);
          *height = gdk_pixbuf_get_height(picture);
        },
    .openStream = [](HVIconBundle icon, int16_t state) -> HSStream {
      Bundle& bundle = *static_cast<Bundle*>(icon);
      // The state comes from outside, so it is checked against both ends before it serves as an
      // index. A state without a picture gets no stream.
      const bool hasState = state >= 0 && size_t(state) < bundle.pictures.size() && bundle.pictures[size_t(state)];
      return hasState ? openReadStream(pixelsOf(bundle.picture(size_t(state)))) : nullptr;
    },
    .flags = [](HVIconBundle) { return 0; },
    .release =
        [](HVIconBundle icon) {
          auto* bundle = static_cast<Bundle*>(icon);
          for (const auto& pictures : {bundle->pictures, bundle->largePictures})
            for (GdkPixbuf* picture : pictures)
              if (picture) g_object_unref(picture);
          if (bundle->shown) g_object_unref(bundle->shown);
          delete bundle;
        },
};

// Answers a picture that the caller owns, or null. Bytes that do not begin like a PNG are left to
// the loader to recognize.
GdkPixbuf* decode(std::string_view bytes) {
  // Told the type, the loader need not guess it, which takes longer than reading a small icon.
  const bool isPNG = bytes.starts_with("\x89PNG");
  GdkPixbufLoader* loader = isPNG ? gdk_pixbuf_loader_new_with_type("png", nullptr) : nullptr;
  if (!loader) loader = gdk_pixbuf_loader_new();
  // Feeds bring icons along, and a small file can claim gigabytes. Without a size the loader gives up.
  const auto refuseHuge = +[](GdkPixbufLoader* loader, int width, int height) {
    // A side of 1024 pixels still passes, 1025 does not.
    if (std::max(width, height) > 1024) gdk_pixbuf_loader_set_size(loader, 0, 0);
  };
  // The handler has to be connected before load writes the first bytes, as the size becomes known
  // during the writing.
  g_signal_connect(loader, "size-prepared", G_CALLBACK(refuseHuge), nullptr);
  return load(loader, bytes);
}

// Pictures behind one another in one stream; each ends with the same bytes.
std::vector<std::string_view> split(std::string_view bytes, std::string_view end) {
  std::vector<std::string_view> pictures;
  for (size_t found; (found = bytes.find(end)) != std::string_view::npos; bytes.remove_prefix(found + end.size()))
    pictures.push_back(bytes.substr(0, found + end.size()));
  return pictures;
}

// Collects up to one picture and one drawing for each of three states. The answer is null if no
// picture could be decoded: drawings alone do not make an icon, since the pictures give the size.
HVIconBundle newBundle(int32_t flavour, const HVIconImage* images, int32_t count) {
  constexpr std::string_view kLastChunk = "IEND\xAE\x42\x60\x82", kLastTag = "</svg>";
  std::array<GdkPixbuf*, 3> pictures{};
  std::array<std::string, 3> drawings;
  // A state outside the array counts as the normal one. A negative state becomes a huge number in
  // the cast and so falls under the same test.
  const auto placeOf = [&](int state) { return size_t(state) < pictures.size() ? size_t(state) : size_t(kIconNormal); };
  // Takes over the picture. One that was already there for the same state is released.
  const auto keep = [&](int state, GdkPixbuf* picture) {
    GdkPixbuf* old = std::exchange(pictures[placeOf(state)], picture);
    if (old) g_object_unref(old);
  };
  for (int32_t i = 0; i < count; ++i) {
    if (!images[i].data) continue;
    const StreamCloser closer(images[i].data);
    const std::string bytes = readToEnd(images[i].data);
    // States from kIconDrawing upwards mean drawings: kIconDrawing + 1 is the drawing for state 1.
    // Several in one stream go to that state and the following ones.
    if (images[i].state >= kIconDrawing) {
      int state = images[i].state - kIconDrawing;
      for (std::string_view one : split(bytes, kLastTag)) drawings[placeOf(state++)] = one;
    } else if (flavour == 1) {
      int state = kIconNormal;
      // The state advances even when a picture cannot be decoded, so that the later ones keep
      // their places.
      for (std::string_view one : split(bytes, kLastChunk)) keep(state++, decode(one));
    } else if (GdkPixbuf* picture = decode(bytes)) {
      keep(images[i].state, picture);
    }
  }
  // If the normal state is missing, the first other state that has a picture stands in. Its
  // drawing has to come along, or enlarged would use one that does not belong to the picture.
  for (size_t state = 1; state < pictures.size(); ++state)
    if (!pictures[kIconNormal] && pictures[state]) {
      // Two places now hold the same picture and release drops one reference for each, so a second
      // reference is needed.
      pictures[kIconNormal] = GDK_PIXBUF(g_object_ref(pictures[state]));
      drawings[kIconNormal] = drawings[state];
    }
  // No picture is left behind here: had any state one, the loop above would have filled the normal
  // state.
  if (!pictures[kIconNormal]) return nullptr;
  auto* bundle = new Bundle;
  bundle->procedures = &kOwnProcedures;
  bundle->pictures = pictures;
  bundle->drawings = std::move(drawings);
  return bundle;
}

// Lays a further full picture of pixels over what is there.
void layOver(GdkPixbuf* picture, const std::string& pixels) {
  const int width = gdk_pixbuf_get_width(picture);
  for (size_t i = 0; i + kBytesPerPixel <= pixels.size(); i += kBytesPerPixel) {
    const size_t pixel = i / kBytesPerPixel;
    // The pixels come without padding while the rows of the picture may have some, so row and
    // column are worked out from the running number.
    guchar* to = gdk_pixbuf_get_pixels(picture) + pixel / size_t(width) * size_t(gdk_pixbuf_get_rowstride(picture)) +
                 pixel % size_t(width) * kBytesPerPixel;
    const auto* from = reinterpret_cast<const guchar*>(pixels.data()) + i;
    // What is below shows only as far as the upper pixel lets it through. With 128 above an opaque
    // pixel, below is 255 * 127 / 255 = 127 and alpha 255; white over black then gives 255 * 128 /
    // 255 = 128.
    const int above = from[0], below = to[3] * (255 - above) / 255, alpha = above + below;
    // Where both are fully transparent there is no colour to mix, and the division below would be
    // by zero.
    if (alpha == 0) continue;
    for (int channel = 0; channel < 3; ++channel)
      to[channel] = guchar((from[1 + channel] * above + to[channel] * below) / alpha);
    to[3] = guchar(alpha);
  }
}

// Width and height must be positive, as the loop advances by the size of one full picture. At 16
// by 16 that is 1024 bytes, so 2048 bytes are two layers, the later one on top.
GdkPixbuf* pictureOfPixels(const std::string& pixels, int width, int height) {
  GdkPixbuf* picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, TRUE, 8, width, height);
  // A new pixbuf holds arbitrary bytes. layOver mixes with what is there, so the first layer comes
  // out unchanged only over full transparency.
  gdk_pixbuf_fill(picture, 0);
  const size_t size = size_t(width) * size_t(height) * kBytesPerPixel;
  for (size_t start = 0; start < pixels.size(); start += size) layOver(picture, pixels.substr(start, size));
  return picture;
}

// Works with the procedures of any icon, not only a Bundle. Answers null if a procedure is
// missing, the size is out of range or the state has no stream.
GdkPixbuf* readPicture(HVIconBundle icon, HVIconState state) {
  const HVIconProcedures* procedures = icon->procedures;
  if (!procedures || !procedures->measure || !procedures->openStream) return nullptr;
  int32_t width = 0, height = 0;
  procedures->measure(icon, &width, &height);
  if (width <= 0 || height <= 0 || width > kLargestIcon || height > kLargestIcon) return nullptr;
  HSStream stream = procedures->openStream(icon, state);
  if (!stream) return nullptr;
  const StreamCloser closer(stream);
  return pictureOfPixels(readToEnd(stream), width, height);
}

// --- Ink and swatch --------------------------------------------------------------------------------

using Channels = std::array<double, 3>;  // 0 to 255

Channels channelsOf(const GdkColor& color) { return {color.red / 257.0, color.green / 257.0, color.blue / 257.0}; }

GdkColor themeInk() {
  GtkWidget* window = topLevelWidget();
  if (!window) return colorOf(kIconInk);
  // A widget may not have its style yet; this makes sure that it has one before the colour is
  // read.
  gtk_widget_ensure_style(window);
  return gtk_widget_get_style(window)->fg[GTK_STATE_NORMAL];
}

// How much of a pixel is swatch, the rest being ink. Nothing for a pixel of any other colour.
std::optional<double> swatchShare(const guchar* pixel) {
  const double share = std::clamp(double(pixel[0] - kIconInk[0]) / (kIconSwatch[0] - kIconInk[0]), 0.0, 1.0);
  // An opaque pixel may be off by about 3.6 steps, one with an opacity of 40 by 12.
  const double tolerance = 2 + 400.0 / pixel[3];  // faint pixels have lost digits
  for (size_t i = 0; i < 3; ++i)
    if (std::abs(std::lerp(kIconInk[i], kIconSwatch[i], share) - pixel[i]) > tolerance) return std::nullopt;
  return share;
}

// Counts four bytes to a pixel, so the picture must have an opacity channel.
guchar* pixelAt(GdkPixbuf* picture, int x, int y) {
  return gdk_pixbuf_get_pixels(picture) + y * gdk_pixbuf_get_rowstride(picture) + x * int(kBytesPerPixel);
}

// The pixels that swatch surrounds, row by row: all but those that can be reached from the edge without crossing it,
// and their neighbours.
std::vector<bool> surroundedBySwatch(GdkPixbuf* picture) {
  const int width = gdk_pixbuf_get_width(picture), height = gdk_pixbuf_get_height(picture);
  std::vector<bool> isReached(size_t(width) * size_t(height)), isSurrounded(isReached.size(), true);
  std::vector<std::pair<int, int>> next;
  const auto reach = [&](int x, int y) {
    if (x < 0 || y < 0 || x >= width || y >= height || isReached[size_t(y * width + x)]) return;
    const guchar* const pixel = pixelAt(picture, x, y);
    // Only a pixel that is more than half opaque and more than half swatch stops the flood. Ink
    // does not, so an outline around the swatch counts as outside.
    if (pixel[3] > 127 && swatchShare(pixel).value_or(0) > 0.5) return;
    // Marked before it is queued, so a pixel enters the list only once and the loop comes to an
    // end.
    isReached[size_t(y * width + x)] = true;
    next.emplace_back(x, y);
  };
  for (int x = 0; x < width; ++x) reach(x, 0), reach(x, height - 1);
  for (int y = 0; y < height; ++y) reach(0, y), reach(width - 1, y);
  while (!next.empty()) {
    const auto [x, y] = next.back();
    next.pop_back();
    reach(x - 1, y), reach(x + 1, y), reach(x, y - 1), reach(x, y + 1);
    // The flood itself spreads in four directions, but the diagonal neighbours are struck off as
    // well.
    for (int row = std::max(y - 1, 0); row <= std::min(y + 1, height - 1); ++row)
      for (int column = std::max(x - 1, 0); column <= std::min(x + 1, width - 1); ++column)
        isSurrounded[size_t(row * width + column)] = false;
  }
  return isSurrounded;
}

// The ink on a swatch, such as the lines on a note, has to stand out from it, and all other ink from the window.
void recolor(GdkPixbuf* picture, const GdkColor* swatchColor, const GdkColor& inkColor = themeInk()) {
  constexpr double kPaleOpacity = 0.3;
  constexpr GdkColor kWhite{0, 0xFFFF, 0xFFFF, 0xFFFF};
  const Channels ink = channelsOf(inkColor), swatch = swatchColor ? channelsOf(*swatchColor) : ink;
  const int width = gdk_pixbuf_get_width(picture);
  std::vector<bool> isOnSwatch;
  Channels inkOnSwatch = ink;
  // Only when ink and swatch are close in brightness does the ink on the swatch need another
  // colour. With a swatch of 0.3 and ink of 0.2 it becomes white; with 0.3 and 0.9 the ink stays,
  // and the flood is spared.
  if (swatchColor && std::abs(brightnessOf(*swatchColor) - brightnessOf(inkColor)) < 0.4) {
    isOnSwatch = surroundedBySwatch(picture);
    inkOnSwatch = channelsOf(brightnessOf(*swatchColor) < 0.5 ? kWhite : colorOf(kIconInk));
  }
  for (int y = 0; y < gdk_pixbuf_get_height(picture); ++y) {
    guchar* pixel = pixelAt(picture, 0, y);
    for (int x = 0; x < width; ++x, pixel += kBytesPerPixel) {
      const std::optional<double> share = pixel[3] ? swatchShare(pixel) : std::nullopt;
      if (!share) continue;
      const Channels& own = !isOnSwatch.empty() && isOnSwatch[size_t(y * width + x)] ? inkOnSwatch : ink;
      // Keeps the mixture of the pixel, so soft edges stay soft: half swatch between ink 0 and
      // swatch 200 gives 100.
      for (size_t i = 0; i < 3; ++i) pixel[i] = guchar(std::lround(std::lerp(own[i], swatch[i], *share)));
      // Full swatch keeps three tenths of its opacity, so 255 becomes 76. Pure ink keeps all of
      // it.
      if (!swatchColor) pixel[3] = guchar(pixel[3] * std::lerp(1.0, kPaleOpacity, *share));
    }
  }
}

// Replaces the stream by one with a single tinted picture, into which all layers of the old one
// are merged.
void tintStream(const PDColorValue* color, int32_t width, int32_t height, HSStream* stream) {
  const StreamCloser closer(*stream);
  // The caller's variable is null from here until the new stream is ready, so an error in between
  // leaves no old stream in it.
  std::string pixels = readToEnd(std::exchange(*stream, nullptr));
  if (width <= 0 || height <= 0) raise(kErrorBadParameter);
  // Dividing avoids a product that could overflow. For 16 by 16, 1024 bytes give 16 full rows and
  // pass; 1020 give 15, and the new stream is empty.
  if (pixels.size() / kBytesPerPixel / size_t(width) < size_t(height)) {
    pixels.clear();
  } else {
    const std::unique_ptr<GdkPixbuf, decltype(&g_object_unref)> picture(pictureOfPixels(pixels, width, height),
                                                                        &g_object_unref);
    const GdkColor swatch = gdkColorOf(*color);
    // The ink stays the fixed one, so the result does not depend on the theme.
    recolor(picture.get(), &swatch, colorOf(kIconInk));
    pixels = pixelsOf(picture.get());
  }
  *stream = openReadStream(std::move(pixels));
}

// Makes the bundle for a name at the first request and answers the same one afterwards. Its
// address stays valid, as a map does not move its entries when it grows.
HVIconBundle ownBundle(const char* name) {
  constexpr int kSmallSize = 16;
  static auto& bundles = *new std::map<std::string, Bundle>;
  // Looked up before the access to bundles, which would add an entry for an unknown name.
  const auto drawing = kDrawings.find(name ? name : "");
  if (drawing == kDrawings.end()) return nullptr;
  Bundle& bundle = bundles[name];
  // A fresh entry has no procedures yet; that tells it from one already filled.
  if (!bundle.procedures) {
    bundle.procedures = &kOwnProcedures;
    const int size = drawing->first.find("_Sm_") == std::string::npos ? kSize : kSmallSize;
    bundle.lines = drawing->second;
    // Only the normal state gets a picture, so openStream answers null for the others.
    bundle.pictures[kIconNormal] = draw(drawing->second, colorOf(kIconInk), size);
  }
  return &bundle;
}

}  // namespace

// The caller owns a reference to the answer but must not change its pixels: the bundle may hand
// out the same picture again. Null means that the icon could not be read in this state.
GdkPixbuf* newIconPicture(HVIconBundle icon, HVIconState state, const GdkColor* swatch, const GdkColor* ink) {
  const GdkColor usedInk = ink ? *ink : themeInk();
  // Only a Bundle has room to keep a picture, and only one without a swatch colour is kept, as the
  // swatch is not among the things compared below.
  Bundle* const keeper = icon->procedures == &kOwnProcedures && !swatch ? static_cast<Bundle*>(icon) : nullptr;
  if (keeper && keeper->shown && keeper->shownState == state && keeper->shownScale == textScale() &&
      gdk_color_equal(&keeper->shownInk, &usedInk))
    return GDK_PIXBUF(g_object_ref(keeper->shown));
  GdkPixbuf* picture = nullptr;
  shielded([&] { picture = readPicture(icon, state); });
  if (!picture) return nullptr;
  recolor(picture, swatch, usedInk);
  if (keeper) {
    if (keeper->shown) g_object_unref(keeper->shown);
    // The bundle takes a reference of its own beside the one that goes to the caller.
    keeper->shown = GDK_PIXBUF(g_object_ref(picture));
    keeper->shownState = state;
    keeper->shownScale = textScale();
    keeper->shownInk = usedInk;
  }
  return picture;
}

// Expects the byte order of pixelsOf and a positive width and height. The ink takes the colour of
// the theme, and swatch becomes pale.
GdkPixbuf* newIconPictureOfPixels(const std::string& pixels, int width, int height) {
  GdkPixbuf* picture = pictureOfPixels(pixels, width, height);
  recolor(picture, nullptr);
  return picture;
}

GdkPixbuf* newIconPictureOfFile(std::string_view bytes, std::string_view drawing) {
  std::unique_ptr<GdkPixbuf, decltype(&g_object_unref)> file(decode(bytes), &g_object_unref);
  // The larger picture is finished before reset releases the old one from which it is made.
  if (file && textScale() != 1) file.reset(enlarged(file.get(), std::string(drawing)));
  // The way through pixelsOf gives even a file without opacity a fourth channel, which recolor
  // relies on.
  return file ? newIconPictureOfPixels(pixelsOf(file.get()), gdk_pixbuf_get_width(file.get()),
                                       gdk_pixbuf_get_height(file.get()))
              : nullptr;
}

// The lines are stroked whenever the widget is painted, at its own size, and not scaled from a
// picture. The name must not be null; an unknown one gives null.
GtkWidget* newOwnIcon(const char* name) {
  const auto drawing = kDrawings.find(name);
  if (drawing == kDrawings.end()) return nullptr;
  return newDrawing(scaled(kSize), scaled(kSize),
                    [lines = drawing->second](cairo_t* cairo, int width, int, const GdkColor&) {
                      // The field is square, so the width gives the scale for both directions.
                      cairo_scale(cairo, double(width) / kSize, double(width) / kSize);
                      stroke(cairo, lines);
                    });
}

// Both function tables must exist before this is called.
void provideIcons() {
  gHavrViewHFT->provide<HavrView::newIconBundle, &newBundle>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::tintIconStream, &tintStream>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::iconNamed, &ownBundle>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::scaledToText, &scaled>();
}

}  // namespace viewer
