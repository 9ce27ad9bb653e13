#pragma once
#include "engine/audio/AudioPlayer.h"
#include "engine/base/AssetReference.h"
#include "engine/content/Operation.h"
#include "engine/scene/Component.h"
#include <unordered_set>

class AudioSource;

/// Plays music and the interface's sounds, as loud as the player wishes. Silent until its mixers are loaded.
class AudioManager : public Component {
    OBJECT(AudioManager, Component)
public:
    using MusicLoad = OperationOf<std::shared_ptr<AudioClip>>;

    /// Played as soon as there is sound. May be empty.
    AssetReference _firstMusic;
    AssetReference _defaultUISound;
    AssetReference _audioMixerMusic, _audioMixerSFX_Characters, _audioMixerSFX_Enemies, _audioMixerSFX_UI;

    /// Once a run. Ends also when loading fails.
    Task<> LoadAudio();
    /// Whatever sounds in a panel is as loud as the interface.
    void LoadUI();

    // From 0 to 1.
    void SetMusicVolume(float volume);
    void SetSfxVolume(float volume);
    /// What the player has chosen, also before he is signed in.
    static void GetAudioVolume(float& musicVolume, float& sfxVolume);

    /// Without sound nothing happens. A clip that can't be loaded gives silence.
    Task<> PlayMusic(AssetReference asset);
    /// Throws without sound. When the clip can't be loaded, the music stays as it was.
    MusicLoad PlayMusicAsync(const AssetReference& asset);
    /// The default sound for one that there isn't.
    void PlayUI(const AssetReference& asset);
    /// From a source of that object's own, so that no click cuts it off. It ends when the object is switched off.
    void PlayUIFrom(Object& owner, const AssetReference& asset);

    /// The sounds of a fight; they stay loaded. Without sound nothing happens.
    Task<> LoadEffectSounds();
    /// One of those, a little higher or lower each time. A blow that strikes many sounds once. False when it stays silent.
    bool PlayEffect(const AssetReference& asset, bool ofEnemy);

    const std::shared_ptr<AudioGroup>& MixerGroup_Music() const { return _mixerGroup_Music; }
    const std::shared_ptr<AudioGroup>& MixerGroup_SFXCharacters() const { return _mixerGroup_SFXCharacters; }
    const std::shared_ptr<AudioGroup>& MixerGroup_SFXEnemies() const { return _mixerGroup_SFXEnemies; }
    const std::shared_ptr<AudioGroup>& MixerGroup_SFXUI() const { return _mixerGroup_SFXUI; }
    AudioPlayer& MusicSource() { return _musicSource; }
    AudioPlayer& UISource() { return _uiSource; }

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    Task<> LoadMixers();
    void ApplyVolumes();
    void RouteToUI(AudioSource& source) const;
    void OnAudioChanged(bool wasChanged);
    Task<> ChangeWhenLoaded(MusicLoad load, int request, bool silentOnFailure);
    void ChangeMusic(const MusicLoad& load);
    Task<> LoadUISound(AssetReference sound);
    void PlayUIClip(const std::shared_ptr<AudioClip>& clip);

    struct EffectVoice {
        AudioPlayer Player;
        double Began = -1;
    };

    AudioPlayer _musicSource, _uiSource;
    std::array<EffectVoice, 12> _effectVoices;
    std::vector<Operation> _effectSounds;
    std::shared_ptr<AudioGroup> _mixerGroup_Music, _mixerGroup_SFXCharacters, _mixerGroup_SFXEnemies, _mixerGroup_SFXUI;
    bool _loaded = false;
    MusicLoad _music;  // holds the clip that plays
    int _musicRequests = 0;
    std::unordered_set<AssetReference> _loadedAudio;  // interface sounds on their way
};
