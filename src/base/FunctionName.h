#pragma once

namespace vantrel {

/// Returns the mangled name of a function of the program. `address` is an element of the result of backtrace(). Returns
/// null for functions of libraries. Allocates no memory, so signal handlers can call this function. The first call must
/// be outside of a signal handler, because it opens a file.
const char* FunctionName(const void* address) noexcept;

}
