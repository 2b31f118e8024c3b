// Decides what may be done with a file that comes out of a stranger's document.
#pragma once

#include <string>
#include <string_view>

namespace viewer {

enum class Opening {
  kInViewer,   // a PDF
  kOnDesktop,  // a picture, plain text, sound, video, an office document
  kNever,
};
// Only types on a list are opened, and only when name and contents agree.
Opening openingOf(const std::string& name, std::string_view contents);

// Answers the desktop's type for the name, with regard to the contents where the name says too little: "image/png".
std::string contentTypeOf(const std::string& name, std::string_view contents);

}  // namespace viewer
