#pragma once

#include "core/EventSubscriber.h"
#include "view/fx/Sounds.h"
#include "view/shell/SingletonBehaviour.h"

namespace vantrel {

/// Loads the voice recordings of tutorials and intros.
class WizardSoundLoader {
public:
    /// Loads the recording with the name `track` and passes it to `onLoaded`. If `localTemplate` is true, loads it from
    /// the built-in resources in the player's language, and passes null if there is no such recording. Otherwise loads
    /// it from an asset bundle, and doesn't call `onLoaded` if no bundle contains it.
    static void LoadAudioClip(const String& track, const Action<const Link<SoundAsset>&>& onLoaded, bool localTemplate);
};

/// Plays the voice recording of each tutorial step while the assistant's popup is visible. Finds the recording in an
/// asset bundle or in the built-in resources. Plays nothing before `Init` is called.
class WizardSimpleSoundClient : public Component {
    VANTREL_OBJECT(WizardSimpleSoundClient)
    Link<vantrel::PlaySound> PlaySound;
    /// The folder of the built-in recordings. They are used if no asset bundle contains the recording. Must end with a
    /// slash.
    String ResourcesPath;
    /// The recording for explanations that don't belong to a tutorial. Can be null.
    String ExplanationTrack;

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

/// Plays the voice recordings of tutorial steps from asset bundles. In `IntroStep` and `OutroStep`, the player's hero
/// speaks instead of the assistant.
class WizardSoundClient : public SingletonBehaviour<WizardSoundClient> {
    VANTREL_OBJECT(WizardSoundClient)
    Link<vantrel::PlaySound> PlaySound;
    // The unique ids of the steps in which the player's hero speaks. -1: there is no such step.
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

}
