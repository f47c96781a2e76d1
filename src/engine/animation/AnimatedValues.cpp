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

/// Memory for one value of any type that contains numbers.
struct Place {
    alignas(8) std::byte bytes[16];
};

bool CanRead(const TypeInfo& type) {
    return type.kind == TypeKind::Float || type.kind == TypeKind::Double || type.kind == TypeKind::Int32 ||
           type.kind == TypeKind::UInt8 || type.kind == TypeKind::Bool;
}

float ReadNumber(const TypeInfo& type, const std::byte* at) {
    switch (type.kind) {
    case TypeKind::Float: return *reinterpret_cast<const float*>(at);
    case TypeKind::Double: return static_cast<float>(*reinterpret_cast<const double*>(at));
    case TypeKind::Int32: return static_cast<float>(*reinterpret_cast<const int32_t*>(at));
    case TypeKind::UInt8: return *reinterpret_cast<const uint8_t*>(at);
    default: return *reinterpret_cast<const bool*>(at);
    }
}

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

float AnimatedValues::Slot::Read() const {
    if (!member) return node->IsActiveSelf();
    if (member->IsStored()) return ReadNumber(*type, Stored());
    Place place;
    member->get(component.Get(), place.bytes);
    return ReadNumber(*type, place.bytes + offset);
}

bool AnimatedValues::Slot::Write(float to) const {
    if (!member) {
        node->SetActive(to >= 0.5f);
        return false;
    }
    if (member->IsStored()) {
        auto* at = Stored();
        const float before = ReadNumber(*type, at);
        WriteNumber(*type, to, at);
        return ReadNumber(*type, at) != before;
    }
    Place place;
    member->get(component.Get(), place.bytes);
    if (ReadNumber(*type, place.bytes + offset) == to) return false;
    WriteNumber(*type, to, place.bytes + offset);
    member->set(component.Get(), place.bytes);
    return true;
}

bool AnimatedValues::Slot::Write(const Link<Sprite>& to) const {
    auto& sprite = *reinterpret_cast<Link<Sprite>*>(Stored());
    if (sprite == to) return false;
    sprite = to;
    return true;
}

int32_t AnimatedValues::SlotOf(const SceneNode& top, const AnimationTrack& track) {
    Slot slot;
    slot.node =
        String::IsNullOrEmpty(track.Node) ? Link<SceneNode>(const_cast<SceneNode*>(&top)) : top.FindChild(track.Node);
    if (!slot.node) return -1;
    if (track.Value != "active") {
        auto path = track.Value.View();
        const auto name = TakeName(path);
        for (const auto& component : slot.node->GetAll<Component>()) {
            for (const auto* type = &component->GetType(); type && !slot.component; type = type->base)
                if (name == type->name) slot.component = component;
        }
        if (!slot.component) return -1;
        slot.member = FindField(slot.component->GetType(), TakeName(path));
        if (!slot.member) return -1;
        slot.type = slot.member->type;
        if (slot.type->Variable().size > sizeof(Place)) return -1;
        while (!path.empty()) {
            const auto* part = slot.type->kind == TypeKind::Struct ? FindField(*slot.type, TakeName(path)) : nullptr;
            if (!part || !part->IsStored()) return -1;
            slot.offset += part->offset;
            slot.type = part->type;
        }
        const bool isSprite = slot.type == TypeOf<Link<Sprite>> && slot.member->IsStored();
        if (isSprite == track.Sprites.IsNullOrEmpty() || !(isSprite || CanRead(*slot.type))) return -1;
    }
    for (size_t i = 0; i < _slots.size(); ++i)
        if (_slots[i].IsSame(slot)) return static_cast<int32_t>(i);
    if (slot.IsSprite())
        slot.initialSprite = *reinterpret_cast<const Link<Sprite>*>(slot.Stored());
    else
        slot.initial = slot.Read();
    _slots.push_back(slot);
    return static_cast<int32_t>(_slots.size()) - 1;
}

const std::vector<int32_t>& AnimatedValues::SlotsOf(const SceneNode& top, const AnimationClip& clip) {
    for (const auto& bound : _clips)
        if (bound.clip.Get() == &clip) return bound.slots;
    Bound bound{&clip, {}};
    for (const auto& track : clip.Tracks) {
        bound.slots.push_back(SlotOf(top, *track));
        if (bound.slots.back() < 0)
            Log.WarnFormat("{0}: there is no number {1} at '{2}' for the clip {3}", top.Path(), track->Value,
                           track->Node, clip.Name());
    }
    _clips.push_back(std::move(bound));
    return _clips.back().slots;
}

void AnimatedValues::Add(const SceneNode& top, const AnimationClip& clip, float seconds, float weight) {
    const auto& slots = SlotsOf(top, clip);
    for (size_t i = 0; i < slots.size(); ++i) {
        if (slots[i] < 0) continue;
        auto& slot = _slots[static_cast<size_t>(slots[i])];
        const auto& track = *clip.Tracks[static_cast<int32_t>(i)];
        slot.weight += weight;
        if (!slot.IsSprite()) {
            slot.sum += track.Evaluate(seconds) * weight;
        } else if (weight > slot.heaviest) {
            slot.heaviest = weight;
            slot.heaviestSprite = track.SpriteAt(seconds);
        }
    }
}

void AnimatedValues::EndLayer() {
    for (auto& slot : _slots) {
        if (slot.weight <= 0) continue;
        slot.value = slot.sum + (1 - slot.weight) * (slot.isSet ? slot.value : slot.initial);
        if (slot.weight >= 0.5f)
            slot.sprite = slot.heaviestSprite;
        else if (!slot.isSet)
            slot.sprite = slot.initialSprite;
        slot.isSet = true;
        slot.sum = slot.weight = slot.heaviest = 0;
    }
}

void AnimatedValues::Write() {
    // Setting a value can call code that changes `_slots`, for example by deactivating the node.
    for (size_t i = 0; i < _slots.size(); ++i) {
        const auto slot = _slots[i];
        _slots[i].wasSet = slot.isSet;
        _slots[i].isSet = false;
        if ((!slot.isSet && !slot.wasSet) || !slot.node || (slot.member && !slot.component)) continue;
        Guarded(EngineLog, "Animation", slot.component.Get(), [&] {
            const bool isChanged = slot.IsSprite() ? slot.Write(slot.isSet ? slot.sprite : slot.initialSprite)
                                                   : slot.Write(slot.isSet ? slot.value : slot.initial);
            if (isChanged) slot.component->Tell(NodeNotice::Animated);
        });
    }
}

}
