/*
 * Presents a picture object of a script to the host as an icon whose pixels lie in memory.
 * readPicture() takes the size first, then copies the stream into pixels_, because readPixels()
 * derives its byte limit from that size. The host's calls find their way back to the object
 * through clientData of the bundle.
 */
#include "plugin/script/CJSIconData.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/script/ScriptHandles.h"

namespace {
constexpr int32_t kLargestPicture = 4096;

const CJSIconData& dataOf(HVIconBundle icon) { return *static_cast<const CJSIconData*>(icon->clientData); }
}  // namespace

const HVIconProcedures CJSIconData::sm_IconBundle6Handler = {
    .measure =
        [](HVIconBundle icon, int32_t* width, int32_t* height) {
          *width = dataOf(icon).width_;
          *height = dataOf(icon).height_;
        },
    .openStream = [](HVIconBundle icon, int16_t state) -> HSStream {
      const std::string& pixels = dataOf(icon).pixels_;
      return state == kIconNormal ? HavrSupport::openMemoryReadStream(pixels.data(), int64_t(pixels.size())) : nullptr;
    },
    .flags = [](HVIconBundle) { return 0; },
};

void CJSIconData::readSize(QSObject icon) {
  width_ = QSHFT::valueToInteger(scriptProperty(icon, "width"));
  height_ = QSHFT::valueToInteger(scriptProperty(icon, "height"));
}

bool CJSIconData::readPixels(HSStream stream) {
  // A picture of 16 by 16 asks for 1024 bytes. The factors are widened before they are multiplied,
  // so the product is not formed in 32 bits.
  const std::size_t size = std::size_t(width_) * std::size_t(height_) * 4;
  char piece[2048];
  int32_t count = 1;
  const bool isRead = guarded([&] {
    while (count > 0 && pixels_.size() < size) {
      count = HavrSupport::readStream(piece, 1, int32_t(std::min(sizeof piece, size - pixels_.size())), stream);
      if (count > 0) pixels_.append(piece, std::size_t(count));
    }
  });
  return isRead && count >= 0;
}

bool CJSIconData::readPicture(QSValue values, const std::string& name, HSStream stream) {
  const ScriptObject picture(scriptProperty(ScriptObject(values), name.c_str()));
  if (!stream || !picture) return false;
  readSize(picture);
  // The size is checked before anything is read, which bounds pixels_ to 4096 * 4096 * 4 bytes. A
  // width or height of 0 ends here too, since icon() is then null.
  return hasSizeUpTo(kLargestPicture) && icon() && readPixels(stream);
}
