#pragma once

#include <cstddef>

namespace vantrel {

/// Memory for the small blocks that objects, texts and collections are made of. A player's state has hundreds of
/// thousands of them, often made by one thread and dropped by another. Each thread keeps the blocks it frees and hands
/// surplus on in batches; memory once taken stays with the pool.
class Pool {
public:
    /// Aligned for anything. Large blocks are passed on to the usual allocator.
    static void* Allocate(size_t size);
    /// With the size that it was allocated with.
    static void Free(void* block, size_t size) noexcept;
};

// The way to the pool. Sanitized builds go past it, for they watch each block.
void* AllocateBlock(size_t size);
void FreeBlock(void* block, size_t size) noexcept;

/// Base of classes whose objects come from the pool.
struct Pooled {
    static void* operator new(size_t size) { return AllocateBlock(size); }
    static void operator delete(void* block, size_t size) noexcept { FreeBlock(block, size); }
};

}
