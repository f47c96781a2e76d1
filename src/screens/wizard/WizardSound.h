#pragma once

#include "core/EventSubscriber.h"
#include "view/fx/Sounds.h"
#include "view/shell/SingletonBehavior.h"

namespace vantrel {

/// Finds the voices of tutorials and intros.
class WizardSoundLoader {
public:
    /// `onLoaded` gets an absent sound when what is found has none. It isn't called for an empty track.
    /// `localTemplate`: one in the player's language that came with the program; otherwise from the content bundles.
    static void LoadAudioClip(const String& track, const Action<const Link<SoundAsset>&>& onLoaded, bool localTemplate);
};

/// Speaks the steps of tutorials, one at a time. The first and the last of them in the voice of the player's character.
class WizardSoundClient : public SingletonBehavior<WizardSoundClient> {
    VANTREL_OBJECT(WizardSoundClient)
    Link<vantrel::PlaySound> PlaySound;
    // By their unique ids.
    int32_t IntroStep = -1;
    int32_t OutroStep = -1;
    // For each type of characters, from 1 on.
    List<String> IntroVoices;
    List<String> OutroVoices;

    void Stop();

protected:
    bool DestroyOnLoad() const override { return true; }
    void WhenStarted() override { StartRoutine(Follow()); }
    void WhenDisabled() override { _subscriber.Unsubscribe(); }

private:
    Routine Follow();
    void TryPlaySound();
    String GetVoice() const;

    EventSubscriber _subscriber;
};

/// Speaks them as well, from `Init` on, and has voices of its own for those that no bundle has.
class WizardSimpleSoundClient : public Component {
    VANTREL_OBJECT(WizardSimpleSoundClient)
    Link<vantrel::PlaySound> PlaySound;
    /// A folder of built-in resources, with a slash at its end.
    String ResourcesPath;

    void Init();

protected:
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    void TryPlaySound();

    bool _readyToPlay = false;
    EventSubscriber _subscriber;
};

/// Tells a story in the player's language as long as its node is shown, where the program comes with a voice for it.
class StoryVoice : public Component {
    VANTREL_OBJECT(StoryVoice)
    Link<vantrel::PlaySound> PlaySound;
    String Track;

protected:
    void WhenEnabled() override;
    void WhenDisabled() override { PlaySound->Stop(); }
};

}
