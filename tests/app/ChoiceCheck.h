#pragma once

#include <string>
#include <vector>

namespace vantrel {

/// Checks that a screen keeps what the player has typed and selected. Refreshes must not reset this, and neither may a
/// visit to another screen.
class ChoiceCheck {
public:
    /// Tests the current screen and restores its old values. Returns a line for each field that lost its value.
    static std::vector<std::string> Faults();
};

}
