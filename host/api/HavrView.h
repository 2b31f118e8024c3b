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
inline constexpr HostOperation<&gHavrViewHFT, 4,
                               int32_t(int32_t icon, const char* message, const char* button1, const char* button2,
                                       const char* button3, bool beep)>
    showButtonAlert{"showButtonAlert"};
inline constexpr HostOperation<&gHavrViewHFT, 5, void(const char* message)> showApplicationAlert{
    "showApplicationAlert"};

// Answers three capitals, such as "ENU", "JPN", "KOR", "CHS" or "CHT".
inline constexpr HostOperation<&gHavrViewHFT, 8, const char*()> languageCode{"languageCode"};

// Answers true when the user asked to stop the long operation.
using CancelProcedure = bool(void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 10, CancelProcedure*(void** clientData)> cancelProcedure{
    "cancelProcedure"};

// --- Documents -----------------------------------------------------------------------------------

// Answers the front document; null when none is open.
inline constexpr HostOperation<&gHavrViewHFT, 12, HVDoc()> activeDocument{"activeDocument"};
using DocumentVisitor = bool(HVDoc document, void* clientData);  // false ends the walk
inline constexpr HostOperation<&gHavrViewHFT, 14, void(DocumentVisitor* visit, void* clientData)> enumerateDocuments{
    "enumerateDocuments"};

// --- The active tool -----------------------------------------------------------------------------

inline constexpr HostOperation<&gHavrViewHFT, 18, HVTool*()> activeTool{"activeTool"};
inline constexpr HostOperation<&gHavrViewHFT, 19, HVTool*()> previousTool{"previousTool"};
inline constexpr HostOperation<&gHavrViewHFT, 20, HVTool*()> defaultTool{"defaultTool"};
inline constexpr HostOperation<&gHavrViewHFT, 21, void(HVTool* tool, bool persistent)> setActiveTool{"setActiveTool"};
// "Hand" and "Select" are the host's own.
inline constexpr HostOperation<&gHavrViewHFT, 22, HVTool*(HSAtom type)> toolOfType{"toolOfType"};

// --- Annotation handlers: 442 registers them -----------------------------------------------------

// Answers the record that was registered last for the subtype, or null.
inline constexpr HostOperation<&gHavrViewHFT, 25, HVAnnotHandler*(HSAtom subtype)> annotationHandlerOfSubtype{
    "annotationHandlerOfSubtype"};

// --- Idle procedures -----------------------------------------------------------------------------

// Calls again and again until withdrawn, at most once in `period` (1/60 s; 0: at every idle). The
// pair (procedure, clientData) is one entry. A procedure is never entered again before it returned.
using IdleProcedure = void(void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 39, void(IdleProcedure* procedure, void* clientData, int32_t period)>
    registerIdle{"registerIdle"};
// This also withdraws a deferred call of the same pair.
inline constexpr HostOperation<&gHavrViewHFT, 40, void(IdleProcedure* procedure, void* clientData)> unregisterIdle{
    "unregisterIdle"};

// Registrations of notifications. Call them through the typed entries of Notifications.h.
inline constexpr HostOperation<&gHavrViewHFT, 42,
                               void(int32_t number, HSExtension owner, HostProcedure listener, void* clientData)>
    unregisterNotification{"unregisterNotification"};

// --- One document --------------------------------------------------------------------------------

// Closes at once, without a question; unsaved changes are lost when `withoutSaving`.
inline constexpr HostOperation<&gHavrViewHFT, 47, void(HVDoc document, bool withoutSaving)> closeDocument{
    "closeDocument"};

// Answers null for a null document, and while the document opens or closes.
inline constexpr HostOperation<&gHavrViewHFT, 48, PDDoc(HVDoc document)> modelDocumentOf{"modelDocumentOf"};
inline constexpr HostOperation<&gHavrViewHFT, 49, HVPageView(HVDoc document)> pageViewOf{"pageViewOf"};
// Answers null when the document has no window. For a page view ask documentOfPageView first.
inline constexpr HostOperation<&gHavrViewHFT, 50, HVWindow(HVDoc document)> windowOf{"windowOf"};

// --- The selection -------------------------------------------------------------------------------

// Answers kNoAtom when nothing is selected.
inline constexpr HostOperation<&gHavrViewHFT, 56, HSAtom(HVDoc document)> selectionType{"selectionType"};
inline constexpr HostOperation<&gHavrViewHFT, 57, void*(HVDoc document)> selectionData{"selectionData"};
// For "Annotation" the data is a host-heap block with one PDAnnot, which is the host's once the answer is true.
inline constexpr HostOperation<&gHavrViewHFT, 58, bool(HVDoc document, HSAtom type, void* data, bool highlight)>
    setSelection{"setSelection"};
inline constexpr HostOperation<&gHavrViewHFT, 60, void(HVDoc document, bool highlight)> clearSelection{
    "clearSelection"};

// --- Menus and their items -----------------------------------------------------------------------

inline constexpr HostOperation<&gHavrViewHFT, 78, HVMenu(const char* title, const char* name, HSExtension owner)>
    newMenu{"newMenu"};
inline constexpr HostOperation<&gHavrViewHFT, 80, void(HVMenu menu)> releaseMenu{"releaseMenu"};
inline constexpr HostOperation<&gHavrViewHFT, 82, HSAtom(HVMenu menu)> menuName{"menuName"};
inline constexpr HostOperation<&gHavrViewHFT, 84, int32_t(HVMenu menu)> menuLength{"menuLength"};
// Answers a new reference; null when there is none.
inline constexpr HostOperation<&gHavrViewHFT, 85, HVMenuItem(HVMenu menu, int32_t index)> menuItemAt{"menuItemAt"};
inline constexpr HostOperation<&gHavrViewHFT, 86, int32_t(HVMenu menu, HVMenuItem item)> menuItemIndex{
    "menuItemIndex"};  // -1 when it is not in the menu
// Puts the item before the one at the index. An index beyond the end appends, a negative one puts it on top.
inline constexpr HostOperation<&gHavrViewHFT, 89, void(HVMenu menu, HVMenuItem item, int32_t index)> addMenuItem{
    "addMenuItem"};
inline constexpr int32_t kMenuEnd = 9999;
// The title "-" makes a separator; "&" stands before the access key. Modifiers: 1 Shift, 2 Control, 8 Alt.
inline constexpr HostOperation<&gHavrViewHFT, 90,
                               HVMenuItem(const char* title, const char* name, HVMenu submenu, bool flag, char shortcut,
                                          uint16_t modifiers, HVIconBundle icon, HSExtension owner)>
    newMenuItem{"newMenuItem"};
inline constexpr HostOperation<&gHavrViewHFT, 92, void(HVMenuItem item)> releaseMenuItem{"releaseMenuItem"};
inline constexpr HostOperation<&gHavrViewHFT, 94, HSAtom(HVMenuItem item)> menuItemName{"menuItemName"};
using ExecuteProcedure = void(void* clientData);
using ConditionProcedure = bool(void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 99, void(HVMenuItem item, ExecuteProcedure* procedure, void* clientData)>
    setMenuItemExecute{"setMenuItemExecute"};
inline constexpr HostOperation<&gHavrViewHFT, 100,
                               void(HVMenuItem item, ConditionProcedure* procedure, void* clientData)>
    setMenuItemEnabled{"setMenuItemEnabled"};
inline constexpr HostOperation<&gHavrViewHFT, 101,
                               void(HVMenuItem item, ConditionProcedure* procedure, void* clientData)>
    setMenuItemMarked{"setMenuItemMarked"};

// --- Page views ----------------------------------------------------------------------------------

inline constexpr HostOperation<&gHavrViewHFT, 107, HVDoc(HVPageView pageView)> documentOfPageView{"documentOfPageView"};
// The current page, without a reference for the caller; null when there is none.
inline constexpr HostOperation<&gHavrViewHFT, 109, PDPage(HVPageView pageView)> pageOfPageView{"pageOfPageView"};
inline constexpr HostOperation<&gHavrViewHFT, 110, HSFixed(HVPageView pageView)> pageViewZoom{"pageViewZoom"};
// Mode 6 is the whole screen; the others are windows.
inline constexpr HostOperation<&gHavrViewHFT, 111, int32_t(HVPageView pageView)> pageViewMode{"pageViewMode"};
// Pages count from 0; -1 for none. Conversions of points and rectangles are for this page.
inline constexpr HostOperation<&gHavrViewHFT, 112, int32_t(HVPageView pageView)> pageNumberOfPageView{
    "pageNumberOfPageView"};
// This is the colour of fillRect and drawDashedRect.
inline constexpr HostOperation<&gHavrViewHFT, 113, void(HVPageView pageView, PDColorValue* color)> drawingColor{
    "drawingColor"};
inline constexpr HostOperation<&gHavrViewHFT, 114, void(HVPageView pageView, const PDColorValue* color)>
    setDrawingColor{"setDrawingColor"};
// Between beginPageViewOperation and endPageViewOperation nothing is redrawn. The pairs nest.
inline constexpr HostOperation<&gHavrViewHFT, 115, void(HVPageView pageView)> beginPageViewOperation{
    "beginPageViewOperation"};
inline constexpr HostOperation<&gHavrViewHFT, 116, void(HVPageView pageView)> endPageViewOperation{
    "endPageViewOperation"};
inline constexpr HostOperation<&gHavrViewHFT, 117, void(HVPageView pageView, int32_t pageNumber)> goToPage{"goToPage"};
// Returns when all that was invalid has been drawn.
inline constexpr HostOperation<&gHavrViewHFT, 127, void(HVPageView pageView)> drawNow{"drawNow"};
// The context is valid until releaseDrawContext. It is never null; without a window its drawable is 0.
inline constexpr HostOperation<&gHavrViewHFT, 148, HVDrawContext(HVPageView pageView)> acquireDrawContext{
    "acquireDrawContext"};
inline constexpr HostOperation<&gHavrViewHFT, 149, void(HVPageView pageView, HVDrawContext context)> releaseDrawContext{
    "releaseDrawContext"};
// The matrix maps user space of the current page to device space.
inline constexpr HostOperation<&gHavrViewHFT, 150, void(HVPageView pageView, HSFixedMatrix* matrix)> pageToDeviceMatrix{
    "pageToDeviceMatrix"};
// Answers the same matrix without the translation: |a + b| is the scale at every page rotation.
inline constexpr HostOperation<&gHavrViewHFT, 151, void(HVPageView pageView, HSFixedMatrix* matrix)> pageScaleMatrix{
    "pageScaleMatrix"};

// --- Mouse, keys, cursors ------------------------------------------------------------------------

// Bits of this moment: 1 Shift, 2 Control, 8 Alt; never Caps Lock. Keys and clicks come with the same bits.
inline constexpr HostOperation<&gHavrViewHFT, 156, int32_t()> modifierKeys{"modifierKeys"};
// Made for loops that follow a drag: it takes in events, repaints, and rests when there is nothing to do.
inline constexpr HostOperation<&gHavrViewHFT, 157, bool()> mouseButtonHeld{"mouseButtonHeld"};
inline constexpr HostOperation<&gHavrViewHFT, 159, HVCursor(int32_t number)> standardCursor{"standardCursor"};
inline constexpr HostOperation<&gHavrViewHFT, 160, void(HVCursor cursor)> setCursor{"setCursor"};  // null: no change
inline constexpr HostOperation<&gHavrViewHFT, 161, HVCursor()> currentCursor{"currentCursor"};

// --- Toolbars and their buttons ------------------------------------------------------------------

inline constexpr HostOperation<&gHavrViewHFT, 163, HVToolButton(HVToolbar toolbar, HSAtom name)> toolbarButtonNamed{
    "toolbarButtonNamed"};
// Without a neighbour the button goes to the end.
inline constexpr HostOperation<&gHavrViewHFT, 165,
                               void(HVToolbar toolbar, HVToolButton button, bool before, HVToolButton neighbour)>
    addButton{"addButton"};
inline constexpr HostOperation<&gHavrViewHFT, 169,
                               HVToolButton(HSAtom name, HVIconBundle icon, int32_t flag, bool separator)>
    newButton{"newButton"};
inline constexpr HostOperation<&gHavrViewHFT, 170, void(HVToolButton button)> destroyButton{"destroyButton"};
// With a null procedure a click opens the button's menu. The procedure may destroy the button.
inline constexpr HostOperation<&gHavrViewHFT, 175,
                               void(HVToolButton button, ExecuteProcedure* procedure, void* clientData)>
    setButtonExecute{"setButtonExecute"};
inline constexpr HostOperation<&gHavrViewHFT, 176,
                               void(HVToolButton button, ConditionProcedure* procedure, void* clientData)>
    setButtonEnabled{"setButtonEnabled"};
inline constexpr HostOperation<&gHavrViewHFT, 177,
                               void(HVToolButton button, ConditionProcedure* procedure, void* clientData)>
    setButtonMarked{"setButtonMarked"};
inline constexpr HostOperation<&gHavrViewHFT, 180, HSAtom(HVTool* tool)> toolType{"toolType"};
inline constexpr HostOperation<&gHavrViewHFT, 181, bool(HVTool* tool)> toolIsUsable{"toolIsUsable"};
// "text (K)|k": what follows the bar is the single key that presses the button.
inline constexpr HostOperation<&gHavrViewHFT, 214, void(HVToolButton button, const char* text)> setButtonHelpText{
    "setButtonHelpText"};

// --- Pages shown ---------------------------------------------------------------------------------

inline constexpr HostOperation<&gHavrViewHFT, 219, int32_t(HVPageView pageView)> firstShownPage{"firstShownPage"};
inline constexpr HostOperation<&gHavrViewHFT, 220, int32_t(HVPageView pageView)> lastShownPage{"lastShownPage"};
// Makes a page current for conversions and drawing without scrolling; answers the one before.
inline constexpr HostOperation<&gHavrViewHFT, 222, int32_t(HVPageView pageView, int32_t pageNumber)> setConversionPage{
    "setConversionPage"};

inline constexpr HostOperation<&gHavrViewHFT, 231, void(HVToolButton button, int32_t flags)> setButtonFlags{
    "setButtonFlags"};
inline constexpr HostOperation<&gHavrViewHFT, 247, bool(HVDoc document)> isInBrowser{"isInBrowser"};
// Maps an appearance, in its own space, into the annotation's rectangle on the page view.
inline constexpr HostOperation<&gHavrViewHFT, 267,
                               void(HVPageView pageView, uint32_t annotationFlags, MoxObj appearance,
                                    const HSFixedRect* rectangle, HSFixedMatrix* matrix)>
    appearanceMatrix{"appearanceMatrix"};
// Answers a text on the host heap, freed by the caller.
inline constexpr HostOperation<&gHavrViewHFT, 270, char*(const HSTimeRec* time)> dateText{"dateText"};
inline constexpr HostOperation<&gHavrViewHFT, 276, void(HVToolButton button, HVToolbar toolbar)> setButtonFlyout{
    "setButtonFlyout"};
inline constexpr HostOperation<&gHavrViewHFT, 280, void(HVToolButton button, HVIconBundle icon)> setButtonIcon{
    "setButtonIcon"};
inline constexpr HostOperation<&gHavrViewHFT, 281, HVIconBundle(HVToolButton button)> buttonIcon{"buttonIcon"};
inline constexpr HostOperation<&gHavrViewHFT, 284, void(HVDoc document, const char* message)> showDocumentAlert{
    "showDocumentAlert"};
// The procedure gets each key before anybody else; when it answers true, nobody else gets it.
using KeyProcedure = bool(HVPageView pageView, uint16_t key, uint16_t flags, void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 294, void(KeyProcedure* procedure, void* clientData)>
    registerKeyProcedure{"registerKeyProcedure"};
inline constexpr HostOperation<&gHavrViewHFT, 295, void(KeyProcedure* procedure, void* clientData)>
    unregisterKeyProcedure{"unregisterKeyProcedure"};

// Finds a folder of the viewer. Answers 0 or an error; the caller releases the path.
inline constexpr HostOperation<
    &gHavrViewHFT, 335, int32_t(int32_t category, int32_t folder, bool create, HSFileSystem* fileSystem, HSPath* path)>
    specialFolder{"specialFolder"};
inline constexpr HostOperation<&gHavrViewHFT, 336,
                               int32_t(int32_t category, int32_t folder, const char* name, bool create,
                                       HSFileSystem* fileSystem, HSPath* path)>
    specialFile{"specialFile"};
// True for the annotation that gets the keyboard's input, such as one whose text is edited.
inline constexpr HostOperation<&gHavrViewHFT, 340, bool(HVPageView pageView, PDAnnot annotation)> annotationHasFocus{
    "annotationHasFocus"};
// Both texts are on the host heap; the extension has no ".", and is null when there is none. The known
// extensions may be null: what follows the last "." is one.
inline constexpr HostOperation<&gHavrViewHFT, 341,
                               int32_t(HSFileSystem fileSystem, HSPath path, int32_t extensionCount,
                                       const char* const* extensions, char** base, char** extension)>
    splitFileName{"splitFileName"};
// Gives the name of the identity, else the log-in name.
inline constexpr HostOperation<&gHavrViewHFT, 343, void(HSText name)> userName{"userName"};
inline constexpr HostOperation<&gHavrViewHFT, 348, HVToolbar(const char* name, const char* title)> newToolbar{
    "newToolbar"};

// Answers null for a null document and for one without a window.
inline constexpr HostOperation<&gHavrViewHFT, 358, HVDoc(PDDoc document)> documentShowing{"documentShowing"};
// True from the moment when the document begins to close, and for ever after.
inline constexpr HostOperation<&gHavrViewHFT, 361, bool(HVDoc document)> documentIsDead{"documentIsDead"};

// Preferences by section and key; an entry of another kind counts as missing. The setters are in HavrViewUserInterface.
inline constexpr HostOperation<&gHavrViewHFT, 362, bool(const char* section, const char* key, bool fallback)>
    booleanPreference{"booleanPreference"};
inline constexpr HostOperation<&gHavrViewHFT, 363, int32_t(const char* section, const char* key, int32_t fallback)>
    integerPreference{"integerPreference"};
// Answers a string on the host heap, or null.
inline constexpr HostOperation<&gHavrViewHFT, 366, char*(const char* section, const char* key)> stringPreference{
    "stringPreference"};
// Answers the number of the pressed button (Yes 1, No 2, a single OK 1); 0 when the alert was closed without one.
inline constexpr HostOperation<&gHavrViewHFT, 370, int32_t(HVAlert* alert)> showAlert{"showAlert"};

// Keeps what a person answered to an alert that is not to come again; 0 for no answer yet.
inline constexpr HostOperation<&gHavrViewHFT, 371, void(const char* key, int32_t value)> storeAlertAnswer{
    "storeAlertAnswer"};
inline constexpr HostOperation<&gHavrViewHFT, 372, int32_t(const char* key)> alertAnswer{"alertAnswer"};
inline constexpr HostOperation<&gHavrViewHFT, 373, void(const char* key, int32_t flag)> setDontShowAgain{
    "setDontShowAgain"};
inline constexpr HostOperation<&gHavrViewHFT, 374, bool(const char* key)> dontShowAgain{"dontShowAgain"};
inline constexpr HostOperation<&gHavrViewHFT, 383, HVToolbar(const char* name)> toolbarNamed{"toolbarNamed"};

// All 8-bit texts for a person have this encoding.
inline constexpr HostOperation<&gHavrViewHFT, 384, HSEncoding()> languageEncoding{"languageEncoding"};
inline constexpr HostOperation<&gHavrViewHFT, 386, void(bool on)> setWaitCursor{"setWaitCursor"};  // nests

// True when the document permits the operation. Objects and operations are those of PDModel::requestPermission.
inline constexpr HostOperation<&gHavrViewHFT, 387, bool(HVDoc document, int32_t object, int32_t operation)>
    documentPermits{"documentPermits"};
// The device point becomes the top left corner, as far as there is something to show.
inline constexpr HostOperation<&gHavrViewHFT, 394, void(HVPageView pageView, int32_t x, int32_t y)> scrollToPoint{
    "scrollToPoint"};
// The host calls this after the pages and all that lies on them were drawn.
using DrawingProcedure = void(HVPageView pageView, const HVRect* updateRectangle, void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 397, void(DrawingProcedure* procedure, void* clientData)>
    registerDrawingProcedure{"registerDrawingProcedure"};
// Every opening of a file goes through this entry, which plug-ins replace. Null or a raise on failure.
inline constexpr HostOperation<&gHavrViewHFT, 398,
                               HVDoc(HSPath path, HSFileSystem fileSystem, HSText temporaryTitle,
                                     const HVOpenParameters* parameters)>
    openFileWithParameters{"openFileWithParameters"};

// --- Drawing on a page view ----------------------------------------------------------------------

inline constexpr HostOperation<&gHavrViewHFT, 406, void(HVPageView pageView, HVRect* rectangle)> visibleArea{
    "visibleArea"};
// A null rectangle means the whole page view. Nothing is drawn by this call itself.
inline constexpr HostOperation<&gHavrViewHFT, 408, void(HVPageView pageView, const HVRect* rectangle)> invalidate{
    "invalidate"};
// Inverting twice restores the picture, even when the view was repainted in between.
inline constexpr HostOperation<&gHavrViewHFT, 409, void(HVPageView pageView, const HVRect* rectangle)> invertRect{
    "invertRect"};
// Without dashes the line is solid.
inline constexpr HostOperation<&gHavrViewHFT, 410,
                               void(HVPageView pageView, const HVRect* rectangle, int32_t lineWidth,
                                    const HSFixed* dashes, int32_t dashCount)>
    drawDashedRect{"drawDashedRect"};
inline constexpr HostOperation<&gHavrViewHFT, 411, void(HVPageView pageView, const HVRect* rectangle)> fillRect{
    "fillRect"};
// This may raise, as it does for a stale page view.
inline constexpr HostOperation<&gHavrViewHFT, 412, void(HVPageView pageView, PDAnnot annotation, HVRect* rectangle)>
    annotationToDevice{"annotationToDevice"};
inline constexpr HostOperation<&gHavrViewHFT, 413,
                               void(HVPageView pageView, const HSFixedRect* rectangle, HVRect* deviceRectangle)>
    rectToDevice{"rectToDevice"};
inline constexpr HostOperation<&gHavrViewHFT, 414,
                               void(HVPageView pageView, const HVRect* deviceRectangle, HSFixedRect* rectangle)>
    rectToPage{"rectToPage"};
inline constexpr HostOperation<&gHavrViewHFT, 423, void(HVPageView pageView, int32_t* x, int32_t* y)> pointerPosition{
    "pointerPosition"};
inline constexpr HostOperation<&gHavrViewHFT, 428, void(HVPageView pageView, int32_t x, int32_t y, HSFixedPoint* point)>
    pointToPage{"pointToPage"};
// When this returns, the chosen item has run. Null when none was chosen.
inline constexpr HostOperation<&gHavrViewHFT, 431, HVMenuItem(HVPageView pageView, HVMenu menu, int32_t x, int32_t y)>
    popMenuUp{"popMenuUp"};
inline constexpr HostOperation<&gHavrViewHFT, 438, void(HVPageView pageView, const HVRect* rectangle)> invertOutline{
    "invertOutline"};
inline constexpr HostOperation<&gHavrViewHFT, 439,
                               void(HVPageView pageView, const HSFixedPoint* point, int32_t* x, int32_t* y)>
    pointToDevice{"pointToDevice"};
inline constexpr HostOperation<&gHavrViewHFT, 442, void(HVAnnotHandler* handler)> registerAnnotationHandler{
    "registerAnnotationHandler"};
inline constexpr HostOperation<&gHavrViewHFT, 443, void(HVTool* tool)> registerTool{"registerTool"};

inline constexpr HostOperation<&gHavrViewHFT, 480,
                               HVMenuItem(HSText title, const char* name, HVMenu submenu, char shortcut,
                                          uint16_t modifiers, HVIconBundle icon, HSExtension owner)>
    newMenuItemWithText{"newMenuItemWithText"};

// --- File dialogs --------------------------------------------------------------------------------

// Answers false when cancelled. The caller releases each path and frees the array (host heap).
inline constexpr HostOperation<&gHavrViewHFT, 489, bool(const HVFileDialog* dialog, int32_t* count, HSPath** paths)>
    openFileDialog{"openFileDialog"};
// Asks before overwriting. The caller releases the path.
inline constexpr HostOperation<&gHavrViewHFT, 490,
                               bool(const HVFileDialog* dialog, HSFileSystem* fileSystem, HSPath* path)>
    saveFileDialog{"saveFileDialog"};

// Moves the point to the nearest point of the page grid; without a grid it stays.
inline constexpr HostOperation<&gHavrViewHFT, 513, void(HVPageView pageView, HSFixedPoint* point, int8_t direction)>
    snapToGrid{"snapToGrid"};
inline constexpr HostOperation<&gHavrViewHFT, 516, void(HVToolButton button, HSText label, int16_t priority)>
    setButtonLabel{"setButtonLabel"};
// Flavour 0: one PNG an image. 1: one stream with up to three PNGs behind one another (normal,
// disabled, hot). Null when nothing can be decoded.
inline constexpr HostOperation<&gHavrViewHFT, 520,
                               HVIconBundle(int32_t flavour, const HVIconImage* images, int32_t count)>
    newIconBundle{"newIconBundle"};
inline constexpr HostOperation<&gHavrViewHFT, 530,
                               void(HVMenuItem item, ConditionProcedure* procedure, void* clientData)>
    setMenuItemVisible{"setMenuItemVisible"};
inline constexpr HostOperation<&gHavrViewHFT, 532,
                               void(HVToolButton button, ConditionProcedure* procedure, void* clientData)>
    setButtonVisible{"setButtonVisible"};
// The host calls this each time when the context menu of that name is about to open.
using ContextMenuProcedure = void(HSAtom menuName, HVMenu menu, void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 536,
                               void(HSAtom menuName, ContextMenuProcedure* procedure, void* clientData)>
    registerContextMenuProcedure{"registerContextMenuProcedure"};
// Gives the number of pixels for one point of the page.
inline constexpr HostOperation<&gHavrViewHFT, 537, void(HVPageView pageView, float* horizontal, float* vertical)>
    scaleFactors{"scaleFactors"};
inline constexpr HostOperation<&gHavrViewHFT, 538, HVTool*(HVDoc document)> toolOfDocument{"toolOfDocument"};
inline constexpr HostOperation<&gHavrViewHFT, 539, void(HVDoc document, HVTool* tool, bool persistent)>
    setToolOfDocument{"setToolOfDocument"};
inline constexpr HostOperation<&gHavrViewHFT, 545, void(DrawingProcedure* procedure, void* clientData)>
    unregisterDrawingProcedure{"unregisterDrawingProcedure"};
// Calls the procedure once, when the start is over. The delay is in 1/60 s.
inline constexpr HostOperation<&gHavrViewHFT, 549, void(IdleProcedure* procedure, void* clientData, int32_t delay)>
    callAfterStart{"callAfterStart"};
inline constexpr HostOperation<&gHavrViewHFT, 550, bool(uint16_t key, uint16_t flags)> isDeletionKey{"isDeletionKey"};
// Answers whether Escape has been pressed. Mode 0 only asks; mode 1 also forgets it.
inline constexpr HostOperation<&gHavrViewHFT, 556, bool(int32_t mode)> cancelRequested{"cancelRequested"};
// Writes date and time as people here do; the date alone when hour, minute and second are -1.
inline constexpr HostOperation<&gHavrViewHFT, 562, void(const HSTimeRec* time, HSText text)> writeDateText{
    "writeDateText"};

// --- More about documents ------------------------------------------------------------------------

inline constexpr HostOperation<&gHavrViewHFT, 1000, int32_t()> documentCount{"documentCount"};
inline constexpr HostOperation<&gHavrViewHFT, 1001, HVDoc(int32_t index)> documentAt{"documentAt"};
// True when the document is fully open and not closing. Takes stale handles.
inline constexpr HostOperation<&gHavrViewHFT, 1002, bool(HVDoc document)> documentIsLive{"documentIsLive"};
inline constexpr HostOperation<&gHavrViewHFT, 1004, void(HVDoc document, HSText title)> documentTitle{"documentTitle"};
inline constexpr HostOperation<&gHavrViewHFT, 1005, HVDoc(HSFileSystem fileSystem, HSPath path)> documentOfFile{
    "documentOfFile"};
inline constexpr HostOperation<&gHavrViewHFT, 1010, void(HVDoc document)> bringDocumentToFront{"bringDocumentToFront"};
// Between enterDocumentContext and leaveDocumentContext the document is the active one.
inline constexpr HostOperation<&gHavrViewHFT, 1012, void(HVDoc document)> enterDocumentContext{"enterDocumentContext"};
inline constexpr HostOperation<&gHavrViewHFT, 1013, void(HVDoc document)> leaveDocumentContext{"leaveDocumentContext"};
// The host asks this before a document closes. True: `closes` (true at first) decides. False: no opinion.
using CanCloseProcedure = bool(HVDoc document, int32_t closeType, bool* closes, void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 1014, void(CanCloseProcedure* procedure, void* clientData)>
    registerCanClose{"registerCanClose"};
inline constexpr HostOperation<&gHavrViewHFT, 1020, HVDoc(HSFileSystem fileSystem, HSPath path, HSText temporaryTitle)>
    openFile{"openFile"};
// The window has a reference of its own. Null on failure.
inline constexpr HostOperation<&gHavrViewHFT, 1021, HVDoc(PDDoc document)> openDocument{"openDocument"};
// This takes over the caller's reference.
inline constexpr HostOperation<&gHavrViewHFT, 1022,
                               HVDoc(PDDoc document, HSText title, const HVOpenParameters* parameters)>
    openDocumentWithParameters{"openDocumentWithParameters"};
// Plug-ins replace these three; everybody, the host's own menu too, saves through them. They answer false when
// cancelled.
inline constexpr HostOperation<&gHavrViewHFT, 1023, bool(HVDoc document)> saveDocument{"saveDocument"};
inline constexpr HostOperation<&gHavrViewHFT, 1024, bool(HVDoc document)> saveDocumentAs{"saveDocumentAs"};
inline constexpr HostOperation<&gHavrViewHFT, 1025, bool(HVDoc document, PDSaveParameters* parameters)>
    saveDocumentWithParameters{"saveDocumentWithParameters"};
// The viewer's own way to ask a person for a document's password; see PDModel::openDocument.
using AuthenticateProcedure = bool(PDDoc document);
inline constexpr HostOperation<&gHavrViewHFT, 1026, AuthenticateProcedure*()> authenticationProcedure{
    "authenticationProcedure"};
inline constexpr HostOperation<&gHavrViewHFT, 1028, void(HVDoc document)> saveDocumentIncrementally{
    "saveDocumentIncrementally"};
inline constexpr HostOperation<&gHavrViewHFT, 1040, int32_t(HVDoc document)> pageViewCount{"pageViewCount"};
inline constexpr HostOperation<&gHavrViewHFT, 1041, HVPageView(HVDoc document, int32_t index)> pageViewAt{"pageViewAt"};
// Handles the key as if it had been typed on the page. Escape (0x1B) ends an edit there before this returns.
inline constexpr HostOperation<&gHavrViewHFT, 1042,
                               void(HVPageView pageView, int32_t key, int32_t modifiers, int32_t last)>
    sendKeyDown{"sendKeyDown"};
inline constexpr HostOperation<&gHavrViewHFT, 1043, void(HVPageView pageView, PDAnnot annotation, int32_t flag)>
    setFocusAnnotation{"setFocusAnnotation"};
// This ends an edit.
inline constexpr HostOperation<&gHavrViewHFT, 1044, void(HVPageView pageView)> clearFocusAnnotation{
    "clearFocusAnnotation"};
// Scrolls as little as it takes to show the rectangle of that page.
inline constexpr HostOperation<&gHavrViewHFT, 1048,
                               void(HVPageView pageView, PDPage page, const HSFixedRect* rectangle)>
    scrollToRect{"scrollToRect"};

inline constexpr HostOperation<&gHavrViewHFT, 1062,
                               void(int32_t number, int32_t priority, HSExtension owner, HostProcedure listener,
                                    void* clientData)>
    registerNotificationWithPriority{"registerNotificationWithPriority"};

// --- More about menus and toolbars ---------------------------------------------------------------

inline constexpr HostOperation<&gHavrViewHFT, 1100, HVMenuBar()> menuBar{"menuBar"};
// Answers a new reference, or null.
inline constexpr HostOperation<&gHavrViewHFT, 1101, HVMenu(HVMenuBar menuBar, const char* name)> menuNamed{"menuNamed"};
inline constexpr HostOperation<&gHavrViewHFT, 1102, void(HVMenuBar menuBar, HVMenu menu, int32_t index)> addMenu{
    "addMenu"};
inline constexpr HostOperation<&gHavrViewHFT, 1103, int32_t(HVMenuBar menuBar, HVMenu menu)> menuIndex{"menuIndex"};
// The host calls this before it shows the menu. The procedure may refill the menu, and replace itself.
using MenuProcedure = void(HVMenu menu, void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 1104, void(HVMenu menu, MenuProcedure* procedure, void* clientData)>
    setMenuWillShow{"setMenuWillShow"};
inline constexpr HostOperation<&gHavrViewHFT, 1110, HVMenuItem(HVMenuItem item)> copyMenuItem{"copyMenuItem"};
inline constexpr HostOperation<&gHavrViewHFT, 1111, void(HVMenuItem item)> removeMenuItem{"removeMenuItem"};
inline constexpr HostOperation<&gHavrViewHFT, 1112, HVMenu(HVMenuItem item)> menuItemSubmenu{"menuItemSubmenu"};
inline constexpr HostOperation<&gHavrViewHFT, 1113, void(HVMenuItem item, HSText title)> menuItemTitle{"menuItemTitle"};
inline constexpr HostOperation<&gHavrViewHFT, 1114, void(HVMenuItem item, HSText title)> setMenuItemTitle{
    "setMenuItemTitle"};
inline constexpr HostOperation<&gHavrViewHFT, 1116, void(HVMenuItem item)> executeMenuItem{"executeMenuItem"};
inline constexpr HostOperation<&gHavrViewHFT, 1117, bool(HVMenuItem item)> menuItemIsEnabled{"menuItemIsEnabled"};
inline constexpr HostOperation<&gHavrViewHFT, 1130, void(HVToolbar toolbar)> updateToolbar{"updateToolbar"};
inline constexpr HostOperation<&gHavrViewHFT, 1131, void(HVToolbar toolbar)> finishToolbar{"finishToolbar"};
inline constexpr HostOperation<&gHavrViewHFT, 1132, void(HVToolButton button)> removeButton{"removeButton"};
// A null document means all documents.
inline constexpr HostOperation<&gHavrViewHFT, 1133, void(HVToolbar toolbar, HVDoc document, bool show)> showToolbar{
    "showToolbar"};
inline constexpr HostOperation<&gHavrViewHFT, 1134, bool(HVToolbar toolbar, HVDoc document)> toolbarIsShown{
    "toolbarIsShown"};
inline constexpr HostOperation<&gHavrViewHFT, 1140, void(HVToolButton button, HVMenu menu)> setButtonMenu{
    "setButtonMenu"};

inline constexpr HostOperation<&gHavrViewHFT, 1240, int32_t(int32_t icon, int32_t kind, const char* message, bool beep)>
    showKindAlert{"showKindAlert"};
// Tells the user which files for Chinese, Japanese or Korean text are missing: 0x50 to 0x53 (see PDSysFont.h).
inline constexpr HostOperation<&gHavrViewHFT, 1241, void(PDDoc document, int32_t code, const char* text)>
    reportMissingResource{"reportMissingResource"};
inline constexpr HostOperation<&gHavrViewHFT, 1244, void(HSText text)> setClipboardText{"setClipboardText"};
inline constexpr HostOperation<&gHavrViewHFT, 1246, void(HVDoc document, int32_t code)> showErrorAlert{
    "showErrorAlert"};

inline constexpr HostOperation<&gHavrViewHFT, 1260, HSAtom(const char* section, const char* key, HSAtom fallback)>
    atomPreference{"atomPreference"};
// Answers a new cabinet, or null.
inline constexpr HostOperation<&gHavrViewHFT, 1261, HSCabinet(const char* section, const char* key)> cabinetPreference{
    "cabinetPreference"};
// Strings and colours stay the host's, until that preference changes. The host copies what it is given.
inline constexpr HostOperation<&gHavrViewHFT, 1262, HVPreference(int32_t number)> preferenceByNumber{
    "preferenceByNumber"};
inline constexpr HostOperation<&gHavrViewHFT, 1263, void(int32_t number, HVPreference value)> setPreferenceByNumber{
    "setPreferenceByNumber"};
inline constexpr HostOperation<&gHavrViewHFT, 1264, bool(const char* section, const char* key)> preferenceIsStored{
    "preferenceIsStored"};
inline constexpr HostOperation<&gHavrViewHFT, 1265, double(const char* section, const char* key, double fallback)>
    realPreference{"realPreference"};
// Answers a new text, or null.
inline constexpr HostOperation<&gHavrViewHFT, 1266, HSText(const char* section, const char* key)> textPreference{
    "textPreference"};

// Gives what is known of the person in front of the screen.
inline constexpr HostOperation<&gHavrViewHFT, 1270, void(HVIdentityField field, HSText text)> identityText{
    "identityText"};
inline constexpr HostOperation<&gHavrViewHFT, 1271, void(HVIdentityField field, HSText text)> setIdentityText{
    "setIdentityText"};
// Gives what an Accept-Language header needs; false when there is none to send.
inline constexpr HostOperation<&gHavrViewHFT, 1275, bool(HVAcceptedLanguage* language)> acceptedLanguage{
    "acceptedLanguage"};
inline constexpr HostOperation<&gHavrViewHFT, 1276, void(HSText text)> productName{"productName"};

// Everything between begin and end is one entry of the Edit menu. Groups nest; the outermost title
// that is not empty wins, with empty ones the step's own. The titles stay the caller's.
inline constexpr HostOperation<&gHavrViewHFT, 1320, void(HVDoc document)> beginUndoGroup{"beginUndoGroup"};
inline constexpr HostOperation<&gHavrViewHFT, 1321, void(HVDoc document, HSText undoTitle, HSText redoTitle)>
    endUndoGroup{"endUndoGroup"};
// Hands the data over to the history, which gives them back through the handler's release. Null
// when the document has no history or is undoing: the data were released then.
inline constexpr HostOperation<&gHavrViewHFT, 1322,
                               HVUndoStep(HVDoc document, const HVUndoHandler* handler, void* data)>
    addUndoStep{"addUndoStep"};
inline constexpr HostOperation<&gHavrViewHFT, 1323, void*(HVUndoStep step)> undoStepData{"undoStepData"};
inline constexpr HostOperation<&gHavrViewHFT, 1324, HVDoc(HVUndoStep step)> undoStepDocument{"undoStepDocument"};
// True from the call of the handler's begin to that of its end.
inline constexpr HostOperation<&gHavrViewHFT, 1325, bool(HVDoc document)> isUndoing{"isUndoing"};
// These enclose an undo group. Flag 0: the changes can be undone; 1: they leave no record.
inline constexpr HostOperation<&gHavrViewHFT, 1330, void(HVDoc document)> beginGroupedChange{"beginGroupedChange"};
inline constexpr HostOperation<&gHavrViewHFT, 1331, void(HVDoc document, int32_t flag)> endGroupedChange{
    "endGroupedChange"};
// These enclose a run of changes that can be taken back at once, without a trace in the menu.
inline constexpr HostOperation<&gHavrViewHFT, 1335, void(PDDoc document)> beginUndoRun{"beginUndoRun"};
// Flag 1 keeps the changes; 0 is followed by undoRun.
inline constexpr HostOperation<&gHavrViewHFT, 1336, void(PDDoc document, int32_t flag)> endUndoRun{"endUndoRun"};
inline constexpr HostOperation<&gHavrViewHFT, 1337, void(PDDoc document)> undoRun{"undoRun"};
inline constexpr HostOperation<&gHavrViewHFT, 1338, void(PDDoc document)> clearUndo{"clearUndo"};

}  // namespace HavrView
