// Files can hold their objects packed, and a few kilobytes unfold to more objects than any machine has memory for.
#pragma once

#include <memory>
#include <qpdf/QPDF.hh>

namespace viewer {

inline constexpr char kPackedTooTightly[] = "Its contents would fill the memory.";

// Reads a file into an empty QPDF. False when its objects would take too much memory; raises as qpdf does.
bool readObjects(QPDF& pdf, std::shared_ptr<InputSource> file, size_t fileSize, const char* password = "");

}  // namespace viewer
