/*
 * Numbers layer names by their position in one list that only grows, so a number keeps its name.
 */
#include "engine/Layers.h"

#include <algorithm>
#include <vector>

#include "base/Exception.h"

namespace vantrel {

static std::vector<String>& Names() {
    static auto& names = *new std::vector<String>{Layers::Default};
    return names;
}

int32_t Layers::Number(std::string_view name) {
    auto& names = Names();
    const auto found = std::ranges::find(names, String(name));
    if (found != names.end()) return static_cast<int32_t>(found - names.begin());
    // Known names have returned above, so a full list fails only for new ones.
    if (names.size() == 32) throw InvalidOperationException("There are no more than 32 layers: " + String(name));
    names.emplace_back(name);
    // The first new name makes the size 2 and gets number 1.
    return static_cast<int32_t>(names.size()) - 1;
}

String Layers::Name(int32_t number) {
    const auto& names = Names();
    return number >= 0 && static_cast<size_t>(number) < names.size() ? names[static_cast<size_t>(number)] : String();
}

}
