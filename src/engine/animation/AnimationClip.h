#pragma once

#include "engine/EngineAsset.h"
#include "engine/animation/AnimationCurve.h"
#include "engine/graphics/Sprite.h"

namespace vantrel {

class SceneNode;

/// Changes one value of a node while a clip is playing. The value is a number or a sprite.
class AnimationTrack final : public AnimationCurve {
    VANTREL_OBJECT(AnimationTrack)
    /// The path from the node that plays the clip to the changed node. Empty for the playing node itself.
    String Node = "";
    /// The value that the track changes, for example "Image.Color.a": the field `Color` of the component `Image`, and
    /// in this field only the part `a`. The special value "active" activates and deactivates the node.
    String Value;
    /// The sprites, if the value is a sprite. The keys then contain indices of this list.
    List<Link<Sprite>> Sprites = List<Link<Sprite>>::New();

    /// Returns the sprite that is shown at this time. Returns null if the key for this time isn't a valid index of
    /// `Sprites`.
    Link<Sprite> SpriteAt(float seconds) const;
};

/// Calls a method when the clip reaches the time `At`. All components of the node that plays the clip are searched for
/// this method.
class AnimationMark final : public Object {
    VANTREL_OBJECT(AnimationMark)
    float At = 0;  // in seconds
    String Call;
    String With;  // a number or a text; null if the method has no parameter
};

/// A recorded animation. This is "Animations/Wave.yaml":
///
///     AnimationClip:
///       IsLooped: true
///       Tracks:
///         - {Node: Arm, Value: Transform.Angles.z, Keys: [[0, 0], [0.5, 40], [1, 0]]}
///         - {Node: Lamp, Value: Image.Sprite, Sprites: [Lamps/Off, Lamps/On], Keys: [[0, 0], [0.5, 1]]}
///       Marks:
///         - {At: 0.5, Call: PlaySound, With: Swish}
class AnimationClip final : public EngineAsset {
    VANTREL_OBJECT(AnimationClip)
    /// The minimum length. Set it if the clip must be longer than its tracks and marks.
    float Seconds = 0;
    bool IsLooped = false;
    List<Ref<AnimationTrack>> Tracks = List<Ref<AnimationTrack>>::New();
    List<Ref<AnimationMark>> Marks = List<Ref<AnimationMark>>::New();

    /// Returns the length of the clip in seconds.
    float Length() const;
    /// Calls the methods of the marks that the clip has passed between two times. The unit of these times is one
    /// repetition of the clip, so 1.5 is the middle of the second repetition. If a frame lasted for more than two
    /// repetitions, only the marks of the last two are called.
    void CallMarks(const SceneNode& node, float from, float to) const;
    /// Converts a time in repetitions to a position in the clip, in seconds. If a looped clip is 2 seconds long, 3.5
    /// repetitions lead to the position 1. A clip that isn't looped stays at its end.
    float SecondsAt(float plays) const;
};

}
