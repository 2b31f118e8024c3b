// Table "CoreTool": encodings, text selections and other odds and ends; a second way to the tables.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

struct PDTextSelectRange;  // PDModel.h

inline HFT gCoreToolHFT = nullptr;

using PDTextSelect = struct PDTextSelectRec*;         // see PDModel.h
using PDFileSpec = HostHandle<struct PDFileSpecTag>;  // see PDModel::extractEmbeddedFile

namespace CoreTool {

// What the converters store in *error.
inline constexpr int32_t kConverted = 0;
inline constexpr int32_t kDestinationTooSmall = 2;
inline constexpr int32_t kNotRepresentable = 3;  // also when the destination was too small
inline constexpr int32_t kNotConvertible = 5;    // damaged input or an unknown encoding

// Between an 8-bit encoding and UTF-16BE without a mark. They answer the bytes written, only whole
// characters; without a destination the bytes needed. Lengths are in bytes; error may be null.
inline constexpr HostOperation<&gCoreToolHFT, 3,
                               int32_t(HSEncoding encoding, const char* source, int32_t sourceLength,
                                       uint8_t* destination, int32_t destinationSize, int32_t* error)>
    toUTF16{"toUTF16"};
inline constexpr HostOperation<&gCoreToolHFT, 4,
                               int32_t(HSEncoding encoding, const uint8_t* source, int32_t sourceLength,
                                       char* destination, int32_t destinationSize, int32_t* error)>
    fromUTF16{"fromUTF16"};
// The encoding that typed bytes of a keyboard script come in.
inline constexpr HostOperation<&gCoreToolHFT, 45, HSEncoding(int32_t script)> encodingOfScript{"encodingOfScript"};
inline constexpr HostOperation<&gCoreToolHFT, 59, HSEncoding(const uint8_t* text, int32_t length)> bestEncoding{
    "bestEncoding"};

// The file that a file specification names, also one from a name tree.
inline constexpr HostOperation<&gCoreToolHFT, 141, PDFileSpec(MoxObj specification)> fileOfFilespec{"fileOfFilespec"};
// Its name without folders: a new text.
inline constexpr HostOperation<&gCoreToolHFT, 325, HSText(PDFileSpec file)> displayNameOfFile{"displayNameOfFile"};

// --- Reply threads: an annotation that answers another on the same page names it in /IRT ---
// All that name the annotation, in the order of the page's list: review states and the members of
// its group (/RT /Group) too. 0 for any value that is no annotation of the page.
inline constexpr HostOperation<&gCoreToolHFT, 151, int32_t(PDPage page, PDAnnot annotation)> replyCount{"replyCount"};
inline constexpr HostOperation<&gCoreToolHFT, 152, PDAnnot(PDPage page, PDAnnot annotation, int32_t index)>
    replyAtIndex{"replyAtIndex"};
// Null for one that names nobody.
inline constexpr HostOperation<&gCoreToolHFT, 153, PDAnnot(PDPage page, PDAnnot annotation)> repliedTo{"repliedTo"};

// As Core::requestTable.
inline constexpr HostOperation<&gCoreToolHFT, 218, HFT(HSAtom name, uint32_t version)> requestTable{"requestTable"};
// Round work on the pages of a selection: 0 before it, 1 after it.
inline constexpr HostOperation<&gCoreToolHFT, 251, void(PDTextSelect selection, int32_t when)> batchTextSelection{
    "batchTextSelection"};
// What of it lies on that page: a new selection, ended with PDModel::destroyTextSelection.
inline constexpr HostOperation<&gCoreToolHFT, 252, PDTextSelect(PDTextSelect selection, int32_t page)>
    textSelectionOnPage{"textSelectionOnPage"};

// Where the annotation stands in its thread, the original first, and how many the thread has. False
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
// True for members but the master.
inline constexpr HostOperation<&gCoreToolHFT, 312, bool(PDPage page, PDAnnot annotation)> showsNoPopup{"showsNoPopup"};
// True for the master.
inline constexpr HostOperation<&gCoreToolHFT, 314, bool(PDPage page, PDAnnot annotation)> showsGroupIcon{
    "showsGroupIcon"};
// The annotation itself when it is in no group; the next after the last member is null.
inline constexpr HostOperation<&gCoreToolHFT, 315, PDAnnot(PDPage page, PDAnnot annotation)> firstOfGroup{
    "firstOfGroup"};
inline constexpr HostOperation<&gCoreToolHFT, 316, PDAnnot(PDPage page, PDAnnot previous)> nextOfGroup{"nextOfGroup"};
inline constexpr HostOperation<&gCoreToolHFT, 318, void(PDPage page, PDAnnot master, PDAnnot annotation)> addToGroup{
    "addToGroup"};
// A master leaves the others to the next of them.
inline constexpr HostOperation<&gCoreToolHFT, 319, void(PDPage page, PDAnnot annotation)> leaveGroup{"leaveGroup"};
// True when the annotations are exactly one group.
inline constexpr HostOperation<&gCoreToolHFT, 321,
                               bool(PDPage page, PDAnnot* master, const PDAnnot* annotations, int32_t count)>
    masterOfList{"masterOfList"};

// Local time with its offset.
inline constexpr HostOperation<&gCoreToolHFT, 327, void(HSTimeRec* time)> currentTime{"currentTime"};

// The words in the rectangle; null when there are none. Ended with PDModel::destroyTextSelection.
inline constexpr HostOperation<&gCoreToolHFT, 343, PDTextSelect(PDDoc document, int32_t page, const HSFixedRect* rect)>
    newTextSelectionInRect{"newTextSelectionInRect"};

// Announced as a change of IRT. A null parent ends the reply.
inline constexpr HostOperation<&gCoreToolHFT, 1000, void(PDPage page, PDAnnot parent, PDAnnot reply)> linkReply{
    "linkReply"};
// The master too.
inline constexpr HostOperation<&gCoreToolHFT, 1001, bool(PDPage page, PDAnnot annotation)> isInGroup{"isInGroup"};

// The PDF version that the file claims: 1 and 7 for "1.7".
inline constexpr HostOperation<&gCoreToolHFT, 1010, void(MoxDoc document, int16_t* major, int16_t* minor)>
    documentVersion{"documentVersion"};
inline constexpr HostOperation<&gCoreToolHFT, 1011, void(MoxDoc document, int16_t major, int16_t minor)>
    setDocumentVersion{"setDocumentVersion"};

// --- Rich text, as runs (see HavrTextServices.h), XHTML and style strings ---
// The CSS declarations of /DS: "font:sans-serif 12pt". A new cabinet.
inline constexpr HostOperation<&gCoreToolHFT, 1020, HSCabinet(HSText style)> parseTextStyle{"parseTextStyle"};
// Of XHTML or plain text. A new cabinet; what a run does not say comes from the style, which may be null.
inline constexpr HostOperation<&gCoreToolHFT, 1021, HSCabinet(HSText text, HSCabinet style)> textToRuns{"textToRuns"};
// XHTML, from which textToRuns makes the same runs again. What a run does not say comes from the style.
inline constexpr HostOperation<&gCoreToolHFT, 1022, HSText(HSCabinet runs, HSCabinet style, int32_t flag)> runsToMarkup{
    "runsToMarkup"};
inline constexpr HostOperation<&gCoreToolHFT, 1023, HSText(HSCabinet runs)> runsToPlainText{"runsToPlainText"};
// As textToRuns without a style, into a cabinet of the caller's.
inline constexpr HostOperation<&gCoreToolHFT, 1024, void(HSText markup, HSCabinet runs, int32_t options)> parseMarkup{
    "parseMarkup"};
// The runs that the pop-up shows, those of its comment: a new cabinet, or null.
inline constexpr HostOperation<&gCoreToolHFT, 1025, HSCabinet(PDAnnot popup)> popupContents{"popupContents"};

// Always null: a selection holds the text of all its pages.
inline constexpr HostOperation<&gCoreToolHFT, 1030, PDTextSelect(PDTextSelect selection)> nextTextSelection{
    "nextTextSelection"};
// True when the middle of the second lies in the first, that of a mark.
inline constexpr HostOperation<&gCoreToolHFT, 1031, bool(const HSFixedQuad* mark, const HSFixedQuad* quad)> quadCovers{
    "quadCovers"};

}  // namespace CoreTool
