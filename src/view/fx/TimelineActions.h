#pragma once

#include "view/fx/Sounds.h"

namespace vantrel {

/// Does something at the marks of an animation: clips call `DoAction` with the mark's text.
class TimelineAction : public Component {
    VANTREL_OBJECT(TimelineAction)
    virtual void DoAction(const String& mark) = 0;
};

/// Something that one mark switches on and another off.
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

/// Plays the sound that belongs to a mark.
class PlaySoundTimelineAction : public TimelineAction {
    VANTREL_OBJECT(PlaySoundTimelineAction)
    class AnimationSoundListItem : public Object {
        VANTREL_OBJECT(AnimationSoundListItem)
        Link<vantrel::SoundAsset> SoundAsset;
        String ActivateString;
    };
    List<Ref<AnimationSoundListItem>> Sounds = List<Ref<AnimationSoundListItem>>::New();
    /// A mark stops the sounds of the others.
    bool SingleSoundPerMoment = false;
    bool StopOnDisable = false;

    void DoAction(const String& mark) override;

protected:
    void WhenDisabled() override;
};

/// The same with one player for all: each mark has a clip for it.
class AnimationSoundsController : public TimelineAction {
    VANTREL_OBJECT(AnimationSoundsController)
    class AudioClipListItem : public Object {
        VANTREL_OBJECT(AudioClipListItem)
        Link<vantrel::AudioClip> AudioClip;
        String ActivateString;
    };
    List<Ref<AudioClipListItem>> AudioClips = List<Ref<AudioClipListItem>>::New();
    /// That of its own node if absent.
    Link<vantrel::PlaySound> PlaySound;

    void DoAction(const String& mark) override;
};

/// Sets a number of an animator.
class AnimatorPropertySetter : public Component {
    VANTREL_OBJECT(AnimatorPropertySetter)
    String ParameterName = "State";
    void SetParameter(int32_t value);
};

}
