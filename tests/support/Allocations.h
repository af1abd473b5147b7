// Counts what this program takes from the heap. Include it in one source file of a program only.
#pragma once

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <new>

#include <malloc.h>

static std::atomic<int64_t> allocations{0};
static std::atomic<int64_t> heldBlocks{0};  // taken and not given back
static std::atomic<int64_t> heldBytes{0};
static std::atomic<size_t> largestAllocation{0};

[[gnu::noinline]] void* operator new(size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    ++heldBlocks;
    if (size > largestAllocation) largestAllocation = size;
    void* memory = std::malloc(size ? size : 1);
    heldBytes += int64_t(malloc_usable_size(memory));
    return memory;
}
[[gnu::noinline]] void* operator new(size_t size) {
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    if (memory) --heldBlocks;
    heldBytes -= int64_t(malloc_usable_size(memory));
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept {
    operator delete(memory);
}
