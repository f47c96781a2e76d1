#pragma once

#include <vector>

#include "base/TypeInfo.h"
#include "engine/animation/AnimationClip.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// The fields of components that the clips of one `AnimationPlayer` change. These fields are numbers or sprites. When
/// no clip changes a field any more, the field gets its original value back. A player can have several layers of clips,
/// which play at the same time. In each frame, it does this:
///
///     _values.Add(*Node(), clip, seconds, weight);  // for each clip of a layer
///     _values.EndLayer();                           // after each layer
///     _values.Write();                              // after all layers
class AnimatedValues {
public:
    /// Adds a clip to the current layer. `top` is the node that plays the clip, and `seconds` is the position in the
    /// clip. `weight` is the influence of the clip in its layer, from 0 to 1. While one clip fades into another, both
    /// have a weight below 1.
    void Add(const SceneNode& top, const AnimationClip& clip, float seconds, float weight);
    /// Finishes the current layer. Its values replace those of earlier layers if the weights of its clips add up to 1.
    /// If the sum is smaller, the values are mixed.
    void EndLayer();
    /// Changes the fields of the components to the new values.
    void Write();
    /// Forgets which fields each clip changes. Call this when the player gets other clips.
    void Forget() { _clips.clear(); }

private:
    /// A number or a sprite that clips change. It is a field of a component, or a part of a field. If `member` is null,
    /// the clips activate and deactivate the node instead.
    struct AnimatedValue {
        Link<SceneNode> node;
        Link<Component> component;  // null if the clip activates and deactivates the node
        const MemberInfo* member = nullptr;
        const TypeInfo* type = nullptr;
        uint32_t offset = 0;  // position inside the member, in bytes
        float initialNumber = 0;
        float value = 0;
        float sum = 0;
        float weight = 0;
        // Sprites can't be mixed. The sprite of the clip with the largest weight is used.
        Link<Sprite> initialSprite, sprite, spriteWithLargestWeight;
        float largestWeight = 0;
        bool isAnimated = false;
        bool wasAnimated = false;

        bool IsSame(const AnimatedValue& other) const noexcept {
            return node == other.node && component == other.component && member == other.member &&
                   offset == other.offset;
        }
        bool IsSprite() const noexcept { return type && type->refer; }
        std::byte* Address() const noexcept {
            return reinterpret_cast<std::byte*>(component.Get()) + member->offset + offset;
        }
        float Read() const;
        // Write() returns true if a field of the component has changed. The caller must then notify the component by
        // `NodeNotice::Animated`.
        bool Write(float to) const;
        bool Write(const Link<Sprite>& to) const;
    };
    struct BoundClip {
        Link<const AnimationClip> clip;
        std::vector<int32_t> valueIndices;  // one index for each track; -1 if there is no such value
    };

    const std::vector<int32_t>& FindValues(const SceneNode& top, const AnimationClip& clip);
    int32_t FindValue(const SceneNode& top, const AnimationTrack& track);

    std::vector<AnimatedValue> _values;
    std::vector<BoundClip> _clips;
};

}
