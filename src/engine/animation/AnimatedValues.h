#pragma once

#include <vector>

#include "base/TypeInfo.h"
#include "engine/animation/AnimationClip.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// The numbers and sprites of components that the clips of one player set. Once no clip sets one any more, it gets back
/// the value that it had before.
class AnimatedValues {
public:
    /// What a clip says at a moment, with its weight among the others of a layer.
    void Add(const SceneNode& top, const AnimationClip& clip, float seconds, float weight);
    /// What was added since counts, where its weight is full, in place of the layers before.
    void EndLayer();
    void Write();
    /// Looks the nodes up anew.
    void Forget() { _clips.clear(); }

private:
    struct Slot {
        Link<SceneNode> node;
        Link<Component> component;  // absent for the node's activity
        const MemberInfo* member = nullptr;
        const TypeInfo* type = nullptr;
        uint32_t offset = 0;  // within the member
        float initial = 0;
        float value = 0;
        float sum = 0;
        float weight = 0;
        // Sprites can't be mixed: that of the clip with the most weight counts.
        Link<Sprite> initialSprite, sprite, heaviestSprite;
        float heaviest = 0;
        bool isSet = false;
        bool wasSet = false;

        bool IsSame(const Slot& other) const noexcept {
            return node == other.node && component == other.component && member == other.member &&
                   offset == other.offset;
        }
        bool IsSprite() const noexcept { return type && type->refer; }
        std::byte* Stored() const noexcept {
            return reinterpret_cast<std::byte*>(component.Get()) + member->offset + offset;
        }
        float Read() const;
        // False when it was so already.
        bool Write(float to) const;
        bool Write(const Link<Sprite>& to) const;
    };
    struct Bound {
        Link<const AnimationClip> clip;
        std::vector<int32_t> slots;  // for each track; -1 where there is nothing to set
    };

    const std::vector<int32_t>& SlotsOf(const SceneNode& top, const AnimationClip& clip);
    int32_t SlotOf(const SceneNode& top, const AnimationTrack& track);

    std::vector<Slot> _slots;
    std::vector<Bound> _clips;
};

}
