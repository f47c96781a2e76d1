#pragma once

#include <string>
#include <vector>

namespace vantrel {

/// Whether a screen keeps what the player types and chooses in its fields and sliders, and its tabs and lists: when
/// something changes that it shows, and when he comes back from another one.
class ChoiceCheck {
public:
    /// Tries it with the screen as it is, and leaves there what was there before: a line for each field that forgets.
    static std::vector<std::string> Faults();
};

}
