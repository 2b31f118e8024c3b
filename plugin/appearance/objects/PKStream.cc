/*
 * Builds content streams from text, and turns streams into forms and back. Text ends up in
 * PKCreateStreamFromString, which stores the bytes and adds the box and resources.
 * PKXObjectToStream uses it as well, then puts the form into those resources, so that the name in
 * its text can be found.
 */
#include "plugin/appearance/objects/PKStream.h"

#include <string>

#include "host/api/MoxWrites.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/appearance/objects/PDFSyntax.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"

MoxObj PKCreateStreamFromString(MoxDoc document, std::string_view text, const HSFixedRect& box, bool compress) {
  constexpr std::size_t kLongestPlain = 300;
  // The last argument is the length up to which the text stays plain. Its own length therefore
  // rules out compression.
  const MoxObj stream = MoxStreamNew(document, text, compress ? kLongestPlain : text.size());
  const MoxObj entries = Mox::streamDictionary(stream);
  PIMoxPutRect(entries, BBox_K, box);
  const MoxObj procedures = PIMoxArrayEnsure(PIMoxDictEnsure(entries, Resources_K), ProcSet_K);
  Mox::putElement(procedures, 0, Mox::newName(document, false, PDF_K));
  return stream;
}

MoxObj PKCreateStreamFromStringArray(MoxDoc document, std::span<const std::string_view> lines, const HSFixedRect& box,
                                     bool addNewlines, bool compress) {
  std::string text;
  for (const std::string_view line : lines) {
    // {"q", "", "Q"} gives just the first line.
    if (line.empty()) break;
    text += line;
    if (addNewlines) text += '\n';
  }
  return PKCreateStreamFromString(document, text, box, compress);
}

MoxObj PKStreamToXObject(MoxObj stream, const std::optional<HSFixedMatrix>& matrix,
                         const std::optional<HSFixedRect>& box, bool copyFirst) {
  if (!stream) return stream;
  // Without the copy, the form's entries are written into the caller's own stream.
  if (copyFirst) stream = Mox::copyObject(stream, Mox::documentOfObject(stream), true);
  Mox::describeForm(stream, matrix ? &*matrix : nullptr, box ? &*box : nullptr);
  return stream;
}

MoxObj PKXObjectToStream(MoxObj form, const HSFixedMatrix& m, const HSFixedRect& box) {
  std::string text = "q ";
  appendPDFNumbers(text, {m.a, m.b, m.c, m.d, m.h, m.v});
  text += "cm /FRM Do Q";
  const MoxObj stream = PKCreateStreamFromString(Mox::documentOfObject(form), text, box, false);
  const MoxObj resources = Mox::entryValue(Mox::streamDictionary(stream), Resources_K);
  Mox::putEntry(PIMoxDictEnsure(resources, XObject_K), FRM_K, form);
  return stream;
}

MoxObj PIMoxObjStringOrStream(MoxDoc document, std::string_view bytes, std::size_t mostInString) {
  constexpr std::size_t kLongestString = 65535;
  if (bytes.empty()) return MoxObj();
  // Both limits must hold: 70000 bytes become a stream even when mostInString is 100000. This also
  // keeps the length within int32_t.
  if (bytes.size() <= kLongestString && bytes.size() <= mostInString)
    return Mox::newString(document, false, bytes.data(), int32_t(bytes.size()));
  return MoxStreamNew(document, bytes, 0);
}
