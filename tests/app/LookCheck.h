#pragma once

#include <string>
#include <vector>

namespace vantrel {

class Texture;

/// Finds faults in the layout of the current screen, such as texts that overlap. Each fault is a line "what: node
/// (text)". What is behind the dark background of a popup is ignored.
class LookCheck {
public:
    static std::vector<std::string> Faults(const Texture& screen);
    /// Returns the faults that aren't listed in tests/data/looks.txt. That file gives a reason for each accepted fault.
    /// `VANTREL_LOOKS=1 ./test app` adds new faults to it. Ignores covered buttons.
    static std::vector<std::string> NewAmong(const std::vector<std::string>& faults);
};

}
