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
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 39, void(HVPageView pageView, int32_t* x, int32_t* y)>
    pointerInPageView{"pointerInPageView"};

// Preferences last over runs; readers see the new value at once. The store outlives the plug-ins.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 69, void(const char* section, const char* key, bool value)>
    setBooleanPreference{"setBooleanPreference"};
// The string comes from the host heap and belongs to the host afterwards; texts and cabinets too.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 73, void(const char* section, const char* key, char* value)>
    setStringPreference{"setStringPreference"};

// Colours of the interface: 1 a comment of which one half prints, 2 one that does not print, 5 frames, 12 windows, 13
// texts of lists.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 94, PDColorValue(int32_t number)> interfaceColor{
    "interfaceColor"};

// These change the selection of comments ("Authoring"). Selecting adds to them; another kind of selection ends first.
// Removing the last one ends the selection. Each call is one change with one notification, and each comment counts on
// its own page.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 118,
                               void(HVDoc document, int32_t page, const PDAnnot* annotations, int32_t count)>
    selectAnnotations{"selectAnnotations"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 119,
                               void(HVDoc document, const PDAnnot* annotations, int32_t count)>
    deselectAnnotations{"deselectAnnotations"};
// Does nothing when something else is selected.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 120, void(HVDoc document)> clearAnnotationSelection{
    "clearAnnotationSelection"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 121, bool(HVDoc document, PDAnnot annotation)>
    annotationIsSelected{"annotationIsSelected"};
// Gives an array on the host heap; null and 0 when no comment is selected.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 122,
                               void(HVDoc document, int32_t* count, PDAnnot** annotations)>
    selectedAnnotations{"selectedAnnotations"};

// A canvas draws in device space. Mode 0 paints; mode 2 inverts, and drawing the same again takes it back.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 126, void(HVCanvas canvas, int32_t mode)> setCanvasMode{
    "setCanvasMode"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 127, void(HVCanvas canvas, const PDColorValue* color)>
    setCanvasColors{"setCanvasColors"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 128, void(HVCanvas canvas, int32_t flag)> prepareCanvas{
    "prepareCanvas"};
// Fills with the colours of setCanvasColors; does nothing when none were set.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 130, void(HVCanvas canvas, const HVRect* rectangle)>
    clearCanvasRect{"clearCanvasRect"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 131, void(HVCanvas canvas, const HVRect* rectangle)>
    drawRectOutline{"drawRectOutline"};
// Fits the form's box into the rectangle, turned by 0, 90, 180 or 270 degrees. The null object draws nothing.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 140,
                               void(HVCanvas canvas, MoxObj form, const HVRect* rectangle, int32_t rotation,
                                    int32_t last)>
    drawForm{"drawForm"};
// The canvas draws on the page view, while the view draws itself and at other times. Null when the view has no window.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 143, HVCanvas(HVPageView pageView)> borrowCanvas{
    "borrowCanvas"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 144, void(HVPageView pageView, HVCanvas canvas)>
    returnCanvas{"returnCanvas"};
// Answers the page, from 0. If the point lies between pages, it is moved onto the nearest one.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 154, int32_t(HVPageView pageView, int32_t* x, int32_t* y)>
    pageUnderPoint{"pageUnderPoint"};
// The record is kept by address.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 164, void(const HVSelectionObjectKind* kind)>
    registerSelectionObjectKind{"registerSelectionObjectKind"};
// Answers the text cursor, see viewer/TextCursor.h; null until it has been put into text.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 214, HVInsertionPoint(HVPageView pageView)> insertionPoint{
    "insertionPoint"};
// beginWordSelection and endWordSelection, one after the other, select the word at the place.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 248, void(HVInsertionPoint place, int32_t flag)>
    beginWordSelection{"beginWordSelection"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 249, void(HVInsertionPoint place, int32_t flag)>
    endWordSelection{"endWordSelection"};
// Follows the mouse until its button is released, and selects the text in between. Null when there is none.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 269,
                               PDTextSelect(HVPageView pageView, int32_t x, int32_t y, int32_t flag)>
    trackTextSelection{"trackTextSelection"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 270,
                               PDTextSelect(HVPageView pageView, int32_t x, int32_t y, int32_t flag)>
    trackTextSelectionOtherMode{"trackTextSelectionOtherMode"};

inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 303,
                               HVSelectionObject(const char* kind, const void* datum, int32_t size)>
    newSelectionObject{"newSelectionObject"};
// The kind's own free procedure calls this, so this does not call that procedure.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 304, void(HVSelectionObject selection)>
    destroySelectionObject{"destroySelectionObject"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 306, void*(HVSelectionObject selection)>
    selectionObjectDatum{"selectionObjectDatum"};
// Takes a comment or a pop-up itself; false for an invalid annotation.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 318, bool(PDAnnot comment)> popupOfCommentIsOpen{
    "popupOfCommentIsOpen"};
// Finds an item by name in a menu and its submenus. Answers a new reference, or null when it is missing.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 349, HVMenuItem(HVMenu menu, const char* name)>
    menuItemNamed{"menuItemNamed"};
// A text for people: 0 stands in a list for several different values; 13, 15, 17 and 19 warn that one font, one symbol
// font, several fonts, several with a symbol font may not be embedded.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 360, void(HSText text, int32_t number)> textOfNumber{
    "textOfNumber"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 392, bool(PDAnnot annotation)> popupIsOpen{"popupIsOpen"};

// The canvas draws into the port of a dialog item.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 397, HVCanvas(UITPort port, const HVRect* rectangle)>
    acquirePortCanvas{"acquirePortCanvas"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 398, void(HVCanvas canvas)> releasePortCanvas{
    "releasePortCanvas"};

// Calls the procedure once, from the main loop, after the present call-back has returned. Calls keep the order in which
// they were asked for.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 404,
                               void(HavrView::IdleProcedure* procedure, void* clientData)>
    callDeferred{"callDeferred"};
// Draws the page view anew with all that lies on its pages.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 455, void(HVPageView pageView)> refreshPageView{
    "refreshPageView"};
// Calls the procedure once, after a delay in 1/60 s. Asking again for the same pair takes the place of the first
// request.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 456,
                               void(HavrView::IdleProcedure* procedure, void* clientData, int32_t delay)>
    callDelayed{"callDelayed"};

// The device rectangle (left, top, right, bottom) of an annotation with these flags: "no zoom" keeps
// its size, "no rotate" keeps it upright, both hold its top left corner. The matrix, if any, maps user
// space to the device in the same way.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 462,
                               void(HVPageView pageView, uint32_t annotationFlags, const HSFixedRect* rectangle,
                                    HSFixedMatrix* matrix, float edges[4])>
    rectToDeviceForFlags{"rectToDeviceForFlags"};
// The localized text of a key ("IDS_OK", "/Dialogs/Migrate") in the dictionaries of a module, the
// plug-in's own or a language library; empties the text for an unknown key.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 536, void(void* module, const char* key, HSText text)>
    textOfKey{"textOfKey"};
// Another place to ask for after insertionPoint gave none; this viewer has only the one.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 539, HVInsertionPoint(HVPageView pageView)>
    secondInsertionPoint{"secondInsertionPoint"};
// Draws the page with its own rotation, which the matrix does not hold.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 559,
                               void(HVCanvas canvas, PDPage page, const HVRect* rectangle, const HSFixedMatrix* matrix)>
    drawPage{"drawPage"};

// Never shows a dialog: it decides what is enabled. Objects and operations are those of PDModel::requestPermission.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 574, bool(HVDoc document, int32_t object, int32_t operation)>
    permitsQuietly{"permitsQuietly"};
// Callers ask this right before the work. A viewer could ask the person then; this one does not.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 575, bool(HVDoc document, int32_t object, int32_t operation)>
    permitsAsking{"permitsAsking"};
// Does the same as HavrView::closeDocument, after the present call-back has returned.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 577, void(HVDoc document, bool withoutSaving)>
    closeDocumentDeferred{"closeDocumentDeferred"};
// Opens the note and puts the keyboard into its text. Given a comment without a pop-up, it makes one.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 607, void(PDAnnot popup, PDPage page, int32_t flag)>
    focusPopup{"focusPopup"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 619, void(PDAnnot popup, int32_t pageNumber)> openPopup{
    "openPopup"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 681,
                               void(HVCanvas canvas, int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t width)>
    drawLine{"drawLine"};
// A null colour changes nothing.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 685, void(HVCanvas canvas, const PDColorValue* color)>
    setCanvasColor{"setCanvasColor"};
enum HVMouseEvent : int32_t { kNoMouseEvent = 0, kMousePress = 1, kMouseRelease = 2, kContextPress = 5 };
// Takes the next event that waits off the queue; does not wait for one.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 694, HVMouseEvent(HVPageView pageView)> nextMouseEvent{
    "nextMouseEvent"};
// The distance is in pixels, the time in milliseconds.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 695, void(int32_t* distance, int32_t* time)>
    doubleClickLimits{"doubleClickLimits"};
// True when menus and dialogs are laid out from right to left.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 732, bool()> interfaceIsMirrored{"interfaceIsMirrored"};
// Lists the annotations in the data of "Authoring" that a notification brings, or in its item, which is what came or
// went. The array is like that of selectedAnnotations.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 778,
                               void(void* selectionData, int32_t* count, PDAnnot** annotations)>
    annotationsOfSelectionData{"annotationsOfSelectionData"};
// This withdraws a deferred or delayed call.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1170,
                               void(HavrView::IdleProcedure* procedure, void* clientData)>
    cancelDeferredCall{"cancelDeferredCall"};

// Gives the font of notes, and the names of all that a person may choose: new texts in an array on the host heap.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1261, HSText*(HSText name, double* size, int32_t* count)>
    popupFont{"popupFont"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1262, void(HSText name, double size)> setPopupFont{
    "setPopupFont"};

inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1320, HSAtom(HVSelectionObject selection)>
    selectionObjectKind{"selectionObjectKind"};
// The record is kept by address, and never withdrawn.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1321, void(const HVFindProvider* provider)>
    registerFindProvider{"registerFindProvider"};

// More preferences.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1330,
                               void(const char* section, const char* key, int32_t value)>
    setIntegerPreference{"setIntegerPreference"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1331,
                               void(const char* section, const char* key, HSAtom value)>
    setAtomPreference{"setAtomPreference"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1332,
                               void(const char* section, const char* key, double value)>
    setRealPreference{"setRealPreference"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1333,
                               void(const char* section, const char* key, HSText value)>
    setTextPreference{"setTextPreference"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1334,
                               void(const char* section, const char* key, HSCabinet value)>
    setCabinetPreference{"setCabinetPreference"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1335, void(const char* section, const char* key)>
    removePreference{"removePreference"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1336, void(const char* section)> savePreferences{
    "savePreferences"};

}  // namespace HavrViewUserInterface
