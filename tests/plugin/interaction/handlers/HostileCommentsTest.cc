/*
 * Loads comments that break the usual rules, such as replies in a circle, malformed arrays, huge
 * point lists and rectangles far off the page, and drives them with keys, mouse and direct calls.
 * Most tests note the state first, let the events run, undo, and compare. Where a change must be
 * refused, the saved values are compared as text instead. The random test mixes such events on
 * ordinary comments and depends on its seed alone, so a run can be repeated.
 */
#include <cstdlib>
#include <ctime>
#include <random>

#include "host/api/viewer/LongDrawings.h"
#include "host/pdf/annotations/RoomForDrawings.h"
#include "host/pdf/documents/UndoHistory.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "tests/plugin/interaction/handlers/CommentsInWindow.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"

class HostileCommentsTest : public CommentsInWindow {
 protected:
  // In /IRT, A with a number means the comment at that place in the list, counted from one. So
  // ring1 (A1) and ring2 (A2) name each other as a group, loop1 (A3) and loop2 (A4) answer each
  // other, and self (A5) belongs to itself. Putting an entry in front of these would shift the
  // numbers and break the circles.
  static std::vector<std::string> oddComments() {
    return {square("ring1", 100, 600, "/IC [1 0 0] /IRT A2 /RT /Group"),
            square("ring2", 200, 600, "/IC [0 1 0] /IRT A1 /RT /Group"),
            square("loop1", 300, 600, "/IRT A4 /Contents (one)"),
            square("loop2", 400, 600, "/IRT A3 /Contents (two)"),
            square("self", 100, 500, "/IRT A5 /RT /Group"),
            "/Subtype /Square /NM (point) /Rect [230 530 230 530]",
            "/Subtype /Circle /NM (none)",
            "/Subtype /Square /NM (far) /Rect [-9000 -9000 -8000 -8000]",
            "/Subtype /Square /NM (wide) /Rect [-500000 470 500000 490] /IC [0 0 1]",
            "/Subtype /Line /NM (line) /Rect [300 500 400 560]",
            "/Subtype /Polygon /NM (polygon) /Rect [400 500 460 560] /Vertices [400]",
            "/Subtype /Highlight /NM (mark) /Rect [100 440 200 460] /QuadPoints [1 2 3]",
            "/Subtype /Text /NM (note) /F 28 /Rect [230 440 250 460] /AP 7 /RC (<p><b>) /Contents (\\377\\000<&)",
            "/Subtype /Ink /NM (ink) /Rect [300 420 360 460] /AP << /N 7 /R << >> >> /F 288",
            "/Subtype /Unheard /Rect [400 420 460 460]",
            "/Subtype 7 /Rect [480 420 520 460]"};
  }
};

TEST_F(HostileCommentsTest, oddCommentsAreWalkedPointedAtAndChanged) {
  open({oddComments()});
  const auto before = snapshot();
  // There are as many rounds as oddComments has entries. Escape comes last in a round, so that a
  // menu opened by the Menu key does not take the next Tab.
  for (int step = 0; step < 16; ++step) {
    press("Tab");
    for (const char* keys : {"Right", "shift+Down", "ctrl+c", "Menu", "Escape"}) press(keys);
  }
  // The grid meets the comments row by row: (130, 630) is in ring1, (230, 530) is the rectangle
  // without size, (500, 480) is in the wide one. Delete follows each drag, so a later place can
  // meet what lay beneath.
  for (const double y : {630, 530, 480, 450})
    for (const double x : {130, 230, 330, 430, 500}) {
      drag(at(x, y), at(x + 10, y + 5));
      press("Delete");
    }
  // The body is empty because undo() does the work and answers false once nothing is left to take
  // back.
  while (viewer::UndoHistory::of(document).undo()) {
  }
  // Just the number is compared here; the random test below also compares the values.
  EXPECT_EQ(snapshot().size(), before.size());
  EXPECT_EQ(viewer::takeAlertLog(), std::vector<std::string>());
}

// To move, copy or draw it anew would hold the window for seconds.
TEST_F(HostileCommentsTest, whatHasTooManyPointsCanBeDeletedAndNothingElse) {
  // This gives 100,001 points. The remainders keep x within 100 to 199 and y within 500 to 596, so
  // it is their number that is extreme and not their place. The polygon uses the same list
  // although its rectangle lies further right.
  std::string points;
  for (int i = 0; i <= 100'000; ++i) points += std::to_string(100 + i % 100) + " " + std::to_string(500 + i % 97) + " ";
  open({{"/Subtype /Ink /NM (ink) /Rect [100 500 200 600] /C [1 0 0] /InkList [[" + points + "]]",
         "/Subtype /Polygon /NM (polygon) /Rect [300 500 400 600] /C [1 0 0] /Vertices [" + points + "]"}});
  // Counting by subtype lets a paste bring a comment of another kind without disturbing the check.
  const auto drawings = [this] {
    return std::ranges::count_if(gCPDAnnotFactory->getAnnotVector(model), [](const CPDAnnot* comment) {
      return comment->getSubtype() == Ink_K || comment->getSubtype() == Polygon_K;
    });
  };
  for (const char* name : {"ink", "polygon"}) {
    const CFPRect place = rectOf(name);
    select(name);
    drag(at(place.left, place.bottom), at(place.left + 50, place.bottom - 50));
    // The drag may have changed the selection, and the keys have to reach this comment for the
    // next check to mean something.
    select(name);
    for (const char* keys : {"Right", "shift+Down"}) press(keys);
    EXPECT_EQ(rectOf(name), place) << name;
    for (const char* keys : {"ctrl+c", "ctrl+v"}) press(keys);  // that may bring what was copied before
    EXPECT_EQ(drawings(), 2) << name;
    select(name);
    press("Delete");
    EXPECT_FALSE(named(name));
    // The undo is needed for the next round too: with the ink still gone, drawings() would answer
    // 1 for the polygon.
    EXPECT_TRUE(viewer::UndoHistory::of(document).undo());
    EXPECT_TRUE(named(name));
  }
}

// Fixed-point numbers do not reach there: whoever wrote such a place would write another one.
TEST_F(HostileCommentsTest, whatLiesTooFarOutStaysAsItIsAndCanBeDeleted) {
  const std::string entries = "/C [1 0 0] /F 4 /T (Bo) /AP << /N 7 0 R >> ";
  // Both squares are on the first page. The second page is empty, but its own box starts at 40000,
  // which the attempts to make new comments use further down.
  PdfText text = ShownComments::textOf({{"/Subtype /Square /NM (far) /Rect [40000 500 40100 600] " + entries,
                                         "/Subtype /Square /NM (wide) /Rect [-500000 400 500000 450] " + entries},
                                        {"page /MediaBox [40000 0 40612 792]"}});
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 9 9]", "0 1 0 rg 0 0 9 9 re f");
  open(text);
  widget(viewer::kSomeAreOutOfReach);
  // The entries are joined as they are written in the saved file, so even a number that was merely
  // rounded and written back would show as a difference.
  const auto places = [this] {
    std::string all;
    for (QPDFObjectHandle one : saved(0, "/Square"))
      for (const char* key : {"/Rect", "/C", "/Contents"}) all += one.getKey(key).unparse();
    return all;
  };
  const std::string before = places();
  EXPECT_EQ(colorAt(300, 425), kGreen);
  select("wide");
  for (const char* keys : {"Right", "shift+Down"}) press(keys);
  drag(at(300, 425), at(300, 300));
  // Colour, text and rectangle are refused alike, even though the new rectangle of 0 to 9 would
  // itself be within reach. What counts is where the comment lies now.
  for (const char* name : {"far", "wide"}) {
    for (const auto& [key, value] : {std::pair<HSAtom, CAgg>{strokeColor_K, HFPDColorValueSet(kColorGray, 0)},
                                     {contents_K, "new"},
                                     {rect_K, CFPRect{.bottom = 0, .left = 0, .right = 9, .top = 9}}}) {
      EXPECT_FALSE(guarded([&] { named(name)->setParam(key, value, kUserEdit); }));
      EXPECT_EQ(Core::errorCode(), kErrorOutOfReach);
    }
    PDModel::setPopupOpen(named(name)->getPopup(), true);  // it can be read
  }
  settle();
  EXPECT_EQ(places(), before);
  EXPECT_EQ(colorAt(300, 425), kGreen);

  // Page 0 gets a rectangle from 40000 to 40100, out of reach by itself. Page 1 gets one from 0 to
  // 100, which is small, but its page begins at 40000. Both have to be refused.
  for (const int page : {0, 1}) {
    CAgg params = CAgg::HSAtomMap{{type_K, Square_K}, {page_K, page}};
    params[rect_K] = CFPRect{.bottom = 0, .left = page ? 0.0 : 40000, .right = page ? 100.0 : 40100, .top = 100};
    EXPECT_FALSE(guarded([&] { gCPDAnnotFactory->newAnnot(model, params, kUserEdit); })) << page;
  }

  // Deleting writes no new place, so it is allowed, and undo must bring back the very same text
  // for the rectangle.
  click(at(300, 425));
  press("Delete");
  EXPECT_EQ(saved(0, "/Square").size(), 1u);
  EXPECT_TRUE(viewer::UndoHistory::of(document).undo());
  EXPECT_EQ(places(), before);
}

// Each member of the one group names the one before it, each answer of the other thread too.
TEST_F(HostileCommentsTest, longChainsOpenAndAnswerAtOnce) {
  constexpr int kLength = 3000;
  std::vector<std::string> comments;
  for (int i = 0; i < 2 * kLength; ++i) {
    const bool isGroup = i < kLength;
    const int first = isGroup ? 0 : kLength;
    // The numbers count from one, so A with i names the comment at index i - 1. Index 0 has none
    // before it and gets A3000, the last of the group, which closes the circle. Index 3000 gets 0
    // and therefore no /IRT: it is the root of the thread.
    const int answered = i > first ? i : isGroup ? kLength : 0;  // the group is a circle
    comments.push_back(
        std::string(isGroup ? "/Subtype /Square /Rect [100 500 200 600]" : "/Subtype /Text /Rect [9 9 9 9]") +
        " /F 4 /NM (" + std::to_string(i) + ")" + (answered ? " /IRT A" + std::to_string(answered) : "") +
        (isGroup ? " /RT /Group" : ""));
  }
  // std::clock counts processor time, so waiting for the window does not use up the twenty
  // seconds.
  const std::clock_t begin = std::clock();
  open({comments});
  click(at(100, 550));
  press("Right");
  click(at(400, 300));
  EXPECT_LT(std::clock() - begin, 20 * CLOCKS_PER_SEC);
}

// MARQEL_SEED chooses another run. Undo afterwards gives the comments back as they were.
TEST_F(HostileCommentsTest, randomEventsLeaveNothingThatUndoCannotTakeBack) {
  const char* const seed = std::getenv("MARQEL_SEED");
  std::mt19937 random(seed ? unsigned(std::atoi(seed)) : 1);
  // An empty container would mean a remainder by zero, so callers must rule that out first, as
  // anywhere() does once all comments have been deleted.
  const auto pick = [&](const auto& all) { return all[random() % std::size(all)]; };
  open({{square("a", 100, 600), square("b", 200, 600), square("c", 300, 600), "/Subtype /Text /NM (r) /IRT A1",
         "/Subtype /Line /NM (l) /Rect [100 500 200 560] /L [105 505 195 555]",
         "/Subtype /Text /NM (n) /F 28 /Rect [220 520 240 540]", "/Subtype /Stamp /NM (s) /Rect [300 500 360 560]"},
        {"page /Rotate 90", square("d", 100, 100)}});
  setZoom(0.5);
  const auto before = snapshot();
  // About a quarter of the spots are arbitrary places on either page. The others aim at a comment,
  // two in three at its centre, to move it, and the rest at its bottom right corner, to resize it.
  const auto anywhere = [&] {
    const std::vector<CPDAnnot*> all = gCPDAnnotFactory->getAnnotVector(model);
    if (all.empty() || random() % 4 == 0) return at(50 + random() % 300, 50 + random() % 600, int(random() % 2));
    const CPDAnnot* const annot = pick(all);
    const CFPRect rect = annot->getParam(rect_K).toCFPRect();
    const CFPPoint point = random() % 3 ? rect.center() : CFPPoint{rect.right, rect.bottom};
    return at(point.h, point.v, annot->getPage());
  };
  constexpr const char* kKeys[] = {"Tab",    "shift+Tab", "Left",   "shift+Up", "Delete",      "Escape",
                                   "ctrl+c", "ctrl+x",    "ctrl+v", "ctrl+z",   "ctrl+shift+z"};
  constexpr const char* kItems[] = {"Group", "Ungroup", "Delete", "Reset Pop-Up Note Location"};
  // The warning would interrupt the events whenever Group is chosen. It is switched on again after
  // the loop, as the setting outlives this use.
  HavrView::setDontShowAgain("Marqel:GroupWarning", 1);
  for (int event = 0; event < 150 && !HasFailure(); ++event) {
    const Spot spot = anywhere();
    // Clicks, drags and menus get one case in six each; the remaining three go to the keyboard,
    // which is half of the events.
    switch (random() % 6) {
      case 0:
        click(spot, random() % 2 ? "shift" : "");
        break;
      case 1:
        mouseDown(spot);
        dragTo(spot.movedBy(int(random() % 80) - 40, int(random() % 80) - 40));
        // After Escape the button is still down, so the release below is needed in either case.
        if (random() % 3 == 0) press("Escape");
        mouseUp();
        break;
      case 2:
        rightClick(spot);
        // An item that is absent or greyed out cannot be chosen. Escape then closes the menu, so
        // that the next event does not land in it.
        if (const char* item = pick(kItems); shows(item) && gtk_widget_is_sensitive(widget(item)))
          choose({item});
        else
          press("Escape");
        break;
      default:
        press(pick(kKeys));
    }
  }
  HavrView::setDontShowAgain("Marqel:GroupWarning", 0);
  while (viewer::UndoHistory::of(document).undo()) {
  }
  const auto after = snapshot();
  EXPECT_EQ(after.size(), before.size());
  // With equal sizes, finding each old name with its old values also proves that no comment was
  // added.
  for (const auto& [name, params] : before) EXPECT_TRUE(after.contains(name) && after.at(name) == params) << name;
}
