#include "screens/wizard/WizardSound.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "engine/resources/BuiltIn.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/CharacterWrapper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/wizard/WizardManager.h"
#include "services/settings/LanguageHelper.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

VANTREL_TYPE(WizardSoundClient, Component,
             FIELD(PlaySound), FIELD(IntroStep), FIELD(OutroStep), FIELD(IntroVoices), FIELD(OutroVoices), METHOD(Stop))
VANTREL_TYPE(WizardSimpleSoundClient, Component,
             FIELD(PlaySound), FIELD(ResourcesPath), FIELD(ExplanationTrack), METHOD(Init))
VANTREL_TYPE(StoryVoice, Component, FIELD(PlaySound), FIELD(Track))

static Link<SoundAsset> SoundOf(const Link<SceneNode>& node) { return node ? node->Get<SoundAsset>() : nullptr; }

/// Loads a voice recording and calls `onLoaded`. If `localTemplate` is true, the recording is part of the game and is
/// loaded at once. Otherwise it is in an asset bundle that may have to be downloaded first.
void WizardSoundLoader::LoadAudioClip(const String& track, const Action<const Link<SoundAsset>&>& onLoaded,
                                      bool localTemplate) {
    if (String::IsNullOrEmpty(track)) return;
    if (localTemplate) {
        const auto path =
            Format("Prefabs/Controls/Wizard/Sound/{0}/{1}", LanguageHelper::GetCurrentLocaleShortName(), track);
        return onLoaded.SafeInvoke(SoundOf(BuiltIn::Load<SceneNode>(path)));
    }
    const auto bundles = BundleManager::Current();
    if (bundles && bundles->CanGetBundleFor<SceneNode>(track))
        bundles->GetOrWait<SceneNode>(track, /*isUrgent=*/false,
                                      [onLoaded](const Link<SceneNode>& node) { onLoaded.SafeInvoke(SoundOf(node)); });
}

/// Returns true if the player has turned on the sound. The main scene contains this setting. Also returns true while
/// the main scene isn't loaded.
static bool IsSoundEnabled() {
    const auto scene = MainSceneManager::Scene();
    return !scene || scene->IsSoundEnabled;
}

static void Play(const Link<PlaySound>& player, const Link<SoundAsset>& sound) {
    if (!player || !sound) return;
    player->SoundAssets = {sound};
    player->Play();
}

/// Plays a recording when it is loaded. Ignores the recording if the step has changed or the sound was turned off in
/// the meantime.
static Action<const Link<SoundAsset>&> PlayWith(const Link<PlaySound>& player) {
    return [player, step = WizardManager::Instance()->ActiveWizardStepId()](const Link<SoundAsset>& sound) {
        const auto& manager = WizardManager::Instance();
        if (manager && manager->ActiveWizardStepId() == step && IsSoundEnabled()) Play(player, sound);
    };
}

void WizardSoundClient::Stop() {
    if (PlaySound) PlaySound->Stop();
}

Routine WizardSoundClient::Follow() {
    co_yield nullptr;
    if (!WizardManager::Instance()) co_return;
    _subscriber.Subscribe(WizardManager::Instance()->ActiveWizardStepsChanged,
                          {this, &WizardSoundClient::TryPlaySound});
    TryPlaySound();
}

void WizardSoundClient::TryPlaySound() {
    Stop();
    if (IsSoundEnabled()) WizardSoundLoader::LoadAudioClip(GetVoice(), PlayWith(PlaySound), /*localTemplate=*/false);
}

/// Returns the name of the current step's voice recording. In the first and the last step, the player's hero speaks, so
/// there is one recording for each type of hero.
String WizardSoundClient::GetVoice() const {
    const auto& manager = *WizardManager::Instance();
    const int32_t step = manager.ActiveWizardStepId();
    const bool isSpokenByHero = step != -1 && (step == IntroStep || step == OutroStep);
    if (!isSpokenByHero) return manager.GetSoundTrack();
    const auto& voices = step == IntroStep ? IntroVoices : OutroVoices;
    const int32_t index = AppModel::ReadUser().Character().CharacterTypeId() - 1;  // types start at 1
    return voices && index >= 0 && index < voices.Count() ? voices[index] : String("");
}

void WizardSimpleSoundClient::Init() {
    _readyToPlay = true;
    TryPlaySound();
}

void WizardSimpleSoundClient::WhenEnabled() {
    WizardManager::FollowSteps(_subscriber, {this, &WizardSimpleSoundClient::TryPlaySound});
}

void WizardSimpleSoundClient::WhenDisabled() {
    if (PlaySound) PlaySound->Stop();
    _subscriber.Unsubscribe();
}

/// Stops the recording of the previous step and plays the one of the current step. Loads it from an asset bundle, or
/// from the folder `ResourcesPath` if no bundle contains it. Plays nothing before `Init` was called.
void WizardSimpleSoundClient::TryPlaySound() {
    if (PlaySound) PlaySound->Stop();
    const auto manager = WizardManager::Instance();
    if (!_readyToPlay || !manager || !IsSoundEnabled()) return;
    const auto track = manager->HasActiveWizard() ? manager->GetSoundTrack() : ExplanationTrack;
    if (String::IsNullOrEmpty(track)) return;
    const auto bundles = BundleManager::Current();
    if (bundles && bundles->CanGetBundleFor<SceneNode>(track))
        WizardSoundLoader::LoadAudioClip(track, PlayWith(PlaySound), /*localTemplate=*/false);
    else if (!String::IsNullOrEmpty(ResourcesPath))
        Play(PlaySound, SoundOf(BuiltIn::Load<SceneNode>(ResourcesPath + track)));
}

void StoryVoice::WhenEnabled() {
    const auto play = [this](const Link<SoundAsset>& sound) { Play(PlaySound, sound); };
    WizardSoundLoader::LoadAudioClip(Track, play, /*localTemplate=*/true);
}

}
