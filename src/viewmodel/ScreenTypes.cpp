#include "viewmodel/ScreenTypes.h"

#include <string_view>

namespace vantrel {

/// Returns a number that belongs to two members of an enumeration, or -1 if all numbers are different. `members` is a
/// text such as "None = 0, First = 1".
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

// Screens and popups are found by their numbers, so each number must belong to only one screen or popup. These
// constants are -1 if this is the case. Otherwise a check below fails, and the compiler prints the number that exists
// twice.
constexpr int32_t SharedByScreens = FindSharedNumber(EnumSourceOf(FormType()).members);
constexpr int32_t SharedByPopups = FindSharedNumber(EnumSourceOf(PopupType()).members);
static_assert(SharedByScreens == -1, "Two screens have the same number");
static_assert(SharedByPopups == -1, "Two popups have the same number");

}
