// Table "HavrView": the viewer: documents on screen, page views, menus, tools, preferences, notifications.
//
// Device space is the page view's own window: whole pixels, (0, 0) at its top left, y downwards.
// Pages that are scrolled out of it have negative or large numbers.
// Menus, items, and toolbars are counted or live for the session; a record that the plug-in
// registers (tool, handler) is kept by address.
#pragma once

#include "host/api/HVAnnotHandler.h"
#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"
#include "host/api/PreferenceTypes.h"

inline HFT gHavrViewHFT = nullptr;

using HVMenu = struct HVMenuRec*;
using HVMenuBar = HVMenu;  // itself a menu, whose items open the others
using HVMenuItem = struct HVMenuItemRec*;
using HVToolbar = struct HVToolbarRec*;
using HVToolButton = struct HVToolButtonRec*;
using HVWindow = struct HVWindowRec*;
using HVSelectionServer = struct HVSelectionServerRec*;
struct PDSaveParameters;

// --- Records -------------------------------------------------------------------------------------

// A way to use the mouse on a page. Every procedure gets the record first; true means handled.
struct HVTool {
  uint32_t size = sizeof(HVTool);
  void (*activate)(HVTool* tool, bool persistent) = nullptr;
  void (*deactivate)(HVTool* tool) = nullptr;
  HostProcedure reserved3[2] = {};
  bool (*doKeyDown)(HVTool* tool, uint16_t key, int16_t flags) = nullptr;
  HSAtom (*getType)(HVTool* tool) = nullptr;
  bool (*isPersistent)(HVTool* tool) = nullptr;
  HostProcedure reserved8 = nullptr;
  bool (*computeEnabled)(void* clientData) = nullptr;
  void* clientData = nullptr;  // for computeEnabled
  HostProcedure reserved11 = nullptr;
  void (*doLeave)(HVTool* tool, HVPageView pageView) = nullptr;
  HVSelectionServer (*getSelectionServer)(HVTool* tool, HVDoc document) = nullptr;
  bool (*doClick)(HVTool* tool, HVPageView pageView, int32_t x, int32_t y, int16_t flags, int16_t clicks) = nullptr;
  bool (*adjustCursor)(HVTool* tool, HVPageView pageView, int32_t x, int32_t y) = nullptr;
  bool (*doRightClick)(HVTool* tool, HVPageView pageView, int32_t x, int32_t y, int16_t flags,
                       int16_t clicks) = nullptr;
  HostProcedure reserved17[4] = {};
  bool (*handleMouseWheel)(HVTool* tool, HVPageView pageView, int16_t a, int16_t b, int16_t c) = nullptr;
};

// An icon in up to three states. The host makes them with newIconBundle; a plug-in can also fill
// the record itself. The stream gives the pixels row by row, four bytes each: alpha, red, green,
// blue. A short one leaves the rest transparent; what comes after a full picture lies on top of it.
struct HVIconProcedures {
  uint32_t size = sizeof(HVIconProcedures);
  HostProcedure reserved1 = nullptr;
  void (*measure)(HVIconBundle icon, int32_t* width, int32_t* height) = nullptr;
  HSStream (*openStream)(HVIconBundle icon, int16_t state) = nullptr;  // null when it lacks the state
  int32_t (*flags)(HVIconBundle icon) = nullptr;
  void (*release)(HVIconBundle icon) = nullptr;
};
struct HVIconBundleRec {
  char tag[8] = {'H', 'V', 'I', 'C', 'O', 'N', 'B', 'U'};
  uint32_t version = 0x00060000;
  const HVIconProcedures* procedures = nullptr;
  void* clientData = nullptr;
};
enum HVIconState : int16_t { kIconNormal = 0, kIconDisabled = 1, kIconHot = 2 };
struct HVIconImage {
  HSStream data = nullptr;  // of the encoded picture; the host closes it
  int16_t state = kIconNormal;
};

struct HVCursorRec {
  int32_t id = 0;                    // a host cursor's number, or kPlatformCursor
  unsigned long platformCursor = 0;  // the X cursor, for kPlatformCursor
};
using HVCursor = const HVCursorRec*;
inline constexpr int32_t kPlatformCursor = -3;

// A context for drawing on a page view with Xlib. Drawable coordinates are device coordinates minus the offset.
struct HVDrawContextRec {
  unsigned long drawable = 0;  // 0: nothing to draw on
  struct _XDisplay* display = nullptr;
  int32_t screen = 0;
  int32_t xOffset = 0;
  int32_t yOffset = 0;
};
using HVDrawContext = const HVDrawContextRec*;

enum HVAlertIcon : int32_t { kAlertNoIcon = 0, kAlertWrong = 1, kAlertCaution = 2, kAlertNote = 3, kAlertQuestion = 4 };
enum HVAlertKind : int16_t {
  kAlertOwnButtons = 0,  // those that are marked as shown
  kAlertOK = 1,
  kAlertOKCancel = 2,
  kAlertYesNo = 3,
  kAlertYesNoCancel = 4,
};
struct HVAlertButton {
  bool shown = false;
  HSText label = nullptr;  // null: the default label
};
struct HVAlert {
  uint32_t size = sizeof(HVAlert);
  HVDoc document = {};     // whose window it belongs to; null: the front one
  HSText title = nullptr;  // null: the viewer's name
  int32_t icon = kAlertNoIcon;
  HSText message = nullptr;
  bool beep = false;
  HVAlertButton buttons[3] = {};
  bool checkBoxShown = false;
  HSText checkBoxLabel = nullptr;  // null: "Do not show this message again"
  bool checkBox = false;           // how it starts, and how the user left it
  int16_t kind = kAlertOwnButtons;
};

struct HVFileFilter {
  HSText description = nullptr;     // "PDF Files (*.pdf)"; null: made from the extension
  const char* extension = nullptr;  // without the dot; null: every file
  uint32_t type = 0;                // 'PDF '
};
struct HVFileDialog {
  uint32_t size = sizeof(HVFileDialog);
  HSText title = nullptr;
  HVWindow parent = nullptr;
  HSFileSystem fileSystem = nullptr;
  const HVFileFilter* filters = nullptr;
  int32_t filterCount = 0;
  bool severalAllowed = false;
  int32_t flags = 0;
  HSText initialName = nullptr;  // of the save dialog
};

struct HVOpenParameters {
  uint32_t size = sizeof(HVOpenParameters);
  bool visible = true;  // false: no window
};

// A step in the history of a document. The handler is static: its address is kept. Any procedure
// but undo and redo may be null.
using HVUndoStep = struct HVUndoStepRec*;
struct HVUndoHandler {
  uint32_t size = sizeof(HVUndoHandler);
  const char* type = nullptr;                     // "AnnotationsUndo"
  bool (*verifyUndo)(HVUndoStep step) = nullptr;  // asked right before undo; false skips the step
  bool (*undo)(HVUndoStep step) = nullptr;
  bool (*verifyRedo)(HVUndoStep step) = nullptr;
  bool (*redo)(HVUndoStep step) = nullptr;
  void (*getUndoTitle)(HVUndoStep step, HSText title) = nullptr;  // "&Undo Delete Note"
  void (*getRedoTitle)(HVUndoStep step, HSText title) = nullptr;
  void (*release)(HVUndoStep step) = nullptr;             // exactly once, whatever became of the step
  void (*begin)(HVDoc document, bool redoing) = nullptr;  // round one entry of the menu
  void (*end)(HVDoc document, bool redoing) = nullptr;
};

namespace HavrView {

// --- Alerts, language ----------------------------------------------------------------------------

// Answers the position, 1 to 3, of the pressed button. A null label makes no button.
HOST_OPERATION(gHavrViewHFT, 4, showButtonAlert,
               int32_t(int32_t icon, const char* message, const char* button1, const char* button2, const char* button3,
                       bool beep));
HOST_OPERATION(gHavrViewHFT, 5, showApplicationAlert, void(const char* message));

// Answers three capitals, such as "ENU", "JPN", "KOR", "CHS" or "CHT".
HOST_OPERATION(gHavrViewHFT, 8, languageCode, const char*());

// Answers true when the user asked to stop the long operation.
using CancelProcedure = bool(void* clientData);
HOST_OPERATION(gHavrViewHFT, 10, cancelProcedure, CancelProcedure*(void** clientData));

// --- Documents -----------------------------------------------------------------------------------

// Answers the front document; null when none is open.
HOST_OPERATION(gHavrViewHFT, 12, activeDocument, HVDoc());
using DocumentVisitor = bool(HVDoc document, void* clientData);  // false ends the walk
HOST_OPERATION(gHavrViewHFT, 14, enumerateDocuments, void(DocumentVisitor* visit, void* clientData));

// --- The active tool -----------------------------------------------------------------------------

HOST_OPERATION(gHavrViewHFT, 18, activeTool, HVTool*());
HOST_OPERATION(gHavrViewHFT, 19, previousTool, HVTool*());
HOST_OPERATION(gHavrViewHFT, 20, defaultTool, HVTool*());
HOST_OPERATION(gHavrViewHFT, 21, setActiveTool, void(HVTool* tool, bool persistent));
// "Hand" and "Select" are the host's own.
HOST_OPERATION(gHavrViewHFT, 22, toolOfType, HVTool*(HSAtom type));

// --- Annotation handlers: 442 registers them -----------------------------------------------------

// Answers the record that was registered last for the subtype, or null.
HOST_OPERATION(gHavrViewHFT, 25, annotationHandlerOfSubtype, HVAnnotHandler*(HSAtom subtype));

// --- Idle procedures -----------------------------------------------------------------------------

// Calls again and again until withdrawn, at most once in `period` (1/60 s; 0: at every idle). The
// pair (procedure, clientData) is one entry. A procedure is never entered again before it returned.
using IdleProcedure = void(void* clientData);
HOST_OPERATION(gHavrViewHFT, 39, registerIdle, void(IdleProcedure* procedure, void* clientData, int32_t period));
// This also withdraws a deferred call of the same pair.
HOST_OPERATION(gHavrViewHFT, 40, unregisterIdle, void(IdleProcedure* procedure, void* clientData));

// Registrations of notifications. Call them through the typed entries of Notifications.h.
HOST_OPERATION(gHavrViewHFT, 42, unregisterNotification,
               void(int32_t number, HSExtension owner, HostProcedure listener, void* clientData));

// --- One document --------------------------------------------------------------------------------

// Closes at once, without a question; unsaved changes are lost when `withoutSaving`.
HOST_OPERATION(gHavrViewHFT, 47, closeDocument, void(HVDoc document, bool withoutSaving));

// Answers null for a null document, and while the document opens or closes.
HOST_OPERATION(gHavrViewHFT, 48, modelDocumentOf, PDDoc(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 49, pageViewOf, HVPageView(HVDoc document));
// Answers null when the document has no window. For a page view ask documentOfPageView first.
HOST_OPERATION(gHavrViewHFT, 50, windowOf, HVWindow(HVDoc document));

// --- The selection -------------------------------------------------------------------------------

// Answers kNoAtom when nothing is selected.
HOST_OPERATION(gHavrViewHFT, 56, selectionType, HSAtom(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 57, selectionData, void*(HVDoc document));
// For "Annotation" the data is a host-heap block with one PDAnnot, which is the host's once the answer is true.
HOST_OPERATION(gHavrViewHFT, 58, setSelection, bool(HVDoc document, HSAtom type, void* data, bool highlight));
HOST_OPERATION(gHavrViewHFT, 60, clearSelection, void(HVDoc document, bool highlight));

// --- Menus and their items -----------------------------------------------------------------------

HOST_OPERATION(gHavrViewHFT, 78, newMenu, HVMenu(const char* title, const char* name, HSExtension owner));
HOST_OPERATION(gHavrViewHFT, 80, releaseMenu, void(HVMenu menu));
HOST_OPERATION(gHavrViewHFT, 82, menuName, HSAtom(HVMenu menu));
HOST_OPERATION(gHavrViewHFT, 84, menuLength, int32_t(HVMenu menu));
// Answers a new reference; null when there is none.
HOST_OPERATION(gHavrViewHFT, 85, menuItemAt, HVMenuItem(HVMenu menu, int32_t index));
HOST_OPERATION(gHavrViewHFT, 86, menuItemIndex,
               int32_t(HVMenu menu, HVMenuItem item));  // -1 when it is not in the menu
// Puts the item before the one at the index. An index beyond the end appends, a negative one puts it on top.
HOST_OPERATION(gHavrViewHFT, 89, addMenuItem, void(HVMenu menu, HVMenuItem item, int32_t index));
inline constexpr int32_t kMenuEnd = 9999;
// The title "-" makes a separator; "&" stands before the access key. Modifiers: 1 Shift, 2 Control, 8 Alt.
HOST_OPERATION(gHavrViewHFT, 90, newMenuItem,
               HVMenuItem(const char* title, const char* name, HVMenu submenu, bool flag, char shortcut,
                          uint16_t modifiers, HVIconBundle icon, HSExtension owner));
HOST_OPERATION(gHavrViewHFT, 92, releaseMenuItem, void(HVMenuItem item));
HOST_OPERATION(gHavrViewHFT, 94, menuItemName, HSAtom(HVMenuItem item));
using ExecuteProcedure = void(void* clientData);
using ConditionProcedure = bool(void* clientData);
HOST_OPERATION(gHavrViewHFT, 99, setMenuItemExecute,
               void(HVMenuItem item, ExecuteProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 100, setMenuItemEnabled,
               void(HVMenuItem item, ConditionProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 101, setMenuItemMarked,
               void(HVMenuItem item, ConditionProcedure* procedure, void* clientData));

// --- Page views ----------------------------------------------------------------------------------

HOST_OPERATION(gHavrViewHFT, 107, documentOfPageView, HVDoc(HVPageView pageView));
// The current page, without a reference for the caller; null when there is none.
HOST_OPERATION(gHavrViewHFT, 109, pageOfPageView, PDPage(HVPageView pageView));
HOST_OPERATION(gHavrViewHFT, 110, pageViewZoom, HSFixed(HVPageView pageView));
// Mode 6 is the whole screen; the others are windows.
HOST_OPERATION(gHavrViewHFT, 111, pageViewMode, int32_t(HVPageView pageView));
// Pages count from 0; -1 for none. Conversions of points and rectangles are for this page.
HOST_OPERATION(gHavrViewHFT, 112, pageNumberOfPageView, int32_t(HVPageView pageView));
// This is the colour of fillRect and drawDashedRect.
HOST_OPERATION(gHavrViewHFT, 113, drawingColor, void(HVPageView pageView, PDColorValue* color));
HOST_OPERATION(gHavrViewHFT, 114, setDrawingColor, void(HVPageView pageView, const PDColorValue* color));
// Between beginPageViewOperation and endPageViewOperation nothing is redrawn. The pairs nest.
HOST_OPERATION(gHavrViewHFT, 115, beginPageViewOperation, void(HVPageView pageView));
HOST_OPERATION(gHavrViewHFT, 116, endPageViewOperation, void(HVPageView pageView));
HOST_OPERATION(gHavrViewHFT, 117, goToPage, void(HVPageView pageView, int32_t pageNumber));
// Returns when all that was invalid has been drawn.
HOST_OPERATION(gHavrViewHFT, 127, drawNow, void(HVPageView pageView));
// The context is valid until releaseDrawContext. It is never null; without a window its drawable is 0.
HOST_OPERATION(gHavrViewHFT, 148, acquireDrawContext, HVDrawContext(HVPageView pageView));
HOST_OPERATION(gHavrViewHFT, 149, releaseDrawContext, void(HVPageView pageView, HVDrawContext context));
// The matrix maps user space of the current page to device space.
HOST_OPERATION(gHavrViewHFT, 150, pageToDeviceMatrix, void(HVPageView pageView, HSFixedMatrix* matrix));
// Answers the same matrix without the translation: |a + b| is the scale at every page rotation.
HOST_OPERATION(gHavrViewHFT, 151, pageScaleMatrix, void(HVPageView pageView, HSFixedMatrix* matrix));

// --- Mouse, keys, cursors ------------------------------------------------------------------------

// Bits of this moment: 1 Shift, 2 Control, 8 Alt; never Caps Lock. Keys and clicks come with the same bits.
HOST_OPERATION(gHavrViewHFT, 156, modifierKeys, int32_t());
// Made for loops that follow a drag: it takes in events, repaints, and rests when there is nothing to do.
HOST_OPERATION(gHavrViewHFT, 157, mouseButtonHeld, bool());
HOST_OPERATION(gHavrViewHFT, 159, standardCursor, HVCursor(int32_t number));
HOST_OPERATION(gHavrViewHFT, 160, setCursor, void(HVCursor cursor));  // null: no change
HOST_OPERATION(gHavrViewHFT, 161, currentCursor, HVCursor());

// --- Toolbars and their buttons ------------------------------------------------------------------

HOST_OPERATION(gHavrViewHFT, 163, toolbarButtonNamed, HVToolButton(HVToolbar toolbar, HSAtom name));
// Without a neighbour the button goes to the end.
HOST_OPERATION(gHavrViewHFT, 165, addButton,
               void(HVToolbar toolbar, HVToolButton button, bool before, HVToolButton neighbour));
HOST_OPERATION(gHavrViewHFT, 169, newButton,
               HVToolButton(HSAtom name, HVIconBundle icon, int32_t flag, bool separator));
HOST_OPERATION(gHavrViewHFT, 170, destroyButton, void(HVToolButton button));
// With a null procedure a click opens the button's menu. The procedure may destroy the button.
HOST_OPERATION(gHavrViewHFT, 175, setButtonExecute,
               void(HVToolButton button, ExecuteProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 176, setButtonEnabled,
               void(HVToolButton button, ConditionProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 177, setButtonMarked,
               void(HVToolButton button, ConditionProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 180, toolType, HSAtom(HVTool* tool));
HOST_OPERATION(gHavrViewHFT, 181, toolIsUsable, bool(HVTool* tool));
// "text (K)|k": what follows the bar is the single key that presses the button.
HOST_OPERATION(gHavrViewHFT, 214, setButtonHelpText, void(HVToolButton button, const char* text));

// --- Pages shown ---------------------------------------------------------------------------------

HOST_OPERATION(gHavrViewHFT, 219, firstShownPage, int32_t(HVPageView pageView));
HOST_OPERATION(gHavrViewHFT, 220, lastShownPage, int32_t(HVPageView pageView));
// Makes a page current for conversions and drawing without scrolling; answers the one before.
HOST_OPERATION(gHavrViewHFT, 222, setConversionPage, int32_t(HVPageView pageView, int32_t pageNumber));

HOST_OPERATION(gHavrViewHFT, 231, setButtonFlags, void(HVToolButton button, int32_t flags));
HOST_OPERATION(gHavrViewHFT, 247, isInBrowser, bool(HVDoc document));
// Maps an appearance, in its own space, into the annotation's rectangle on the page view.
HOST_OPERATION(gHavrViewHFT, 267, appearanceMatrix,
               void(HVPageView pageView, uint32_t annotationFlags, MoxObj appearance, const HSFixedRect* rectangle,
                    HSFixedMatrix* matrix));
// Answers a text on the host heap, freed by the caller.
HOST_OPERATION(gHavrViewHFT, 270, dateText, char*(const HSTimeRec* time));
HOST_OPERATION(gHavrViewHFT, 276, setButtonFlyout, void(HVToolButton button, HVToolbar toolbar));
HOST_OPERATION(gHavrViewHFT, 280, setButtonIcon, void(HVToolButton button, HVIconBundle icon));
HOST_OPERATION(gHavrViewHFT, 281, buttonIcon, HVIconBundle(HVToolButton button));
HOST_OPERATION(gHavrViewHFT, 284, showDocumentAlert, void(HVDoc document, const char* message));
// The procedure gets each key before anybody else; when it answers true, nobody else gets it.
using KeyProcedure = bool(HVPageView pageView, uint16_t key, uint16_t flags, void* clientData);
HOST_OPERATION(gHavrViewHFT, 294, registerKeyProcedure, void(KeyProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 295, unregisterKeyProcedure, void(KeyProcedure* procedure, void* clientData));

// Finds a folder of the viewer. Answers 0 or an error; the caller releases the path.
HOST_OPERATION(gHavrViewHFT, 335, specialFolder,
               int32_t(int32_t category, int32_t folder, bool create, HSFileSystem* fileSystem, HSPath* path));
HOST_OPERATION(gHavrViewHFT, 336, specialFile,
               int32_t(int32_t category, int32_t folder, const char* name, bool create, HSFileSystem* fileSystem,
                       HSPath* path));
// True for the annotation that gets the keyboard's input, such as one whose text is edited.
HOST_OPERATION(gHavrViewHFT, 340, annotationHasFocus, bool(HVPageView pageView, PDAnnot annotation));
// Both texts are on the host heap; the extension has no ".", and is null when there is none. The known
// extensions may be null: what follows the last "." is one.
HOST_OPERATION(gHavrViewHFT, 341, splitFileName,
               int32_t(HSFileSystem fileSystem, HSPath path, int32_t extensionCount, const char* const* extensions,
                       char** base, char** extension));
// Gives the name of the identity, else the log-in name.
HOST_OPERATION(gHavrViewHFT, 343, userName, void(HSText name));
HOST_OPERATION(gHavrViewHFT, 348, newToolbar, HVToolbar(const char* name, const char* title));

// Answers null for a null document and for one without a window.
HOST_OPERATION(gHavrViewHFT, 358, documentShowing, HVDoc(PDDoc document));
// True from the moment when the document begins to close, and for ever after.
HOST_OPERATION(gHavrViewHFT, 361, documentIsDead, bool(HVDoc document));

// Preferences by section and key; an entry of another kind counts as missing. The setters are in HavrViewUserInterface.
HOST_OPERATION(gHavrViewHFT, 362, booleanPreference, bool(const char* section, const char* key, bool fallback));
HOST_OPERATION(gHavrViewHFT, 363, integerPreference, int32_t(const char* section, const char* key, int32_t fallback));
// Answers a string on the host heap, or null.
HOST_OPERATION(gHavrViewHFT, 366, stringPreference, char*(const char* section, const char* key));
// Answers the number of the pressed button (Yes 1, No 2, a single OK 1); 0 when the alert was closed without one.
HOST_OPERATION(gHavrViewHFT, 370, showAlert, int32_t(HVAlert* alert));

// Keeps what a person answered to an alert that is not to come again; 0 for no answer yet.
HOST_OPERATION(gHavrViewHFT, 371, storeAlertAnswer, void(const char* key, int32_t value));
HOST_OPERATION(gHavrViewHFT, 372, alertAnswer, int32_t(const char* key));
HOST_OPERATION(gHavrViewHFT, 373, setDontShowAgain, void(const char* key, int32_t flag));
HOST_OPERATION(gHavrViewHFT, 374, dontShowAgain, bool(const char* key));
HOST_OPERATION(gHavrViewHFT, 383, toolbarNamed, HVToolbar(const char* name));

// All 8-bit texts for a person have this encoding.
HOST_OPERATION(gHavrViewHFT, 384, languageEncoding, HSEncoding());
HOST_OPERATION(gHavrViewHFT, 386, setWaitCursor, void(bool on));  // nests

// True when the document permits the operation. Objects and operations are those of PDModel::requestPermission.
HOST_OPERATION(gHavrViewHFT, 387, documentPermits, bool(HVDoc document, int32_t object, int32_t operation));
// The device point becomes the top left corner, as far as there is something to show.
HOST_OPERATION(gHavrViewHFT, 394, scrollToPoint, void(HVPageView pageView, int32_t x, int32_t y));
// The host calls this after the pages and all that lies on them were drawn.
using DrawingProcedure = void(HVPageView pageView, const HVRect* updateRectangle, void* clientData);
HOST_OPERATION(gHavrViewHFT, 397, registerDrawingProcedure, void(DrawingProcedure* procedure, void* clientData));
// Every opening of a file goes through this entry, which plug-ins replace. Null or a raise on failure.
HOST_OPERATION(gHavrViewHFT, 398, openFileWithParameters,
               HVDoc(HSPath path, HSFileSystem fileSystem, HSText temporaryTitle, const HVOpenParameters* parameters));

// --- Drawing on a page view ----------------------------------------------------------------------

HOST_OPERATION(gHavrViewHFT, 406, visibleArea, void(HVPageView pageView, HVRect* rectangle));
// A null rectangle means the whole page view. Nothing is drawn by this call itself.
HOST_OPERATION(gHavrViewHFT, 408, invalidate, void(HVPageView pageView, const HVRect* rectangle));
// Inverting twice restores the picture, even when the view was repainted in between.
HOST_OPERATION(gHavrViewHFT, 409, invertRect, void(HVPageView pageView, const HVRect* rectangle));
// Without dashes the line is solid.
HOST_OPERATION(gHavrViewHFT, 410, drawDashedRect,
               void(HVPageView pageView, const HVRect* rectangle, int32_t lineWidth, const HSFixed* dashes,
                    int32_t dashCount));
HOST_OPERATION(gHavrViewHFT, 411, fillRect, void(HVPageView pageView, const HVRect* rectangle));
// This may raise, as it does for a stale page view.
HOST_OPERATION(gHavrViewHFT, 412, annotationToDevice, void(HVPageView pageView, PDAnnot annotation, HVRect* rectangle));
HOST_OPERATION(gHavrViewHFT, 413, rectToDevice,
               void(HVPageView pageView, const HSFixedRect* rectangle, HVRect* deviceRectangle));
HOST_OPERATION(gHavrViewHFT, 414, rectToPage,
               void(HVPageView pageView, const HVRect* deviceRectangle, HSFixedRect* rectangle));
HOST_OPERATION(gHavrViewHFT, 423, pointerPosition, void(HVPageView pageView, int32_t* x, int32_t* y));
HOST_OPERATION(gHavrViewHFT, 428, pointToPage, void(HVPageView pageView, int32_t x, int32_t y, HSFixedPoint* point));
// When this returns, the chosen item has run. Null when none was chosen.
HOST_OPERATION(gHavrViewHFT, 431, popMenuUp, HVMenuItem(HVPageView pageView, HVMenu menu, int32_t x, int32_t y));
HOST_OPERATION(gHavrViewHFT, 438, invertOutline, void(HVPageView pageView, const HVRect* rectangle));
HOST_OPERATION(gHavrViewHFT, 439, pointToDevice,
               void(HVPageView pageView, const HSFixedPoint* point, int32_t* x, int32_t* y));
HOST_OPERATION(gHavrViewHFT, 442, registerAnnotationHandler, void(HVAnnotHandler* handler));
HOST_OPERATION(gHavrViewHFT, 443, registerTool, void(HVTool* tool));

HOST_OPERATION(gHavrViewHFT, 480, newMenuItemWithText,
               HVMenuItem(HSText title, const char* name, HVMenu submenu, char shortcut, uint16_t modifiers,
                          HVIconBundle icon, HSExtension owner));

// --- File dialogs --------------------------------------------------------------------------------

// Answers false when cancelled. The caller releases each path and frees the array (host heap).
HOST_OPERATION(gHavrViewHFT, 489, openFileDialog, bool(const HVFileDialog* dialog, int32_t* count, HSPath** paths));
// Asks before overwriting. The caller releases the path.
HOST_OPERATION(gHavrViewHFT, 490, saveFileDialog,
               bool(const HVFileDialog* dialog, HSFileSystem* fileSystem, HSPath* path));

// Moves the point to the nearest point of the page grid; without a grid it stays.
HOST_OPERATION(gHavrViewHFT, 513, snapToGrid, void(HVPageView pageView, HSFixedPoint* point, int8_t direction));
HOST_OPERATION(gHavrViewHFT, 516, setButtonLabel, void(HVToolButton button, HSText label, int16_t priority));
// Flavour 0: one PNG an image. 1: one stream with up to three PNGs behind one another (normal,
// disabled, hot). Null when nothing can be decoded.
HOST_OPERATION(gHavrViewHFT, 520, newIconBundle,
               HVIconBundle(int32_t flavour, const HVIconImage* images, int32_t count));
HOST_OPERATION(gHavrViewHFT, 530, setMenuItemVisible,
               void(HVMenuItem item, ConditionProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 532, setButtonVisible,
               void(HVToolButton button, ConditionProcedure* procedure, void* clientData));
// The host calls this each time when the context menu of that name is about to open.
using ContextMenuProcedure = void(HSAtom menuName, HVMenu menu, void* clientData);
HOST_OPERATION(gHavrViewHFT, 536, registerContextMenuProcedure,
               void(HSAtom menuName, ContextMenuProcedure* procedure, void* clientData));
// Gives the number of pixels for one point of the page.
HOST_OPERATION(gHavrViewHFT, 537, scaleFactors, void(HVPageView pageView, float* horizontal, float* vertical));
HOST_OPERATION(gHavrViewHFT, 538, toolOfDocument, HVTool*(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 539, setToolOfDocument, void(HVDoc document, HVTool* tool, bool persistent));
HOST_OPERATION(gHavrViewHFT, 545, unregisterDrawingProcedure, void(DrawingProcedure* procedure, void* clientData));
// Calls the procedure once, when the start is over. The delay is in 1/60 s.
HOST_OPERATION(gHavrViewHFT, 549, callAfterStart, void(IdleProcedure* procedure, void* clientData, int32_t delay));
HOST_OPERATION(gHavrViewHFT, 550, isDeletionKey, bool(uint16_t key, uint16_t flags));
// Answers whether Escape has been pressed. Mode 0 only asks; mode 1 also forgets it.
HOST_OPERATION(gHavrViewHFT, 556, cancelRequested, bool(int32_t mode));
// Writes date and time as people here do; the date alone when hour, minute and second are -1.
HOST_OPERATION(gHavrViewHFT, 562, writeDateText, void(const HSTimeRec* time, HSText text));

// --- More about documents ------------------------------------------------------------------------

HOST_OPERATION(gHavrViewHFT, 1000, documentCount, int32_t());
HOST_OPERATION(gHavrViewHFT, 1001, documentAt, HVDoc(int32_t index));
// True when the document is fully open and not closing. Takes stale handles.
HOST_OPERATION(gHavrViewHFT, 1002, documentIsLive, bool(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1004, documentTitle, void(HVDoc document, HSText title));
HOST_OPERATION(gHavrViewHFT, 1005, documentOfFile, HVDoc(HSFileSystem fileSystem, HSPath path));
HOST_OPERATION(gHavrViewHFT, 1010, bringDocumentToFront, void(HVDoc document));
// Between enterDocumentContext and leaveDocumentContext the document is the active one.
HOST_OPERATION(gHavrViewHFT, 1012, enterDocumentContext, void(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1013, leaveDocumentContext, void(HVDoc document));
// The host asks this before a document closes. True: `closes` (true at first) decides. False: no opinion.
using CanCloseProcedure = bool(HVDoc document, int32_t closeType, bool* closes, void* clientData);
HOST_OPERATION(gHavrViewHFT, 1014, registerCanClose, void(CanCloseProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 1020, openFile, HVDoc(HSFileSystem fileSystem, HSPath path, HSText temporaryTitle));
// The window has a reference of its own. Null on failure.
HOST_OPERATION(gHavrViewHFT, 1021, openDocument, HVDoc(PDDoc document));
// This takes over the caller's reference.
HOST_OPERATION(gHavrViewHFT, 1022, openDocumentWithParameters,
               HVDoc(PDDoc document, HSText title, const HVOpenParameters* parameters));
// Plug-ins replace these three; everybody, the host's own menu too, saves through them. They answer false when
// cancelled.
HOST_OPERATION(gHavrViewHFT, 1023, saveDocument, bool(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1024, saveDocumentAs, bool(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1025, saveDocumentWithParameters, bool(HVDoc document, PDSaveParameters* parameters));
// The viewer's own way to ask a person for a document's password; see PDModel::openDocument.
using AuthenticateProcedure = bool(PDDoc document);
HOST_OPERATION(gHavrViewHFT, 1026, authenticationProcedure, AuthenticateProcedure*());
HOST_OPERATION(gHavrViewHFT, 1028, saveDocumentIncrementally, void(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1040, pageViewCount, int32_t(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1041, pageViewAt, HVPageView(HVDoc document, int32_t index));
// Handles the key as if it had been typed on the page. Escape (0x1B) ends an edit there before this returns.
HOST_OPERATION(gHavrViewHFT, 1042, sendKeyDown,
               void(HVPageView pageView, int32_t key, int32_t modifiers, int32_t last));
HOST_OPERATION(gHavrViewHFT, 1043, setFocusAnnotation, void(HVPageView pageView, PDAnnot annotation, int32_t flag));
// This ends an edit.
HOST_OPERATION(gHavrViewHFT, 1044, clearFocusAnnotation, void(HVPageView pageView));
// Scrolls as little as it takes to show the rectangle of that page.
HOST_OPERATION(gHavrViewHFT, 1048, scrollToRect, void(HVPageView pageView, PDPage page, const HSFixedRect* rectangle));

HOST_OPERATION(gHavrViewHFT, 1062, registerNotificationWithPriority,
               void(int32_t number, int32_t priority, HSExtension owner, HostProcedure listener, void* clientData));

// --- More about menus and toolbars ---------------------------------------------------------------

HOST_OPERATION(gHavrViewHFT, 1100, menuBar, HVMenuBar());
// Answers a new reference, or null.
HOST_OPERATION(gHavrViewHFT, 1101, menuNamed, HVMenu(HVMenuBar menuBar, const char* name));
HOST_OPERATION(gHavrViewHFT, 1102, addMenu, void(HVMenuBar menuBar, HVMenu menu, int32_t index));
HOST_OPERATION(gHavrViewHFT, 1103, menuIndex, int32_t(HVMenuBar menuBar, HVMenu menu));
// The host calls this before it shows the menu. The procedure may refill the menu, and replace itself.
using MenuProcedure = void(HVMenu menu, void* clientData);
HOST_OPERATION(gHavrViewHFT, 1104, setMenuWillShow, void(HVMenu menu, MenuProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewHFT, 1110, copyMenuItem, HVMenuItem(HVMenuItem item));
HOST_OPERATION(gHavrViewHFT, 1111, removeMenuItem, void(HVMenuItem item));
HOST_OPERATION(gHavrViewHFT, 1112, menuItemSubmenu, HVMenu(HVMenuItem item));
HOST_OPERATION(gHavrViewHFT, 1113, menuItemTitle, void(HVMenuItem item, HSText title));
HOST_OPERATION(gHavrViewHFT, 1114, setMenuItemTitle, void(HVMenuItem item, HSText title));
HOST_OPERATION(gHavrViewHFT, 1116, executeMenuItem, void(HVMenuItem item));
HOST_OPERATION(gHavrViewHFT, 1117, menuItemIsEnabled, bool(HVMenuItem item));
HOST_OPERATION(gHavrViewHFT, 1130, updateToolbar, void(HVToolbar toolbar));
HOST_OPERATION(gHavrViewHFT, 1131, finishToolbar, void(HVToolbar toolbar));
HOST_OPERATION(gHavrViewHFT, 1132, removeButton, void(HVToolButton button));
// A null document means all documents.
HOST_OPERATION(gHavrViewHFT, 1133, showToolbar, void(HVToolbar toolbar, HVDoc document, bool show));
HOST_OPERATION(gHavrViewHFT, 1134, toolbarIsShown, bool(HVToolbar toolbar, HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1140, setButtonMenu, void(HVToolButton button, HVMenu menu));

HOST_OPERATION(gHavrViewHFT, 1240, showKindAlert, int32_t(int32_t icon, int32_t kind, const char* message, bool beep));
// Tells the user which files for Chinese, Japanese or Korean text are missing: 0x50 to 0x53 (see PDSysFont.h).
HOST_OPERATION(gHavrViewHFT, 1241, reportMissingResource, void(PDDoc document, int32_t code, const char* text));
HOST_OPERATION(gHavrViewHFT, 1244, setClipboardText, void(HSText text));
HOST_OPERATION(gHavrViewHFT, 1246, showErrorAlert, void(HVDoc document, int32_t code));

HOST_OPERATION(gHavrViewHFT, 1260, atomPreference, HSAtom(const char* section, const char* key, HSAtom fallback));
// Answers a new cabinet, or null.
HOST_OPERATION(gHavrViewHFT, 1261, cabinetPreference, HSCabinet(const char* section, const char* key));
// Strings and colours stay the host's, until that preference changes. The host copies what it is given.
HOST_OPERATION(gHavrViewHFT, 1262, preferenceByNumber, HVPreference(int32_t number));
HOST_OPERATION(gHavrViewHFT, 1263, setPreferenceByNumber, void(int32_t number, HVPreference value));
HOST_OPERATION(gHavrViewHFT, 1264, preferenceIsStored, bool(const char* section, const char* key));
HOST_OPERATION(gHavrViewHFT, 1265, realPreference, double(const char* section, const char* key, double fallback));
// Answers a new text, or null.
HOST_OPERATION(gHavrViewHFT, 1266, textPreference, HSText(const char* section, const char* key));

// Gives what is known of the person in front of the screen.
HOST_OPERATION(gHavrViewHFT, 1270, identityText, void(HVIdentityField field, HSText text));
HOST_OPERATION(gHavrViewHFT, 1271, setIdentityText, void(HVIdentityField field, HSText text));
// Gives what an Accept-Language header needs; false when there is none to send.
HOST_OPERATION(gHavrViewHFT, 1275, acceptedLanguage, bool(HVAcceptedLanguage* language));
HOST_OPERATION(gHavrViewHFT, 1276, productName, void(HSText text));

// Everything between begin and end is one entry of the Edit menu. Groups nest; the outermost title
// that is not empty wins, with empty ones the step's own. The titles stay the caller's.
HOST_OPERATION(gHavrViewHFT, 1320, beginUndoGroup, void(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1321, endUndoGroup, void(HVDoc document, HSText undoTitle, HSText redoTitle));
// Hands the data over to the history, which gives them back through the handler's release. Null
// when the document has no history or is undoing: the data were released then.
HOST_OPERATION(gHavrViewHFT, 1322, addUndoStep, HVUndoStep(HVDoc document, const HVUndoHandler* handler, void* data));
HOST_OPERATION(gHavrViewHFT, 1323, undoStepData, void*(HVUndoStep step));
HOST_OPERATION(gHavrViewHFT, 1324, undoStepDocument, HVDoc(HVUndoStep step));
// True from the call of the handler's begin to that of its end.
HOST_OPERATION(gHavrViewHFT, 1325, isUndoing, bool(HVDoc document));
// These enclose an undo group. Flag 0: the changes can be undone; 1: they leave no record.
HOST_OPERATION(gHavrViewHFT, 1330, beginGroupedChange, void(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1331, endGroupedChange, void(HVDoc document, int32_t flag));
// These enclose a run of changes that can be taken back at once, without a trace in the menu.
HOST_OPERATION(gHavrViewHFT, 1335, beginUndoRun, void(PDDoc document));
// Flag 1 keeps the changes; 0 is followed by undoRun.
HOST_OPERATION(gHavrViewHFT, 1336, endUndoRun, void(PDDoc document, int32_t flag));
HOST_OPERATION(gHavrViewHFT, 1337, undoRun, void(PDDoc document));
HOST_OPERATION(gHavrViewHFT, 1338, clearUndo, void(PDDoc document));

}  // namespace HavrView
