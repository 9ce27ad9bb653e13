/*
 * Drives the audio manager through content loading, a mixer and frames run by hand, and checks
 * what comes out. Tests on the first fixture build a lone manager, call Load and then look at its
 * sources, clips and mixer volumes. Those on the second launch the whole client and look at the
 * sounds of its panels. Loading goes on across frames, so a test waits with RunFramesUntil or
 * WaitUntil before it checks a result.
 */
#include "assets/AudioManager.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/AudioSequence.h"
#include "engine/audio/Audio.h"
#include "engine/canvas/Canvas.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Scene.h"
#include "services/ServiceLocator.h"
#include "tests/start/ClientTest.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/Lockable.h"
#include "ui/controls/QLVButton.h"
#include "ui/controls/QLVToggle.h"
#include "ui/UIManager.h"

struct AudioManagerTest : testing::Test {
    AudioManagerTest() {
        Device::SetDataFolder(Folder);
        Content::UseFolder(Content::FolderBesideProgram());
        ServiceLocator::AllowUnbound(true);
        Manager = Object::Create("sound")->Add<AudioManager>();
        Manager->_defaultUISound = {"sounds/press"};
        Manager->_audioMixerMusic = {"sounds/game#Music"};
        Manager->_audioMixerSFX_Characters = {"sounds/game#SFX_Characters"};
        Manager->_audioMixerSFX_Enemies = {"sounds/game#SFX_Enemies"};
        Manager->_audioMixerSFX_UI = {"sounds/game#SFX_UI"};
    }
    // The reset is only requested, so a frame has to run to carry it out while services and
    // content still exist. The folder goes last, once content and preferences have been closed.
    ~AudioManagerTest() override {
        Frame::RequestReset({});
        Frame::Run(0.1);
        ServiceLocator::SoftReset();
        ServiceLocator::AllowUnbound(false);
        Content::Shutdown();
        Preferences::Close();
        std::filesystem::remove_all(Folder);
    }
    // Returns void because ASSERT_TRUE leaves the function with a plain return. A failed wait
    // therefore ends only this helper, and the calling test goes on.
    void Load() {
        Task<> loading = Manager->LoadAudio();
        ASSERT_TRUE(RunFramesUntil([&] { return loading.IsDone(); }));
    }
    std::string Music() {
        auto clip = Manager->MusicSource().Clip();
        return clip ? clip->Name() : "";
    }
    static bool IsLoaded(const char* path) { return Content::StateOf({path}) == AssetState::Loaded; }

    std::filesystem::path Folder = TemporaryFolder();
    AudioManager* Manager;
};

TEST_F(AudioManagerTest, VolumesAsThePlayerChoseThem) {
    Manager->SetMusicVolume(0.3f);  // silent still: nothing happens
    Preferences::SetString("UserPrefs", R"({"ViewedNews": ["x"], "MusicVolume": 0.0, "SFXVolume": 0.5})");
    Load();
    AudioMixer& mixer = Manager->MixerGroup_Music()->Mixer();
    // Volumes go from a linear value to decibels by 20 * log10(v): 0.5 gives -6.02 and 0.1 gives
    // -20. Zero has no logarithm, so it is held at -80.
    EXPECT_FLOAT_EQ(*mixer.Volume("MusicVol"), -80);
    for (const char* parameter : {"SFXVol_Characters", "SFXVol_Enemies", "SFXVol_UI"})
        EXPECT_NEAR(*mixer.Volume(parameter), -6.02f, 0.01f);
    // Values above 1 are capped: 2 would otherwise give about +6 dB.
    Manager->SetMusicVolume(2);
    EXPECT_FLOAT_EQ(*mixer.Volume("MusicVol"), 0);

    ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    accountManager->Initialize();
    accountManager->UserPrefs()->MusicVolume = 0.1f;  // a slider that is still being moved: nothing is stored yet
    Frame::Run(0.01);
    // The device change makes the manager apply the volumes again, now from the live preferences
    // of the account (0.1) and not from the stored text (0.0).
    Audio::OnDeviceChanged.Invoke(true);
    EXPECT_FLOAT_EQ(*mixer.Volume("MusicVol"), -20);
}

struct PanelSoundsTest : ClientTest {
    PanelSoundsTest() { Launch(); }
    // Compares groups as well, so that a sound playing outside the interface group does not count.
    static bool IsHeardFrom(const Object& object) {
        auto* source = object.Get<AudioSource>();
        return source && source->IsPlaying() &&
               source->Player().Group() == ServiceLocator::Get<AudioManager>()->MixerGroup_SFXUI();
    }
};

TEST_F(PanelSoundsTest, AllFollowTheEffectsVolume) {
    ASSERT_TRUE(PlayUntilHome());
    auto sources = Canvas::Screen().Owner().GetAllInChildren<AudioSource>(true);
    ASSERT_FALSE(sources.empty());
    // Without this, groups set during launch could satisfy the check below even if the event did
    // nothing.
    for (AudioSource* source : sources)
        source->Player().SetGroup(nullptr);
    auto* manager = ServiceLocator::Get<AudioManager>();
    ServiceLocator::Get<UIManager>()->OnPanelsInstantiated.Invoke();
    for (AudioSource* source : sources)
        EXPECT_EQ(source->Player().Group(), manager->MixerGroup_SFXUI()) << source->Path();
}

TEST_F(PanelSoundsTest, AnOpeningAndAnUnlockingHaveSourcesOfTheirOwn) {
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_TRUE(IsHeardFrom(MessageBoxPanel::ShowMessageBox("Hello", "")->Owner()));
    auto& door = Robot::At<Lockable>("HomePanel/_raidSelect");
    door.Setlocked(true, "");
    door.PlayUnlockAnimation();
    ASSERT_TRUE(WaitUntil([&] { return door.Button()->Interactable(); }));
    EXPECT_TRUE(IsHeardFrom(door.Owner()));
}

TEST_F(AudioManagerTest, MusicChangesAndLetsTheOldClipGo) {
    EXPECT_THROW(Manager->PlayMusicAsync({"music/loading"}), std::runtime_error);
    Manager->_firstMusic = {"music/loading"};
    Load();
    EXPECT_EQ(Music(), "music/loading.ogg");
    EXPECT_TRUE(Manager->MusicSource().IsPlaying());

    // No frame runs between the two requests, so the first is overtaken while under way. Its clip
    // must not stay loaded either.
    Start(Manager->PlayMusic({"sounds/wave"}));
    Start(Manager->PlayMusic({"sounds/reward"}));  // the later request counts
    EXPECT_TRUE(RunFramesUntil([&] { return Music() == "sounds/reward.ogg" && !IsLoaded("sounds/wave"); }));
    EXPECT_FALSE(IsLoaded("music/loading"));

    // A missing clip is treated differently by the two calls: PlayMusicAsync keeps the current
    // music, while PlayMusic ends with no clip at all. Both log the error.
    Manager->PlayMusicAsync({"music/none"});
    RunFramesUntil([] { return !LoggedErrors().empty(); });
    EXPECT_TRUE(TookError("music/none"));
    EXPECT_EQ(Music(), "sounds/reward.ogg");
    Start(Manager->PlayMusic({"music/none"}));
    EXPECT_TRUE(RunFramesUntil([&] { return Music().empty(); }));
    EXPECT_TRUE(TookError("music/none"));
}

TEST_F(AudioManagerTest, InterfaceSounds) {
    Load();
    // Neither call finds its clip, so the default sound set in the fixture is played in its place.
    Manager->PlayUI({"sounds/none"});
    Manager->PlayUI({"sounds/none"});
    EXPECT_TRUE(RunFramesUntil([&] { return Manager->UISource().IsPlaying(); }));
    EXPECT_EQ(Manager->UISource().Clip()->Name(), "sounds/press.ogg");
    Manager->UISource().Stop();
    ServiceLocator::Bind<AudioManager>(std::make_shared<HierarchyProvider<AudioManager>>());
    Object::Create("button")->Add<QLVButton>()->OnPointerClick({});
    EXPECT_TRUE(Manager->UISource().IsPlaying()) << "at once, since it is loaded";
    Manager->UISource().Stop();
    auto* tab = Object::Create("tab")->Add<QLVToggle>();
    tab->SetIsOn(true);
    EXPECT_FALSE(Manager->UISource().IsPlaying()) << "a screen sets itself up";
    tab->SetIsOn(false);
    tab->OnPointerClick({});
    EXPECT_TRUE(Manager->UISource().IsPlaying());
    ServiceLocator::SoftReset();
}

TEST_F(AudioManagerTest, ABlowOnManySoundsOnceAndInItsSidesGroup) {
    const AssetReference cut{"sounds/battle/cut"}, thump{"sounds/battle/thump"};
    Load();
    EXPECT_FALSE(Manager->PlayEffect(cut, false)) << "a fight loads nothing";
    Task<> loading = Manager->LoadEffectSounds();
    ASSERT_TRUE(RunFramesUntil([&] { return loading.IsDone(); }));
    auto isHeard = [] {
        // Holds 2400 frames of two samples each; the highest sample decides. A group at -80 dB is
        // scaled by 0.0001, so even a full-scale sound stays far below 0.005.
        std::vector<float> samples(2 * 2400);
        Audio::Mix(samples.data(), 2400);
        return std::ranges::max(samples) > 0.005f;
    };
    Manager->MixerGroup_SFXEnemies()->Mixer().SetVolume("SFXVol_Enemies", -80);
    EXPECT_TRUE(Manager->PlayEffect(thump, true));
    EXPECT_FALSE(isHeard());
    EXPECT_TRUE(Manager->PlayEffect(cut, false));
    EXPECT_TRUE(isHeard());
    // The same clip is refused a second time in the same frame and accepted again after a frame of
    // 0.1 seconds.
    EXPECT_FALSE(Manager->PlayEffect(cut, false));
    Frame::Run(0.1);
    EXPECT_TRUE(Manager->PlayEffect(cut, false));
}

TEST_F(AudioManagerTest, SequenceStartsItsSourcesAfterTheirDelays) {
    Object* jingle = Object::Create("jingle");
    // Kept inactive while the elements are filled in, or the sequence could start before it has
    // them.
    jingle->SetActive(false);
    auto* sequence = jingle->Add<AudioSequence>();
    for (float delay : {0.0f, 0.5f}) {
        auto* source = Object::Create("source", jingle)->Add<AudioSource>();
        source->_clip = {"sounds/press"};
        AudioSourceElement& element = sequence->_sequence.emplace_back();
        element.Source = source;
        element.Delay = delay;
    }
    Operation clip = Content::Load<AudioClip>({"sounds/press"});  // or a slow disk uses the delay up
    ASSERT_TRUE(RunFramesUntil([&] { return clip.IsDone(); }));
    jingle->SetActive(true);
    EXPECT_TRUE(RunFramesUntil([&] { return sequence->_sequence[0].Source->Player().Position() > 0; }));
    // A source that is waiting out its delay already reports itself as playing, with its position
    // still at 0.
    EXPECT_TRUE(sequence->_sequence[1].Source->IsPlaying());
    EXPECT_EQ(sequence->_sequence[1].Source->Player().Position(), 0);
    EXPECT_TRUE(RunFramesUntil([&] { return !sequence->_sequence[1].Source->IsPlaying(); }));
}
