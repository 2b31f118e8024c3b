#include <algorithm>
#include <array>
#include <string_view>

#include "plugin/platform/unix/Cursors.h"

namespace {

constexpr int kSize = 32;

// "#" is black, "." white; everything gets a white rim.
struct Drawing {
  const char* name;
  int hotX, hotY;
  int firstRow;
  std::string_view rows;
};

// The drawings, in the order of their cursors' numbers.
constexpr Drawing kDrawings[] = {
    {"scaleall", 15, 22, 13,
     R"(
               #
              ###
             #####
            #######
               #
               #
         #     #     #
        ##     #     ##
       ###     #     ###
      ###################
       ###     #     ###
        ##     #     ##
         #     #     #
               #
               #
            #######
             #####
              ###
               #)"},
    {"placestamp", 9, 10, 0,
     R"(
       #####
      #.....#
      #.....#
       #...#
        #.#
        #.#
    ####...####
   #...........#
   #...........#
   #############

  ###############)"},
    {"Cursor_InsertComment", 16, 9, 9,
     R"(
                #
               ###
               ###
              ## ##
              ## ##
             ##   ##
             ##   ##
            ##     ##

     #######################
    #.......................#
    #..##.####.###.#####.##.#
    #.......................#
    #..####.##.#####........#
    #.......................#
     #####..################
         #.#
         ##
         #)"},
    {"embedfile", 1, 15, 6,
     R"(
              ####
             #    #
            #      #
            #      #
            #  ##  #
      #     # #  # #
     ##     # #  # #
   ####     # #  # #
  #####     # #  # #
 #########  # #  # #
  #####     # #  # #
   ####     # #  # #
     ##     # #  # #
      #     # #    #
              #    #
              #    #
               ####)"},
    {"textmarquee", 8, 12, 4,
     R"(
     ### ###
        #
        #
        #
        #
        #
        #
        #
        #
        #
        #
        #
        #      ## ### ### ##
        #      #           #
        #
        #      #           #
     ### ###   #           #
               #           #

               #           #
               ## ### ### ##)"},
    {"typewriter", 5, 0, 0,
     R"(
  #######
     #
     #
     #
     #         #
     #         #
     #        # #
     #        # #
     #       #   #
     #       #   #
     #      #     #
     #      #######
     #     #       #
     #     #       #
  ####### #         #)"},
    {"placeaudio", 1, 1, 1,
     R"(
 #
 ##
 ###
 ####
 #####
 ######
 #######
 ########
 #########
 ##########
 ######
 ### ##
 ##  ##            ##
 #    ##          #.#   #
      ##         #..# #  #
              ####..#  # #
              #.....#  # #
              #.....#  # #
              ####..#  # #
                 #..# #  #
                  #.#   #
                   ##)"},
    {"vertexmove", 1, 1, 1,
     R"(
 #
 ##
 ###
 ####
 #####
 ######
 #######
 ########
 #########
 ##########
 ######
 ### ##
 ##  ##
 #    ##      #######
      ##      #.....#
              #.....#
              #.....#
              #.....#
              #.....#
              #######)"},
    {"commtextboxmove", 1, 1, 1,
     R"(
 #
 ##
 ###
 ####
 #####
 ######
 #######
 ########
 #########
 ##########
 ######
 ### ##
 ##  ##             #
 #    ##           ###
      ##          #####
                    #
                    #
               #    #    #
              ##    #    ##
             ###############
              ##    #    ##
               #    #    #
                    #
                    #
                  #####
                   ###
                    #)"},
    {"rotatemarkup", 11, 12, 4,
     R"(
       #########
      ###########
     ###       ###
    ###         ###
   ###           ###
   ##             ##
   ##             ##
   ##             ##
   ##          #########
   ##           #######
   ##            #####
   ##             ###
   ###             #
    ###
     ###
      #######
       #######)"},
};

struct Bits {
  std::array<uint8_t, kSize * kSize / 8> black{}, mask{};
};

constexpr void set(std::array<uint8_t, kSize * kSize / 8>& bits, int x, int y) {
  if (0 <= x && x < kSize && 0 <= y && y < kSize) bits[std::size_t(y * kSize + x) / 8] |= uint8_t(1 << x % 8);
}

constexpr Bits bitsOf(const Drawing& drawing) {
  Bits bits;
  int x = 0, y = drawing.firstRow - 1;  // the rows begin with a line end
  for (char sign : drawing.rows) {
    if (sign == '#') set(bits.black, x, y);
    for (int near = 0; sign > ' ' && near < 9; ++near) set(bits.mask, x + near % 3 - 1, y + near / 3 - 1);
    x = sign == '\n' ? 0 : x + 1;
    y += sign == '\n';
  }
  return bits;
}

constexpr auto kBits = [] {
  std::array<Bits, std::size(kDrawings)> bits;
  std::ranges::transform(kDrawings, bits.begin(), &bitsOf);
  return bits;
}();

constexpr auto kPictures = [] {
  std::array<MDCursorPicture, std::size(kDrawings)> pictures{};
  for (int32_t id = 0; std::size_t(id) < pictures.size(); ++id) {
    const Drawing& drawing = kDrawings[id];
    const Bits& bits = kBits[std::size_t(id)];
    pictures[std::size_t(id)] = {id,    drawing.name, bits.black.data(), bits.mask.data(),
                                 kSize, kSize,        drawing.hotX,      drawing.hotY};
  }
  return pictures;
}();

}  // namespace

extern "C" {

[[gnu::visibility("default")]] int32_t _localGetNumCursors() { return int32_t(kPictures.size()); }

[[gnu::visibility("default")]] const MDCursorPicture* _localGetUnixCursorDataFromID(int32_t id) {
  return 0 <= id && std::size_t(id) < kPictures.size() ? &kPictures[std::size_t(id)] : nullptr;
}
}
