// Table "HavrViewUserInterface": panels, commands, drawing, properties, undo and the other newer parts of the viewer.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrViewUserInterfaceHFT = nullptr;

using HVCanvas = struct HVCanvasRec*;  // something to draw on
using HVInsertionPoint = struct HVInsertionPointRec*;
using PDTextSelect = struct PDTextSelectRec*;  // see PDModel.h
using UITPort = struct UITPortRec*;            // the drawing area of a dialog item

// --- Searching in things besides the text of pages -----------------------------------------------

// Something that is selected after a search found it. It carries a copy of a few bytes of whoever made it.
using HVSelectionObject = struct HVSelectionObjectRec*;
struct HVSelectionObjectKind {
  uint32_t size = sizeof(HVSelectionObjectKind);
  const char* name = nullptr;
  void (*show)(HVSelectionObject selection, HVDoc document) = nullptr;  // selects it, and scrolls to it
  void (*hide)(HVSelectionObject selection, HVDoc document) = nullptr;
  void (*free)(HVSelectionObject selection) = nullptr;  // ends with destroySelectionObject
};

struct HVFindHit {
  int32_t page = 0;
  int32_t index = 0;  // of the object on its page
};
struct HVFindWordInfo {
  uint32_t size = sizeof(HVFindWordInfo);
  int32_t reserved = 0;
  int16_t wordCount = 0;  // 1: the text is searched as a whole
};

// Offers objects whose texts are searched with each page. One client is made for each document that is searched.
struct HVFindProvider {
  uint32_t size = sizeof(HVFindProvider);
  const char* name = nullptr;  // "Markup"
  uint32_t version = 0x00060000;
  int16_t reserved3 = 1;
  int16_t reserved4 = 3;
  void* (*create)(void* findSupport, PDDoc document, int32_t value) = nullptr;
  void (*destroy)(void* client) = nullptr;
  int16_t (*memClean)(void* client) = nullptr;
  int32_t (*getNumObjects)(void* client, int32_t page) = nullptr;
  // Answers the length in bytes. The text (UTF-16, as the machine has it) stays until the next call.
  int32_t (*getStr)(void* client, int32_t value, int32_t page, int32_t index, const char16_t** text,
                    HVFindWordInfo* words) = nullptr;
  HostProcedure reserved10 = nullptr;
  HVSelectionObject (*createSelObj)(void* client, const HVFindHit* hits, int32_t count, HSAtom* type) = nullptr;
  bool (*destroySelObj)(void* client, HVSelectionObject selection, HSAtom type) = nullptr;
  bool (*clearDirtyFlag)(void* client) = nullptr;  // true: texts that were read before may have changed
  HostProcedure reserved14[4] = {};
};

namespace HavrViewUserInterface {
HOST_OPERATION(gHavrViewUserInterfaceHFT, 39, pointerInPageView, void(HVPageView pageView, int32_t* x, int32_t* y));

// Preferences last over runs; readers see the new value at once. The store outlives the plug-ins.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 69, setBooleanPreference,
               void(const char* section, const char* key, bool value));
// The string comes from the host heap and belongs to the host afterwards; texts and cabinets too.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 73, setStringPreference,
               void(const char* section, const char* key, char* value));

// Colours of the interface: 1 a comment of which one half prints, 2 one that does not print, 5 frames, 12 windows, 13
// texts of lists.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 94, interfaceColor, PDColorValue(int32_t number));

// These change the selection of comments ("Authoring"). Selecting adds to them; another kind of selection ends first.
// Removing the last one ends the selection. Each call is one change with one notification, and each comment counts on
// its own page.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 118, selectAnnotations,
               void(HVDoc document, int32_t page, const PDAnnot* annotations, int32_t count));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 119, deselectAnnotations,
               void(HVDoc document, const PDAnnot* annotations, int32_t count));
// Does nothing when something else is selected.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 120, clearAnnotationSelection, void(HVDoc document));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 121, annotationIsSelected, bool(HVDoc document, PDAnnot annotation));
// Gives an array on the host heap; null and 0 when no comment is selected.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 122, selectedAnnotations,
               void(HVDoc document, int32_t* count, PDAnnot** annotations));

// A canvas draws in device space. Mode 0 paints; mode 2 inverts, and drawing the same again takes it back.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 126, setCanvasMode, void(HVCanvas canvas, int32_t mode));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 127, setCanvasColors, void(HVCanvas canvas, const PDColorValue* color));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 128, prepareCanvas, void(HVCanvas canvas, int32_t flag));
// Fills with the colours of setCanvasColors; does nothing when none were set.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 130, clearCanvasRect, void(HVCanvas canvas, const HVRect* rectangle));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 131, drawRectOutline, void(HVCanvas canvas, const HVRect* rectangle));
// Fits the form's box into the rectangle, turned by 0, 90, 180 or 270 degrees. The null object draws nothing.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 140, drawForm,
               void(HVCanvas canvas, MoxObj form, const HVRect* rectangle, int32_t rotation, int32_t last));
// The canvas draws on the page view, while the view draws itself and at other times. Null when the view has no window.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 143, borrowCanvas, HVCanvas(HVPageView pageView));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 144, returnCanvas, void(HVPageView pageView, HVCanvas canvas));
// Answers the page, from 0. If the point lies between pages, it is moved onto the nearest one.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 154, pageUnderPoint, int32_t(HVPageView pageView, int32_t* x, int32_t* y));
// The record is kept by address.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 164, registerSelectionObjectKind, void(const HVSelectionObjectKind* kind));
// Answers the text cursor, see viewer/TextCursor.h; null until it has been put into text.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 214, insertionPoint, HVInsertionPoint(HVPageView pageView));
// beginWordSelection and endWordSelection, one after the other, select the word at the place.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 248, beginWordSelection, void(HVInsertionPoint place, int32_t flag));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 249, endWordSelection, void(HVInsertionPoint place, int32_t flag));
// Follows the mouse until its button is released, and selects the text in between. Null when there is none.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 269, trackTextSelection,
               PDTextSelect(HVPageView pageView, int32_t x, int32_t y, int32_t flag));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 270, trackTextSelectionOtherMode,
               PDTextSelect(HVPageView pageView, int32_t x, int32_t y, int32_t flag));

HOST_OPERATION(gHavrViewUserInterfaceHFT, 303, newSelectionObject,
               HVSelectionObject(const char* kind, const void* datum, int32_t size));
// The kind's own free procedure calls this, so this does not call that procedure.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 304, destroySelectionObject, void(HVSelectionObject selection));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 306, selectionObjectDatum, void*(HVSelectionObject selection));
// Takes a comment or a pop-up itself; false for an invalid annotation.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 318, popupOfCommentIsOpen, bool(PDAnnot comment));
// Finds an item by name in a menu and its submenus. Answers a new reference, or null when it is missing.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 349, menuItemNamed, HVMenuItem(HVMenu menu, const char* name));
// A text for people: 0 stands in a list for several different values; 13, 15, 17 and 19 warn that one font, one symbol
// font, several fonts, several with a symbol font may not be embedded.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 360, textOfNumber, void(HSText text, int32_t number));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 392, popupIsOpen, bool(PDAnnot annotation));

// The canvas draws into the port of a dialog item.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 397, acquirePortCanvas, HVCanvas(UITPort port, const HVRect* rectangle));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 398, releasePortCanvas, void(HVCanvas canvas));

// Calls the procedure once, from the main loop, after the present call-back has returned. Calls keep the order in which
// they were asked for.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 404, callDeferred,
               void(HavrView::IdleProcedure* procedure, void* clientData));
// Draws the page view anew with all that lies on its pages.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 455, refreshPageView, void(HVPageView pageView));
// Calls the procedure once, after a delay in 1/60 s. Asking again for the same pair takes the place of the first
// request.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 456, callDelayed,
               void(HavrView::IdleProcedure* procedure, void* clientData, int32_t delay));

// The device rectangle (left, top, right, bottom) of an annotation with these flags: "no zoom" keeps
// its size, "no rotate" keeps it upright, both hold its top left corner. The matrix, if any, maps user
// space to the device in the same way.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 462, rectToDeviceForFlags,
               void(HVPageView pageView, uint32_t annotationFlags, const HSFixedRect* rectangle, HSFixedMatrix* matrix,
                    float edges[4]));
// The localized text of a key ("IDS_OK", "/Dialogs/Migrate") in the dictionaries of a module, the
// plug-in's own or a language library; empties the text for an unknown key.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 536, textOfKey, void(void* module, const char* key, HSText text));
// Another place to ask for after insertionPoint gave none; this viewer has only the one.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 539, secondInsertionPoint, HVInsertionPoint(HVPageView pageView));
// Draws the page with its own rotation, which the matrix does not hold.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 559, drawPage,
               void(HVCanvas canvas, PDPage page, const HVRect* rectangle, const HSFixedMatrix* matrix));

// Never shows a dialog: it decides what is enabled. Objects and operations are those of PDModel::requestPermission.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 574, permitsQuietly, bool(HVDoc document, int32_t object, int32_t operation));
// Callers ask this right before the work. A viewer could ask the person then; this one does not.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 575, permitsAsking, bool(HVDoc document, int32_t object, int32_t operation));
// Does the same as HavrView::closeDocument, after the present call-back has returned.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 577, closeDocumentDeferred, void(HVDoc document, bool withoutSaving));
// Opens the note and puts the keyboard into its text. Given a comment without a pop-up, it makes one.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 607, focusPopup, void(PDAnnot popup, PDPage page, int32_t flag));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 619, openPopup, void(PDAnnot popup, int32_t pageNumber));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 681, drawLine,
               void(HVCanvas canvas, int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t width));
// A null colour changes nothing.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 685, setCanvasColor, void(HVCanvas canvas, const PDColorValue* color));
enum HVMouseEvent : int32_t { kNoMouseEvent = 0, kMousePress = 1, kMouseRelease = 2, kContextPress = 5 };
// Takes the next event that waits off the queue; does not wait for one.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 694, nextMouseEvent, HVMouseEvent(HVPageView pageView));
// The distance is in pixels, the time in milliseconds.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 695, doubleClickLimits, void(int32_t* distance, int32_t* time));
// True when menus and dialogs are laid out from right to left.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 732, interfaceIsMirrored, bool());
// Lists the annotations in the data of "Authoring" that a notification brings, or in its item, which is what came or
// went. The array is like that of selectedAnnotations.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 778, annotationsOfSelectionData,
               void(void* selectionData, int32_t* count, PDAnnot** annotations));
// This withdraws a deferred or delayed call.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1170, cancelDeferredCall,
               void(HavrView::IdleProcedure* procedure, void* clientData));

// Gives the font of notes, and the names of all that a person may choose: new texts in an array on the host heap.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1261, popupFont, HSText*(HSText name, double* size, int32_t* count));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1262, setPopupFont, void(HSText name, double size));

HOST_OPERATION(gHavrViewUserInterfaceHFT, 1320, selectionObjectKind, HSAtom(HVSelectionObject selection));
// The record is kept by address, and never withdrawn.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1321, registerFindProvider, void(const HVFindProvider* provider));

// More preferences.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1330, setIntegerPreference,
               void(const char* section, const char* key, int32_t value));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1331, setAtomPreference,
               void(const char* section, const char* key, HSAtom value));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1332, setRealPreference,
               void(const char* section, const char* key, double value));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1333, setTextPreference,
               void(const char* section, const char* key, HSText value));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1334, setCabinetPreference,
               void(const char* section, const char* key, HSCabinet value));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1335, removePreference, void(const char* section, const char* key));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1336, savePreferences, void(const char* section));

}  // namespace HavrViewUserInterface
