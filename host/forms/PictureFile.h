// Picture files as forms of a PDF document. What cannot be used raises with the reason.
#pragma once

#include <gdk-pixbuf/gdk-pixbuf.h>

#include <memory>
#include <qpdf/QPDF.hh>
#include <string>

namespace viewer {

struct ReleasePixbuf {
  void operator()(GdkPixbuf* picture) const { g_object_unref(picture); }
};
using OwnedPixbuf = std::unique_ptr<GdkPixbuf, ReleasePixbuf>;

// Reads anything that gdk-pixbuf reads, as it is stored; with a size, made to fit a square of so many pixels.
OwnedPixbuf readPicture(const std::string& path, int fitInto = 0);

// Answers a form that shows the picture upright as its camera says, with its transparency and without its metadata, at
// the size that its resolution tells.
QPDFObjectHandle formOfPictureFile(const std::string& path, QPDF& target);

// Answers a form with no matrix and its corner at the origin that draws the other, at most three inches wide and high.
QPDFObjectHandle formOfStampSize(QPDFObjectHandle form, QPDF& target);

}  // namespace viewer
