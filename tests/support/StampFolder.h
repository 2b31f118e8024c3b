// The user's folder of stamps, empty at first, and the files that tests put there.
#pragma once

#include <gdk-pixbuf/gdk-pixbuf.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <vector>

#include "host/api/PreferenceTypes.h"
#include "host/core/files/SpecialFolders.h"
#include "tests/fixtures/PdfText.h"

struct TestStamp {
  std::string key;                                   // "name=display name"
  std::string content = "1 0 0 rg 0 0 100 50 re f";  // of a page of 100 x 50 points
  std::string script = "";                           // of a field that fills the page
};

// One page for each stamp, and no blank one before them.
inline std::string stampFileOf(const std::string& title, const std::vector<TestStamp>& stamps) {
  std::string pages, keys, fields;
  for (size_t i = 0; i < stamps.size(); ++i) {
    pages += std::to_string(4 + 3 * i) + " 0 R ";
    keys += "(" + stamps[i].key + ") " + std::to_string(4 + 3 * i) + " 0 R ";
    if (!stamps[i].script.empty()) fields += std::to_string(6 + 3 * i) + " 0 R ";
  }
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /Names << /Pages << /Names [" + keys + "] >> >> /AcroForm << /Fields [" +
           fields + "] /CO [" + fields + "] >> >>");
  text.add("<< /Type /Pages /Kids [" + pages + "] /Count " + std::to_string(stamps.size()) + " >>");
  text.add("<< /Title (" + title + ") >>");
  for (size_t i = 0; i < stamps.size(); ++i) {
    text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 100 50] /Contents " + std::to_string(5 + 3 * i) + " 0 R" +
             (stamps[i].script.empty() ? "" : " /Annots [" + std::to_string(6 + 3 * i) + " 0 R]") + " >>");
    text.addStream("", stamps[i].content);
    text.add("<< /Subtype /Widget /FT /Tx /F 4 /T (line" + std::to_string(i) +
             ") /V (old) /Rect [0 0 100 50] /DA (/Helv 12 Tf 0 0 1 rg) /AA << /C << /S /JavaScript /JS (" +
             stamps[i].script + ") >> >> >>");
  }
  return text.file(1, "/Info 3 0 R");
}

// Noise does not compress. With transparency, the left half is clear and the right half blue.
inline GdkPixbuf* newTestPicture(int width, int height, bool isTransparent) {
  GdkPixbuf* const picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, isTransparent, 8, width, height);
  uint32_t noise = 1;
  for (int y = 0; y < height; ++y) {
    guchar* sample = gdk_pixbuf_get_pixels(picture) + y * gdk_pixbuf_get_rowstride(picture);
    for (int x = 0; x < width; ++x)
      for (int channel = 0; channel < (isTransparent ? 4 : 3); ++channel) {
        noise = noise * 1664525 + 1013904223;
        *sample++ = !isTransparent ? guchar(noise >> 24) : x < width / 2 ? 0 : channel < 2 ? guchar(noise >> 28) : 255;
      }
  }
  return picture;
}

class StampFolder {
 public:
  StampFolder() {
    std::filesystem::remove_all(path);
    std::filesystem::create_directories(path);
  }

  std::string put(const std::string& name, const std::string& bytes) const {
    std::ofstream(path / name, std::ios::binary) << bytes;
    return path / name;
  }
  // The picture lies beside the folder, not in it. The extension tells the format.
  std::string picture(const std::string& name, int width, int height, bool isTransparent) const {
    const std::filesystem::path file = path.parent_path() / name;
    GdkPixbuf* const pixels = newTestPicture(width, height, isTransparent);
    gdk_pixbuf_save(pixels, file.c_str(), file.extension().c_str() + 1, nullptr, nullptr);
    g_object_unref(pixels);
    return file;
  }
  std::map<std::string, std::string> files() const {
    std::map<std::string, std::string> all;
    for (const auto& entry : std::filesystem::directory_iterator(path)) {
      std::ifstream file(entry.path(), std::ios::binary);
      all[entry.path().filename()] = {std::istreambuf_iterator(file), {}};
    }
    return all;
  }

  const std::filesystem::path path = viewer::userFolder(kStampsFolder);
};
