#pragma once

#include <cstdint>

namespace vantrel {

// The values of the parameter `axis` in the functions of layouts, for example `LayoutGroup::Place`.
constexpr int32_t HorizontalAxis = 0;
constexpr int32_t VerticalAxis = 1;

}
