#include "engine/animation/AnimatedValues.h"

#include <algorithm>
#include <cmath>

#include "base/FormerNames.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "engine/EngineLog.h"
#include "engine/nodes/TextValue.h"

namespace vantrel {

static constinit Logger Log("Animation");

namespace {

/// Memory for a copy of a field. Some fields of components can't be changed in place, because they have only a getter
/// and a setter. For them, the animation gets a copy, changes it in this memory and passes it to the setter.
struct ValueMemory {
    alignas(8) std::byte bytes[16];
};

/// Returns true if ReadNumber() and WriteNumber() support this type.
bool IsNumber(const TypeInfo& type) {
    return type.kind == TypeKind::Float || type.kind == TypeKind::Double || type.kind == TypeKind::Int32 ||
           type.kind == TypeKind::UInt8 || type.kind == TypeKind::Bool;
}

/// Returns the number that a field of this type contains. `at` is the address of the field. A `bool` counts as 0 or 1.
float ReadNumber(const TypeInfo& type, const std::byte* at) {
    switch (type.kind) {
    case TypeKind::Float: return *reinterpret_cast<const float*>(at);
    case TypeKind::Double: return static_cast<float>(*reinterpret_cast<const double*>(at));
    case TypeKind::Int32: return static_cast<float>(*reinterpret_cast<const int32_t*>(at));
    case TypeKind::UInt8: return *reinterpret_cast<const uint8_t*>(at);
    default: return *reinterpret_cast<const bool*>(at);
    }
}

/// Writes a number to this address. Rounds it if the field can only contain whole numbers.
void WriteNumber(const TypeInfo& type, float value, std::byte* at) {
    switch (type.kind) {
    case TypeKind::Float: *reinterpret_cast<float*>(at) = value; break;
    case TypeKind::Double: *reinterpret_cast<double*>(at) = value; break;
    case TypeKind::Int32: *reinterpret_cast<int32_t*>(at) = static_cast<int32_t>(std::lround(value)); break;
    case TypeKind::UInt8:
        *reinterpret_cast<uint8_t*>(at) = static_cast<uint8_t>(std::lround(std::clamp(value, 0.0f, 255.0f)));
        break;
    default: *reinterpret_cast<bool*>(at) = value >= 0.5f; break;
    }
}

/// Returns the part before the first dot and removes it from the path.
std::string_view TakeName(std::string_view& path) {
    const auto name = path.substr(0, path.find('.'));
    path.remove_prefix(std::min(path.size(), name.size() + 1));
    return name;
}

}

/// Returns the number that the component contains now.
float AnimatedValues::AnimatedValue::Read() const {
    // Without a member, the value says whether the node is active: 1 if it is, otherwise 0.
    if (!member) return node->IsActiveSelf();
    if (member->IsStored()) return ReadNumber(*type, Address());
    // The component doesn't store this field, so call its getter.
    ValueMemory memory;
    member->get(component.Get(), memory.bytes);
    return ReadNumber(*type, memory.bytes + offset);
}

bool AnimatedValues::AnimatedValue::Write(float to) const {
    if (!member) {
        // Without a member, the clip activates or deactivates the node. This changes no field of a component.
        node->SetActive(to >= 0.5f);
        return false;
    }
    if (member->IsStored()) {
        auto* at = Address();
        const float before = ReadNumber(*type, at);
        WriteNumber(*type, to, at);
        // A field for whole numbers stores a rounded value. So read the field again instead of comparing with `to`.
        return ReadNumber(*type, at) != before;
    }
    // The component doesn't store this field. So change a copy from the getter, and pass it to the setter.
    ValueMemory memory;
    member->get(component.Get(), memory.bytes);
    if (ReadNumber(*type, memory.bytes + offset) == to) return false;
    WriteNumber(*type, to, memory.bytes + offset);
    member->set(component.Get(), memory.bytes);
    return true;
}

bool AnimatedValues::AnimatedValue::Write(const Link<Sprite>& to) const {
    auto& sprite = *reinterpret_cast<Link<Sprite>*>(Address());
    if (sprite == to) return false;
    sprite = to;
    return true;
}

/// Finds the value that a track changes, such as "Image.Color.a" of a node. Adds it to `_values` if it isn't there yet.
/// Returns its index in `_values`, or -1 if the node has no such value.
int32_t AnimatedValues::FindValue(const SceneNode& top, const AnimationTrack& track) {
    AnimatedValue animated;
    animated.node =
        String::IsNullOrEmpty(track.Node) ? Link<SceneNode>(const_cast<SceneNode*>(&top)) : top.FindChild(track.Node);
    if (!animated.node) return -1;
    if (track.Value != "active") {
        auto path = track.Value.View();
        const auto name = TakeName(path);
        for (const auto& component : animated.node->GetAll<Component>()) {
            // The track can name the class of the component or one of its base classes.
            for (const auto* type = &component->GetType(); type && !animated.component; type = type->base)
                if (name == type->name || CurrentName(name) == type->name) animated.component = component;
        }
        if (!animated.component) return -1;
        animated.member = FindField(animated.component->GetType(), TakeName(path));
        if (!animated.member) return -1;
        animated.type = animated.member->type;
        // Fields with a getter and a setter are copied to a `ValueMemory`, so larger fields can't be animated.
        if (animated.type->Variable().size > sizeof(ValueMemory)) return -1;
        // The rest of the path leads to a part of the field, for example "a" in "Image.Color.a".
        while (!path.empty()) {
            const auto* part =
                animated.type->kind == TypeKind::Struct ? FindField(*animated.type, TakeName(path)) : nullptr;
            if (!part || !part->IsStored()) return -1;
            animated.offset += part->offset;
            animated.type = part->type;
        }
        const bool isSprite = animated.type == TypeOf<Link<Sprite>> && animated.member->IsStored();
        // The kind of the track must fit the field: sprites need a sprite field, and numbers need a number.
        if (isSprite == track.Sprites.IsNullOrEmpty() || !(isSprite || IsNumber(*animated.type))) return -1;
    }
    for (size_t i = 0; i < _values.size(); ++i)
        if (_values[i].IsSame(animated)) return static_cast<int32_t>(i);
    if (animated.IsSprite())
        animated.initialSprite = *reinterpret_cast<const Link<Sprite>*>(animated.Address());
    else
        animated.initialNumber = animated.Read();
    _values.push_back(animated);
    return static_cast<int32_t>(_values.size()) - 1;
}

/// Finds the values that a clip changes. The result has one number for each track of the clip: the index of the changed
/// value in `_values`, or -1 if there is no such value. The result is stored in `_clips`, so only the first call for a
/// clip searches the nodes.
const std::vector<int32_t>& AnimatedValues::FindValues(const SceneNode& top, const AnimationClip& clip) {
    for (const auto& bound : _clips)
        if (bound.clip.Get() == &clip) return bound.valueIndices;
    BoundClip bound{&clip, {}};
    for (const auto& track : clip.Tracks) {
        bound.valueIndices.push_back(FindValue(top, *track));
        if (bound.valueIndices.back() < 0)
            Log.WarnFormat("{0}: there is no number {1} at '{2}' for the clip {3}", top.Path(), track->Value,
                           track->Node, clip.Name());
    }
    _clips.push_back(std::move(bound));
    return _clips.back().valueIndices;
}

/// Adds a clip to the current layer. Several clips of a layer can change the same value, for example while one clip
/// fades into the next. The layer then shows their weighted average. So this multiplies the clip's values by its
/// weight, and adds the results up in `sum`.
void AnimatedValues::Add(const SceneNode& top, const AnimationClip& clip, float seconds, float weight) {
    const auto& valueIndices = FindValues(top, clip);
    for (size_t i = 0; i < valueIndices.size(); ++i) {
        // The node has no such value, for example because a child is missing. FindValues() has logged a warning.
        if (valueIndices[i] < 0) continue;
        auto& animated = _values[static_cast<size_t>(valueIndices[i])];
        const auto& track = *clip.Tracks[static_cast<int32_t>(i)];
        animated.weight += weight;
        // Sprites can't be mixed, so only the clip with the largest weight sets the sprite.
        if (!animated.IsSprite()) {
            animated.sum += track.Evaluate(seconds) * weight;
        } else if (weight > animated.largestWeight) {
            animated.largestWeight = weight;
            animated.spriteWithLargestWeight = track.SpriteAt(seconds);
        }
    }
}

/// If the weights add up to 0.7, the result is 70 % of this layer's value and 30 % of the earlier one.
void AnimatedValues::EndLayer() {
    for (auto& animated : _values) {
        if (animated.weight <= 0) continue;
        const float earlierValue = animated.isAnimated ? animated.value : animated.initialNumber;
        animated.value = animated.sum + (1 - animated.weight) * earlierValue;
        // Sprites can't be mixed. Show the sprite of this layer if the weights of its clips add up to at least 0.5.
        // Otherwise keep the sprite of the earlier layers.
        if (animated.weight >= 0.5f)
            animated.sprite = animated.spriteWithLargestWeight;
        else if (!animated.isAnimated)
            animated.sprite = animated.initialSprite;
        animated.isAnimated = true;
        animated.sum = animated.weight = animated.largestWeight = 0;
    }
}

/// If a value was animated in the last frame, but not in this one, gives it its initial state back.
void AnimatedValues::Write() {
    // Writing a value can run code of the game, for example if it deactivates the node. This code can change `_values`.
    // So use indices instead of iterators, and a copy of each value.
    for (size_t i = 0; i < _values.size(); ++i) {
        const auto animated = _values[i];
        // Prepare `_values` for the next frame. The copy `animated` still describes this frame.
        _values[i].wasAnimated = animated.isAnimated;
        _values[i].isAnimated = false;
        // If no clip changes the value any more, reset it once. After that, skip it.
        if (!animated.isAnimated && !animated.wasAnimated) continue;
        // Skip the value if its node or component was destroyed.
        if (!animated.node || (animated.member && !animated.component)) continue;
        Guarded(EngineLog, "Animation", animated.component.Get(), [&] {
            const bool isChanged = animated.IsSprite()
                                       ? animated.Write(animated.isAnimated ? animated.sprite : animated.initialSprite)
                                       : animated.Write(animated.isAnimated ? animated.value : animated.initialNumber);
            if (isChanged) animated.component->CallHook(NodeNotice::Animated);
        });
    }
}

}
