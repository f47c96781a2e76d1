#pragma once

#include <cstddef>

namespace vantrel {

/// Allocates small blocks of memory for objects, texts and collections. A player's state consists of hundreds of
/// thousands of such blocks, and often one thread creates them and another frees them. Each thread keeps the blocks
/// that it frees, and passes them on in batches if it has too many. The pool never returns memory to the system.
class Pool {
public:
    /// The memory is aligned for any type. Large blocks come from the standard allocator.
    static void* Allocate(size_t size);
    /// `size` must be the size with which the block was allocated.
    static void Free(void* block, size_t size) noexcept;
};

// AllocateBlock() and FreeBlock() use the pool, except in builds with sanitizers, which need to watch each block.
void* AllocateBlock(size_t size);
void FreeBlock(void* block, size_t size) noexcept;

/// The base class of types whose objects are allocated in the pool.
struct Pooled {
    static void* operator new(size_t size) { return AllocateBlock(size); }
    static void operator delete(void* block, size_t size) noexcept { FreeBlock(block, size); }
};

}
