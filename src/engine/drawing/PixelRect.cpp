#include "engine/drawing/PixelRect.h"

namespace vantrel {

/// The largest number of parts. Painting a part takes some time even if the part is small. So if there are more parts,
/// it is faster to merge some of them, although the area between them is then painted too.
static constexpr size_t MostParts = 24;

/// Adds a part. Merges it with others, because painting many small parts takes longer than painting a larger one.
void PixelParts::Add(PixelRect part) {
    if (part.IsEmpty()) return;
    // Returns how much area a merged part would contain that belongs to neither part.
    const auto areaBetween = [&part](const PixelRect& other) {
        return (other | part).Area() - other.Area() - part.Area();
    };
    while (!_parts.empty()) {
        auto nearestPart = std::ranges::find_if(_parts, [&](const auto& other) { return !(other & part).IsEmpty(); });
        const bool overlaps = nearestPart != _parts.end();
        if (!overlaps) nearestPart = std::ranges::min_element(_parts, {}, areaBetween);
        // Overlapping parts must be merged. Otherwise `Painter::Paint` would paint transparent shapes twice where the
        // parts overlap. Parts must also be merged if there are too many. In all other cases, merging saves time only
        // if the area between the parts is small.
        const bool mustMerge = overlaps || _parts.size() >= MostParts;
        if (!mustMerge && areaBetween(*nearestPart) > part.Area() / 4) break;
        part = part | *nearestPart;
        *nearestPart = _parts.back();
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
