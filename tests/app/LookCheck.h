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
};

}
