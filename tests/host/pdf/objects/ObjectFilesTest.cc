/*
 * Builds small PDF files by hand whose objects lie compressed in an object stream, and checks that
 * a modest one is read while one that unpacks to millions of bytes is refused. The compressed size
 * gives no hint of this, because long runs of zeros shrink to very little.
 */
#include <gtest/gtest.h>

#include "host/pdf/objects/ObjectFiles.h"
#include "host/pdf/objects/StreamData.h"

namespace {

// Four bytes, highest first, to match the middle field of /W [1 4 1] in the cross-reference
// stream.
std::string inBytes(size_t number) { return {char(number >> 24), char(number >> 16), char(number >> 8), char(number)}; }

// Objects 1 and 2 lie packed in object 3: the catalog, and an array of so many zeros.
std::string packedFile(int zeros) {
  // The header pairs object numbers with offsets counted from /First: object 1 at 0, and object 2
  // at 21, just behind the catalog text.
  const std::string catalog = "<< /Type /Catalog >> ", header = "1 0 2 " + std::to_string(catalog.size()) + " ";
  std::string objects = header + catalog + "[";
  for (int i = 0; i < zeros; ++i) objects += "0 ";
  const std::string packed = viewer::encodedData(objects + "]", QPDFObjectHandle::parse("<< /Filter /FlateDecode >>"));

  std::string file = "%PDF-1.7\n";
  const size_t pack = file.size();
  file += "3 0 obj\n<< /Type /ObjStm /N 2 /First " + std::to_string(header.size()) + " /Filter /FlateDecode /Length " +
          std::to_string(packed.size()) + " >>\nstream\n" + packed + "\nendstream\nendobj\n";
  const size_t table = file.size();
  // Five rows of six bytes, for objects 0 to 4. Type 2 rows name the object stream 3 and an index
  // in it; type 1 rows give a file offset. The length is passed for the first zero byte, which
  // would otherwise end the literal at once.
  const std::string rows = std::string("\0", 1) + inBytes(0) + '\0' + '\2' + inBytes(3) + '\0' + '\2' + inBytes(3) +
                           '\1' + '\1' + inBytes(pack) + '\0' + '\1' + inBytes(table) + '\0';
  return file + "4 0 obj\n<< /Type /XRef /Size 5 /W [1 4 1] /Root 1 0 R /Length " + std::to_string(rows.size()) +
         " >>\nstream\n" + rows + "\nendstream\nendobj\nstartxref\n" + std::to_string(table) + "\n%%EOF\n";
}

}  // namespace

TEST(ObjectFiles, whatWouldFillTheMemoryIsNotRead) {
  // 2,500,000 zeros take two bytes each, so the array alone unpacks to 5,000,000 bytes.
  for (const auto& [zeros, isRead] : {std::pair(1000, true), std::pair(2'500'000, false)}) {
    const auto file = std::make_shared<const std::string>(packedFile(zeros));
    const auto pdf = viewer::readObjects(file, file->size()).pdf;
    EXPECT_EQ(pdf != nullptr, isRead) << zeros;
    // A refused file has no array to count, so zeros is compared with itself and the check passes.
    EXPECT_EQ(isRead ? pdf->getObject(2, 0).getArrayNItems() : zeros, zeros);
  }
}
