// A picture that a script hands over, as an icon of the host.
//
// The script's object is a stream (HSStmQSObject.h) with the properties width and height. It yields the pixels row by
// row, four bytes each: alpha, red, green, blue.
#pragma once

#include <string>

#include "host/api/HavrView.h"
#include "host/api/QSHFT.h"

class CJSIconData {
 public:
  CJSIconData() = default;
  CJSIconData(const CJSIconData&) = delete;
  CJSIconData& operator=(const CJSIconData&) = delete;

  // Each of these may run scripts.
  void readSize(QSObject icon);
  bool hasSizeUpTo(int32_t most) const { return width_ >= 0 && height_ >= 0 && width_ <= most && height_ <= most; }
  // No more than the size asks for; what is missing is transparent. False when the stream fails.
  bool readPixels(HSStream stream);
  // Reads both for a picture of a dialog or view, which load() has got under that name. False when it is none.
  bool readPicture(QSValue values, const std::string& name, HSStream stream);

  HVIconBundle icon() { return width_ > 0 && height_ > 0 ? &bundle_ : nullptr; }  // lasts as long as this object

 private:
  static const HVIconProcedures sm_IconBundle6Handler;

  int32_t width_ = 0, height_ = 0;
  std::string pixels_;
  HVIconBundleRec bundle_{.procedures = &sm_IconBundle6Handler, .clientData = this};
};
