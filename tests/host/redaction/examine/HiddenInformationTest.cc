/*
 * Builds one PDF with secrets of six kinds, removes one kind at a time and searches the saved file
 * for what is left. Each round starts from a new copy of the file, finds and removes through
 * viewer::Document, saves in place, closes, and only then reads the bytes. The prefixes of the
 * secrets, such as META- or NOTE-, tie the PDF text to the table of kinds in the test, so a new
 * secret needs the prefix of its kind. The strings with "stays" guard against removing too much.
 */
#include <qpdf/QPDFWriter.hh>

#include "host/core/files/OwnedPath.h"
#include "host/redaction/examine/HiddenInformation.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WithPlugin.h"

namespace {

using viewer::HiddenKind;
using enum HiddenKind;

// Every secret is named after its kind. The structure tree holds on to a comment and a file.
std::string fileWithSecrets() {
  PdfText text;
  // Object 27 is listed here among the appearances and is also the look of the link, object 21, so
  // it has to survive when comments go. Object 25 is reached only from this list and goes with
  // them. Object 13 is named twice, by /AF and by /EmbeddedFiles.
  text.add(
      "<< /Type /Catalog /Pages 2 0 R /Metadata 4 0 R /Outlines 6 0 R /PageMode /UseOutlines /AF [13 0 R] "
      "/Names << /AP << /Names [(NOTE-stamp-ENU-0) 25 0 R (shown-ENU-0) 27 0 R (stays too) 26 0 R] >> /EmbeddedFiles "
      "<< /Names [(FILE-key) "
      "13 0 R] >> /JavaScript << /Names [(SCRIPT-key) << /S /JavaScript "
      "/JS 20 0 R >>] >> >> /OpenAction << /S /JavaScript /JS (SCRIPT-open) >> /AcroForm << /Fields [16 0 R 19 0 R] >> "
      "/StructTreeRoot << /K [<< /Obj 9 0 R >> << /Obj 12 0 R >>] >> >>");
  text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] /PieceInfo << /Editor << /Private (META-piece) >> >> "
      "/Resources << /XObject << /X 22 0 R >> >> /Annots [9 0 R 10 0 R 11 0 R 12 0 R 17 0 R 19 0 R 21 0 R 28 0 R] >>");
  text.addStream("/Type /Metadata", "META-xmp");
  text.add("<< /Author (META-author) >>");
  text.add("<< /First 7 0 R >>");
  text.add("<< /Title (MARK-outer) /Parent 6 0 R /First 8 0 R >>");
  // /Next leads back to object 7, the parent, so the outline has a loop. A walk that didn't
  // remember where it had been would never end, and the count expected below is still 2.
  text.add("<< /Title (MARK-inner) /Parent 7 0 R /Next 7 0 R /Dest [3 0 R /Fit] >>");
  text.add("<< /Subtype /Text /Rect [0 0 9 9] /F 130 /Contents (NOTE-hidden) /Popup 10 0 R >>");
  text.add("<< /Subtype /Popup /Rect [0 0 9 9] /Parent 9 0 R >>");
  text.add("<< /Subtype /Sound /Rect [0 0 9 9] /IRT 9 0 R /Contents (NOTE-reply) >>");
  // The file sits inside a comment, so it counts under both kinds: removing either comments or
  // attachments has to take BOTH-name and the stream BOTH-data along.
  text.add("<< /Subtype /FileAttachment /Rect [0 0 9 9] /FS << /F (BOTH-name) /EF << /F 15 0 R >> >> >>");
  text.add("<< /Type /Filespec /F (FILE-name) /EF << /F 14 0 R >> >>");
  text.addStream("", "FILE-data");
  text.addStream("", "BOTH-data");
  text.add("<< /FT /Tx /T (salary) /V (FORM-value) /DV (FORM-default) /Kids [17 0 R] >>");
  text.add("<< /Subtype /Widget /Rect [0 0 9 9] /Parent 16 0 R /AP << /N 18 0 R >> >>");
  // The appearance draws the value, so emptying /V and /DV of the field would not be enough. The
  // field's name, salary, has to remain.
  text.addStream("/BBox [0 0 9 9]", "(FORM-picture) Tj");
  text.add("<< /Subtype /Widget /Rect [0 0 9 9] /FT /Btn /T (box) /V /FORM-ticked /AS /FORM-ticked >>");
  text.addStream("", "SCRIPT-stream");
  text.add(
      "<< /Subtype /Link /Rect [0 0 9 9] /AP << /N 27 0 R >> /A << /S /JavaScript /JS (SCRIPT-link) /Next [<< /S "
      "/JavaScript "
      "/JS (SCRIPT-next) >> << /S /URI /URI (stays) >>] >> >>");
  text.addStream(
      "/Subtype /Form /BBox [0 0 9 9] /Metadata 23 0 R /PTEX.FileName (META-folder/figure.pdf) /PTEX.InfoDict << "
      "/Author (META-artist) >>",
      "");
  text.addStream("", "META-picture");
  text.addStream("", "FILE-source");
  text.addStream("/Subtype /Form /BBox [0 0 9 9]", "NOTE-picture");
  text.addStream("/Subtype /Form /BBox [0 0 9 9]", "stays for scripts");
  text.addStream("/Subtype /Form /BBox [0 0 9 9]", "stays on a link");
  text.add("<< /Subtype /Text /Rect [0 0 9 9] /Open true /Contents (NOTE-open) >>");
  // Object 24 hangs on the trailer alone; a search that starts at the catalog would miss it.
  return text.file(1, "/Info 5 0 R /AdditionalStreams [/application#2Fzip 24 0 R]");
}

// Answers the file twice over: once rewritten by qpdf with its streams unpacked, and once as it
// lies on disk. The first shows text that compression would conceal, the second what lies outside
// the objects qpdf reads, such as older bytes left in front of an update.
std::string plainBytesOf(const std::string& path) {
  QPDF file;
  file.processFile(path.c_str());
  QPDFWriter writer(file);
  writer.setOutputMemory();
  writer.setQDFMode(true);
  // Without this qpdf would drop objects that nothing refers to, and a secret that was only
  // unlinked would go unnoticed.
  writer.setPreserveUnreferencedObjects(true);
  writer.write();
  const auto buffer = writer.getBufferSharedPointer();
  return std::string(reinterpret_cast<const char*>(buffer->getBuffer()), buffer->getSize()) +
         viewer::readWholeFile(path);
}

class HiddenInformationTest : public WithPlugin {};

TEST_F(HiddenInformationTest, aKindThatIsRemovedLeavesTheFileAndTheOthersStay) {
  // The number is how many finds the kind should give, not how many strings carry its prefix.
  // Scripts give 4: the named one, the open action, the link's action and the one chained to it by
  // /Next.
  const struct {
    HiddenKind kind;
    size_t things;
    std::vector<std::string> secrets;
  } kinds[] = {{kMetadata, 6, {"META-"}},
               {kBookmarks, 2, {"MARK-"}},
               {kComments, 5, {"NOTE-", "BOTH-", "/Popup"}},
               {kAttachments, 3, {"FILE-", "BOTH-"}},
               {kFormValues, 2, {"FORM-"}},
               {kScripts, 4, {"SCRIPT-"}}};
  for (const auto& [kind, things, secrets] : kinds) {
    SCOPED_TRACE(secrets[0]);
    const std::string name = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(name, fileWithSecrets());
    const viewer::OwnedPath path(viewer::newLocalPath(name));
    const PDDoc handle = PDModel::openDocument(path.get(), nullptr, nullptr, false);
    viewer::Document& document = viewer::documentOf(handle);
    EXPECT_EQ(viewer::findHiddenInformation(document)[kind].size(), things);

    viewer::removeHiddenInformation(document, {kind});
    EXPECT_FALSE(viewer::findHiddenInformation(document).contains(kind));
    // With no new path set the document is saved over its own file, which is the one read back
    // below.
    PDSaveParameters inPlace;
    PDModel::saveDocumentWithParameters(handle, &inPlace);
    PDModel::closeDocument(handle);
    const std::string bytes = plainBytesOf(name);
    // A word has to be missing exactly when the kind lists it, which checks both ways at once.
    // With kBookmarks only MARK- may be gone, while META-, salary and all the other words must
    // still be found.
    for (const char* word : {"META-", "MARK-", "NOTE-", "FILE-", "BOTH-", "FORM-", "SCRIPT-", "/Popup", "stays",
                             "stays for scripts", "stays on a link", "salary"})
      EXPECT_EQ(bytes.find(word) == bytes.npos, std::ranges::count(secrets, word) > 0) << word;
  }
}

}  // namespace
