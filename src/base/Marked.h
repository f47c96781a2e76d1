#pragma once

namespace vantrel {

/// Sets a variable to true and resets it at the end of the block, also if an exception is thrown:
///
///     const Marked ignoring(_ignoresChanges);
class Marked {
public:
    explicit Marked(bool& mark) noexcept : _mark(mark) { mark = true; }
    ~Marked() { _mark = false; }
    Marked(const Marked&) = delete;
    Marked& operator=(const Marked&) = delete;

private:
    bool& _mark;
};

}
