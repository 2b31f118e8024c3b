// Table "PDModel": PDF documents, pages, annotations, fonts in documents.
//
// Texts are UTF-8 and rectangles in user space unless a line says otherwise. Operations raise for
// a stale document or page; questions about an annotation answer for any value and never raise.
// Looking never changes a document.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"
#include "host/api/ProgressMonitor.h"

struct _GdkDrawable;

inline HFT gPDModelHFT = nullptr;

// --- Records of documents ------------------------------------------------------------------------

enum PDDocFlags : uint32_t {
  kDocNeedsSave = 0x01,  // set by every change of an object
  kDocNeedsFullSave = 0x02,
  kDocTemporary = 0x08,  // its file is deleted when it closes
  kDocRedacted = 0x400000,
};

enum PDSaveFlags : uint32_t {
  kSaveFull = 0x01,
  kSaveCopy = 0x02,  // the open document stays tied to its old file
  kSaveLinearized = 0x04,
  kSaveCollectGarbage = 0x20,
};

struct PDSaveParameters {
  uint32_t size = sizeof(PDSaveParameters);
  uint32_t flags = 0;        // PDSaveFlags
  HSPath newPath = nullptr;  // null: the document's own file
  HSFileSystem fileSystem = nullptr;
  const HSProgressMonitor* monitor = nullptr;
  void* monitorData = nullptr;
};

enum PDTokenKind : int32_t {
  kTokenEnd = 0,
  kTokenWord = 1,  // a name with its "/", an operator, "[", "]", "<<", ">>", "true", "false", "null"
  kTokenInteger = 2,
  kTokenReal = 3,
  kTokenString = 4,
  kTokenBoolean = 5,  // known to callers, but this tokenizer gives words instead
};

struct PDToken {
  PDTokenKind kind = kTokenEnd;
  int32_t number = 0;  // of an integer; of a real as HSFixed
  int32_t length = 0;  // of the text, without the zero behind it
  char text[257] = "";
};

using PDNameTree = HostHandle<struct PDNameTreeTag>;  // a tree of the document's name dictionary

using PDFileSpec = HostHandle<struct PDFileSpecTag>;  // a file that a PDF object names; see CoreTool::fileOfFilespec

// Which entry of a document's embedded files is meant: the key of its name tree.
struct PDEmbeddedRequest {
  uint32_t size = sizeof(PDEmbeddedRequest);
  const char* name = nullptr;
  int32_t length = 0;
  int32_t reserved[2] = {-1, -1};
};

// --- Records of annotations ----------------------------------------------------------------------

enum PDAnnotFlags : uint32_t {  // /F
  kAnnotInvisible = 0x01,
  kAnnotHidden = 0x02,
  kAnnotPrint = 0x04,
  kAnnotNoZoom = 0x08,
  kAnnotNoRotate = 0x10,
  kAnnotNoView = 0x20,
  kAnnotReadOnly = 0x40,
  kAnnotLocked = 0x80,
  kAnnotToggleNoView = 0x100,
  kAnnotLockedContents = 0x200,
};

// The facts that a model-side handler tells of one annotation. The host gives them back through the handler's
// deleteInfo.
struct PDAnnotInfo {
  uint32_t size = sizeof(PDAnnotInfo);
  uint32_t flags = 0;            // kAnnotInfoCanFlatten and whatever else the handler says
  const char* author = nullptr;  // the texts may be null
  const char* contents = nullptr;
  const char* date = nullptr;  // "D:20260314..."
  HSFixed layer = 0;           // negative: not drawn with the page
};
inline constexpr uint32_t kAnnotInfoCanFlatten = 0x10;  // prints and can be flattened

// A handler decides what happens to annotations of one subtype outside any page view. The host keeps the address of
// the record and passes it first in each call. Any procedure but getType may be null.
struct PDAnnotHandler {
  uint32_t size = sizeof(PDAnnotHandler);
  void* owner = nullptr;
  HSAtom (*getType)(PDAnnotHandler* self) = nullptr;
  PDAnnotInfo* (*getInfo)(PDAnnotHandler* self, PDAnnot annotation, PDPage page) = nullptr;
  void (*deleteInfo)(PDAnnotHandler* self, PDAnnotInfo* info) = nullptr;
  bool (*willExport)(PDAnnotHandler* self, PDAnnot source, PDAnnot copy) = nullptr;  // false: left out
  bool (*willImport)(PDAnnotHandler* self, PDDoc document, PDPage page, PDAnnot annotation) = nullptr;
  bool (*willPrint)(PDAnnotHandler* self, PDAnnot annotation) = nullptr;
  uint32_t (*getInfoFlags)(PDAnnotHandler* self, PDAnnot annotation) = nullptr;
  bool (*canCopy)(PDAnnotHandler* self, PDPage page, PDAnnot annotation) = nullptr;
  void* (*copy)(PDAnnotHandler* self, PDPage page, PDAnnot annotation) = nullptr;
  bool (*canPaste)(PDAnnotHandler* self, PDPage page, const HSFixedPoint* point, void* data) = nullptr;
  PDAnnot (*paste)(PDAnnotHandler* self, PDPage page, const HSFixedPoint* point, void* data) = nullptr;
  void (*destroyData)(PDAnnotHandler* self, void* data) = nullptr;
  void* reserved = nullptr;
  void (*getHeelPoint)(PDAnnotHandler* self, PDAnnot annotation, HSFixedPoint* point) = nullptr;
  // The null object stands for the annotation's own appearance.
  MoxObj (*getPrintAppearance)(PDAnnotHandler* self, PDAnnot annotation, HSFixedRect* rect, bool flag) = nullptr;
};

// The annotations of one page, for exportAnnotations.
struct PDAnnotList {
  int32_t count = 0;
  const PDAnnot* annotations = nullptr;
};

// --- Page text, fonts, caches --------------------------------------------------------------------

struct PDTextSelectRange {
  int32_t firstWord = 0;
  int32_t lastWord = 0;
  int32_t startOffset = 0;  // characters into the first word
  int32_t endOffset = 0;    // characters into the last word, that one not included
  friend bool operator==(const PDTextSelectRange&, const PDTextSelectRange&) = default;
};

using PDTextSelect = struct PDTextSelectRec*;  // selected text; the owner frees it
using PDWordFinder = struct PDWordFinderRec*;  // one for a document
using PDWord = const struct PDWordRec*;        // valid until its page's word list is released
using PDPageCache = struct PDPageCacheRec*;
using PDPointSet = struct PDPointSetRec*;

struct PDFontMetrics {  // thousandths of the font size
  HSFixed boxLeft = 0, boxTop = 0, boxRight = 0, boxBottom = 0;
  int16_t ascent = 0, descent = 0;  // the descent is negative
  int16_t xHeight = 0, capHeight = 0;
  int16_t stemWidth = 0;  // of vertical stems
};

// Measures encoded text in one font. Widths are fractions of the font size: one em is kFixedOne.
struct PDWidth {
  struct Procedures {
    void* reserved0;
    HSFixed (*measure)(PDWidth* self, const char* bytes, int32_t length);
    void* reserved2[4];
    void (*release)(PDWidth* self);
  };
  const Procedures* procedures;
};

struct PDPageCacheEntry {
  void (*destroy)(void* clientData) = nullptr;
  void* clientData = nullptr;
};

struct PDPointData {
  HSFixed x = 0, y = 0;
  void (*destroy)(void* clientData) = nullptr;
  void* clientData = nullptr;
};

// --- Permissions -----------------------------------------------------------------------------------

enum PDPermissionObject : int32_t { kPermDocument = 1, kPermPages = 2, kPermAnnotations = 6 };
enum PDPermissionOperation : int32_t {
  kPermCreate = 2,
  kPermDelete = 3,
  kPermModify = 4,
  kPermCopy = 5,
  kPermSecurity = 9,
  kPermHighQualityPrint = 10,
  kPermAny = 15,
  kPermImport = 20,
  kPermExport = 21,  // reading contents and rich contents, too
};
inline constexpr int16_t kPermGranted = 0;
inline constexpr int16_t kPermDenied = -1;

namespace PDModel {

// The position of an annotation that goes to the end of its page's list.
inline constexpr int32_t kAtEnd = -2;

// --- Annotations: the annotation itself ---

// Takes any value: answers false for null, stale and foreign handles, and for objects that are no dictionary with a
// /Subtype. An annotation that is on no page is valid.
inline constexpr HostOperation<&gPDModelHFT, 15, bool(PDAnnot annotation)> isAnnotationValid{"isAnnotationValid"};
inline constexpr HostOperation<&gPDModelHFT, 16, HSAtom(PDAnnot annotation)> annotationSubtype{"annotationSubtype"};
// Answers a normalised rectangle, which is empty when the annotation has no proper /Rect.
inline constexpr HostOperation<&gPDModelHFT, 17, void(PDAnnot annotation, HSFixedRect* rect)> annotationRect{
    "annotationRect"};
// The host announces this as a change of Rect.
inline constexpr HostOperation<&gPDModelHFT, 18, void(PDAnnot annotation, const HSFixedRect* rect)> setAnnotationRect{
    "setAnnotationRect"};
inline constexpr HostOperation<&gPDModelHFT, 19, bool(PDAnnot a, PDAnnot b)> isSameAnnotation{"isSameAnnotation"};
// The same dictionary always gives the same annotation handle, and back.
inline constexpr HostOperation<&gPDModelHFT, 26, MoxObj(PDAnnot annotation)> annotationObject{"annotationObject"};
inline constexpr HostOperation<&gPDModelHFT, 27, PDAnnot(MoxObj dictionary)> annotationFromObject{
    "annotationFromObject"};
inline constexpr HostOperation<&gPDModelHFT, 36, uint32_t(PDAnnot annotation)> annotationFlags{"annotationFlags"};
// The host announces this as a change of F.
inline constexpr HostOperation<&gPDModelHFT, 37, void(PDAnnot annotation, uint32_t flags)> setAnnotationFlags{
    "setAnnotationFlags"};
// A file that is open already gives the same document with one reference more. The procedure is asked when the file
// needs a password, and answers whether it unlocked the document; null refuses such files. Damaged files are repaired
// as far as can be; without repair they raise.
using AuthenticateProcedure = bool(PDDoc document);
inline constexpr HostOperation<
    &gPDModelHFT, 66, PDDoc(HSPath path, HSFileSystem fileSystem, AuthenticateProcedure* authenticate, bool repair)>
    openDocument{"openDocument"};
// Answers a document without pages, with one reference.
inline constexpr HostOperation<&gPDModelHFT, 69, PDDoc()> newDocument{"newDocument"};
// Takes one reference away. The last one announces the end, drops unsaved changes and frees the document.
inline constexpr HostOperation<&gPDModelHFT, 71, void(PDDoc document)> closeDocument{"closeDocument"};
// Raises for a handle that is no open document.
inline constexpr HostOperation<&gPDModelHFT, 72, void(PDDoc document)> retainDocument{"retainDocument"};
inline constexpr HostOperation<&gPDModelHFT, 73, void(PDDoc document)> releaseDocument{"releaseDocument"};
inline constexpr HostOperation<&gPDModelHFT, 74, uint32_t(PDDoc document)> documentFlags{"documentFlags"};
// Adds the bits; clearDocumentFlags takes them away.
inline constexpr HostOperation<&gPDModelHFT, 75, void(PDDoc document, uint32_t flags)> setDocumentFlags{
    "setDocumentFlags"};
inline constexpr HostOperation<&gPDModelHFT, 78, MoxDoc(PDDoc document)> objectStore{"objectStore"};
// Answers null for a document never saved. The file is the document's: do not close it.
inline constexpr HostOperation<&gPDModelHFT, 79, HSFile(PDDoc document)> documentFile{"documentFile"};

// --- Documents and pages ---

inline constexpr HostOperation<&gPDModelHFT, 83, int32_t(PDDoc document)> countPages{"countPages"};
// Pages count from 0; raises when there is no such page. Give the page back with releasePage.
inline constexpr HostOperation<&gPDModelHFT, 84, PDPage(PDDoc document, int32_t index)> acquirePage{"acquirePage"};
// Makes a blank page behind the given one (-1: in front of the first), with a reference for the caller.
inline constexpr HostOperation<&gPDModelHFT, 85, PDPage(PDDoc document, int32_t after, const HSFixedRect* mediaBox)>
    newPage{"newPage"};
// Deletes the pages from the first to the last, both included.
inline constexpr HostOperation<&gPDModelHFT, 86,
                               void(PDDoc document, int32_t first, int32_t last, const HSProgressMonitor* monitor,
                                    void* monitorData)>
    deletePages{"deletePages"};
// A null value removes the entry.
inline constexpr HostOperation<&gPDModelHFT, 105,
                               void(PDDoc document, const char* key, const char* value, int32_t length)>
    setDocumentInfo{"setDocumentInfo"};

// --- Fonts of documents ---

inline constexpr HostOperation<&gPDModelHFT, 118, void(PDFont font, char* buffer, int32_t size)> fontBaseName{
    "fontBaseName"};
inline constexpr HostOperation<&gPDModelHFT, 124, void(PDFont font, PDFontMetrics* metrics, int32_t size)> fontMetrics{
    "fontMetrics"};

// --- Pages: contents, boxes, lists of annotations ---

// Whoever writes a page's /Contents directly calls this afterwards.
inline constexpr HostOperation<&gPDModelHFT, 136, void(PDPage page)> notifyPageContentsChanged{
    "notifyPageContentsChanged"};
inline constexpr HostOperation<&gPDModelHFT, 137, int32_t(PDPage page)> pageNumber{"pageNumber"};
inline constexpr HostOperation<&gPDModelHFT, 138, void(PDPage page)> releasePage{"releasePage"};
inline constexpr HostOperation<&gPDModelHFT, 139, PDDoc(PDPage page)> pageDocument{"pageDocument"};
inline constexpr HostOperation<&gPDModelHFT, 140, MoxObj(PDPage page)> pageObject{"pageObject"};
// Answers -1 for a dictionary that is no page of its document.
inline constexpr HostOperation<&gPDModelHFT, 141, int32_t(MoxObj dictionary)> pageNumberFromObject{
    "pageNumberFromObject"};
// Answers 0, 90, 180 or 270.
inline constexpr HostOperation<&gPDModelHFT, 142, int32_t(PDPage page)> pageRotation{"pageRotation"};
inline constexpr HostOperation<&gPDModelHFT, 146, void(PDPage page, HSFixedRect* rect)> pageMediaBox{"pageMediaBox"};
// Comments, drags and pop-ups are confined to this box.
inline constexpr HostOperation<&gPDModelHFT, 148, void(PDPage page, HSFixedRect* rect)> pageCropBox{"pageCropBox"};
// The matrix leads from the page's box to the window (a GdkWindow). The page's own rotation is not in it,
// but width and height have changed places on a page that lies on its side.
inline constexpr HostOperation<&gPDModelHFT, 151, void(PDPage page, _GdkDrawable* window, const HSFixedMatrix* matrix)>
    drawPageInWindow{"drawPageInWindow"};
// The index counts pop-ups too; raises behind the last.
inline constexpr HostOperation<&gPDModelHFT, 152, PDAnnot(PDPage page, int32_t index)> annotationAt{"annotationAt"};
// Answers -1 when the page does not list the annotation.
inline constexpr HostOperation<&gPDModelHFT, 156, int32_t(PDPage page, PDAnnot annotation)> annotationIndex{
    "annotationIndex"};
inline constexpr HostOperation<&gPDModelHFT, 157, int32_t(PDPage page)> countAnnotations{"countAnnotations"};

// --- Text selections ---

inline constexpr HostOperation<&gPDModelHFT, 221, void(PDTextSelect selection)> destroyTextSelection{
    "destroyTextSelection"};
// The visitor gets one quadrilateral for each word, in text order, while it answers true.
using QuadVisitor = bool(int32_t page, const HSFixedQuad* quad, void* clientData);
inline constexpr HostOperation<&gPDModelHFT, 222, void(PDTextSelect selection, QuadVisitor* visit, void* clientData)>
    enumerateSelectionQuads{"enumerateSelectionQuads"};
inline constexpr HostOperation<&gPDModelHFT, 228, void(PDTextSelect selection, int32_t index, PDTextSelectRange* range)>
    selectionRange{"selectionRange"};
inline constexpr HostOperation<&gPDModelHFT, 231, int32_t(PDTextSelect selection)> countSelectionRanges{
    "countSelectionRanges"};
inline constexpr HostOperation<&gPDModelHFT, 263, void(PDDoc document, uint32_t flags)> clearDocumentFlags{
    "clearDocumentFlags"};
// The matrix is applied after that of the form.
inline constexpr HostOperation<&gPDModelHFT, 264, void(MoxObj form, _GdkDrawable* window, const HSFixedMatrix* matrix)>
    drawObjectInWindow{"drawObjectInWindow"};
// Reads the next token of a content stream. Texts that do not fit into the token are cut.
inline constexpr HostOperation<&gPDModelHFT, 269, void(HSStream stream, int32_t flags, void* callbacks, PDToken* token)>
    nextToken{"nextToken"};
// Every save goes through this entry. Raises on failure, and the file is then as it was.
inline constexpr HostOperation<&gPDModelHFT, 297, void(PDDoc document, PDSaveParameters* parameters)>
    saveDocumentWithParameters{"saveDocumentWithParameters"};

// Answers "Japan1", "Korea1", "GB1" ..., or kNoAtom for fonts without a character collection.
inline constexpr HostOperation<&gPDModelHFT, 301, HSAtom(PDFont font)> fontCollection{"fontCollection"};
inline constexpr HostOperation<&gPDModelHFT, 306, HSEncoding()> hostEncoding{"hostEncoding"};
// Answers null for a store without a PDF document.
inline constexpr HostOperation<&gPDModelHFT, 310, PDDoc(MoxDoc store)> documentFromObjectStore{
    "documentFromObjectStore"};
// Answers the record that was registered last for the subtype, or null.
inline constexpr HostOperation<&gPDModelHFT, 316, PDAnnotHandler*(HSAtom subtype)> annotationHandler{
    "annotationHandler"};
// Answers null when the dictionary is no font.
inline constexpr HostOperation<&gPDModelHFT, 359, PDFont(MoxObj dictionary)> fontFromObject{"fontFromObject"};
// Answers kPermGranted or kPermDenied, and asks nobody.
inline constexpr HostOperation<&gPDModelHFT, 361,
                               int16_t(PDDoc document, int32_t object, int32_t operation, void* data)>
    requestPermission{"requestPermission"};
// The text is in UTF-16, high byte first, without a byte-order mark.
using TextVisitor = bool(const uint8_t* text, int32_t byteCount, void* clientData);
inline constexpr HostOperation<&gPDModelHFT, 370, void(PDTextSelect selection, TextVisitor* visit, void* clientData)>
    enumerateSelectionText{"enumerateSelectionText"};
// Adds a reference; the page may be null.
inline constexpr HostOperation<&gPDModelHFT, 517, void(PDPage page)> retainPage{"retainPage"};
// Opens like openDocument, with the viewer's own way to ask for the password.
inline constexpr HostOperation<&gPDModelHFT, 1000, PDDoc(HSFileSystem fileSystem, HSPath path)>
    openDocumentAskingPassword{"openDocumentAskingPassword"};
// Answers the number of bytes written, never more than size; 0 when absent. This is a PDF text: it may begin FE FF.
inline constexpr HostOperation<&gPDModelHFT, 1015, int32_t(PDDoc document, const char* key, char* buffer, int32_t size)>
    documentInfo{"documentInfo"};
// Element 0 stays for all copies, element 1 changes with each save. Answers the number of bytes written, 0 when absent.
inline constexpr HostOperation<&gPDModelHFT, 1020,
                               int32_t(PDDoc document, int32_t element, uint8_t* buffer, int32_t size)>
    documentIdentifier{"documentIdentifier"};
// This does not mark the document as changed.
inline constexpr HostOperation<&gPDModelHFT, 1030,
                               void(PDDoc document, const uint8_t* permanent, int32_t permanentLength,
                                    const uint8_t* instance, int32_t instanceLength)>
    setDocumentIdentifiers{"setDocumentIdentifiers"};
// When one of the two low bits is set, the fonts of this document keep their names.
inline constexpr HostOperation<&gPDModelHFT, 1035, uint32_t(PDDoc document)> documentFileStatus{"documentFileStatus"};
inline constexpr HostOperation<&gPDModelHFT, 1040, void(PDDoc document, int32_t page, int32_t count)> readAheadPages{
    "readAheadPages"};
inline constexpr HostOperation<&gPDModelHFT, 1100, bool(PDDoc document)> isCertified{"isCertified"};
// Answers kNoAtom for a document without protection, else the handler's name, "Standard" as a rule.
inline constexpr HostOperation<&gPDModelHFT, 1105, HSAtom(PDDoc document)> securityHandlerName{"securityHandlerName"};

// The filter's answer, kPermGranted or kPermDenied, takes the place of the document's own permissions until the
// document closes. A null filter removes the one before.
using PermissionFilter = int16_t(PDDoc document, int32_t object, int32_t operation);
inline constexpr HostOperation<&gPDModelHFT, 1115, void(PDDoc document, PermissionFilter* filter)> setPermissionFilter{
    "setPermissionFilter"};
// True when a change breaks the document's certification; the value then goes to HavrView 1035.
inline constexpr HostOperation<&gPDModelHFT, 1120, bool(PDDoc document, int32_t* value)> needsConsent{"needsConsent"};
// The tree is not valid when there is none and create is false.
inline constexpr HostOperation<&gPDModelHFT, 1200, PDNameTree(PDDoc document, const char* name, bool create)> nameTree{
    "nameTree"};
inline constexpr HostOperation<&gPDModelHFT, 1205, bool(PDNameTree tree)> isNameTreeValid{"isNameTreeValid"};
inline constexpr HostOperation<&gPDModelHFT, 1210, MoxObj(PDNameTree tree, const char* key, int32_t length)>
    nameTreeValue{"nameTreeValue"};
inline constexpr HostOperation<&gPDModelHFT, 1215, void(PDNameTree tree, MoxObj key, MoxObj value)> putNameTreeValue{
    "putNameTreeValue"};
inline constexpr HostOperation<&gPDModelHFT, 1220, void(PDNameTree tree, const char* key, int32_t length)>
    removeNameTreeValue{"removeNameTreeValue"};
// Entries come in the order of their keys, while the visitor answers true.
using NameTreeVisitor = bool(MoxObj key, MoxObj value, void* clientData);
inline constexpr HostOperation<&gPDModelHFT, 1225, void(PDNameTree tree, NameTreeVisitor* visit, void* clientData)>
    enumerateNameTree{"enumerateNameTree"};

// --- Embedded files ---

// Answers the file into which the entry was extracted, on the default file system; null when it was not, or is closed.
// The caller releases the path.
inline constexpr HostOperation<&gPDModelHFT, 1300, HSPath(PDDoc document, const PDEmbeddedRequest* request)>
    embeddedFilePath{"embeddedFilePath"};
// Writes the file to a new temporary one.
inline constexpr HostOperation<&gPDModelHFT, 1305, HSPath(PDFileSpec file)> extractEmbeddedFile{"extractEmbeddedFile"};
// From now on, saving the opened document puts it back into its place.
inline constexpr HostOperation<&gPDModelHFT, 1310, void(PDDoc document, const PDEmbeddedRequest* request, PDDoc opened)>
    registerEmbeddedDocument{"registerEmbeddedDocument"};

// --- Pages as shown, pages as forms ---

// The matrix leads from user space to the page as it is shown: rotation applied, lower left corner at the origin.
inline constexpr HostOperation<&gPDModelHFT, 1400, void(PDPage page, HSFixedMatrix* matrix)> pageDefaultMatrix{
    "pageDefaultMatrix"};
// Answers the crop box under pageDefaultMatrix.
inline constexpr HostOperation<&gPDModelHFT, 1405, void(PDPage page, HSFixedRect* rect)> pageShownBox{"pageShownBox"};
inline constexpr HostOperation<&gPDModelHFT, 1410,
                               void(PDPage page, const char* content, int32_t length, MoxObj resources)>
    appendPageContents{"appendPageContents"};
// Answers the null object when there is no image under the point.
inline constexpr HostOperation<&gPDModelHFT, 1420,
                               MoxObj(PDPage page, const HSFixedPoint* point, double tolerance, HSFixedRect* box)>
    imageAtPoint{"imageAtPoint"};

// --- Annotations: changes, pop-ups, lists, names ---

// These two calls enclose the direct writing of an entry. They are always paired; pairs do not nest.
inline constexpr HostOperation<&gPDModelHFT, 1500, void(PDAnnot annotation, HSAtom key)> notifyAnnotationWillChange{
    "notifyAnnotationWillChange"};
inline constexpr HostOperation<&gPDModelHFT, 1505, void(PDAnnot annotation, HSAtom key, int32_t error)>
    notifyAnnotationDidChange{"notifyAnnotationDidChange"};
// Answers the number of the page that lists the annotation; -1 when none does.
inline constexpr HostOperation<&gPDModelHFT, 1510, int32_t(PDAnnot annotation)> annotationPageNumber{
    "annotationPageNumber"};
inline constexpr HostOperation<&gPDModelHFT, 1515, bool(PDAnnot popup)> isPopupOpen{"isPopupOpen"};
// The host announces this as a change of Open.
inline constexpr HostOperation<&gPDModelHFT, 1520, void(PDAnnot popup, bool open)> setPopupOpen{"setPopupOpen"};
// Makes an annotation in the page's document, but not yet in the page's list.
inline constexpr HostOperation<&gPDModelHFT, 1525, PDAnnot(PDPage page, HSAtom subtype, const HSFixedRect* rect)>
    newAnnotation{"newAnnotation"};
inline constexpr HostOperation<&gPDModelHFT, 1530,
                               PDAnnot(PDPage page, int32_t position, HSAtom subtype, const HSFixedRect* rect)>
    addNewAnnotation{"addNewAnnotation"};
// Raises when the page lists the annotation already.
inline constexpr HostOperation<&gPDModelHFT, 1535, void(PDPage page, int32_t position, PDAnnot annotation)>
    addAnnotation{"addAnnotation"};
// The annotation's dictionary stays usable and may be added again.
inline constexpr HostOperation<&gPDModelHFT, 1540, void(PDPage page, int32_t index)> removeAnnotation{
    "removeAnnotation"};
// Names are compared byte for byte. If two annotations have the same name, the first in the list is answered.
inline constexpr HostOperation<&gPDModelHFT, 1545, PDAnnot(PDPage page, const char* name, int32_t length)>
    annotationOfName{"annotationOfName"};
inline constexpr HostOperation<&gPDModelHFT, 1555,
                               void(PDPage page, PDAnnot annotation, const char* name, int32_t length)>
    setAnnotationName{"setAnnotationName"};
// Answers a sort key in the order of the page's list; -1 when the page does not list the annotation.
inline constexpr HostOperation<&gPDModelHFT, 1560, int32_t(PDPage page, PDAnnot annotation)> annotationSequence{
    "annotationSequence"};

// --- Annotations: handlers, exchange ---

// Replaces the subtype's handler; registering the old record puts it back.
inline constexpr HostOperation<&gPDModelHFT, 1600, void(PDAnnotHandler* handler)> registerAnnotationHandler{
    "registerAnnotationHandler"};
// Makes a new object document with the annotations that pass, under FDF / Annots. `pages` has one list for each page of
// the document; the filter may be null. Answers null when nothing passes.
using AnnotationFilter = bool(PDAnnot annotation, void* clientData);
inline constexpr HostOperation<&gPDModelHFT, 1605,
                               MoxDoc(PDDoc document, const PDAnnotList* pages, const HSProgressMonitor* monitor,
                                      void* monitorData, AnnotationFilter* filter, void* filterData, int32_t* count)>
    exportAnnotations{"exportAnnotations"};
// Answers how many came in. `subtypes` ends in kNoAtom; null means all. The filter sees the dictionary in the source.
// Raises kErrorImportForbidden when the document's permissions forbid it.
using ImportFilter = bool(MoxObj dictionary, void* clientData);
inline constexpr int32_t kErrorImportForbidden = 0x40030028;
inline constexpr HostOperation<&gPDModelHFT, 1610,
                               int32_t(PDDoc document, MoxDoc source, const HSAtom* subtypes,
                                       const HSProgressMonitor* monitor, void* monitorData, ImportFilter* filter,
                                       void* filterData)>
    importAnnotationsFromFDF{"importAnnotationsFromFDF"};
inline constexpr HostOperation<&gPDModelHFT, 1615,
                               int32_t(PDDoc document, PDDoc source, const HSAtom* subtypes,
                                       const HSProgressMonitor* monitor, void* monitorData, ImportFilter* filter,
                                       void* filterData)>
    importAnnotationsFromDocument{"importAnnotationsFromDocument"};

// --- Words of a page ---

inline constexpr HostOperation<&gPDModelHFT, 1700, PDWordFinder(PDDoc document, int32_t version)> wordFinder{
    "wordFinder"};
inline constexpr HostOperation<&gPDModelHFT, 1705, void(PDWordFinder finder, int32_t page)> acquireWordList{
    "acquireWordList"};
inline constexpr HostOperation<&gPDModelHFT, 1710, void(PDWordFinder finder, int32_t page)> releaseWordList{
    "releaseWordList"};
// The word is from the list acquired last; null past its end.
inline constexpr HostOperation<&gPDModelHFT, 1715, PDWord(PDWordFinder finder, int32_t index)> wordAt{"wordAt"};
inline constexpr HostOperation<&gPDModelHFT, 1725, int32_t(PDWord word)> countWordQuads{"countWordQuads"};
inline constexpr HostOperation<&gPDModelHFT, 1730, void(PDWord word, int32_t index, HSFixedQuad* quad)> wordQuad{
    "wordQuad"};
inline constexpr HostOperation<&gPDModelHFT, 1735, int32_t(PDWord word)> countWordCharacters{"countWordCharacters"};
inline constexpr HostOperation<&gPDModelHFT, 1740, bool(PDWord word, int32_t index, HSFixedQuad* quad)>
    wordCharacterQuad{"wordCharacterQuad"};

// --- Caches of pages, sets of points ---

inline constexpr HostOperation<&gPDModelHFT, 1800, PDPageCache(int32_t capacity)> newPageCache{"newPageCache"};
// The cache owns the entry and drops it through its destroy procedure: when room is needed, when
// the page changes, when the document closes.
inline constexpr HostOperation<&gPDModelHFT, 1805,
                               void(PDPageCache cache, PDDoc document, int32_t page, const PDPageCacheEntry* entry)>
    addPageCacheEntry{"addPageCacheEntry"};
// Answers the entry's client data, or null.
inline constexpr HostOperation<&gPDModelHFT, 1810, void*(PDPageCache cache, PDDoc document, int32_t page)>
    pageCacheEntry{"pageCacheEntry"};
inline constexpr HostOperation<&gPDModelHFT, 1815, void(PDPageCache cache)> destroyPageCache{"destroyPageCache"};
inline constexpr HostOperation<&gPDModelHFT, 1820, PDPointSet(const PDPointData* points, int32_t count)> newPointSet{
    "newPointSet"};
// Answers the record at the least distance, however far; null in an empty set.
inline constexpr HostOperation<&gPDModelHFT, 1825, const PDPointData*(PDPointSet set, const HSFixedPoint* point)>
    nearestPoint{"nearestPoint"};
inline constexpr HostOperation<&gPDModelHFT, 1830, void(PDPointSet set)> destroyPointSet{"destroyPointSet"};

// --- More of fonts ---

inline constexpr HostOperation<&gPDModelHFT, 1900, MoxObj(PDFont font)> fontObject{"fontObject"};
inline constexpr HostOperation<&gPDModelHFT, 1905, HSAtom(PDFont font)> fontSubtype{"fontSubtype"};
// Answers -1 unknown, 0 Latin, 1 Japanese, 2 Traditional Chinese, 3 Korean, 25 Simplified Chinese, 32 Unicode font.
inline constexpr HostOperation<&gPDModelHFT, 1910, int32_t(PDFont font)> fontScript{"fontScript"};
// Ask this for fonts of script 0. Answers 0 MacRoman, 2 WinAnsi, -1 PDFDocEncoding.
inline constexpr HostOperation<&gPDModelHFT, 1915, int32_t(PDFont font)> fontEncodingIndex{"fontEncodingIndex"};
// Answers null when the font has no widths; the caller releases them through their own procedure.
inline constexpr HostOperation<&gPDModelHFT, 1920, PDWidth*(PDFont font)> fontWidths{"fontWidths"};
// Answers the number of bytes written as UTF-16, high byte first; 0 when nothing converts; the needed size, negated,
// when the buffer is too small.
inline constexpr HostOperation<&gPDModelHFT, 1935,
                               int32_t(PDFont font, const char* bytes, int32_t length, uint8_t* units, int32_t size)>
    fontTextToUnicode{"fontTextToUnicode"};

}  // namespace PDModel
