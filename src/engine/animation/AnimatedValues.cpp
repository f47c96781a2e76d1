#include "engine/animation/AnimatedValues.h"

#include <algorithm>
#include <cmath>

#include "core/Guarded.h"
#include "core/LogManager.h"
#include "engine/EngineLog.h"
#include "engine/nodes/TextValue.h"

namespace vantrel {

static constinit Logger Log("Animation");

namespace {

/// Memory for a copy of a field. Some fields of components have only a getter and a setter. To change a part of such a
/// field, the animation reads a copy, changes it there and passes it to the setter.
struct ValueMemory {
    alignas(8) std::byte bytes[16];
};

/// Returns true if ReadNumber() and WriteNumber() support this type.
bool IsNumber(const TypeInfo& type) {
    return type.kind == TypeKind::Float || type.kind == TypeKind::Double || type.kind == TypeKind::Int32 ||
           type.kind == TypeKind::UInt8 || type.kind == TypeKind::Bool;
}

/// Returns the number at this address. Converts a `bool` to 0 or 1.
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

/// Returns the current number. If the value is the active state of a node, returns 0 or 1.
float AnimatedValues::AnimatedValue::Read() const {
    // `member` is null if the value is the active state of a node.
    if (!member) return node->IsActiveSelf();
    if (member->IsStored()) return ReadNumber(*type, Address());
    // The component doesn't store this field, so call its getter.
    ValueMemory memory;
    member->get(component.Get(), memory.bytes);
    return ReadNumber(*type, memory.bytes + offset);
}

/// Sets the value. Returns true if this has changed a field of the component. The caller then calls the component's
/// WhenAnimated().
bool AnimatedValues::AnimatedValue::Write(float to) const {
    if (!member) {
        // `member` is null if the value is the active state of a node. Then no field of a component changes.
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
                if (name == type->name) animated.component = component;
        }
        if (!animated.component) return -1;
        animated.member = FindField(animated.component->GetType(), TakeName(path));
        if (!animated.member) return -1;
        animated.type = animated.member->type;
        // A field that is read with a getter must fit into `ValueMemory`.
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
        // A track with sprites needs a sprite field, and a track without sprites needs a number.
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

/// Finds the values that a clip changes. Each track of the clip changes one value. Returns the index of this value in
/// `_values` for each track, or -1 if the node has no such value. The indices are kept for the next call.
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

/// Adds the values that one clip has at this time, multiplied by its weight, to the sums of the current layer. There is
/// a sum for each value, because several clips can change it, for example while one fades into the next.
void AnimatedValues::Add(const SceneNode& top, const AnimationClip& clip, float seconds, float weight) {
    const auto& valueIndices = FindValues(top, clip);
    for (size_t i = 0; i < valueIndices.size(); ++i) {
        // Skip the track if the node doesn't have the value that it changes.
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

/// Ends a layer: mixes the values of its clips with those of earlier layers. If the weights of the clips add up to 1,
/// their values replace the earlier ones. If the weights add up to 0.7, for example, the result is 70 % of the new
/// value and 30 % of the earlier one.
void AnimatedValues::EndLayer() {
    for (auto& animated : _values) {
        if (animated.weight <= 0) continue;
        const float earlierValue = animated.isAnimated ? animated.value : animated.initialNumber;
        animated.value = animated.sum + (1 - animated.weight) * earlierValue;
        // Sprites can't be mixed. If the clips of this layer have at least half of the weight, show their sprite.
        // Otherwise keep the earlier sprite.
        if (animated.weight >= 0.5f)
            animated.sprite = animated.spriteWithLargestWeight;
        else if (!animated.isAnimated)
            animated.sprite = animated.initialSprite;
        animated.isAnimated = true;
        animated.sum = animated.weight = animated.largestWeight = 0;
    }
}

/// Writes the mixed values to the components. Values that are no longer animated return to their initial state.
void AnimatedValues::Write() {
    // Setting a value can call code that changes `_values`, for example by deactivating the node. So use indices and a
    // copy of each value.
    for (size_t i = 0; i < _values.size(); ++i) {
        const auto animated = _values[i];
        // Prepare the flags for the next frame. The copy `animated` keeps those of this frame.
        _values[i].wasAnimated = animated.isAnimated;
        _values[i].isAnimated = false;
        // Skip values that no clip changes. But if a clip changed the value in the last frame, reset it once.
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
