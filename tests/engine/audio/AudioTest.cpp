/*
 * Plays sounds without a device: the tests call Audio::Mix themselves through Pull and look at the
 * samples that come out. AudioTest gives them a decoded clip and a player, while the voices and
 * the pause belong to the whole program and have to be put back between tests. Time passes for a
 * sound when samples are pulled, or through Time::Advance and Audio::Update when nobody pulls.
 * Stopped sounds take a while to fade, so a test pulls and drops some samples before it measures
 * afresh.
 */
#include "engine/audio/Audio.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/AudioVoice.h"
#include "engine/content/Content.h"
#include "engine/scene/Scene.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"
#include <fstream>

// Reads the whole file as raw bytes and keeps the relative path as its name, which is what
// decoding errors begin with.
static AssetFile ReadContent(const std::string& path) {
    std::ifstream file(Content::FolderBesideProgram() / path, std::ios::binary);
    return {path, {std::istreambuf_iterator<char>(file), {}}};
}

/// Pulls what the device would get, in the device's bites, and keeps the left side.
static std::vector<float> Pull(float seconds) {
    std::vector<float> heard;
    // The last bite may be shorter than 480 frames, so the result has int(seconds * RATE) samples,
    // and pulls that follow each other join up without a gap.
    for (int left = int(seconds * Audio::RATE); left > 0; left -= 480) {
        // A frame holds two samples, left and right in turn. Mix is told the number of frames,
        // which is half the size of the buffer.
        std::vector<float> samples(size_t(std::min(left, 480)) * 2);
        Audio::Mix(samples.data(), int(samples.size() / 2));
        for (size_t i = 0; i < samples.size(); i += 2)
            heard.push_back(samples[i]);
    }
    return heard;
}

// The highest peak to either side of zero; 0 for an empty list or complete silence.
static float Loudest(const std::vector<float>& heard) {
    float loudest = 0;
    for (float sample : heard)
        loudest = std::max(loudest, std::abs(sample));
    return loudest;
}

class AudioTest : public testing::Test {
protected:
    void SetUp() override {
        AudioVoice::Playing().clear();  // what an earlier test left sounding
        Clip = AudioClip::Decode(ReadContent("sounds/coins.ogg"));
    }
    void TearDown() override {
        // Has to come before the last Pull, because a paused mix stands still and the stopped
        // sound would not fade away.
        Audio::SetPaused(false);
        Player.Stop();
        Pull(0.1f);
    }
    // What keeps the sound loaded. The player doesn't hold on to it, so a test unloads the clip by
    // setting this to null.
    std::shared_ptr<AudioClip> Clip;
    AudioPlayer Player;
};

// Decibels add up from a group to those above it: -10 and -10 make -20, which is a tenth of the
// full loudness.
TEST_F(AudioTest, VolumesAddUpAlongTheGroups) {
    auto mixer = AudioMixer::Parse(
        {"test.mixer", "<Group name='Master' volume='All'><Group name='Music' volume='MusicVol' decibels='-6'/></Group>"});
    Player.SetGroup(AudioMixer::Group(mixer, "Music"));
    Player.SetClip(Clip);
    // Plays the clip from its start with both volumes set, then stops it and pulls the rest away,
    // so that one measurement doesn't leak into the next.
    auto loudness = [&](float master, float music) {
        EXPECT_TRUE(mixer->SetVolume("All", master) && mixer->SetVolume("MusicVol", music));
        Player.Play();
        float loudest = Loudest(Pull(0.3f));
        Player.Stop();
        Pull(0.1f);
        return loudest;
    };
    // Until it is set, a volume has the decibels from the mixer's text.
    EXPECT_EQ(mixer->Volume("MusicVol"), -6);
    float full = loudness(0, 0);
    EXPECT_GT(full, 0.1f);
    EXPECT_NEAR(loudness(-10, -10), full / 10, full / 1000);
    // -80 means complete silence, not just very quiet. In the next check the sum would be -60,
    // which is still a thousandth of the loudness, but a silent group can't be made audible by the
    // one below it.
    EXPECT_EQ(loudness(0, -80), 0);
    EXPECT_EQ(loudness(-80, 20), 0);
    // A name that no group uses is refused with false.
    EXPECT_FALSE(mixer->SetVolume("SFXVol", 0));
}

TEST_F(AudioTest, DelayedPlayStartsOnTheFrame) {
    Player.SetClip(Clip);
    Player.Play();
    std::vector<float> atOnce = Pull(0.2f);
    Player.PlayDelayed(0.5f);
    Pull(0.1f);  // what played before fades out
    // Waiting for the delay already counts as playing.
    EXPECT_TRUE(Player.IsPlaying());
    // With the 0.1 seconds pulled before, this uses up the delay of 0.5 exactly. The next pull
    // therefore begins on the first frame of the clip and has to equal the undelayed one sample
    // for sample.
    EXPECT_EQ(Loudest(Pull(0.4f)), 0);
    EXPECT_EQ(Pull(0.2f), atOnce);
    Pull(Clip->Length());
    EXPECT_FALSE(Player.IsPlaying());
}

TEST_F(AudioTest, LoopsWithoutAGap) {
    // One is decoded at once, the other while it plays.
    for (std::string name : {"sounds/coins.ogg", "music/loading.ogg"}) {
        auto clip = AudioClip::Decode(ReadContent(name));
        Player.SetClip(clip);
        Player.SetLoop(true);
        Player.Play();
        // The length in whole frames, rounded to the nearest. A second round that began even one
        // frame early or late would no longer match the first in the comparison below.
        auto length = size_t(std::lround(clip->Length() * Audio::RATE));
        std::vector<float> heard = Pull(clip->Length() + 0.5f);
        // Guards the loop below, which reads up to length + 19999.
        ASSERT_GT(heard.size(), length + 20000) << name;
        for (size_t i = 480; i < 20000; i++)  // at first it rises out of silence
            ASSERT_NEAR(heard[length + i], heard[i], 1e-5f) << name << " " << i;
        // The position starts over with each round: after the length and half a second it is 0.5.
        EXPECT_NEAR(Player.Position(), 0.5f, 0.01f) << name;
        EXPECT_TRUE(Player.IsPlaying());
        // Looping may be switched off during play. The round under way is finished, and as the
        // position is 0.5 by now, another full length goes past its end.
        Player.SetLoop(false);
        Pull(clip->Length());
        EXPECT_FALSE(Player.IsPlaying()) << name;
    }
}

TEST_F(AudioTest, PitchChangesSpeed) {
    Player.SetClip(Clip);
    Player.SetPitch(2);
    Player.Play();
    // At double speed the clip takes half its length. The two pulls look 0.02 seconds before that
    // end and 0.02 seconds after it.
    Pull(Clip->Length() / 2 - 0.02f);
    EXPECT_TRUE(Player.IsPlaying());
    Pull(0.04f);
    EXPECT_FALSE(Player.IsPlaying());
}

TEST_F(AudioTest, UnloadedClipFallsSilent) {
    Player.SetClip(Clip);
    // Sounds from PlayOneShot and Play both have to fall silent when the clip goes.
    Player.PlayOneShot(Clip);
    Player.Play();
    EXPECT_GT(Loudest(Pull(0.1f)), 0.1f);
    // Drops the test's reference. The player notices at once, before anything is mixed, but what
    // was sounding still fades out in the next pull.
    Clip = nullptr;
    EXPECT_FALSE(Player.IsPlaying());
    EXPECT_EQ(Player.Clip(), nullptr);
    std::vector<float> fading = Pull(0.01f);
    EXPECT_LT(std::abs(fading.back()), 0.01f);  // no click
    EXPECT_EQ(Loudest(Pull(0.1f)), 0);
    // Without a clip there is nothing to start, and Play leaves the player stopped.
    Player.Play();
    EXPECT_FALSE(Player.IsPlaying());
}

TEST_F(AudioTest, PauseHoldsEverything) {
    Player.SetClip(Clip);
    Player.Play();
    Pull(0.1f);
    Audio::SetPaused(true);
    // The pause takes effect in the mix, so a little is pulled before the position is noted. From
    // there on two seconds of pulling must not move it.
    Pull(0.01f);
    float position = Player.Position();
    EXPECT_EQ(Loudest(Pull(2)), 0);
    EXPECT_EQ(Player.Position(), position);
    Audio::SetPaused(false);
    EXPECT_GT(Loudest(Pull(0.1f)), 0.05f);
}

TEST_F(AudioTest, PlaysOnWithoutADevice) {
    auto music = AudioClip::Decode(ReadContent("music/loading.ogg"));
    Player.SetClip(music);
    Player.Play();
    std::vector<float> heard = Pull(12);
    // Starts again from the beginning, so the 12 seconds in heard serve as the pattern for what
    // follows.
    Player.Play();
    Time::Advance(11.5);
    // Nothing was pulled for 11.5 seconds, so Update has to move the sound along by the clock.
    // After another 0.1 seconds of pulling the next sample belongs at 11.6, which is where the
    // comparison starts.
    Audio::Update();
    Pull(0.1f);
    std::vector<float> later = Pull(0.1f);  // it goes on at the right place
    for (size_t i = 0; i < later.size(); i++)
        ASSERT_NEAR(later[i], heard[size_t(11.6f * Audio::RATE) + i], 1e-4f) << i;
    // Going on by the whole length passes the end, and the player has to stop though no sample was
    // pulled.
    Time::Advance(music->Length());
    Audio::Update();
    EXPECT_FALSE(Player.IsPlaying());
}

TEST_F(AudioTest, ManyAtOnceAreTurnedDownNotCutOff) {
    std::vector<std::unique_ptr<AudioPlayer>> players;
    for (int i = 0; i < 12; i++) {
        auto& player = players.emplace_back(std::make_unique<AudioPlayer>());
        player->SetClip(Clip);
        // Equal sounds that begin together are heard as one, so the players get pitches from 1 to
        // 1.011 to count as different ones.
        player->SetPitch(1 + float(i) / 1000);
        player->Play();
    }
    const float loudest = Loudest(Pull(0.3f));
    // Twelve sounds together have to stay loud, but the peak must keep below 1, where samples
    // would be cut off.
    EXPECT_GT(loudest, 0.8f);
    EXPECT_LT(loudest, 0.98f) << "cut off";
}

TEST_F(AudioTest, WhatBeginsTogetherIsHeardOnce) {
    AudioPlayer other;
    for (AudioPlayer* player : {&Player, &other}) {
        player->SetClip(Clip);
        player->SetFade(0.2f);
    }
    for (bool loops : {false, true}) {
        Player.SetLoop(loops);
        other.SetLoop(loops);
        Player.Play();
        const std::vector<float> alone = Pull(0.4f);
        Player.Stop();
        // Longer than the fade of 0.2 seconds, so nothing of the first play is left when the next
        // begins.
        Pull(0.3f);
        Player.Play();
        Player.Play();  // the first time is forgotten
        other.Play();
        // 0.25 seconds here and 0.15 below make the 0.4 of the recording made alone. Two players
        // at once must give the same samples as one, also across the moment when the first one
        // stops.
        std::vector<float> heard = Pull(0.25f);
        Player.Stop();  // the other one goes on, as loud
        std::ranges::copy(Pull(0.15f), std::back_inserter(heard));
        for (size_t i = 0; i < heard.size(); i++)
            ASSERT_NEAR(heard[i], alone[i], 1e-5f) << loops << " " << i;
        other.Stop();
        Pull(0.3f);
    }
}

TEST_F(AudioTest, MusicFadesOutAfterItsClipIsGone) {
    Player.SetFade(0.5f);
    Player.SetClip(Clip);
    Player.Play();
    Pull(0.1f);
    Clip = nullptr;
    // The player reports the end at once, while the sound itself stays audible for the fade of 0.5
    // seconds. It is still heard after 0.1 seconds and gone after 0.55.
    EXPECT_FALSE(Player.IsPlaying());
    EXPECT_GT(Loudest(Pull(0.1f)), 0.02f);
    Pull(0.45f);
    EXPECT_EQ(Loudest(Pull(0.1f)), 0);
}

TEST_F(AudioTest, ContentHandsOutClipsAndGroups) {
    Content::UseFolder(Content::FolderBesideProgram());
    auto clip = Content::Load<AudioClip>({"sounds/press"});
    auto group = Content::Load<AudioGroup>({"sounds/game#SFX_UI"});
    // Loading goes on in the background of the frames, so both results can be looked at only after
    // IsDone.
    RunUntil([&] { return clip.IsDone() && group.IsDone(); });
    ASSERT_TRUE(clip.Result() && group.Result());
    EXPECT_EQ(group.Result()->Mixer().Volume("SFXVol_UI"), 0);
    Content::Shutdown();
}

TEST_F(AudioTest, SourcePlaysOneShotsAtItsVolumeAndStopsWhileLoading) {
    Content::UseFolder(Content::FolderBesideProgram());
    Player.PlayOneShot(Clip);
    // Five seconds let the one-shot ring out, so the next measurement hears the source alone.
    float full = Loudest(Pull(5));
    auto* source = Object::Create("bell")->Add<AudioSource>();
    source->_volume = 0.25f;
    source->PlayOneShot(Clip);
    EXPECT_NEAR(Loudest(Pull(5)), full / 4, full / 50);
    source->_clip = {"sounds/press"};
    // The clip is only named here and still has to be loaded. The source counts as playing
    // meanwhile, and Stop has to end that state too.
    source->Play();
    EXPECT_TRUE(source->IsPlaying());
    source->Stop();
    EXPECT_FALSE(source->IsPlaying());
    source->Destroy();
    Frame::Run(0.01);
    Content::Shutdown();
}

TEST_F(AudioTest, BrokenFilesSaySo) {
    std::string whole = ReadContent("sounds/coins.ogg").Bytes, damaged = whole;
    // Spoils the middle and leaves the beginning whole, so the fault shows only further into the
    // data. The file must have at least 4000 bytes for these places to exist.
    for (size_t i = 1500; i < 4000; i++)
        damaged[i] = char(i * 7);
    for (const std::string& bytes :
         {std::string(), std::string("no sound"), whole.substr(0, 200), whole.substr(0, 3000), damaged})
        try {
            AudioClip::Decode({"sounds/broken.ogg", bytes});
            ADD_FAILURE() << "taken: " << bytes.size();
        } catch (const std::runtime_error& error) {
            EXPECT_TRUE(std::string(error.what()).starts_with("sounds/broken.ogg: ")) << error.what();
        }
    // In turn: a group name used twice, an attribute that isn't known, a text that breaks off and
    // an element that is no group.
    for (const char* text : {"<Group name='A'><Group name='A'/></Group>", "<Group name='A' loud='3'/>", "<Group", "<Bus/>"})
        EXPECT_THROW(AudioMixer::Parse({"broken.mixer", text}), std::runtime_error) << text;
}
