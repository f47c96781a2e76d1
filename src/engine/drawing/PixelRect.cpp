#include "engine/drawing/PixelRect.h"

namespace vantrel {

/// More parts would take longer than painting the area between them.
static constexpr size_t MostParts = 12;

void PixelParts::Add(PixelRect part) {
    if (part.IsEmpty()) return;
    const auto between = [&part](const PixelRect& other) { return (other | part).Area() - other.Area() - part.Area(); };
    while (!_parts.empty()) {
        // Merge parts that overlap. Also merge parts if the area between them is small or if there are too many parts.
        auto nearest = std::ranges::find_if(_parts, [&](const auto& each) { return !(each & part).IsEmpty(); });
        if (nearest == _parts.end()) nearest = std::ranges::min_element(_parts, {}, between);
        if ((*nearest & part).IsEmpty() && _parts.size() < MostParts && between(*nearest) > part.Area() / 4) break;
        part = part | *nearest;
        *nearest = _parts.back();
        _parts.pop_back();
    }
    _parts.push_back(part);
}

int64_t PixelParts::Area() const noexcept {
    int64_t area = 0;
    for (const auto& part : _parts) area += part.Area();
    return area;
}

PixelRect PixelParts::Around() const noexcept {
    PixelRect around;
    for (const auto& part : _parts) around = around | part;
    return around;
}

bool PixelParts::Touches(const PixelRect& part) const noexcept {
    return std::ranges::any_of(_parts, [&part](const auto& each) { return !(each & part).IsEmpty(); });
}

}
