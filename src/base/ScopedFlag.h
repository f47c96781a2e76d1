#pragma once

namespace vantrel {

/// Sets a variable to true and resets it at the end of the block, also if an exception is thrown:
///
///     const ScopedFlag ignoring(_ignoresChanges);
class ScopedFlag {
public:
    explicit ScopedFlag(bool& mark) noexcept : _mark(mark) { mark = true; }
    ~ScopedFlag() { _mark = false; }
    ScopedFlag(const ScopedFlag&) = delete;
    ScopedFlag& operator=(const ScopedFlag&) = delete;

private:
    bool& _mark;
};

}
