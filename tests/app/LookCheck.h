#pragma once

#include <string>
#include <vector>

namespace vantrel {

class Texture;

/// What is wrong with the looks of the screen as it is: a line for each fault, "what: node (text)". It looks at what a
/// player sees and taps, whatever templates it comes from. What lies below the shade of a popup doesn't count.
class LookCheck {
public:
    static std::vector<std::string> Faults(const Texture& screen);
    /// Those that tests/data/looks.txt doesn't know, where each has its reason. `VANTREL_LOOKS=1 ./test --quick app`
    /// adds them there. What is covered for a moment doesn't count.
    static std::vector<std::string> NewAmong(const std::vector<std::string>& faults);
};

}
