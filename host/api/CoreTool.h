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
inline constexpr HostOperation<&gCoreToolHFT, 3,
                               int32_t(HSEncoding encoding, const char* source, int32_t sourceLength,
                                       uint8_t* destination, int32_t destinationSize, int32_t* error)>
    toUTF16{"toUTF16"};
inline constexpr HostOperation<&gCoreToolHFT, 4,
                               int32_t(HSEncoding encoding, const uint8_t* source, int32_t sourceLength,
                                       char* destination, int32_t destinationSize, int32_t* error)>
    fromUTF16{"fromUTF16"};
// Answers the encoding in which the bytes typed on a keyboard of that script come.
inline constexpr HostOperation<&gCoreToolHFT, 45, HSEncoding(int32_t script)> encodingOfScript{"encodingOfScript"};
inline constexpr HostOperation<&gCoreToolHFT, 59, HSEncoding(const uint8_t* text, int32_t length)> bestEncoding{
    "bestEncoding"};

// Answers the file that a file specification names. It may be one from a name tree.
inline constexpr HostOperation<&gCoreToolHFT, 141, PDFileSpec(MoxObj specification)> fileOfFilespec{"fileOfFilespec"};
// Answers the name of the file without its folders, as a new text.
inline constexpr HostOperation<&gCoreToolHFT, 325, HSText(PDFileSpec file)> displayNameOfFile{"displayNameOfFile"};

// --- Reply threads: an annotation that answers another on the same page names it in /IRT ---
// These count and give all annotations that name this one, in the order of the page's list. Review states and the
// members of its group (/RT /Group) are among them. The count is 0 for anything that is no annotation of the page.
inline constexpr HostOperation<&gCoreToolHFT, 151, int32_t(PDPage page, PDAnnot annotation)> replyCount{"replyCount"};
inline constexpr HostOperation<&gCoreToolHFT, 152, PDAnnot(PDPage page, PDAnnot annotation, int32_t index)>
    replyAtIndex{"replyAtIndex"};
// Answers null for an annotation that answers nobody.
inline constexpr HostOperation<&gCoreToolHFT, 153, PDAnnot(PDPage page, PDAnnot annotation)> repliedTo{"repliedTo"};

// Does the same as Core::requestTable.
inline constexpr HostOperation<&gCoreToolHFT, 218, HFT(HSAtom name, uint32_t version)> requestTable{"requestTable"};
// Callers announce work on the pages of a selection: 0 before it, 1 after it.
inline constexpr HostOperation<&gCoreToolHFT, 251, void(PDTextSelect selection, int32_t when)> batchTextSelection{
    "batchTextSelection"};
// Answers a new selection with the part that lies on that page. PDModel::destroyTextSelection ends it.
inline constexpr HostOperation<&gCoreToolHFT, 252, PDTextSelect(PDTextSelect selection, int32_t page)>
    textSelectionOnPage{"textSelectionOnPage"};

// Answers the annotation's place in its thread, where the original comes first, and the length of the thread. False
// when the page does not list it.
inline constexpr HostOperation<&gCoreToolHFT, 286,
                               bool(PDPage page, PDAnnot annotation, int32_t* index, int32_t* count)>
    placeInThread{"placeInThread"};
// The comment that began the thread.
inline constexpr HostOperation<&gCoreToolHFT, 307, PDAnnot(PDPage page, PDAnnot annotation)> threadRoot{"threadRoot"};
// The comment to answer: the root itself, or the master of its group.
inline constexpr HostOperation<&gCoreToolHFT, 308, PDAnnot(PDPage page, PDAnnot annotation)> threadOriginal{
    "threadOriginal"};

// --- Groups: annotations that act as one. The first is the master, the others name it ---
// True for all members of a group but the master.
inline constexpr HostOperation<&gCoreToolHFT, 312, bool(PDPage page, PDAnnot annotation)> showsNoPopup{"showsNoPopup"};
// True for the master of a group.
inline constexpr HostOperation<&gCoreToolHFT, 314, bool(PDPage page, PDAnnot annotation)> showsGroupIcon{
    "showsGroupIcon"};
// Outside a group, firstOfGroup answers the annotation itself. After the last member, nextOfGroup answers null.
inline constexpr HostOperation<&gCoreToolHFT, 315, PDAnnot(PDPage page, PDAnnot annotation)> firstOfGroup{
    "firstOfGroup"};
inline constexpr HostOperation<&gCoreToolHFT, 316, PDAnnot(PDPage page, PDAnnot previous)> nextOfGroup{"nextOfGroup"};
inline constexpr HostOperation<&gCoreToolHFT, 318, void(PDPage page, PDAnnot master, PDAnnot annotation)> addToGroup{
    "addToGroup"};
// When a master leaves, the next member becomes the master of the others.
inline constexpr HostOperation<&gCoreToolHFT, 319, void(PDPage page, PDAnnot annotation)> leaveGroup{"leaveGroup"};
// True when the annotations are exactly one group; then *master is its master.
inline constexpr HostOperation<&gCoreToolHFT, 321,
                               bool(PDPage page, PDAnnot* master, const PDAnnot* annotations, int32_t count)>
    masterOfList{"masterOfList"};

// Gives the local time with its offset.
inline constexpr HostOperation<&gCoreToolHFT, 327, void(HSTimeRec* time)> currentTime{"currentTime"};

// Selects the words in the rectangle; null when there are none. PDModel::destroyTextSelection ends the selection.
inline constexpr HostOperation<&gCoreToolHFT, 343, PDTextSelect(PDDoc document, int32_t page, const HSFixedRect* rect)>
    newTextSelectionInRect{"newTextSelectionInRect"};

// The host announces this as a change of IRT. A null parent ends the reply.
inline constexpr HostOperation<&gCoreToolHFT, 1000, void(PDPage page, PDAnnot parent, PDAnnot reply)> linkReply{
    "linkReply"};
// True for every member of a group, the master too.
inline constexpr HostOperation<&gCoreToolHFT, 1001, bool(PDPage page, PDAnnot annotation)> isInGroup{"isInGroup"};

// The PDF version that the file claims: 1 and 7 for "1.7".
inline constexpr HostOperation<&gCoreToolHFT, 1010, void(MoxDoc document, int16_t* major, int16_t* minor)>
    documentVersion{"documentVersion"};
inline constexpr HostOperation<&gCoreToolHFT, 1011, void(MoxDoc document, int16_t major, int16_t minor)>
    setDocumentVersion{"setDocumentVersion"};

// --- Rich text, as runs (see HavrTextServices.h), XHTML and style strings ---
// Reads the CSS declarations of a /DS entry, such as "font:sans-serif 12pt", into a new cabinet.
inline constexpr HostOperation<&gCoreToolHFT, 1020, HSCabinet(HSText style)> parseTextStyle{"parseTextStyle"};
// Reads XHTML or plain text into a new cabinet. What a run does not say comes from the style, which may be null.
inline constexpr HostOperation<&gCoreToolHFT, 1021, HSCabinet(HSText text, HSCabinet style)> textToRuns{"textToRuns"};
// Writes XHTML from which textToRuns makes the same runs again. What a run does not say comes from the style.
inline constexpr HostOperation<&gCoreToolHFT, 1022, HSText(HSCabinet runs, HSCabinet style, int32_t flag)> runsToMarkup{
    "runsToMarkup"};
inline constexpr HostOperation<&gCoreToolHFT, 1023, HSText(HSCabinet runs)> runsToPlainText{"runsToPlainText"};
// Does the same as textToRuns without a style, but fills a cabinet of the caller's.
inline constexpr HostOperation<&gCoreToolHFT, 1024, void(HSText markup, HSCabinet runs, int32_t options)> parseMarkup{
    "parseMarkup"};
// Answers the runs that the pop-up shows, which are those of its comment: a new cabinet, or null.
inline constexpr HostOperation<&gCoreToolHFT, 1025, HSCabinet(PDAnnot popup)> popupContents{"popupContents"};

// Always null: a selection holds the text of all its pages.
inline constexpr HostOperation<&gCoreToolHFT, 1030, PDTextSelect(PDTextSelect selection)> nextTextSelection{
    "nextTextSelection"};
// True when the middle of the second quadrilateral lies in the first, which is that of a mark.
inline constexpr HostOperation<&gCoreToolHFT, 1031, bool(const HSFixedQuad* mark, const HSFixedQuad* quad)> quadCovers{
    "quadCovers"};

}  // namespace CoreTool
