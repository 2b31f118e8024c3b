// A file of one page (see PageExtract.h), open in the library that draws pages and reads their text.
#pragma once

#include <poppler.h>

#include <memory>
#include <string>

namespace viewer {

template <auto Destroy>
struct Destroyer {
  template <class Object>
  void operator()(Object* object) const {
    Destroy(object);
  }
};
// Owns a thing of a C library: Owned<cairo_t, &cairo_destroy>.
template <class Object, auto Destroy>
using Owned = std::unique_ptr<Object, Destroyer<Destroy>>;

class OpenPageFile {
 public:
  // The bytes must live as long as this object.
  explicit OpenPageFile(const std::string& bytes) : bytes_(g_bytes_new_static(bytes.data(), bytes.size())) {
    if (!bytes.empty()) document_.reset(poppler_document_new_from_bytes(bytes_.get(), nullptr, nullptr));
    if (document_ && poppler_document_get_n_pages(document_.get()) > 0)
      page_.reset(poppler_document_get_page(document_.get(), 0));
  }

  PopplerPage* page() const { return page_.get(); }  // null for a file that cannot be read

  // Draws the page with its top left corner at the origin, a point as one unit.
  void draw(cairo_t* canvas) const {
    if (page()) poppler_page_render(page(), canvas);
    drawFurtherComments(canvas);
  }
  // Does the same, quicker, for a file of comments alone.
  void drawComments(cairo_t* canvas) const {
    if (page()) drawWithoutText(page(), canvas);
    drawFurtherComments(canvas);
  }

 private:
  // Draws the comments that do not fit on one page, and so lie on further ones.
  void drawFurtherComments(cairo_t* canvas) const {
    for (int number = 1; page() && number < poppler_document_get_n_pages(document_.get()); ++number) {
      const Owned<PopplerPage, &g_object_unref> more(poppler_document_get_page(document_.get(), number));
      if (more) drawWithoutText(more.get(), canvas);
    }
  }

  // The library collects the text that it draws, unless it knows the page's text already. With thousands of comments
  // on one another that takes many times as long as drawing them. Asked for the text, it leaves comments out.
  static void drawWithoutText(PopplerPage* page, cairo_t* canvas) {
    g_free(poppler_page_get_text(page));
    poppler_page_render(page, canvas);
  }

  Owned<GBytes, &g_bytes_unref> bytes_;
  Owned<PopplerDocument, &g_object_unref> document_;
  Owned<PopplerPage, &g_object_unref> page_;
};

}  // namespace viewer
