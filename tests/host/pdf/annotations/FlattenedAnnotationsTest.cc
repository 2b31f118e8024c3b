/*
 * Flattens the annotations of a page into one content stream for another document and compares the
 * drawing operators literally. Three annotations go in: a stamp, a hidden stamp and a note without
 * an appearance. Only the first may leave a trace in the stream and in the resources.
 */
#include <gtest/gtest.h>

#include <vector>

#include "host/api/DigSigPrivHFT.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/core/HostStart.h"
#include "host/pdf/objects/ObjectStore.h"
#include "tests/support/OtherLocale.h"
#include "tests/support/TextDocument.h"

using viewer::atom;

// Drawn onto an empty page of another document, the stamp lies where it was; what is hidden stays away.
TEST(FlattenedAnnotations, areDrawnInTheirPlaceInAnotherDocument) {
  const GermanNumbers numbers;  // those in the file are not read by them
  const std::string form = "/Type /XObject /Subtype /Form /BBox [0 0 10 10] /Matrix [0.5 0 0 0.5 0 0]";
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Annots [4 0 R 5 0 R 7 0 R] >>");
  text.add("<< /Type /Annot /Subtype /Stamp /Rect [100 50 120 90] /AP << /N 6 0 R >> >>");
  // The same appearance as the stamp before, but /F 2 sets the flag for hidden, so only the flag
  // can keep it out.
  text.add("<< /Type /Annot /Subtype /Stamp /Rect [0 0 50 50] /F 2 /AP << /N 6 0 R >> >>");
  text.addStream(form, "1 0 0 rg 0 0 10 10 re f");
  text.add("<< /Type /Annot /Subtype /Text /Rect [0 0 20 20] >>");
  const TextDocument source(text, 1);
  const TestPage page(source, 0);
  std::vector<PDAnnot> annotations;
  for (int32_t i = 0; i < 3; ++i) annotations.push_back(PDModel::annotationAt(page, i));

  const MoxDoc target = Mox::newObjectDocument();
  const MoxObj resources = Mox::newDictionary(target, true, 1);
  const MoxObj content =
      DigSigPrivHFT::flattenAnnotations(target, page, annotations.data(), int32_t(annotations.size()), resources);
  QPDFObjectHandle stream = viewer::objectOf(content);
  const auto data = stream.getStreamData();
  const std::string drawing(reinterpret_cast<const char*>(data->getBuffer()), data->getSize());
  // The matrix halves the 10 by 10 box to 5 by 5, and the stamp's rectangle is 20 wide and 40
  // high. That makes the scales 20 / 5 = 4 and 40 / 5 = 8, moved to the corner 100 50.
  EXPECT_EQ(drawing, "q\n4 0 0 8 100 50 cm\n/Annot0 Do\nQ\n");
  EXPECT_EQ(viewer::objectOf(resources).getKey("/XObject").getKeys(), std::set<std::string>{"/Annot0"});

  // Nothing is left to draw here, and the answer is a null object rather than an empty stream.
  EXPECT_FALSE(DigSigPrivHFT::flattenAnnotations(target, page, &annotations[2], 1, resources));
  Mox::closeObjectDocument(target);
}
