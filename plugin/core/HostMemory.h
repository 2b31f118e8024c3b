// Blocks of the heap that the host and its plug-ins share.
//
// Many host operations give a block that the caller frees; others take one over. Everything else
// in the plug-in lives in std:: containers.
#pragma once

#include <cstring>
#include <memory>
#include <string>
#include <string_view>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"

struct FreeHostBlock {
  void operator()(void* block) const { HavrSupport::freeBlock(block); }
};

// Owns what a host operation gave us: HostBlock<char> url(HavrSupport::pathURL(fileSystem, path));
template <class Type>
using HostBlock = std::unique_ptr<Type, FreeHostBlock>;

// Moves a zero-terminated text of the host into a string; null gives an empty one.
inline std::string takeHostString(char* text) {
  const HostBlock<char> block(text);
  return text ? std::string(text) : std::string();
}

// A block with these bytes and two zeros behind them, for host operations that take a text over.
inline char* copyToHostHeap(std::string_view bytes) {
  char* block = static_cast<char*>(HavrSupport::allocate(bytes.size() + 2));
  if (!block) raiseHostError(kErrorNoMemory);
  std::memcpy(block, bytes.data(), bytes.size());
  block[bytes.size()] = block[bytes.size() + 1] = '\0';
  return block;
}

// --- Blocks by size ---
// The "Sure" ones raise kErrorNoMemory in the place of a null answer. Freed with HSIfNotNullFree.

// Allocates a cleared block. Answers null, without asking the host, when all items together take 4 GB or more: such
// counts come out of damaged files.
void* HScalloc(std::size_t count, std::size_t size);
void* HSSureCalloc(std::size_t count, std::size_t size);
// A null block gives a new, cleared one. When it raises, the old block is still there.
void* HSSureRealloc(void* block, std::size_t size);
inline void HSIfNotNullFree(void* block) { HavrSupport::freeBlock(block); }

// Copies; null when the host has no memory, and for a null text.
void* miCopyMem(const void* source, std::size_t size);
char* miCopyStrImpl(const char* text);  // 8-bit, or UTF-16 after FE FF
