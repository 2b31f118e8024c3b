// Table "CoreTool": encodings, text selections and other odds and ends; a second way to the tables.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

struct PDTextSelectRange;  // PDModel.h

inline HFT gCoreToolHFT = nullptr;

using PDTextSelect = struct PDTextSelectRec*;         // see PDModel.h
using PDFileSpec = HostHandle<struct PDFileSpecTag>;  // see PDModel::extractEmbeddedFile

namespace CoreTool {

// The codes that the converters store in *error.
inline constexpr int32_t kConverted = 0;
inline constexpr int32_t kDestinationTooSmall = 2;
inline constexpr int32_t kNotRepresentable = 3;  // also when the destination was too small
inline constexpr int32_t kNotConvertible = 5;    // damaged input or an unknown encoding

// These convert between an 8-bit encoding and UTF-16BE without a byte-order mark. They write only whole characters and
// answer the number of bytes written, or, without a destination, the number needed. Lengths are in bytes; error may be
// null.
HOST_OPERATION(gCoreToolHFT, 3, toUTF16,
               int32_t(HSEncoding encoding, const char* source, int32_t sourceLength, uint8_t* destination,
                       int32_t destinationSize, int32_t* error));
HOST_OPERATION(gCoreToolHFT, 4, fromUTF16,
               int32_t(HSEncoding encoding, const uint8_t* source, int32_t sourceLength, char* destination,
                       int32_t destinationSize, int32_t* error));
// Answers the encoding in which the bytes typed on a keyboard of that script come.
HOST_OPERATION(gCoreToolHFT, 45, encodingOfScript, HSEncoding(int32_t script));
HOST_OPERATION(gCoreToolHFT, 59, bestEncoding, HSEncoding(const uint8_t* text, int32_t length));

// Answers the file that a file specification names. It may be one from a name tree.
HOST_OPERATION(gCoreToolHFT, 141, fileOfFilespec, PDFileSpec(MoxObj specification));
// Answers the name of the file without its folders, as a new text.
HOST_OPERATION(gCoreToolHFT, 325, displayNameOfFile, HSText(PDFileSpec file));

// --- Reply threads: an annotation that answers another on the same page names it in /IRT ---
// These count and give all annotations that name this one, in the order of the page's list. Review states and the
// members of its group (/RT /Group) are among them. The count is 0 for anything that is no annotation of the page.
HOST_OPERATION(gCoreToolHFT, 151, replyCount, int32_t(PDPage page, PDAnnot annotation));
HOST_OPERATION(gCoreToolHFT, 152, replyAtIndex, PDAnnot(PDPage page, PDAnnot annotation, int32_t index));
// Answers null for an annotation that answers nobody.
HOST_OPERATION(gCoreToolHFT, 153, repliedTo, PDAnnot(PDPage page, PDAnnot annotation));

// Does the same as Core::requestTable.
HOST_OPERATION(gCoreToolHFT, 218, requestTable, HFT(HSAtom name, uint32_t version));
// Callers announce work on the pages of a selection: 0 before it, 1 after it.
HOST_OPERATION(gCoreToolHFT, 251, batchTextSelection, void(PDTextSelect selection, int32_t when));
// Answers a new selection with the part that lies on that page. PDModel::destroyTextSelection ends it.
HOST_OPERATION(gCoreToolHFT, 252, textSelectionOnPage, PDTextSelect(PDTextSelect selection, int32_t page));

// Answers the annotation's place in its thread, where the original comes first, and the length of the thread. False
// when the page does not list it.
HOST_OPERATION(gCoreToolHFT, 286, placeInThread, bool(PDPage page, PDAnnot annotation, int32_t* index, int32_t* count));
// The comment that began the thread.
HOST_OPERATION(gCoreToolHFT, 307, threadRoot, PDAnnot(PDPage page, PDAnnot annotation));
// The comment to answer: the root itself, or the master of its group.
HOST_OPERATION(gCoreToolHFT, 308, threadOriginal, PDAnnot(PDPage page, PDAnnot annotation));

// --- Groups: annotations that act as one. The first is the master, the others name it ---
// True for all members of a group but the master.
HOST_OPERATION(gCoreToolHFT, 312, showsNoPopup, bool(PDPage page, PDAnnot annotation));
// True for the master of a group.
HOST_OPERATION(gCoreToolHFT, 314, showsGroupIcon, bool(PDPage page, PDAnnot annotation));
// Outside a group, firstOfGroup answers the annotation itself. After the last member, nextOfGroup answers null.
HOST_OPERATION(gCoreToolHFT, 315, firstOfGroup, PDAnnot(PDPage page, PDAnnot annotation));
HOST_OPERATION(gCoreToolHFT, 316, nextOfGroup, PDAnnot(PDPage page, PDAnnot previous));
HOST_OPERATION(gCoreToolHFT, 318, addToGroup, void(PDPage page, PDAnnot master, PDAnnot annotation));
// When a master leaves, the next member becomes the master of the others.
HOST_OPERATION(gCoreToolHFT, 319, leaveGroup, void(PDPage page, PDAnnot annotation));
// True when the annotations are exactly one group; then *master is its master.
HOST_OPERATION(gCoreToolHFT, 321, masterOfList,
               bool(PDPage page, PDAnnot* master, const PDAnnot* annotations, int32_t count));

// Gives the local time with its offset.
HOST_OPERATION(gCoreToolHFT, 327, currentTime, void(HSTimeRec* time));

// Selects the words in the rectangle; null when there are none. PDModel::destroyTextSelection ends the selection.
HOST_OPERATION(gCoreToolHFT, 343, newTextSelectionInRect,
               PDTextSelect(PDDoc document, int32_t page, const HSFixedRect* rect));

// The host announces this as a change of IRT. A null parent ends the reply.
HOST_OPERATION(gCoreToolHFT, 1000, linkReply, void(PDPage page, PDAnnot parent, PDAnnot reply));
// True for every member of a group, the master too.
HOST_OPERATION(gCoreToolHFT, 1001, isInGroup, bool(PDPage page, PDAnnot annotation));

// The PDF version that the file claims: 1 and 7 for "1.7".
HOST_OPERATION(gCoreToolHFT, 1010, documentVersion, void(MoxDoc document, int16_t* major, int16_t* minor));
HOST_OPERATION(gCoreToolHFT, 1011, setDocumentVersion, void(MoxDoc document, int16_t major, int16_t minor));

// --- Rich text, as runs (see HavrTextServices.h), XHTML and style strings ---
// Reads the CSS declarations of a /DS entry, such as "font:sans-serif 12pt", into a new cabinet.
HOST_OPERATION(gCoreToolHFT, 1020, parseTextStyle, HSCabinet(HSText style));
// Reads XHTML or plain text into a new cabinet. What a run does not say comes from the style, which may be null.
HOST_OPERATION(gCoreToolHFT, 1021, textToRuns, HSCabinet(HSText text, HSCabinet style));
// Writes XHTML from which textToRuns makes the same runs again. What a run does not say comes from the style.
HOST_OPERATION(gCoreToolHFT, 1022, runsToMarkup, HSText(HSCabinet runs, HSCabinet style, int32_t flag));
HOST_OPERATION(gCoreToolHFT, 1023, runsToPlainText, HSText(HSCabinet runs));
// Does the same as textToRuns without a style, but fills a cabinet of the caller's.
HOST_OPERATION(gCoreToolHFT, 1024, parseMarkup, void(HSText markup, HSCabinet runs, int32_t options));
// Answers the runs that the pop-up shows, which are those of its comment: a new cabinet, or null.
HOST_OPERATION(gCoreToolHFT, 1025, popupContents, HSCabinet(PDAnnot popup));

// Always null: a selection holds the text of all its pages.
HOST_OPERATION(gCoreToolHFT, 1030, nextTextSelection, PDTextSelect(PDTextSelect selection));
// True when the middle of the second quadrilateral lies in the first, which is that of a mark.
HOST_OPERATION(gCoreToolHFT, 1031, quadCovers, bool(const HSFixedQuad* mark, const HSFixedQuad* quad));

}  // namespace CoreTool
