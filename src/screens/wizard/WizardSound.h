#pragma once

#include "core/EventSubscriber.h"
#include "view/fx/Sounds.h"
#include "view/shell/SingletonBehavior.h"

namespace vantrel {

/// Loads the voice recordings of tutorials and intros.
class WizardSoundLoader {
public:
    /// Loads a recording and calls `onLoaded` with it, or with null if the loaded node has no sound. Does nothing if
    /// `track` is empty. If `localTemplate` is true, the recording is loaded from the built-in resources in the
    /// player's language. Otherwise it is loaded from the asset bundles.
    static void LoadAudioClip(const String& track, const Action<const Link<SoundAsset>&>& onLoaded, bool localTemplate);
};

/// Plays the voice recordings of tutorial steps, one at a time. In the first and the last step, the player's hero
/// speaks.
class WizardSoundClient : public SingletonBehavior<WizardSoundClient> {
    VANTREL_OBJECT(WizardSoundClient)
    Link<vantrel::PlaySound> PlaySound;
    // Unique ids of the first and the last step.
    int32_t IntroStep = -1;
    int32_t OutroStep = -1;
    // One recording for each type of hero. The first one is for type 1.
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

/// Plays the voice recordings of tutorial steps, like `WizardSoundClient`, but only after `Init` was called. If no
/// asset bundle contains a recording, it is loaded from the built-in resources in `ResourcesPath`.
class WizardSimpleSoundClient : public Component {
    VANTREL_OBJECT(WizardSimpleSoundClient)
    Link<vantrel::PlaySound> PlaySound;
    /// A folder of built-in resources. Must end with a slash.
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

/// Reads a story aloud in the player's language while its node is visible. Does nothing if there is no built-in
/// recording.
class StoryVoice : public Component {
    VANTREL_OBJECT(StoryVoice)
    Link<vantrel::PlaySound> PlaySound;
    String Track;

protected:
    void WhenEnabled() override;
    void WhenDisabled() override { PlaySound->Stop(); }
};

}
