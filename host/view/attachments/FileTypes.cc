/*
 * Judges from a fixed list of families whether and where a file may be opened. openingOf() looks
 * for the family that has the name's extension, then has GIO guess the type twice, once from name
 * and contents and once from the contents alone. Both guesses must lie in that same family;
 * everything else ends as kNever. contentTypeOf() gives the first of these guesses to other code
 * too.
 */
#include "host/view/attachments/FileTypes.h"

#include <gio/gio.h>

#include <algorithm>
#include <filesystem>
#include <vector>

namespace viewer {
namespace {

// Within a family extensions and types are not paired: a ".jpg" that holds PNG data still passes,
// as both are pictures, while one that holds plain text does not.
struct Family {
  Opening opening;
  std::vector<const char*> extensions;
  std::vector<const char*> types;
};

// The types that may be opened. Files that carry scripts (SVG, HTML, office files with macros in their name) and lists
// of addresses are not among them.
const std::vector<Family>& families() {
  // Extensions are written with their dot, as std::filesystem's extension() answers them. Each
  // stands in one family only, so a file that fails there cannot pass in another.
  static const auto& all = *new std::vector<Family>{
      {Opening::kInViewer, {".pdf"}, {"application/pdf"}},
      {Opening::kOnDesktop,
       {".png", ".jpg", ".jpeg", ".gif", ".bmp", ".tif", ".tiff", ".webp"},
       {"image/png", "image/jpeg", "image/gif", "image/bmp", "image/tiff", "image/webp"}},
      {Opening::kOnDesktop,
       {".txt", ".text", ".log", ".md", ".csv"},
       {"text/plain", "text/x-log", "text/markdown", "text/csv"}},
      {Opening::kOnDesktop,
       {".wav", ".mp3", ".flac", ".ogg", ".oga", ".opus", ".m4a", ".aiff", ".mp4", ".m4v", ".mov", ".avi", ".mkv",
        ".webm", ".ogv", ".mpg", ".mpeg"},
       {"audio/x-wav", "audio/mpeg", "audio/flac", "audio/ogg", "audio/x-vorbis+ogg", "audio/x-opus+ogg",
        "audio/x-flac+ogg", "audio/mp4", "audio/x-aiff", "video/mp4", "video/quicktime", "video/x-msvideo",
        "video/x-matroska", "application/x-matroska", "video/webm", "video/ogg", "video/x-theora+ogg", "video/mpeg"}},
      // The contents of these often tell no more than their container.
      {Opening::kOnDesktop,
       {".odt", ".ods", ".odp", ".odg", ".docx", ".xlsx", ".pptx"},
       {"application/zip", "application/vnd.oasis.opendocument.text", "application/vnd.oasis.opendocument.spreadsheet",
        "application/vnd.oasis.opendocument.presentation", "application/vnd.oasis.opendocument.graphics",
        "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
        "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
        "application/vnd.openxmlformats-officedocument.presentationml.presentation"}},
      {Opening::kOnDesktop,
       {".doc", ".xls", ".ppt", ".rtf"},
       {"application/x-ole-storage", "application/msword", "application/vnd.ms-excel", "application/vnd.ms-powerpoint",
        "application/rtf"}},
  };
  return all;
}

std::string guessType(const char* name, std::string_view contents) {
  constexpr size_t kTelling = 16384;
  // With a null name the contents alone decide. At most the first 16384 bytes are looked at, and
  // fewer when the file is shorter.
  gchar* const guessed = g_content_type_guess(name, reinterpret_cast<const guchar*>(contents.data()),
                                              std::min(contents.size(), kTelling), nullptr);
  const std::string type = guessed;
  g_free(guessed);
  return type;
}

}  // namespace

std::string contentTypeOf(const std::string& name, std::string_view contents) {
  return guessType(name.c_str(), contents);
}

Opening openingOf(const std::string& name, std::string_view contents) {
  // Only the last part counts: "plan.pdf.exe" gives ".exe". "README" and ".profile" give an empty
  // extension, which no family has, so they end as kNever.
  const std::string extension = std::filesystem::path(name).extension();
  // Ignores the case of ASCII letters, so that "PLAN.PDF" is found under ".pdf".
  const auto isExtension = [&](const char* one) { return g_ascii_strcasecmp(one, extension.c_str()) == 0; };
  for (const Family& family : families()) {
    if (std::ranges::none_of(family.extensions, isExtension)) continue;
    const auto belongs = [&family](const std::string& type) {
      return std::ranges::any_of(family.types,
                                 [&](const char* one) { return g_content_type_equals(one, type.c_str()); });
    };
    // The first guess can follow the name, so the second leaves the name out. A "report.pdf" with
    // plain text inside fails at the second, as text/plain is not among the types of the PDF
    // family.
    if (belongs(contentTypeOf(name, contents)) && belongs(guessType(nullptr, contents))) return family.opening;
  }
  return Opening::kNever;
}

}  // namespace viewer
