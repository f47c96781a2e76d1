#include "viewmodel/ScreenTypes.h"

#include <string_view>

namespace vantrel {

/// Returns a number that two members of an enumeration share, or -1 if all numbers are different. `members` is the
/// source text of the enumeration, for example "None = 0, First = 1". The compiler runs this function to check the
/// numbers of the screens and popups below.
static constexpr int32_t FindSharedNumber(std::string_view members) {
    int32_t numbers[1000] = {};
    int32_t count = 0;
    for (size_t i = 0; i < members.size(); ++i) {
        if (members[i] != '=') continue;
        int32_t number = 0;
        // Read the digits up to the next comma.
        for (; i < members.size() && members[i] != ','; ++i)
            if (members[i] >= '0' && members[i] <= '9') number = number * 10 + members[i] - '0';
        for (int32_t known = 0; known < count; ++known)
            if (numbers[known] == number) return number;
        numbers[count++] = number;
    }
    return -1;
}

// Screens and popups are found by their numbers, so two screens or two popups mustn't have the same number. If they
// have, the constant below is this number instead of -1. Its check then fails, and the compiler prints the number.
constexpr int32_t SharedByScreens = FindSharedNumber(EnumSourceOf(FormType()).members);
constexpr int32_t SharedByPopups = FindSharedNumber(EnumSourceOf(PopupType()).members);
static_assert(SharedByScreens == -1, "Two screens have the same number");
static_assert(SharedByPopups == -1, "Two popups have the same number");

}
