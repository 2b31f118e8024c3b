// The sample document, on which a review with every kind of comment can be written.
#pragma once

#include "host/api/Mox.h"
#include "samples/Places.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/script/ScriptComments.h"

// Adds what the sample lacks: a file, a standard stamp, a reply, a review state, a group, shapes without colour, a
// turned page.
inline const char* const kMoreKinds = R"js(
  var square = this.getAnnots(0).filter(function (a) { return a.type == "Square"; })[0];
  var polygon = this.getAnnots(0).filter(function (a) { return a.type == "Polygon"; })[0];
  polygon.popupOpen = true;
  square.print = false;
  this.addAnnot({type: "Text", page: 0, name: "!first", point: [10, 700], inReplyTo: square.name, contents: " a\rb\n"});
  square.transitionToState("Review", "Accepted");
  this.addAnnot({type: "Circle", page: 0, name: "!member", rect: [20, 20, 50, 60], strokeColor: ["T"],
                 fillColor: ["RGB", 0, 1, 0], inReplyTo: polygon.name, refType: "Group"});
  this.addAnnot({type: "Square", page: 0, rect: [20, 500, 50, 560], borderEffectStyle: "C", borderEffectIntensity: 2});
  this.addAnnot({type: "Stamp", page: 1, AP: "SBApproved", rect: [100, 600, 250, 650]});
  this.addAnnot({type: "Ink", page: 0, gestures: [[[5, 5]], [], [[20.1, 400.7], [30, 420.33333]]]});
  this.addAnnot({type: "FreeText", page: 0, rect: [20, 300, 60, 340]});
  this.addAnnot({type: "FreeText", page: 1, rect: [100, 300, 130, 440], contents: "On a turned page"});
  this.addAnnot({type: "Caret", page: 1, rect: [200, 300, 210, 312], contents: " "});
  this.addAnnot({type: "FreeText", page: 1, rect: [300, 300, 440, 330], rotate: 0, contents: "Not with the page"});
)js";

// The constructor only opens and prepares the sample; the review is there once write() has run.
// After that comments(), records() and pixels() give the same review as objects, as their
// parameters and as a printed image.
class Review : public ScriptComments {
 public:
  Review() : ScriptComments(MARQEL_SAMPLES "/welcome.pdf") {
    // Pages count from 0, so this is the second one. It is turned before write() runs, so the
    // comments that kMoreKinds puts on page 1 are made on a page that is already turned.
    const CSmartPDPage last(*this, 1);
    Mox::putEntry(PDModel::pageObject(last), Rotate_K, Mox::newInteger(PDModel::objectStore(*this), false, 90));
  }

  void write() const {
    // The three scripts run as one. kMoreKinds comes last, because it looks up a Square and a
    // Polygon on the first page and changes them. 'done' is the value of the last expression, so
    // it stands for a run that reached the end.
    EXPECT_EQ(run(viewer::readWholeFile(MARQEL_SOURCE "/samples/review.js") +
                  viewer::readWholeFile(MARQEL_SOURCE "/samples/redaction.js") + kMoreKinds + "'done'"),
              "done");
    // EXPECT_EQ does not stop the function, so the attachment is added even if the scripts failed.
    gCPDAnnotFactory->newAnnot(*this,
                               CAgg::HSAtomMap{{type_K, FileAttachment_K},
                                               {page_K, 0},
                                               {point_K, CAgg::Vector{448.0, 316.0}},
                                               {FSMoxObj_K, CAgg::Map{{"F", "counts.csv"}}}},
                               kUserEdit);
  }

  // In the order in which they lie on each other.
  std::vector<CPDAnnot*> comments() const {
    std::vector<CPDAnnot*> all;
    // Covers exactly two pages; comments on a third would be missed here and in records().
    for (int page = 0; page < 2; ++page)
      for (CPDAnnot* comment : gCPDAnnotFactory->getAnnotVectorForPage(*this, page))
        if (comment->getSubtype() != Popup_K) all.push_back(comment);
    return all;
  }
  // In the order of comments(), so the same index means the same comment in both.
  CAgg::Vector records() const {
    CAgg::Vector all;
    for (const CPDAnnot* comment : comments()) all.push_back(comment->getParams());
    return all;
  }

  std::string pixels() const {
    // pdftoppm reads a file, not the open document, so the changes have to be saved first.
    PDSaveParameters parameters;
    parameters.flags = kSaveFull;
    PDModel::saveDocumentWithParameters(*this, &parameters);
    const std::string copy = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(copy, viewer::readWholeFile(PDModel::documentFile(*this)));
    // Without an output name pdftoppm writes the images to its standard output. At 60 dots per
    // inch a page 612 points wide becomes 510 pixels wide. The semicolon lets rm run even if
    // pdftoppm fails.
    return printedBy("(pdftoppm -q -r 60 " + copy + "; rm " + copy + ")");
  }
};
