#include <gtest/gtest.h>

#include <algorithm>

#include "app/ScreenPlayer.h"
#include "engine/audio/SoundOutput.h"
#include "engine/resources/BuiltIn.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/wizard/WizardManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

struct Ears : Implements<Object, ISoundOutput> {
    // Replaces the list instead of adding to it, so a voice missing from the next call no longer
    // counts as heard.
    void Play(const std::vector<PlayingSound>& sounds) override { heard = sounds; }
    std::vector<PlayingSound> heard;
};

class VoicesTest : public testing::Test {
protected:
    // Members are initialized before this body runs, so `ears` already exists although it is
    // declared last.
    VoicesTest() { SoundOutput::Use(ears); }

    bool Hears(const char* voice) const {
        const auto clip = BuiltIn::Load<AudioClip>(Format("Sounds/Clips/{0}", voice));
        return std::ranges::count(ears->heard, clip->Samples(), &PlayingSound::Samples) > 0;
    }
    static void ReadOn() {
        WizardManager::Instance()->MakeExplicitCall(WizardManager::Instance()->ActiveWizardStepId());
        ScreenPlayer::PlayFrames(1);
    }

    const Ref<Ears> ears = New<Ears>();
};

TEST_F(VoicesTest, TheAssistantSpeaksWhileSheIsVisible) {
    ScreenPlayer player({}, /*isBeginner=*/true);
    player.Enter();
    player.Await([&] { return Hears("Greeting"); });
    EXPECT_TRUE(player.Shows("Assistant/Portrait"));
    ReadOn();
    EXPECT_FALSE(Hears("Greeting"));
    WizardManager::Instance()->TrySkipWizard();
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("VipStatusForm/Header/Close");

    constexpr int32_t Farewell = 11000;  // In this step, she appears after two seconds.
    for (const bool isSoundEnabled : {false, true}) {
        MainSceneManager::Scene()->IsSoundEnabled.Set(isSoundEnabled);
        ASSERT_TRUE(WizardManager::Instance()->TryForceWizardStart(Farewell, /*evenCompleted=*/true));
        // The check runs each time the condition is tried, so a voice that starts before the
        // portrait shows fails the test.
        player.Await([&] {
            EXPECT_FALSE(Hears("Praise2"));
            return player.Shows("Assistant/Portrait");
        });
        // The wait ends as soon as the portrait shows, so the voice gets one more frame to reach
        // the output.
        ScreenPlayer::PlayFrames(1);
        EXPECT_EQ(Hears("Praise2"), isSoundEnabled);
        ReadOn();
    }

    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(2));
    for (int i = 0; i < 2; ++i) {  // She also speaks if the player reads the same explanation again.
        player.Tap("CurrentUserInfoForm/Header/Help");
        player.Await([&] { return Hears("Advice1"); });
        player.Tap("Assistant/Bubble/Buttons/Close");
        player.AwaitGone("Assistant/Portrait");
        EXPECT_FALSE(Hears("Advice1"));
    }
}

TEST_F(VoicesTest, HeroesSpeakWhenThePlayerLooksAtThem) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::ChooseCharacterForm);
    player.Await([&] { return Hears("Hero1"); });
    player.Tap("ChooseCharacterForm/Window/Content/Characters/2");
    player.Await([&] { return Hears("Hero3"); });
    // Entries count from zero, so tapping entry 2 brings Hero3, and its voice must replace Hero1
    // instead of joining it.
    EXPECT_FALSE(Hears("Hero1") || Hears("Hero2"));
}

}
}
