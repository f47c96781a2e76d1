#pragma once

#include "engine/EngineAsset.h"
#include "engine/animation/AnimationCurve.h"
#include "engine/graphics/Sprite.h"

namespace vantrel {

class SceneNode;

/// How one number of a node, or a sprite that it shows, changes while a clip plays.
class AnimationTrack final : public AnimationCurve {
    VANTREL_OBJECT(AnimationTrack)
    /// The node's path below the one that plays the clip; "" for that one.
    String Node = "";
    /// "Image.Color.a", a field of a component or a part of one, as templates name them; or "active".
    String Value;
    /// For a value that is a sprite: the keys tell which of these it is, counted from 0.
    List<Link<Sprite>> Sprites = List<Link<Sprite>>::New();

    /// Absent where the keys name none.
    Link<Sprite> SpriteAt(float seconds) const;
};

/// Calls a method of the components of the playing node, as `SendMessage` does.
class AnimationMark final : public Object {
    VANTREL_OBJECT(AnimationMark)
    float At = 0;  // seconds
    String Call;
    String With;  // a number or a text; absent for none
};

/// A recorded movement. "Animations/Wave.yaml":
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
    /// Longer than its tracks and marks, if it is to be.
    float Seconds = 0;
    bool IsLooped = false;
    List<Ref<AnimationTrack>> Tracks = List<Ref<AnimationTrack>>::New();
    List<Ref<AnimationMark>> Marks = List<Ref<AnimationMark>>::New();

    /// In seconds.
    float Length() const;
    /// Calls the marks from one moment up to another, in plays since the start: 1.5 is the middle of the second one.
    /// After a long frame only the last play is made up for.
    void CallMarks(const SceneNode& node, float from, float to) const;
    /// Where a play is that has begun so many plays ago, in seconds: at the end, or in another round.
    float SecondsAt(float plays) const;
};

}
