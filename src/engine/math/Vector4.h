#pragma once

namespace vantrel {

struct TypeInfo;

/// Four numbers, for example a value for a shader, or the widths of the left, bottom, right and top edge of a sprite.
struct Vector4 {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float x = 0, y = 0, z = 0, w = 0;

    friend constexpr bool operator==(const Vector4& a, const Vector4& b) noexcept = default;
};

}
