#pragma once

#include <string>
#include <vector>

namespace vantrel {

/// What is wrong with the looks of the screen as it is: a line for each fault, "what: node (text)". It looks at what a
/// player sees and taps, whatever templates it comes from.
class LookCheck {
public:
    static std::vector<std::string> Faults();
};

}
