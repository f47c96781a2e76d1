/*
 * Checks sounds by what reaches the sound output and music by the number of its track. Ears takes
 * the place of the output and keeps just the list of its latest call, so a sound is seen only
 * while it plays. Tests that count sounds must therefore look after every frame.
 */
#include "view/fx/Sounds.h"

#include <set>

#include "engine/animation/Animator.h"
#include "engine/audio/SoundOutput.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class SilentContext : public Context {
    VANTREL_OBJECT(SilentContext)
};
VANTREL_TYPE(SilentContext, Context)

struct Ears : Implements<Object, ISoundOutput> {
    void Play(const std::vector<PlayingSound>& sounds) override { heard = sounds; }
    std::vector<PlayingSound> heard;
};

class SoundsTest : public WidgetsFixture<SilentContext> {
protected:
    // Members are made before this body runs, so ears already exists although it is declared
    // below.
    SoundsTest() { SoundOutput::Use(ears); }

    const Ref<Ears> ears = New<Ears>();
};

TEST_F(SoundsTest, ButtonsClickThroughTheMixer) {
    const auto controller = SceneNode::Create("Sounds")->Add<SoundMixerController>();
    controller->SoundMixer = BuiltIn::Load<AudioMixer>("Sounds/Mixer");
    controller->Node()->Add<ButtonSound>()->Sound = BuiltIn::Load<SceneNode>("Sounds/Click")->Get<SoundAsset>();
    const auto page = Show("  - {from: Controls/Button, name: Ok}");
    TapOn(page->FindChild("Ok"));
    Frame();
    ASSERT_EQ(ears->heard.size(), 1);
    // A volume of -4 decibels is a gain of 10^(-4/20), about 0.63.
    EXPECT_NEAR(ears->heard[0].Gain, std::pow(10, -4 / 20.0), 1e-3);
    PlayFrames(10);
    EXPECT_TRUE(ears->heard.empty());

    controller->TweenParam("SoundVolume", SoundMixerController::MinVolume, 0.1f);
    // Ten frames are 0.2 seconds, enough for the change of 0.1 seconds to end.
    PlayFrames(10);
    TapOn(page->FindChild("Ok"));
    Frame();
    // At the lowest volume the click isn't just quiet: it doesn't reach the output at all.
    EXPECT_TRUE(ears->heard.empty());
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(SoundsTest, BuildersAreHeardUntilTheyHaveFinished) {
    const auto site = BuiltIn::Load<SceneNode>("Sector/Site")->Clone();
    site->SetActive(true);
    // Counts the sounds that begin within some seconds of a state. The set counts a sound once,
    // however many frames it lasts, and sounds still playing from the state before are put in
    // first and subtracted.
    const auto begun = [&](const char* state, float seconds) {
        site->Get<Animator>()->Play(state, 0, 0.0f);
        std::set<int64_t> sounds;
        for (const auto& sound : ears->heard) sounds.insert(sound.Id);
        const size_t before = sounds.size();
        for (int i = 0; i < seconds * 50; ++i) {
            Frame();
            for (const auto& sound : ears->heard) sounds.insert(sound.Id);
        }
        return sounds.size() - before;
    };
    EXPECT_EQ(begun("Start", 0.9f), 1u);
    EXPECT_EQ(begun("Building", 6.5f), 3u) << "Blows must be heard from time to time";
    EXPECT_EQ(begun("End", 3), 1u);
}

TEST_F(SoundsTest, TracksFollowOneAnother) {
    folder->files["Short.yaml"] = "AudioClip: {Seconds: 1}";
    folder->files["Long.yaml"] = "AudioClip: {Seconds: 2}";
    const auto page = Show(R"(
  - name: Music
    MusicPlayer: {Playlist: [Short, Long], RememberMuteTime: true}
    children:
      - {name: Short, AudioSource: , SoundAsset: {Clip: Short}}
      - {name: Long, AudioSource: , SoundAsset: {Clip: Long}}
)");
    const auto music = page->FindChild("Music")->Get<MusicPlayer>();
    const auto run = [&](float seconds) {
        PlayFrames(seconds * 50);
    };
    run(0.5f);
    EXPECT_EQ(music->Track(), 0);
    run(1);
    EXPECT_EQ(music->Track(), 1);
    music->Node()->SetActive(false);
    music->Node()->SetActive(true);  // The music continues at the same position.
    // Long had played for 0.5 seconds before the pause, so 1.7 more go past its end at 2 and the
    // list starts again with Short. Had Long begun anew, it would still be playing.
    run(1.7f);
    EXPECT_EQ(music->Track(), 0);
    music->PlayPrev();
    // Going back from the first track leads to the last.
    EXPECT_EQ(music->Track(), 1);
}

}
}
