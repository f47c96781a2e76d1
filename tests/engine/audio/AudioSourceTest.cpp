/*
 * Plays clips through an audio source and checks its position in time, its loudness and the sound
 * that reaches the output. Most tests replace the device with a listener that keeps the sounds it
 * was last given, and they advance time by passing milliseconds to Frame(). The last test opens
 * SDL's disk driver instead and examines the samples in the file it writes. Clips and the mixer
 * come from a folder in memory, which must be set before anything is loaded.
 */
#include "engine/audio/AudioSource.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/application/EngineApplication.h"
#include "engine/nodes/SceneNode.h"
#include "support/Await.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class Listener final : public Implements<Object, ISoundOutput> {
public:
    // Replaces the earlier list, so an empty one shows that nothing is audible any more.
    void Play(const std::vector<PlayingSound>& sounds) override { heard = sounds; }
    std::vector<PlayingSound> heard;
};

/// Returns a WAV file of 0.1 seconds: mono, 8 bits, 8,000 Hz.
std::string Wave() {
    // The length is explicit because the header contains zero bytes, which would end the text
    // early. The numbers are little-endian: 0x320 = 800 bytes of samples, 0x344 = 836 = 800 + 36,
    // and 0x1F40 = 8,000 Hz.
    constexpr std::string_view Header(
        "RIFF\x44\x03\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1F\0\0\x40\x1F\0\0\1\0\x8\0data\x20\x03\0\0", 44);
    // Samples of 8 bits are unsigned with silence at 128, so 0xC0 = 192 is a constant level of
    // (192 - 128) / 128 = 0.5.
    return std::string(Header) + std::string(800, '\xC0');
}

class AudioSourceTest : public EngineFixture {
protected:
    AudioSourceTest() {
        Frame();  // The first frame starts the time.
        BuiltIn::SetFolder(folder);
        folder->files["Song.yaml"] = "AudioClip: {Seconds: 3}";
        folder->files["Click.wav"] = Wave();
        folder->files["Mixer.yaml"] = "AudioMixer: {Groups: [{Name: All, Volume: All}, {Name: Music, Parent: All, "
                                      "Volume: Music}], Values: {All: 0, Music: -20}}";
        source = SceneNode::Create("Source")->Add<AudioSource>();
        source->Clip = BuiltIn::Load<AudioClip>("Song");
        SoundOutput::Use(listener);
    }

    const Ref<TextFolder> folder = New<TextFolder>();
    const Ref<Listener> listener = New<Listener>();
    Link<AudioSource> source;
};

TEST_F(AudioSourceTest, ASoundThatClaimsMoreThanItHasIsNone) {
    auto& file = folder->files["Huge.wav"] = Wave().substr(0, 58);
    // The file has 14 bytes of samples but claims 0xFFFFFFF0. In 32 bits, adding the header's 44
    // bytes would wrap around to 28, which looks as if it fitted.
    file.replace(40, 4, "\xF0\xFF\xFF\xFF");
    EXPECT_FALSE(BuiltIn::Load<AudioClip>("Huge"));
    (folder->files["Slow.wav"] = Wave()).replace(24, 4, std::string("\1\0\0\0", 4));
    EXPECT_FALSE(BuiltIn::Load<AudioClip>("Slow"));
}

TEST_F(AudioSourceTest, TimeGoesOnUntilTheClipEnds) {
    source->Play();
    // Sounds follow real time, so they go on while the game's time stands still.
    Engine::SetTimeScale(0);
    Frame(500);
    Frame(1000);
    EXPECT_FLOAT_EQ(source->Seconds(), 1.5f);
    source->SetSeconds(2);
    source->Pitch = 0.5f;
    Frame(1000);
    EXPECT_FLOAT_EQ(source->Seconds(), 2.5f);
    EXPECT_TRUE(source->IsPlaying());
    Frame(1000);
    EXPECT_FALSE(source->IsPlaying());

    source->Pitch = 1;
    source->IsLooped = true;
    source->Play();
    // Looping wraps the position in both directions: 7 seconds in a clip of 3 end at 1, and 2
    // seconds backwards from there lead to -1, which is 2.
    Frame(7000);
    EXPECT_FLOAT_EQ(source->Seconds(), 1);
    source->Pitch = -1;
    Frame(2000);
    EXPECT_FLOAT_EQ(source->Seconds(), 2);
    source->Node()->SetActive(false);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSourceTest, IsHeardThroughItsGroup) {
    const auto mixer = BuiltIn::Load<AudioMixer>("Mixer");
    const auto click = BuiltIn::Load<AudioClip>("Click");
    EXPECT_NEAR(click->Length(), 0.1, 0.001);
    source->Mixer = mixer;
    source->Group = mixer->FindGroups("Mus")[0]->Name;
    source->Volume = 0.5f;
    source->PlayOneShot(click);
    source->PlayOneShot(click);
    Frame(10);
    ASSERT_EQ(listener->heard.size(), 2);
    // The group's -20 decibels are a factor of 0.1, multiplied by the source's volume of 0.5.
    EXPECT_NEAR(listener->heard[0].Gain, 0.05, 1e-5);
    EXPECT_NEAR(listener->heard[0].Samples->At(2000, 0), 0.5, 0.01);
    EngineApplication::SetSeen(false);
    Frame(10);
    EXPECT_TRUE(listener->heard.empty()) << "A minimised game must be silent";
    EngineApplication::SetSeen(true);

    // The parent's value also applies to the group below it. The sounds leave the output, but the
    // source still counts them as playing until their 0.1 seconds are over.
    EXPECT_TRUE(mixer->SetFloat("All", -80));
    EXPECT_FALSE(mixer->SetFloat("Some", 0));
    Frame(10);
    EXPECT_TRUE(listener->heard.empty());
    EXPECT_TRUE(source->IsPlaying());
    Frame(90);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSourceTest, TheDevicePlaysWhatItIsGiven) {
    // This audio device writes the sound into a file as fast as possible.
    const TestFolder files;
    const std::string path = std::string(files.Path().View()) + "/heard";
    // SDL reads these variables when it opens the device, so they must be set before.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", path.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
    SoundOutput::OpenDevice();
    ASSERT_TRUE(SoundOutput::Current());
    // The device is closed while the game is minimised. When it is opened again, it creates a new file.
    EngineApplication::SetSeen(false);
    Frame(1);
    std::filesystem::remove(path);
    EngineApplication::SetSeen(true);
    source->Volume = 0.5f;
    source->PlayOneShot(BuiltIn::Load<AudioClip>("Click"));
    Frame(1);
    ASSERT_TRUE(std::filesystem::exists(path)) << "The device must be open again";
    // 200,000 bytes are the 50,000 floats that are read below.
    vantrel::Await([&] { return std::filesystem::file_size(path) >= 200'000; });
    SoundOutput::Use(nullptr);

    std::vector<float> heard(50'000);
    std::ifstream(path, std::ios::binary).read(reinterpret_cast<char*>(heard.data()), 200'000);
    // The level of 0.5 at half volume gives 0.25. The factor 2 in the expected count stands for
    // the two channels, whose values both lie in this list.
    const auto loud = std::ranges::count_if(heard, [](float value) { return std::abs(value - 0.25f) < 0.01f; });
    EXPECT_NEAR(loud, 2 * 0.099 * AudioSamples::Rate, 200);
    EXPECT_EQ(heard.back(), 0);
}

}
}
