// Base of the tests of the properties window and the properties toolbar.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/script/ScriptRunner.h"
#include "host/view/properties/Properties.h"
#include "host/view/properties/PropertiesWindow.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/plugin/tools/ToolDriver.h"

// Adds to the tool tests what the properties tests share: selecting comments by index, reading
// their parameters and the state of fields, and choosing from pickers. The defaults for new
// comments belong to the global factory and outlive a test, so they are noted before each test and
// put back after it.
class PropertiesDriver : public ToolDriver {
 protected:
  void SetUp() override {
    ToolDriver::SetUp();
    defaults_ = gCPDAnnotFactory->getAllDefaults();
  }
  void TearDown() override {
    ToolDriver::TearDown();
    // Comes after the base's TearDown, so that defaults which still change while things are closed
    // are overwritten too.
    gCPDAnnotFactory->setAllDefaults(defaults_, false);
  }

  // Selects comments by their places in the first page's list.
  void select(std::initializer_list<int> indexes) {
    std::vector<PDAnnot> annotations;
    for (const int index : indexes) annotations.push_back(annotation(0, index));
    HavrView::clearSelection(document, false);
    HavrViewUserInterface::selectAnnotations(document, 0, annotations.data(), int32_t(annotations.size()));
    settle();
  }
  void runScript(std::string_view source) {
    viewer::runTrustedScript(viewer::TrustedEvent::kConsole, model, source, "test.js");
    settle();
  }
  // Asks the plugin's comment object, not the saved file; entryOf is for entries of the file.
  CAgg paramOf(int index, HSAtom key) { return gCPDAnnotFactory->fromPDAnnot(0, annotation(0, index))->getParam(key); }

  // GTK calls a widget sensitive only if its parents are too, so a field in a greyed group counts
  // as disabled. An id may occur in both the window and the toolbar; `within` says where to look.
  bool isEnabled(std::string_view id, GtkWidget* within = nullptr) { return gtk_widget_is_sensitive(item(id, within)); }
  // Answers what a picker shows, as it is read out.
  std::string valueOf(std::string_view id, GtkWidget* within = nullptr) {
    const char* const value = atk_object_get_description(gtk_widget_get_accessible(item(id, within)));
    // ATK answers null where there is no description, which a std::string must not be built from.
    return value ? value : "";
  }
  // The first click opens the picker's list, the second finds the choice by its text.
  void pick(std::string_view id, std::string_view choice) {
    click(item(id));
    click(choice);
  }
  // Answers the value in PDF syntax, as in "[ 0 0 1 ]", following a reference if the entry is one.
  // A missing key gives "null".
  static std::string entryOf(QPDFObjectHandle annotation, const char* key) {
    return annotation.getKey(key).unparseResolved();
  }

 private:
  CAgg defaults_;
};

// One comment of each kind, and some of those forms that have a row or a tab of their own.
inline const std::vector<std::string> kOneOfEach = {
    "/Subtype /Text /Rect [50 700 70 720] /C [1 0.8 0] /Name /Comment /T (Ann) /M (D:20260301101500Z)",
    "/Subtype /Square /Rect [100 700 150 740] /C [1 0 0]",
    "/Subtype /Circle /Rect [160 700 210 740] /C [0 0 1] /IC [1 1 0] /CA 0.6 /BS << /W 3 /S /D /D [4 4] >>",
    "/Subtype /Line /Rect [220 700 300 740] /L [225 705 295 735] /C [1 0 0] /LE [/ClosedArrow /None]",
    "/Subtype /Line /IT /LineDimension /Rect [310 690 400 740] /L [315 705 395 705] /C [0 0 0] /LL 15",
    "/Subtype /Polygon /Rect [50 620 120 680] /Vertices [55 625 115 625 85 675] /C [0 0.5 0] /BE << /S /C /I 2 >>",
    "/Subtype /PolyLine /Rect [130 620 200 680] /Vertices [135 625 165 675 195 625] /C [0 0 0]",
    "/Subtype /Ink /Rect [210 620 280 680] /InkList [[215 625 245 675 275 625]] /C [1 0 1]",
    "/Subtype /FreeText /Rect [290 620 380 680] /DA (0 g /Helv 12 Tf) /Contents (Box) /BS << /W 0 >>",
    "/Subtype /FreeText /IT /FreeTextCallout /Rect [390 600 520 680] /RD [40 0 0 30] /CL [392 602 430 650] "
    "/DA (0 g /Helv 12 Tf) /Contents (Callout)",
    "/Subtype /Highlight /Rect [50 560 120 575] /QuadPoints [50 575 120 575 50 560 120 560] /C [1 1 0]",
    "/Subtype /Underline /Rect [130 560 200 575] /QuadPoints [130 575 200 575 130 560 200 560] /C [0 0.7 0]",
    "/Subtype /StrikeOut /Rect [210 560 280 575] /QuadPoints [210 575 280 575 210 560 280 560] /C [1 0 0]",
    "/Subtype /Caret /Rect [290 560 300 570] /C [0 0 1]",
    "/Subtype /Stamp /Rect [310 550 400 580] /Name /Approved /C [1 0 0]",
    "/Subtype /FileAttachment /Rect [410 560 430 580] /C [0 0 1] /Contents (plan.txt) /FS << /F (plan.txt) >>",
    "/Subtype /Redact /Rect [440 560 520 575] /QuadPoints [440 575 520 575 440 560 520 560] /IC [0 0 0]",
};
