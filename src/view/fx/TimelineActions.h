#pragma once

#include "view/fx/Sounds.h"

namespace vantrel {

/// The base class of components that do something at certain points of an animation. The clips call `DoAction` with the
/// text of the event.
class TimelineAction : public Component {
    VANTREL_OBJECT(TimelineAction)
    virtual void DoAction(const String& mark) = 0;
};

/// A node or a component that one animation event turns on and another event turns off.
template <class T>
class MarkedItem : public Object {
public:
    Link<T> Target;
    String ActivateString;
    String DisableString;

    std::optional<bool> At(const String& mark) const {
        if (!Target || String::IsNullOrEmpty(mark) || ActivateString == DisableString) return {};
        return mark == ActivateString  ? std::optional(true)
               : mark == DisableString ? std::optional(false)
                                       : std::nullopt;
    }
};

class AnimationComponentsController : public TimelineAction {
    VANTREL_OBJECT(AnimationComponentsController)
    class Item : public MarkedItem<Component> {
        VANTREL_OBJECT(Item)
    };
    List<Ref<Item>> Components = List<Ref<Item>>::New();
    void DoAction(const String& mark) override;
};

class AnimationNodesController : public TimelineAction {
    VANTREL_OBJECT(AnimationNodesController)
    class Item : public MarkedItem<SceneNode> {
        VANTREL_OBJECT(Item)
    };
    List<Ref<Item>> Nodes = List<Ref<Item>>::New();
    void DoAction(const String& mark) override;
};

/// Plays a sound for each event.
class PlaySoundTimelineAction : public TimelineAction {
    VANTREL_OBJECT(PlaySoundTimelineAction)
    class AnimationSoundListItem : public Object {
        VANTREL_OBJECT(AnimationSoundListItem)
        Link<vantrel::SoundAsset> SoundAsset;
        String ActivateString;
    };
    List<Ref<AnimationSoundListItem>> Sounds = List<Ref<AnimationSoundListItem>>::New();
    /// If true, each event stops the sounds of the other events.
    bool SingleSoundPerMoment = false;
    bool StopOnDisable = false;

    void DoAction(const String& mark) override;

protected:
    void WhenDisabled() override;
};

/// Plays a clip for each event. All clips use the same player.
class AnimationSoundsController : public TimelineAction {
    VANTREL_OBJECT(AnimationSoundsController)
    class AudioClipListItem : public Object {
        VANTREL_OBJECT(AudioClipListItem)
        Link<vantrel::AudioClip> AudioClip;
        String ActivateString;
    };
    List<Ref<AudioClipListItem>> AudioClips = List<Ref<AudioClipListItem>>::New();
    /// Plays the clips. If null, the `PlaySound` component of its own node is used.
    Link<vantrel::PlaySound> PlaySound;

    void DoAction(const String& mark) override;
};

/// Sets a parameter of an animator.
class AnimatorPropertySetter : public Component {
    VANTREL_OBJECT(AnimatorPropertySetter)
    String ParameterName = "State";
    void SetParameter(int32_t value);
};

}
