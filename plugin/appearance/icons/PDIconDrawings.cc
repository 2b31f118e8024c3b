// The drawings of the icons, in the words of PDF. Places are "x y" in points from the lower left corner.
//
//   x y m                   begin a path there         B    fill and outline the path (B*: leave holes)
//   x y l                   a line to there            f    fill it
//   x1 y1 x2 y2 x y c       a curve to there           S    outline it
//   x y width height re     a rectangle                h    close it
//
// The body of an icon has the colour of its comment. Outline and details are black, or gray on a dark body.
//
//   $fill, $strokeFill      fill, or draw lines, in the colour of the comment from here on
//   $fillStroke, $stroke    the same in the colour of the outline
//   $pen                    thin lines with round ends; "1.2 w" makes them wider, for details
//
// Straight edges lie on half points and so in the middle of a pixel: they are sharp at the smallest size.
#include "plugin/appearance/icons/CPDIconMgr.h"
#include "resources/strings/note-icons.h"

namespace {

// clang-format off
constexpr PDIconInfoRec kIcons[] = {
    // Notes
    {"Note", IDS_NOTEICON_TEXTNOTE, {18, 20}, kNoteIcon,  // a sheet, its turned corner, writing
     "$fill $stroke $pen 0.5 2.5 m 0.5 1.4 1.4 0.5 2.5 0.5 c 15.5 0.5 l 16.6 0.5 17.5 1.4 17.5 2.5 c 17.5 14.1 l "
     "17.5 14.4 17.4 14.6 17.2 14.8 c 12.8 19.2 l 12.6 19.4 12.4 19.5 12.1 19.5 c 2.5 19.5 l "
     "1.4 19.5 0.5 18.6 0.5 17.5 c h B "
     "12.5 19.2 m 12.5 15.5 l 12.5 15 13 14.5 13.5 14.5 c 17.2 14.5 l S "
     "$fillStroke 4 11 6 1 re 4 8 10 1 re 4 5 10 1 re f "},
    {"Insert", IDS_NOTEICON_INSERTTEXT, {20, 17}, kNoteIcon,
     "$stroke $fill 0 i 0.59 w 4 M 0 j 0 J []0 d  10.01 0.33 m 0.54 0.33 l 5.27 8.35 l 10.01 16.36 l 14.74 8.35 l "
     "19.47 0.33 l 10.01 0.33 l h B "},
    {"Comment", IDS_NOTEICON_COMMENT, {20, 18}, kNoteIcon,  // a speech bubble with three dots
     "$stroke $fill $pen 9.5 5.5 m 17.5 5.5 l 18.6 5.5 19.5 6.4 19.5 7.5 c 19.5 15.5 l 19.5 16.6 18.6 17.5 17.5 17.5 c "
     "2.5 17.5 l 1.4 17.5 0.5 16.6 0.5 15.5 c 0.5 7.5 l 0.5 6.4 1.4 5.5 2.5 5.5 c 4.5 5.5 l 4.5 1.6 l "
     "4.5 1.2 4.9 1 5.2 1.3 c h B "
     "$fillStroke 4.9 11.5 m 4.9 13 7.1 13 7.1 11.5 c 7.1 10 4.9 10 4.9 11.5 c "
     "8.9 11.5 m 8.9 13 11.1 13 11.1 11.5 c 11.1 10 8.9 10 8.9 11.5 c "
     "12.9 11.5 m 12.9 13 15.1 13 15.1 11.5 c 15.1 10 12.9 10 12.9 11.5 c f "},
    {"Check", IDS_NOTEICON_CHECK, {19, 17}, kNoteIcon,
     "$fill $stroke $pen 3.8 10.1 m 7.3 7.3 l 14.5 16.4 l 18.3 13.4 l 8.1 0.5 l 0.8 6.3 l h B "},
    {"Circle", IDS_NOTEICON_CIRCLE, {20, 20}, kNoteIcon,  // a ring
     "$fill $stroke $pen 19.5 10 m 19.5 15.2 15.2 19.5 10 19.5 c 4.8 19.5 0.5 15.2 0.5 10 c "
     "0.5 4.8 4.8 0.5 10 0.5 c 15.2 0.5 19.5 4.8 19.5 10 c h "
     "15 10 m 15 12.8 12.8 15 10 15 c 7.2 15 5 12.8 5 10 c 5 7.2 7.2 5 10 5 c 12.8 5 15 7.2 15 10 c h B* "},
    {"Cross", IDS_NOTEICON_CROSS, {20, 20}, kNoteIcon,
     "$fill $stroke $pen 10 13.5 m 15.9 19.4 l 19.4 15.9 l 13.5 10 l 19.4 4.1 l 15.9 0.6 l 10 6.5 l 4.1 0.6 l "
     "0.6 4.1 l 6.5 10 l 0.6 15.9 l 4.1 19.4 l h B "},
    {"RightPointer", IDS_NOTEICON_RIGHTPOINTER, {20, 17}, kNoteIcon,
     "$fill 0 i  19.17 8.42 m 0.61 16.25 l 3.93 8.42 l 0.61 0.59 l 19.17 8.42 l h f "
     "$stroke 0.59 w 4 M 0 j 0 J []0 d  19.17 8.42 m 0.61 16.25 l 3.93 8.42 l 0.61 0.59 l 19.17 8.42 l h S "},
    {"RightArrow", IDS_NOTEICON_RIGHTARROW, {20, 14}, kNoteIcon,
     "$fill $stroke $pen 19.6 7 m 10.4 13.6 l 10.9 9.5 l 0.5 9.5 l 0.5 4.5 l 10.9 4.5 l 10.4 0.4 l h B "},
    {"UpArrow", IDS_NOTEICON_UPARROW, {19, 20}, kNoteIcon,
     "$fill $stroke 0 i 0.59 w 4 M 1 j 0 J []0 d  0.42 7.29 m 9.38 19.64 l 18.59 7.29 l 12.75 7.84 l 12.75 0.36 l "
     "6.13 0.36 l 6.13 7.84 l 0.42 7.29 l h B "},
    {"UpLeftArrow", IDS_NOTEICON_UPLEFTARROW, {17, 17}, kNoteIcon,
     "$fill $stroke 0 i 0.59 w 4 M 1 j 0 J []0 d  2.93 1.36 m 0.41 16.55 l 15.78 14.20 l 11.25 10.47 l 16.61 5.11 l "
     "11.93 0.43 l 6.57 5.79 l 2.93 1.36 l h B "},
    {"Star", IDS_NOTEICON_STAR, {20, 19}, kNoteIcon,
     "$fill $stroke 0 i 0.59 w 4 M 1 j 0 J []0 d  9.96 18.61 m 12.93 12.60 l 19.56 11.64 l 14.76 6.96 l 15.89 0.36 l "
     "9.96 3.47 l 4.04 0.36 l 5.17 6.96 l 0.37 11.64 l 7.00 12.60 l 9.96 18.61 l h B "},
    {"Help", IDS_NOTEICON_HELP, {20, 20}, kNoteIcon,  // a disc, the question mark wide in black, then narrow in white
     "$fill $stroke $pen 19.5 10 m 19.5 15.2 15.2 19.5 10 19.5 c 4.8 19.5 0.5 15.2 0.5 10 c "
     "0.5 4.8 4.8 0.5 10 0.5 c 15.2 0.5 19.5 4.8 19.5 10 c h B "
     "3.2 w 6.6 12.9 m 6.7 14.4 7.8 15.6 9.3 15.9 c 10.8 16.2 12.3 15.5 13 14.2 c 13.7 12.9 13.5 11.3 12.4 10.2 c "
     "11.2 9 10 8.7 10 7.5 c 10 4 m 10 4.1 l S "
     "1 G 2 w 6.6 12.9 m 6.7 14.4 7.8 15.6 9.3 15.9 c 10.8 16.2 12.3 15.5 13 14.2 c 13.7 12.9 13.5 11.3 12.4 10.2 c "
     "11.2 9 10 8.7 10 7.5 c 10 4 m 10 4.1 l S "},
    {"Key", IDS_NOTEICON_KEY, {18, 17}, kNoteIcon,  // the outline of its bit, the bow with a hole, the bit
     "$fill $stroke $pen 3 w 7.5 7 m 16.2 15.2 l 11.6 10.9 m 13.6 8.8 l 15.2 14.3 m 16.4 13 l S "
     "0.59 w 10.3 5.4 m 10.3 8.1 8.1 10.3 5.4 10.3 c 2.7 10.3 0.5 8.1 0.5 5.4 c 0.5 2.7 2.7 0.5 5.4 0.5 c "
     "8.1 0.5 10.3 2.7 10.3 5.4 c h 2.9 4.6 m 2.9 6.9 6.3 6.9 6.3 4.6 c 6.3 2.3 2.9 2.3 2.9 4.6 c h B* "
     "$strokeFill 1.82 w 7.5 7 m 16.2 15.2 l 11.6 10.9 m 13.6 8.8 l 15.2 14.3 m 16.4 13 l S "},
    {"Paragraph", IDS_NOTEICON_PARAGRAPH, {11, 20}, kNoteIcon,  // the sign is a letter: outlined first, then filled
     "$fill $stroke $pen 1.2 w BT /Helv 19 Tf 0.45 4.96 Td 1 Tr (\\266) Tj 0 0 Td 0 Tr (\\266) Tj ET ", &Helv_K},
    {"NewParagraph", IDS_NOTEICON_NEWPARAGRAPH, {13, 20}, kNoteIcon,  // the same with a plus sign
     "$fill $stroke $pen 1.2 w BT /Helv 19 Tf 2.5 4.96 Td 1 Tr (\\266) Tj 0 0 Td 0 Tr (\\266) Tj ET "
     "3 w 3.3 1.5 m 3.3 5.1 l 1.5 3.3 m 5.1 3.3 l S "
     "$strokeFill 1.82 w 3.3 1.5 m 3.3 5.1 l 1.5 3.3 m 5.1 3.3 l S ", &Helv_K},

    // Sounds
    {"Speaker", IDS_NOTEICON_SOUND, {20, 15}, kSoundIcon,  // and three waves
     "$stroke $fill $pen 0.5 5.5 m 0.5 4.9 0.9 4.5 1.5 4.5 c 4.5 4.5 l 7.9 1.9 l 8.5 1.3 9.5 1.8 9.5 2.6 c 9.5 12.4 l "
     "9.5 13.2 8.5 13.7 7.9 13.1 c 4.5 10.5 l 1.5 10.5 l 0.9 10.5 0.5 10.1 0.5 9.5 c h B "
     "1.2 w 11.9 4.6 m 13.4 6.3 13.4 8.7 11.9 10.4 c 14.2 2.7 m 16.6 5.5 16.6 9.5 14.2 12.3 c "
     "16.5 0.8 m 19.8 4.7 19.8 10.3 16.5 14.2 c S "},
    {"Mic", IDS_NOTEICON_MIC, {13, 18}, kSoundIcon,  // the capsule, its stand, its foot, the grille with two slots
     "$stroke $fill $pen 3.5 10.5 m 3.5 8.8 4.8 7.5 6.5 7.5 c 8.2 7.5 9.5 8.8 9.5 10.5 c 9.5 14.5 l "
     "9.5 16.2 8.2 17.5 6.5 17.5 c 4.8 17.5 3.5 16.2 3.5 14.5 c h B "
     "1.2 w 1 11 m 1 9.5 l 1 6.5 3.5 4 6.5 4 c 9.5 4 12 6.5 12 9.5 c 12 11 l 6.5 4 m 6.5 1 l S "
     "$fillStroke 3 0 7 1 re f "
     "3.5 12 m 9.5 12 l 9.5 14.5 l 9.5 16.2 8.2 17.5 6.5 17.5 c 4.8 17.5 3.5 16.2 3.5 14.5 c f "
     "$strokeFill 1 w 4.5 13.5 m 8.5 13.5 l 4.8 15.5 m 8.2 15.5 l S "},
    {"Ear", IDS_NOTEICON_EAR, {19, 20}, kSoundIcon,
     "$fill $stroke $pen 2.5 12 m 2.5 16.6 5.7 19.5 9.7 19.5 c 14.2 19.5 17 16.4 17 12.6 c 17 8.8 13.4 8 12.6 5 c "
     "11.9 2.2 10.4 0.5 7.6 0.5 c 5 0.5 3.2 2.2 3.1 4.8 c 3 6.8 4.2 7.2 4.2 8.8 c 4.2 10 2.5 10.4 2.5 12 c h B "
     "1.2 w 5.6 12.8 m 5.8 15 7.4 16.5 9.7 16.5 c 12.2 16.5 14 14.9 14 12.5 c 14 9.8 11 9.6 10 7.2 c "
     "9.4 5.6 8.8 4 7 4 c S "},

    // Attached files
    {"PushPin", IDS_NOTEICON_ATTACH, {14, 20}, kAttachmentIcon,
     "$fill $stroke $pen 2.5 18.5 m 2.5 19.1 2.9 19.5 3.5 19.5 c 9.5 19.5 l 10.1 19.5 10.5 19.1 10.5 18.5 c 10.5 17 l "
     "10.5 16.7 10.3 16.5 10 16.5 c 9.5 16.5 l 9.5 12.3 l 9.5 12.1 9.6 11.9 9.7 11.7 c 11.5 9.1 l "
     "11.9 8.4 11.4 7.5 10.6 7.5 c 2.4 7.5 l 1.6 7.5 1.1 8.4 1.5 9.1 c 3.3 11.7 l 3.4 11.9 3.5 12.1 3.5 12.3 c "
     "3.5 16.5 l 3 16.5 l 2.7 16.5 2.5 16.7 2.5 17 c h B "
     "1.2 w 6.5 7 m 6.5 0.8 l S "},
    {"Graph", IDS_NOTEICON_GRAPH, {20, 20}, kAttachmentIcon,  // white paper, the axis, three bars
     "1 g $stroke $pen 0.5 2.5 m 0.5 1.4 1.4 0.5 2.5 0.5 c 17.5 0.5 l 18.6 0.5 19.5 1.4 19.5 2.5 c 19.5 17.5 l "
     "19.5 18.6 18.6 19.5 17.5 19.5 c 2.5 19.5 l 1.4 19.5 0.5 18.6 0.5 17.5 c h B "
     "$fillStroke 3 3 14 1 re f "
     "$fill 4.5 3.5 3 5 re 8.5 3.5 3 9 re 12.5 3.5 3 13 re B "},
    {"Tag", IDS_NOTEICON_TAGS, {20, 16}, kAttachmentIcon,  // with a hole and writing
     "$fill $stroke $pen 5.9 15 m 6.3 15.3 6.8 15.5 7.2 15.5 c 17.5 15.5 l 18.6 15.5 19.5 14.6 19.5 13.5 c 19.5 2.5 l "
     "19.5 1.4 18.6 0.5 17.5 0.5 c 7.2 0.5 l 6.8 0.5 6.3 0.7 5.9 1 c 1.2 4.9 l 0.8 5.3 0.5 5.8 0.5 6.4 c 0.5 9.6 l "
     "0.5 10.2 0.8 10.7 1.2 11.1 c h 3.3 8 m 3.3 10.3 6.7 10.3 6.7 8 c 6.7 5.7 3.3 5.7 3.3 8 c h B* "
     "$fillStroke 9 9 7 1 re 9 6 7 1 re f "},
    {"Paperclip", IDS_NOTEICON_PAPERCLIP, {7, 17}, kAttachmentIcon,
     "$stroke $fill $pen 1 w 6.5 12.5 m 6.5 3.5 l 6.5 1.8 5.2 0.5 3.5 0.5 c 1.8 0.5 0.5 1.8 0.5 3.5 c 0.5 14.5 l "
     "0.5 15.6 1.4 16.5 2.5 16.5 c 3.6 16.5 4.5 15.6 4.5 14.5 c 4.5 4.5 l 4.5 3.9 4.1 3.5 3.5 3.5 c "
     "2.9 3.5 2.5 3.9 2.5 4.5 c 2.5 12.5 l B "},
};
// clang-format on

}  // namespace

std::span<const PDIconInfoRec> PDIconDrawings() { return kIcons; }
