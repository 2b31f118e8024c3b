/*
 * Tries the allocation helpers at their limits: oversized counts, growth from null, and text
 * copies whose end depends on the kind of text.
 */
#include <gtest/gtest.h>

#include <string_view>

#include "plugin/core/HostMemory.h"

TEST(HostMemory, refusesCountsOutOfDamagedFiles) {
  // The product is 2^32, which would wrap to zero in 32 bits.
  EXPECT_EQ(HScalloc(0x10000, 0x10000), nullptr);
  EXPECT_EQ(HScalloc(SIZE_MAX, 2), nullptr);
  EXPECT_FALSE(guarded([] { HSSureCalloc(SIZE_MAX, SIZE_MAX); }));
  EXPECT_EQ(Core::errorCode(), kErrorNoMemory);
}

TEST(HostMemory, aNewBlockIsClearedAndAGrownOneKeepsItsContents) {
  auto* block = static_cast<char*>(HSSureRealloc(nullptr, 12));
  EXPECT_EQ(std::string_view(block, 12), std::string_view("\0\0\0\0\0\0\0\0\0\0\0\0", 12));
  std::memcpy(block, "twelve bytes", 12);
  block = static_cast<char*>(HSSureRealloc(block, 10000));
  EXPECT_EQ(std::string_view(block, 12), "twelve bytes");
  HSIfNotNullFree(block);
}

TEST(HostMemory, copiesBothKindsOfTextWithTheirEnd) {
  EXPECT_EQ(miCopyStrImpl(nullptr), nullptr);
  // After FE FF a zero pair ends the text, so the single zero before N must not. The sizes include
  // the closing zeros, which are compared too.
  for (std::string_view text :
       {std::string_view("note\0\0", 6), std::string_view("\xFE\xFF\0N\0\0", 6), std::string_view("\xFE\xFF\0\0", 4)}) {
    const HostBlock<char> copy(miCopyStrImpl(text.data()));
    EXPECT_EQ(std::string_view(copy.get(), text.size()), text);
  }
}
