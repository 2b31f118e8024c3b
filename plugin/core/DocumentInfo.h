// The document information of a PDF file.
#pragma once

#include <string>

#include "host/api/PDModel.h"
#include "plugin/core/text/CHSText.h"

// The title, however long it is; an empty text when it is missing.
inline CHSText documentInfoTitle(PDDoc document) {
  for (std::string bytes(256, '\0');; bytes.resize(bytes.size() * 8)) {
    const auto length = std::size_t(PDModel::documentInfo(document, "Title", bytes.data(), int32_t(bytes.size())));
    if (length + 2 < bytes.size()) return CHSText(std::string_view(bytes).substr(0, length), CHSText::kPDText);
  }
}
