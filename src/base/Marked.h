#pragma once

namespace vantrel {

/// Sets a mark for as long as this lives, whatever is thrown meanwhile:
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
