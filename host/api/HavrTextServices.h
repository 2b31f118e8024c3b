// Table "HavrTextServices": laying out text of any script, the rich contents of annotations, and
// editing text on the page.
//
//   ATSContext context = HavrTextServices::openContext(document, 0, 1);
//   HSText content = HavrTextServices::flowText(context, text, &attributes, &box, true);
//   ATSResourceRec* fonts = HavrTextServices::contextResources(context, &count);
//   HavrTextServices::closeContext(context);
//
// What is laid out comes back as content-stream operators: pure ASCII, ended by white space, in their own
// BT ... ET, and they leave the graphics state as it was. The caller appends them unchanged and owns the text.
//
// A run of rich text is a cabinet; a rich text is a cabinet of runs under "0", "1" ... Keys of a run, each of
// which may be missing: "text"; "textSize", double; "textColor", a colour {"0": "RGB", "1": 0.5 ...};
// "fontFamily", a list of atoms, the best first; "fontWeight", 100 to 900; the atoms "fontStyle" ("normal",
// "italic"), "fontStretch" ("normal", "condensed" ...), "alignment" ("left", "center", "right", "justify") and
// "textFont", the name of a font; the booleans "underline", "strikethrough", "superscript", "subscript" and
// "endParagraph"; "linespacing", double, from one baseline to the next. Lines end with a carriage return.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrTextServicesHFT = nullptr;

using ATSContext = struct ATSContextRec*;          // lays out text for one document
using ATSRichText = struct ATSRichTextRec*;        // a rich text that flows through several boxes
using ATSEditSession = struct ATSEditSessionRec*;  // text edited on the page
using HVCanvas = struct HVCanvasRec*;              // see HavrViewUserInterface.h

// How text looks that has no attributes of its own.
struct ATSTextAttributesRec {
  HSText font = nullptr;  // a family or the name of a font: "Helvetica"; null: Helvetica
  bool bold = false;
  bool italic = false;
  HSFixed size = 0;
  PDColorValue color{kColorGray, {}};
  uint8_t alignment = 0;    // 0 where reading begins, 1 centred, 2 right
  bool isLabel = false;     // captions and measures: lines end only where the text says so
  HSFixed lineSpacing = 0;  // from one baseline to the next; 0: as the font has it
  int32_t zeroDigit = '0';  // digits look like those that begin here
};

struct ATSBarcodeAttributesRec {
  int32_t symbology = 0;
};

struct ATSFontMetricsInfo {
  HSFixed ascent = 0;
  HSFixed descent = 0;  // positive
  HSFixed leading = 0;  // between the lines
  HSFixed lineHeight = 0;
};

// A resource that the operators of a context name.
struct ATSResourceRec {
  HSAtom kind;  // "Font", "XObject"
  HSAtom name;
  MoxObj object;
};

// --- Editing on the page ---------------------------------------------------------------------------

enum ATSInteractiveFlags : uint32_t {
  kEditRightToLeft = 1u << 17,
  kEditNativeDigits = 1u << 18,
  kEditFixedWidth = 1u << 23,
};
enum ATSEditKind : uint8_t { kEditTypewriter = 0, kEditCaption = 1, kEditTextBox = 2 };

struct ATSInteractiveParamsRec {
  int16_t rotation = 0;       // 0, 90, 180 or 270
  HSFixedRect rect;           // of the annotation
  HSFixedRect margins;        // the room left free on each side
  HSText richText = nullptr;  // XHTML; null: the text of the annotation. The host takes over the texts of this record
  uint32_t flags = 0;
  HSFixed wrapWidth = 0;  // 0: the box grows with the text
  HSFixed minimumWidth = 0;
  uint8_t kind = kEditTypewriter;
  HSText title = nullptr;
  ATSTextAttributesRec attributes;
};

// The text goes in place of the characters from start to end, in UTF-16 units.
struct HavrTextEditChangeRec {
  HSText text = nullptr;
  int32_t start = 0, end = 0;
};

struct HavrTextEditCallbacks {
  bool (*keyDown)(const uint16_t* keys, uint32_t count, int16_t modifiers, void* clientData) = nullptr;  // true: done
  bool (*validateChange)(HavrTextEditChangeRec* change, void* clientData) = nullptr;
  void (*postChange)(const HavrTextEditChangeRec* change, void* clientData) = nullptr;
  void (*fieldIsFull)(const HavrTextEditChangeRec* change, void* clientData) = nullptr;
  void (*finalizeEditSession)(void* clientData) = nullptr;  // ends the session: nothing of it is touched afterwards
  void (*selectionDidChange)(int32_t start, int32_t end, HSText text, void* clientData) = nullptr;
  bool (*controlRectDidChange)(const HSFixedRect* oldRect, HSFixedRect* newRect, void* clientData) = nullptr;
  void (*editControlDidDraw)(void* clientData) = nullptr;
  MoxObj (*generateBackground)(void* clientData) = nullptr;
  void (*editControlWillDraw)(HVCanvas canvas, const HVRect* control, const HVRect* update, void* clientData) = nullptr;
};

enum ATSTextAttributeCode : int32_t {
  kTextSizeAttribute = 4,      // double
  kLineSpacingAttribute = 14,  // ATSLineSpacingRec
};
struct ATSLineSpacingRec {
  uint8_t kind = 3;
  HSFixed spacing = 0;
};

namespace HavrTextServices {

// --- Layout ---

// Fonts are shared by all contexts of a document. Never null.
HOST_OPERATION(gHavrTextServicesHFT, 1, openContext, ATSContext(MoxDoc document, uint16_t a, uint16_t b));
HOST_OPERATION(gHavrTextServicesHFT, 2, closeContext, void(ATSContext context));
// Measures the text on one line: its width, and the height of a line.
HOST_OPERATION(gHavrTextServicesHFT, 3, measureText,
               void(ATSContext context, HSText text, const ATSTextAttributesRec* attributes, HSFixed* width,
                    HSFixed* height));
// Answers the box round all that was laid out so far, as tall as its lines.
HOST_OPERATION(gHavrTextServicesHFT, 4, textExtent,
               void(ATSContext context, HSFixedRect* rect, uint16_t flag, int32_t reserved));
// The largest font size at which the text fits, with lines broken or not. Width and height become those of the
// text in that size. Limits of 0 leave them to the host. Null attributes: the defaults.
HOST_OPERATION(gHavrTextServicesHFT, 5, fittingSize,
               HSFixed(ATSContext context, HSText text, const ATSTextAttributesRec* attributes, HSFixed* width,
                       HSFixed* height, bool multiline, HSFixed minimum, HSFixed maximum));

// The defaults stand in for null attributes, and for what attributes leave open, which is never the colour.
HOST_OPERATION(gHavrTextServicesHFT, 29, setDefaultAttributes,
               void(ATSContext context, const ATSTextAttributesRec* attributes, uint16_t flag));
// Changes two of the defaults. The font is a family or the name of a font.
HOST_OPERATION(gHavrTextServicesHFT, 6, assumeFont, void(ATSContext context, HSAtom font, HSFixed size));

// Text goes into a box from its top down. Right or top 0x7FFFFFFF: without that limit; without a right side no line
// is broken. onlyInside leaves out lines that lie below the box.
HOST_OPERATION(gHavrTextServicesHFT, 8, flowText,
               HSText(ATSContext context, HSText text, const ATSTextAttributesRec* attributes, const HSFixedRect* rect,
                      bool onlyInside));
HOST_OPERATION(gHavrTextServicesHFT, 9, flowRichText,
               HSText(ATSContext context, HSCabinet runs, const ATSTextAttributesRec* attributes,
                      const HSFixedRect* rect, bool onlyInside));
// The text is XHTML; plain text will do.
HOST_OPERATION(gHavrTextServicesHFT, 10, flowRichString,
               HSText(ATSContext context, HSText text, const ATSTextAttributesRec* attributes, const HSFixedRect* rect,
                      bool onlyInside));
// Flows that text again which was measured, fitted or flowed last.
HOST_OPERATION(gHavrTextServicesHFT, 7, emitContent,
               HSText(ATSContext context, const HSFixedRect* rect, bool onlyInside));

// The viewer knows no barcode so far: it says so when asked, and raises when it shall draw one all the same.
HOST_OPERATION(gHavrTextServicesHFT, 38, canDrawBarcode, bool(int32_t symbology));
HOST_OPERATION(gHavrTextServicesHFT, 11, drawBarcode,
               HSText(ATSContext context, const ATSBarcodeAttributesRec* barcode,
                      const ATSTextAttributesRec* attributes, const HSFixedRect* rect));

// --- Sessions: see openEditSession ---

HOST_OPERATION(gHavrTextServicesHFT, 15, isBeingEdited, bool(HVDoc document, PDAnnot annotation));
// Answers a new cabinet; without entries when the text is empty.
HOST_OPERATION(gHavrTextServicesHFT, 16, sessionRuns, HSCabinet(ATSEditSession session));
HOST_OPERATION(gHavrTextServicesHFT, 17, isSessionChanged, bool(ATSEditSession session));
HOST_OPERATION(gHavrTextServicesHFT, 20, sessionFont, HSAtom(ATSEditSession session, int16_t flag));
HOST_OPERATION(gHavrTextServicesHFT, 21, setSessionFontDocument, void(ATSEditSession session, MoxDoc document));
// The rectangle is in user space, and without the margins.
HOST_OPERATION(gHavrTextServicesHFT, 23, sessionControlRect, void(ATSEditSession session, HSFixedRect* rect));

// --- Rich text through several boxes ---

HOST_OPERATION(gHavrTextServicesHFT, 24, newRichText,
               ATSRichText(ATSContext context, HSCabinet runs, const ATSTextAttributesRec* attributes));
HOST_OPERATION(gHavrTextServicesHFT, 25, destroyRichText, void(ATSRichText richText));
// Flows the lines that fit whole. Overflow tells whether text is left, and height what these lines took. A line for
// which two boxes in a row are too low goes into the second all the same, so that every text comes to its end.
HOST_OPERATION(gHavrTextServicesHFT, 26, flowNextPiece,
               HSText(ATSContext context, ATSRichText richText, const HSFixedRect* rect, uint16_t flag, bool* overflow,
                      HSFixed* height));

// An array on the host heap, which the caller frees; null when there are none.
HOST_OPERATION(gHavrTextServicesHFT, 30, contextResources, ATSResourceRec*(ATSContext context, int32_t* count));

// --- Clipboard ---

HOST_OPERATION(gHavrTextServicesHFT, 34, hasClipboardText, bool());
// Answers a new cabinet of runs.
HOST_OPERATION(gHavrTextServicesHFT, 35, clipboardRichText, HSCabinet());
// May be called once the context is open; does nothing.
HOST_OPERATION(gHavrTextServicesHFT, 43, afterOpen, void(ATSContext context));

// --- Editing on the page ---

// Shows an edit control over the annotation. Never null: raises when it cannot.
HOST_OPERATION(gHavrTextServicesHFT, 1000, openEditSession,
               ATSEditSession(PDAnnot annotation, HVPageView pageView, const ATSInteractiveParamsRec* parameters,
                              const HavrTextEditCallbacks* callbacks, void* clientData));
// This also frees a session that the host has finished; then call it inside finalizeEditSession.
HOST_OPERATION(gHavrTextServicesHFT, 1005, endEditSession, void(ATSEditSession session));
HOST_OPERATION(gHavrTextServicesHFT, 1010, activeEditSession, ATSEditSession(HVDoc document));
// The place is in device space; (0, 0) means that there was no click.
HOST_OPERATION(gHavrTextServicesHFT, 1015, clickInSession, void(ATSEditSession session, int32_t x, int32_t y));
HOST_OPERATION(gHavrTextServicesHFT, 1020, performSessionOperation, void(ATSEditSession session, int32_t operation));
HOST_OPERATION(gHavrTextServicesHFT, 1025, beginTextChange, void(ATSEditSession session));
// End -1 means the end of the text. This counts as a change of the text.
HOST_OPERATION(gHavrTextServicesHFT, 1030, setTextAttribute,
               void(ATSEditSession session, int32_t start, int32_t end, int32_t attribute, const void* value));
// Does the same between beginTextChange and endTextChange, which lays the text out anew.
HOST_OPERATION(gHavrTextServicesHFT, 1035, setTextAttributeInChange,
               void(ATSEditSession session, int32_t start, int32_t end, int32_t attribute, const void* value));
HOST_OPERATION(gHavrTextServicesHFT, 1040, endTextChange, void(ATSEditSession session));

// --- Fonts for texts of the interface and of comments ---

HOST_OPERATION(gHavrTextServicesHFT, 1100, fontMetrics,
               void(HSText family, bool bold, bool italic, HSFixed size, ATSFontMetricsInfo* metrics));
// These fill the text with a family name. The encoding is that of the text to be shown.
HOST_OPERATION(gHavrTextServicesHFT, 1105, textStyle,
               void(HSAtom role, HSEncoding encoding, HSText family, double* size));  // role: "DefaultNoteText"
HOST_OPERATION(gHavrTextServicesHFT, 1110, noteFont,
               void(const char* element, HSEncoding encoding, HSText family, int32_t* size,
                    int8_t* style));  // element: "NoteTitle"; style: HSFontStyle
HOST_OPERATION(gHavrTextServicesHFT, 1115, commentFont, void(HSText family, double* size));

// Answers a new cabinet with what the style string (/DS) says of "fontFamily", "textSize", "textColor" and "alignment",
// and of the other keys of runs. The string ends in a zero unit.
HOST_OPERATION(gHavrTextServicesHFT, 1120, parseDefaultStyle, HSCabinet(const char16_t* style));

// --- Rich contents of annotations ---

// Answers a new cabinet of runs: from /RC, or from the plain /Contents when there is no /RC or it says something else.
// Null when there are no contents.
HOST_OPERATION(gHavrTextServicesHFT, 1200, annotationRichContents, HSCabinet(PDAnnot annotation));
// Writes /Contents, and /RC when there is formatting. Null and an empty cabinet clear both. The host announces changes
// of Contents and of RC, one after the other.
HOST_OPERATION(gHavrTextServicesHFT, 1205, setAnnotationRichContents, void(PDAnnot annotation, HSCabinet runs));

// These convert, in place, between stored runs and those that rich static texts and editors show.
HOST_OPERATION(gHavrTextServicesHFT, 1215, richTextToDisplayForm, void(HSCabinet runs));
HOST_OPERATION(gHavrTextServicesHFT, 1220, richTextToStoredForm, void(HSCabinet runs));

}  // namespace HavrTextServices
