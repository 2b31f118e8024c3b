/*
 * Checks which operations PDModel grants for a new document, for files encrypted with various
 * rights and for a document with a permission filter. One helper writes and opens a protected
 * file, the other asks a fixed list of questions and returns the granted ones as letters. The
 * second helper closes the document it is given, so each document can be asked once.
 */
#include <gtest/gtest.h>

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFWriter.hh>

#include "host/api/PDModel.h"
#include "host/core/files/Files.h"
#include "host/pdf/objects/ObjectStore.h"

namespace {

PDDoc openProtected(bool mayExtract, bool mayAnnotate, bool mayChange, qpdf_r3_print_e print) {
  const auto pdf = viewer::newPDF();
  pdf->emptyPDF();
  const std::string name = viewer::temporaryPlatformPath("pdf");
  QPDFWriter writer(*pdf, name.c_str());
  // mayChange goes in twice, for rearranging pages and for other changes. Filling in forms is
  // refused throughout.
  writer.setR6EncryptionParameters("", "owner", true, mayExtract, mayChange, mayAnnotate, false, mayChange, print,
                                   true);
  writer.write();
  const HSPath path = viewer::newLocalPath(name);
  const PDDoc document = PDModel::openDocument(path, viewer::localFileSystem(), nullptr, false);
  viewer::releasePath(viewer::localFileSystem(), path);
  PDModel::setDocumentFlags(document, kDocTemporary);
  return document;
}

// One letter for each question that is granted.
std::string permissionsOf(PDDoc document) {
  // The letters come out in the order of this table, so an expected string has to keep that order.
  const struct {
    char letter;
    int32_t object, operation;
  } questions[] = {{'n', kPermAnnotations, kPermCreate},
                   {'m', kPermAnnotations, kPermModify},
                   {'i', kPermAnnotations, kPermImport},
                   {'c', kPermAnnotations, kPermCopy},
                   {'p', kPermPages, kPermModify},
                   {'M', kPermDocument, kPermModify},
                   {'C', kPermDocument, kPermCopy},
                   {'S', kPermDocument, kPermSecurity},
                   {'H', kPermDocument, kPermHighQualityPrint}};
  std::string granted;
  for (const auto& [letter, object, operation] : questions)
    if (PDModel::requestPermission(document, object, operation, nullptr) == kPermGranted) granted += letter;
  PDModel::closeDocument(document);
  return granted;
}

}  // namespace

TEST(Permissions, followTheFileAndTheFilterThatIsLaidOverIt) {
  EXPECT_EQ(permissionsOf(PDModel::newDocument()), "nmicpMCSH");
  EXPECT_EQ(permissionsOf(openProtected(true, true, true, qpdf_r3p_full)), "nmicpMCH");
  // Copying comments is granted here although extraction is not, while the next case has it
  // through extraction without the right to annotate. Printing in low quality does not earn the H.
  EXPECT_EQ(permissionsOf(openProtected(false, true, false, qpdf_r3p_low)), "nmic");
  EXPECT_EQ(permissionsOf(openProtected(true, false, false, qpdf_r3p_none)), "cC");
  EXPECT_EQ(permissionsOf(openProtected(false, false, false, qpdf_r3p_none)), "");

  // The file itself grants nothing, so each letter in the result comes from the filter: its answer
  // replaces that of the file.
  const PDDoc reviewed = openProtected(false, false, false, qpdf_r3p_none);
  PDModel::setPermissionFilter(
      reviewed, [](PDDoc, int32_t object, int32_t) { return object == kPermAnnotations ? kPermGranted : kPermDenied; });
  EXPECT_EQ(permissionsOf(reviewed), "nmic");
}
