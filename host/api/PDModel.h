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
HOST_OPERATION(gPDModelHFT, 15, isAnnotationValid, bool(PDAnnot annotation));
HOST_OPERATION(gPDModelHFT, 16, annotationSubtype, HSAtom(PDAnnot annotation));
// Answers a normalised rectangle, which is empty when the annotation has no proper /Rect.
HOST_OPERATION(gPDModelHFT, 17, annotationRect, void(PDAnnot annotation, HSFixedRect* rect));
// The host announces this as a change of Rect.
HOST_OPERATION(gPDModelHFT, 18, setAnnotationRect, void(PDAnnot annotation, const HSFixedRect* rect));
HOST_OPERATION(gPDModelHFT, 19, isSameAnnotation, bool(PDAnnot a, PDAnnot b));
// The same dictionary always gives the same annotation handle, and back.
HOST_OPERATION(gPDModelHFT, 26, annotationObject, MoxObj(PDAnnot annotation));
HOST_OPERATION(gPDModelHFT, 27, annotationFromObject, PDAnnot(MoxObj dictionary));
HOST_OPERATION(gPDModelHFT, 36, annotationFlags, uint32_t(PDAnnot annotation));
// The host announces this as a change of F.
HOST_OPERATION(gPDModelHFT, 37, setAnnotationFlags, void(PDAnnot annotation, uint32_t flags));
// A file that is open already gives the same document with one reference more. The procedure is asked when the file
// needs a password, and answers whether it unlocked the document; null refuses such files. Damaged files are repaired
// as far as can be; without repair they raise.
using AuthenticateProcedure = bool(PDDoc document);
HOST_OPERATION(gPDModelHFT, 66, openDocument,
               PDDoc(HSPath path, HSFileSystem fileSystem, AuthenticateProcedure* authenticate, bool repair));
// Answers a document without pages, with one reference.
HOST_OPERATION(gPDModelHFT, 69, newDocument, PDDoc());
// Takes one reference away. The last one announces the end, drops unsaved changes and frees the document.
HOST_OPERATION(gPDModelHFT, 71, closeDocument, void(PDDoc document));
// Raises for a handle that is no open document.
HOST_OPERATION(gPDModelHFT, 72, retainDocument, void(PDDoc document));
HOST_OPERATION(gPDModelHFT, 73, releaseDocument, void(PDDoc document));
HOST_OPERATION(gPDModelHFT, 74, documentFlags, uint32_t(PDDoc document));
// Adds the bits; clearDocumentFlags takes them away.
HOST_OPERATION(gPDModelHFT, 75, setDocumentFlags, void(PDDoc document, uint32_t flags));
HOST_OPERATION(gPDModelHFT, 78, objectStore, MoxDoc(PDDoc document));
// Answers null for a document never saved. The file is the document's: do not close it.
HOST_OPERATION(gPDModelHFT, 79, documentFile, HSFile(PDDoc document));

// --- Documents and pages ---

HOST_OPERATION(gPDModelHFT, 83, countPages, int32_t(PDDoc document));
// Pages count from 0; raises when there is no such page. Give the page back with releasePage.
HOST_OPERATION(gPDModelHFT, 84, acquirePage, PDPage(PDDoc document, int32_t index));
// Makes a blank page behind the given one (-1: in front of the first), with a reference for the caller.
HOST_OPERATION(gPDModelHFT, 85, newPage, PDPage(PDDoc document, int32_t after, const HSFixedRect* mediaBox));
// Deletes the pages from the first to the last, both included.
HOST_OPERATION(gPDModelHFT, 86, deletePages,
               void(PDDoc document, int32_t first, int32_t last, const HSProgressMonitor* monitor, void* monitorData));
// A null value removes the entry.
HOST_OPERATION(gPDModelHFT, 105, setDocumentInfo,
               void(PDDoc document, const char* key, const char* value, int32_t length));

// --- Fonts of documents ---

HOST_OPERATION(gPDModelHFT, 118, fontBaseName, void(PDFont font, char* buffer, int32_t size));
HOST_OPERATION(gPDModelHFT, 124, fontMetrics, void(PDFont font, PDFontMetrics* metrics, int32_t size));

// --- Pages: contents, boxes, lists of annotations ---

// Whoever writes a page's /Contents directly calls this afterwards.
HOST_OPERATION(gPDModelHFT, 136, notifyPageContentsChanged, void(PDPage page));
HOST_OPERATION(gPDModelHFT, 137, pageNumber, int32_t(PDPage page));
HOST_OPERATION(gPDModelHFT, 138, releasePage, void(PDPage page));
HOST_OPERATION(gPDModelHFT, 139, pageDocument, PDDoc(PDPage page));
HOST_OPERATION(gPDModelHFT, 140, pageObject, MoxObj(PDPage page));
// Answers -1 for a dictionary that is no page of its document.
HOST_OPERATION(gPDModelHFT, 141, pageNumberFromObject, int32_t(MoxObj dictionary));
// Answers 0, 90, 180 or 270.
HOST_OPERATION(gPDModelHFT, 142, pageRotation, int32_t(PDPage page));
HOST_OPERATION(gPDModelHFT, 146, pageMediaBox, void(PDPage page, HSFixedRect* rect));
// Comments, drags and pop-ups are confined to this box.
HOST_OPERATION(gPDModelHFT, 148, pageCropBox, void(PDPage page, HSFixedRect* rect));
// The matrix leads from the page's box to the window (a GdkWindow). The page's own rotation is not in it,
// but width and height have changed places on a page that lies on its side.
HOST_OPERATION(gPDModelHFT, 151, drawPageInWindow,
               void(PDPage page, _GdkDrawable* window, const HSFixedMatrix* matrix));
// The index counts pop-ups too; raises behind the last.
HOST_OPERATION(gPDModelHFT, 152, annotationAt, PDAnnot(PDPage page, int32_t index));
// Answers -1 when the page does not list the annotation.
HOST_OPERATION(gPDModelHFT, 156, annotationIndex, int32_t(PDPage page, PDAnnot annotation));
HOST_OPERATION(gPDModelHFT, 157, countAnnotations, int32_t(PDPage page));

// --- Text selections ---

HOST_OPERATION(gPDModelHFT, 221, destroyTextSelection, void(PDTextSelect selection));
// The visitor gets one quadrilateral for each word, in text order, while it answers true.
using QuadVisitor = bool(int32_t page, const HSFixedQuad* quad, void* clientData);
HOST_OPERATION(gPDModelHFT, 222, enumerateSelectionQuads,
               void(PDTextSelect selection, QuadVisitor* visit, void* clientData));
HOST_OPERATION(gPDModelHFT, 228, selectionRange, void(PDTextSelect selection, int32_t index, PDTextSelectRange* range));
HOST_OPERATION(gPDModelHFT, 231, countSelectionRanges, int32_t(PDTextSelect selection));
HOST_OPERATION(gPDModelHFT, 263, clearDocumentFlags, void(PDDoc document, uint32_t flags));
// The matrix is applied after that of the form.
HOST_OPERATION(gPDModelHFT, 264, drawObjectInWindow,
               void(MoxObj form, _GdkDrawable* window, const HSFixedMatrix* matrix));
// Reads the next token of a content stream. Texts that do not fit into the token are cut.
HOST_OPERATION(gPDModelHFT, 269, nextToken, void(HSStream stream, int32_t flags, void* callbacks, PDToken* token));
// Every save goes through this entry. Raises on failure, and the file is then as it was.
HOST_OPERATION(gPDModelHFT, 297, saveDocumentWithParameters, void(PDDoc document, PDSaveParameters* parameters));

// Answers "Japan1", "Korea1", "GB1" ..., or kNoAtom for fonts without a character collection.
HOST_OPERATION(gPDModelHFT, 301, fontCollection, HSAtom(PDFont font));
HOST_OPERATION(gPDModelHFT, 306, hostEncoding, HSEncoding());
// Answers null for a store without a PDF document.
HOST_OPERATION(gPDModelHFT, 310, documentFromObjectStore, PDDoc(MoxDoc store));
// Answers the record that was registered last for the subtype, or null.
HOST_OPERATION(gPDModelHFT, 316, annotationHandler, PDAnnotHandler*(HSAtom subtype));
// Answers null when the dictionary is no font.
HOST_OPERATION(gPDModelHFT, 359, fontFromObject, PDFont(MoxObj dictionary));
// Answers kPermGranted or kPermDenied, and asks nobody.
HOST_OPERATION(gPDModelHFT, 361, requestPermission,
               int16_t(PDDoc document, int32_t object, int32_t operation, void* data));
// The text is in UTF-16, high byte first, without a byte-order mark.
using TextVisitor = bool(const uint8_t* text, int32_t byteCount, void* clientData);
HOST_OPERATION(gPDModelHFT, 370, enumerateSelectionText,
               void(PDTextSelect selection, TextVisitor* visit, void* clientData));
// Adds a reference; the page may be null.
HOST_OPERATION(gPDModelHFT, 517, retainPage, void(PDPage page));
// Opens like openDocument, with the viewer's own way to ask for the password.
HOST_OPERATION(gPDModelHFT, 1000, openDocumentAskingPassword, PDDoc(HSFileSystem fileSystem, HSPath path));
// Answers the number of bytes written, never more than size; 0 when absent. This is a PDF text: it may begin FE FF.
HOST_OPERATION(gPDModelHFT, 1015, documentInfo, int32_t(PDDoc document, const char* key, char* buffer, int32_t size));
// Element 0 stays for all copies, element 1 changes with each save. Answers the number of bytes written, 0 when absent.
HOST_OPERATION(gPDModelHFT, 1020, documentIdentifier,
               int32_t(PDDoc document, int32_t element, uint8_t* buffer, int32_t size));
// This does not mark the document as changed.
HOST_OPERATION(gPDModelHFT, 1030, setDocumentIdentifiers,
               void(PDDoc document, const uint8_t* permanent, int32_t permanentLength, const uint8_t* instance,
                    int32_t instanceLength));
// When one of the two low bits is set, the fonts of this document keep their names.
HOST_OPERATION(gPDModelHFT, 1035, documentFileStatus, uint32_t(PDDoc document));
HOST_OPERATION(gPDModelHFT, 1040, readAheadPages, void(PDDoc document, int32_t page, int32_t count));
HOST_OPERATION(gPDModelHFT, 1100, isCertified, bool(PDDoc document));
// Answers kNoAtom for a document without protection, else the handler's name, "Standard" as a rule.
HOST_OPERATION(gPDModelHFT, 1105, securityHandlerName, HSAtom(PDDoc document));

// The filter's answer, kPermGranted or kPermDenied, takes the place of the document's own permissions until the
// document closes. A null filter removes the one before.
using PermissionFilter = int16_t(PDDoc document, int32_t object, int32_t operation);
HOST_OPERATION(gPDModelHFT, 1115, setPermissionFilter, void(PDDoc document, PermissionFilter* filter));
// True when a change breaks the document's certification; the value then goes to HavrView 1035.
HOST_OPERATION(gPDModelHFT, 1120, needsConsent, bool(PDDoc document, int32_t* value));
// The tree is not valid when there is none and create is false.
HOST_OPERATION(gPDModelHFT, 1200, nameTree, PDNameTree(PDDoc document, const char* name, bool create));
HOST_OPERATION(gPDModelHFT, 1205, isNameTreeValid, bool(PDNameTree tree));
HOST_OPERATION(gPDModelHFT, 1210, nameTreeValue, MoxObj(PDNameTree tree, const char* key, int32_t length));
HOST_OPERATION(gPDModelHFT, 1215, putNameTreeValue, void(PDNameTree tree, MoxObj key, MoxObj value));
HOST_OPERATION(gPDModelHFT, 1220, removeNameTreeValue, void(PDNameTree tree, const char* key, int32_t length));
// Entries come in the order of their keys, while the visitor answers true.
using NameTreeVisitor = bool(MoxObj key, MoxObj value, void* clientData);
HOST_OPERATION(gPDModelHFT, 1225, enumerateNameTree, void(PDNameTree tree, NameTreeVisitor* visit, void* clientData));

// --- Embedded files ---

// Answers the file into which the entry was extracted, on the default file system; null when it was not, or is closed.
// The caller releases the path.
HOST_OPERATION(gPDModelHFT, 1300, embeddedFilePath, HSPath(PDDoc document, const PDEmbeddedRequest* request));
// Writes the file to a new temporary one.
HOST_OPERATION(gPDModelHFT, 1305, extractEmbeddedFile, HSPath(PDFileSpec file));
// From now on, saving the opened document puts it back into its place.
HOST_OPERATION(gPDModelHFT, 1310, registerEmbeddedDocument,
               void(PDDoc document, const PDEmbeddedRequest* request, PDDoc opened));

// --- Pages as shown, pages as forms ---

// The matrix leads from user space to the page as it is shown: rotation applied, lower left corner at the origin.
HOST_OPERATION(gPDModelHFT, 1400, pageDefaultMatrix, void(PDPage page, HSFixedMatrix* matrix));
// Answers the crop box under pageDefaultMatrix.
HOST_OPERATION(gPDModelHFT, 1405, pageShownBox, void(PDPage page, HSFixedRect* rect));
HOST_OPERATION(gPDModelHFT, 1410, appendPageContents,
               void(PDPage page, const char* content, int32_t length, MoxObj resources));
// Answers the null object when there is no image under the point.
HOST_OPERATION(gPDModelHFT, 1420, imageAtPoint,
               MoxObj(PDPage page, const HSFixedPoint* point, double tolerance, HSFixedRect* box));

// --- Annotations: changes, pop-ups, lists, names ---

// These two calls enclose the direct writing of an entry. They are always paired; pairs do not nest.
HOST_OPERATION(gPDModelHFT, 1500, notifyAnnotationWillChange, void(PDAnnot annotation, HSAtom key));
HOST_OPERATION(gPDModelHFT, 1505, notifyAnnotationDidChange, void(PDAnnot annotation, HSAtom key, int32_t error));
// Answers the number of the page that lists the annotation; -1 when none does.
HOST_OPERATION(gPDModelHFT, 1510, annotationPageNumber, int32_t(PDAnnot annotation));
HOST_OPERATION(gPDModelHFT, 1515, isPopupOpen, bool(PDAnnot popup));
// The host announces this as a change of Open.
HOST_OPERATION(gPDModelHFT, 1520, setPopupOpen, void(PDAnnot popup, bool open));
// Makes an annotation in the page's document, but not yet in the page's list.
HOST_OPERATION(gPDModelHFT, 1525, newAnnotation, PDAnnot(PDPage page, HSAtom subtype, const HSFixedRect* rect));
HOST_OPERATION(gPDModelHFT, 1530, addNewAnnotation,
               PDAnnot(PDPage page, int32_t position, HSAtom subtype, const HSFixedRect* rect));
// Raises when the page lists the annotation already.
HOST_OPERATION(gPDModelHFT, 1535, addAnnotation, void(PDPage page, int32_t position, PDAnnot annotation));
// The annotation's dictionary stays usable and may be added again.
HOST_OPERATION(gPDModelHFT, 1540, removeAnnotation, void(PDPage page, int32_t index));
// Names are compared byte for byte. If two annotations have the same name, the first in the list is answered.
HOST_OPERATION(gPDModelHFT, 1545, annotationOfName, PDAnnot(PDPage page, const char* name, int32_t length));
HOST_OPERATION(gPDModelHFT, 1555, setAnnotationName,
               void(PDPage page, PDAnnot annotation, const char* name, int32_t length));
// Answers a sort key in the order of the page's list; -1 when the page does not list the annotation.
HOST_OPERATION(gPDModelHFT, 1560, annotationSequence, int32_t(PDPage page, PDAnnot annotation));

// --- Annotations: handlers, exchange ---

// Replaces the subtype's handler; registering the old record puts it back.
HOST_OPERATION(gPDModelHFT, 1600, registerAnnotationHandler, void(PDAnnotHandler* handler));
// Makes a new object document with the annotations that pass, under FDF / Annots. `pages` has one list for each page of
// the document; the filter may be null. Answers null when nothing passes.
using AnnotationFilter = bool(PDAnnot annotation, void* clientData);
HOST_OPERATION(gPDModelHFT, 1605, exportAnnotations,
               MoxDoc(PDDoc document, const PDAnnotList* pages, const HSProgressMonitor* monitor, void* monitorData,
                      AnnotationFilter* filter, void* filterData, int32_t* count));
// Answers how many came in. `subtypes` ends in kNoAtom; null means all. The filter sees the dictionary in the source.
// Raises kErrorImportForbidden when the document's permissions forbid it.
using ImportFilter = bool(MoxObj dictionary, void* clientData);
inline constexpr int32_t kErrorImportForbidden = 0x40030028;
HOST_OPERATION(gPDModelHFT, 1610, importAnnotationsFromFDF,
               int32_t(PDDoc document, MoxDoc source, const HSAtom* subtypes, const HSProgressMonitor* monitor,
                       void* monitorData, ImportFilter* filter, void* filterData));
HOST_OPERATION(gPDModelHFT, 1615, importAnnotationsFromDocument,
               int32_t(PDDoc document, PDDoc source, const HSAtom* subtypes, const HSProgressMonitor* monitor,
                       void* monitorData, ImportFilter* filter, void* filterData));

// --- Words of a page ---

HOST_OPERATION(gPDModelHFT, 1700, wordFinder, PDWordFinder(PDDoc document, int32_t version));
HOST_OPERATION(gPDModelHFT, 1705, acquireWordList, void(PDWordFinder finder, int32_t page));
HOST_OPERATION(gPDModelHFT, 1710, releaseWordList, void(PDWordFinder finder, int32_t page));
// The word is from the list acquired last; null past its end.
HOST_OPERATION(gPDModelHFT, 1715, wordAt, PDWord(PDWordFinder finder, int32_t index));
HOST_OPERATION(gPDModelHFT, 1725, countWordQuads, int32_t(PDWord word));
HOST_OPERATION(gPDModelHFT, 1730, wordQuad, void(PDWord word, int32_t index, HSFixedQuad* quad));
HOST_OPERATION(gPDModelHFT, 1735, countWordCharacters, int32_t(PDWord word));
HOST_OPERATION(gPDModelHFT, 1740, wordCharacterQuad, bool(PDWord word, int32_t index, HSFixedQuad* quad));

// --- Caches of pages, sets of points ---

HOST_OPERATION(gPDModelHFT, 1800, newPageCache, PDPageCache(int32_t capacity));
// The cache owns the entry and drops it through its destroy procedure: when room is needed, when
// the page changes, when the document closes.
HOST_OPERATION(gPDModelHFT, 1805, addPageCacheEntry,
               void(PDPageCache cache, PDDoc document, int32_t page, const PDPageCacheEntry* entry));
// Answers the entry's client data, or null.
HOST_OPERATION(gPDModelHFT, 1810, pageCacheEntry, void*(PDPageCache cache, PDDoc document, int32_t page));
HOST_OPERATION(gPDModelHFT, 1815, destroyPageCache, void(PDPageCache cache));
HOST_OPERATION(gPDModelHFT, 1820, newPointSet, PDPointSet(const PDPointData* points, int32_t count));
// Answers the record at the least distance, however far; null in an empty set.
HOST_OPERATION(gPDModelHFT, 1825, nearestPoint, const PDPointData*(PDPointSet set, const HSFixedPoint* point));
HOST_OPERATION(gPDModelHFT, 1830, destroyPointSet, void(PDPointSet set));

// --- More of fonts ---

HOST_OPERATION(gPDModelHFT, 1900, fontObject, MoxObj(PDFont font));
HOST_OPERATION(gPDModelHFT, 1905, fontSubtype, HSAtom(PDFont font));
// Answers -1 unknown, 0 Latin, 1 Japanese, 2 Traditional Chinese, 3 Korean, 25 Simplified Chinese, 32 Unicode font.
HOST_OPERATION(gPDModelHFT, 1910, fontScript, int32_t(PDFont font));
// Ask this for fonts of script 0. Answers 0 MacRoman, 2 WinAnsi, -1 PDFDocEncoding.
HOST_OPERATION(gPDModelHFT, 1915, fontEncodingIndex, int32_t(PDFont font));
// Answers null when the font has no widths; the caller releases them through their own procedure.
HOST_OPERATION(gPDModelHFT, 1920, fontWidths, PDWidth*(PDFont font));
// Answers the number of bytes written as UTF-16, high byte first; 0 when nothing converts; the needed size, negated,
// when the buffer is too small.
HOST_OPERATION(gPDModelHFT, 1935, fontTextToUnicode,
               int32_t(PDFont font, const char* bytes, int32_t length, uint8_t* units, int32_t size));

}  // namespace PDModel
