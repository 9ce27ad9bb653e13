/*
 * Plays music through one looping player, interface sounds through another and battle effects
 * through a pool of voices. LoadAudio has to come first: until the mixer groups are there, _loaded
 * keeps the play calls silent or, in PlayMusicAsync, makes them throw. Music requests are
 * numbered, so that a slow load can't replace a later choice, and _music holds the operation
 * behind the current clip. Volumes come from the account's preferences, or from the stored ones
 * when there are none, and reach the mixers in decibels.
 */
#include "assets/AudioManager.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/AssetReferenceUtility.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/canvas/Canvas.h"
#include "engine/content/Content.h"
#include "engine/device/Preferences.h"
#include "services/ServiceLocator.h"
#include "ui/UIManager.h"

FIELDS(AudioManager, _firstMusic, _defaultUISound, _audioMixerMusic, _audioMixerSFX_Characters, _audioMixerSFX_Enemies,
       _audioMixerSFX_UI)

static constexpr std::string_view EFFECT_SOUNDS = "sounds/battle";
static constexpr float MUSIC_FADE = 0.8f;        // seconds
static constexpr float PRESS_FADE = 0.3f;        // what a press brings up may have a sound, too
static constexpr double SHORTEST_REPEAT = 0.07;  // seconds
static constexpr float PITCH_SPREAD = 0.05f;

void AudioManager::OnStarted() { Audio::OnDeviceChanged.AddListener(this, &AudioManager::OnAudioChanged); }

void AudioManager::OnDestroyed() {
    // The operations were kept to hold their clips, so they are given back here.
    _music.Release();
    for (Operation& sound : _effectSounds)
        sound.Release();
}

Task<> AudioManager::LoadAudio() {
    try {
        // A failure before _loaded is set leaves the manager silent. A failure of the first music
        // ends here too, but the other sounds work by then.
        co_await LoadMixers();
    } catch (const std::exception&) {
        Log::Error("failied to init audio: " + Log::CurrentException());
    }
}

Task<> AudioManager::LoadMixers() {
    _mixerGroup_Music = co_await Content::Load<AudioGroup>(_audioMixerMusic);
    _mixerGroup_SFXCharacters = co_await Content::Load<AudioGroup>(_audioMixerSFX_Characters);
    _mixerGroup_SFXEnemies = co_await Content::Load<AudioGroup>(_audioMixerSFX_Enemies);
    _mixerGroup_SFXUI = co_await Content::Load<AudioGroup>(_audioMixerSFX_UI);
    _musicSource.SetGroup(_mixerGroup_Music);
    _musicSource.SetLoop(true);
    _musicSource.SetFade(MUSIC_FADE);
    _uiSource.SetGroup(_mixerGroup_SFXUI);
    _uiSource.SetFade(PRESS_FADE);
    // Has to precede the calls below: ApplyVolumes would change nothing and PlayMusicAsync would
    // throw. It has to follow the four loads, because the setters use the groups without a null
    // check.
    _loaded = true;
    LoadUI();
    ApplyVolumes();
    if (auto* accountManager = ServiceLocator::Get<AccountManager>())  // another guild may sign in, with its own
        accountManager->OnUserPrefsUpdated.AddListener(this, &AudioManager::ApplyVolumes);
    if (_firstMusic.HasPath())
        co_await PlayMusicAsync(_firstMusic);
}

void AudioManager::LoadUI() {
    auto* uiManager = ServiceLocator::Get<UIManager>();
    if (!uiManager)
        return;
    // Panels created later bring sources of their own, which need the same routing.
    uiManager->OnPanelsInstantiated.AddListener(this, &AudioManager::LoadUI);
    for (AudioSource* source : uiManager->RootCanvas().Owner().GetAllInChildren<AudioSource>(true))
        RouteToUI(*source);
}

// Sets both the reference that the source carries and the group that its player uses now.
void AudioManager::RouteToUI(AudioSource& source) const {
    source._group = _audioMixerSFX_UI;
    source.Player().SetGroup(_mixerGroup_SFXUI);
}

void AudioManager::GetAudioVolume(float& musicVolume, float& sfxVolume) {
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    const PrefsWrapper* prefs = accountManager ? accountManager->UserPrefs() : nullptr;
    // Declared out here because prefs may point to it until the end of the method. If nothing is
    // stored, its default volumes count.
    PrefsWrapper stored;
    if (!prefs) {
        prefs = &stored;
        try {
            if (Preferences::Has(AccountManager::UserPrefsKey))
                ReadOwnJson(*typeOf<PrefsWrapper>, &stored, Preferences::GetString(AccountManager::UserPrefsKey));
        } catch (const JsonError& error) {
            Log::Warn("The stored volumes can't be read: {0}", error.what());
        }
    }
    musicVolume = prefs->MusicVolume;
    sfxVolume = prefs->SFXVolume;
}

// Full volume gives 0 dB, 0.5 about -6 dB. The lower bound turns 0 into -80 dB, where the
// logarithm would otherwise be minus infinity.
static float ToDecibels(float volume) { return 20 * std::log10(std::clamp(volume, 0.0001f, 1.0f)); }

void AudioManager::ApplyVolumes() {
    float musicVolume, sfxVolume;
    GetAudioVolume(musicVolume, sfxVolume);
    SetMusicVolume(musicVolume);
    SetSfxVolume(sfxVolume);
}

void AudioManager::SetMusicVolume(float volume) {
    if (_loaded)
        _mixerGroup_Music->Mixer().SetVolume("MusicVol", ToDecibels(volume));
}

void AudioManager::SetSfxVolume(float volume) {
    if (!_loaded)
        return;
    _mixerGroup_SFXCharacters->Mixer().SetVolume("SFXVol_Characters", ToDecibels(volume));
    _mixerGroup_SFXEnemies->Mixer().SetVolume("SFXVol_Enemies", ToDecibels(volume));
    _mixerGroup_SFXUI->Mixer().SetVolume("SFXVol_UI", ToDecibels(volume));
}

void AudioManager::OnAudioChanged(bool) {
    if (!_loaded)
        return;
    ApplyVolumes();
    _musicSource.Play();
}

Task<> AudioManager::PlayMusic(AssetReference asset) {
    // The number is drawn when the request is made, not when its clip arrives; the order of
    // requests depends on that.
    if (_loaded)
        co_await ChangeWhenLoaded(Content::Load<AudioClip>(asset), ++_musicRequests, true);
}

AudioManager::MusicLoad AudioManager::PlayMusicAsync(const AssetReference& asset) {
    if (!_loaded)
        throw std::runtime_error("Audio manager not loaded yet");
    MusicLoad load = Content::Load<AudioClip>(asset);
    // Runs on its own while the caller gets the same operation, to wait for it or to see it fail.
    Start(ChangeWhenLoaded(load, ++_musicRequests, false));
    return load;
}

/// Of several requests the last one counts, however long each takes to load.
Task<> AudioManager::ChangeWhenLoaded(MusicLoad load, int request, bool silentOnFailure) {
    try {
        co_await load;
    } catch (const std::exception& error) {
        Log::Error(error);
        // Requests count from 1, so 0 matches none and the current music goes on. With
        // silentOnFailure the number stays, and the failed load still takes the place of the
        // music.
        if (!silentOnFailure)
            request = 0;
    }
    // If request 1 is still loading when request 2 is made, the counter stands at 2. When 1
    // arrives it doesn't match and is released, whichever came first.
    if (request == _musicRequests)
        ChangeMusic(load);
    else
        load.Release();
}

void AudioManager::ChangeMusic(const MusicLoad& load) {
    // The old operation is released last, so that its clip is held until the player has the new
    // one.
    MusicLoad old = std::exchange(_music, load);
    _musicSource.SetClip(load.Result());
    _musicSource.Play();
    old.Release();
}

void AudioManager::PlayUI(const AssetReference& asset) {
    if (!_loaded)
        return;
    // From here on an invalid reference is treated just as the default sound, also in
    // _loadedAudio.
    const AssetReference& sound = AssetReferenceUtility::IsValidKey(asset) ? asset : _defaultUISound;
    // A loaded clip sounds at once. Otherwise the first press starts the load, and further presses
    // find the entry in the set and add neither a load nor a sound.
    if (auto clip = Content::Loaded<AudioClip>(sound))
        PlayUIClip(clip);
    else if (_loadedAudio.insert(sound).second)
        Start(LoadUISound(sound));
}

// Finds the source of this object that has this clip, or adds one. Playing the same sound again
// therefore doesn't pile up components. The search also yields sources of children, hence the
// comparison of owners.
static AudioSource& SourceOf(Object& owner, const AssetReference& clip) {
    for (AudioSource* source : owner.GetAllInChildren<AudioSource>())
        if (&source->Owner() == &owner && source->_clip == clip)
            return *source;
    auto* source = owner.Add<AudioSource>();
    source->_clip = clip;
    return *source;
}

void AudioManager::PlayUIFrom(Object& owner, const AssetReference& asset) {
    if (!_loaded || !asset.HasPath())
        return;
    AudioSource& source = SourceOf(owner, asset);
    RouteToUI(source);
    source.Play();
}

Task<> AudioManager::LoadEffectSounds() {
    // The list fills before the first wait, so a second call returns at once, even while the first
    // is still loading.
    if (!_loaded || !_effectSounds.empty())
        co_return;
    for (const std::string& path : Content::Paths(EFFECT_SOUNDS, ".ogg"))
        _effectSounds.push_back(Content::Load({path}));
    try {
        co_await All(_effectSounds);
    } catch (const std::exception& error) {
        Log::Error(error);
    }
}

bool AudioManager::PlayEffect(const AssetReference& asset, bool ofEnemy) {
    // Loads nothing itself: an effect that isn't in memory yet stays silent.
    const auto clip = _loaded ? Content::Loaded<AudioClip>(asset) : nullptr;
    const double now = Time::Unscaled();
    auto hasJustBegun = [&](const EffectVoice& voice) {
        // With a voice begun at 1.00, the same clip is refused at 1.05 and accepted at 1.08. Other
        // clips aren't held back.
        return voice.Player.Clip() == clip && now - voice.Began < SHORTEST_REPEAT;
    };
    if (!clip || std::ranges::any_of(_effectVoices, hasJustBegun))
        return false;
    // False sorts before true, so idle voices come first, and among equals the one that began
    // earliest. Unused voices have -1 and win over used idle ones. When all are playing, the
    // oldest is cut off.
    EffectVoice& voice = *std::ranges::min_element(
        _effectVoices, {}, [](const EffectVoice& used) { return std::pair(used.Player.IsPlaying(), used.Began); });
    voice.Began = now;
    voice.Player.SetClip(clip);
    voice.Player.SetGroup(ofEnemy ? _mixerGroup_SFXEnemies : _mixerGroup_SFXCharacters);
    // A random 0 gives a pitch of 0.95, and 0.5 gives exactly 1.
    voice.Player.SetPitch(1 + PITCH_SPREAD * float(2 * Random::Cosmetic().NextDouble() - 1));
    voice.Player.Play();
    return true;
}

/// They stay loaded: there are few, and the next press must sound at once.
Task<> AudioManager::LoadUISound(AssetReference sound) {
    // The reference is taken by value, because the caller's may be gone before the load ends.
    try {
        PlayUIClip(co_await Content::Load<AudioClip>(sound));
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    // Also after a failure, so that a later press can try again.
    _loadedAudio.erase(sound);
}

void AudioManager::PlayUIClip(const std::shared_ptr<AudioClip>& clip) {
    _uiSource.SetClip(clip);
    _uiSource.Play();
}
