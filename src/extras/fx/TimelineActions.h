#pragma once

#include "view/fx/Sounds.h"

namespace vantrel {

/// The base class of components that do something at certain points of an animation. These points are events in the
/// animation clip, and each has a text. When the animation reaches an event, it calls `DoAction` with this text.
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

    /// Returns true if this event turns the target on, false if it turns the target off, and null if it does neither.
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

/// Plays sounds when the animation reaches certain events. Each event can have its own sound.
class PlaySoundTimelineAction : public TimelineAction {
    VANTREL_OBJECT(PlaySoundTimelineAction)
    class AnimationSoundListItem : public Object {
        VANTREL_OBJECT(AnimationSoundListItem)
        Link<vantrel::SoundAsset> SoundAsset;
        String ActivateString;
    };
    List<Ref<AnimationSoundListItem>> Sounds = List<Ref<AnimationSoundListItem>>::New();
    /// If true, each event stops the sounds of all other events.
    bool SingleSoundPerMoment = false;
    bool StopOnDisable = false;

    void DoAction(const String& mark) override;

protected:
    void WhenDisabled() override;
};

/// Like `PlaySoundTimelineAction`, but all events share one sound and only replace its audio clip.
class AnimationSoundsController : public TimelineAction {
    VANTREL_OBJECT(AnimationSoundsController)
    class AudioClipListItem : public Object {
        VANTREL_OBJECT(AudioClipListItem)
        Link<vantrel::AudioClip> AudioClip;
        String ActivateString;
    };
    List<Ref<AudioClipListItem>> AudioClips = List<Ref<AudioClipListItem>>::New();
    /// The component that plays the clips. If null, it is the `PlaySound` component of its own node.
    Link<vantrel::PlaySound> PlaySound;

    void DoAction(const String& mark) override;
};

/// Sets the parameter `ParameterName` of the animator on its node. A template can connect `SetParameter` with an event,
/// such as a click on a button.
class AnimatorPropertySetter : public Component {
    VANTREL_OBJECT(AnimatorPropertySetter)
    String ParameterName = "State";
    void SetParameter(int32_t value);
};

}
