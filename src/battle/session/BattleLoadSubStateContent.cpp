/*
 * Works out which content a battle needs and gets it in place: bundles, scene, music and assets.
 * GatherAssetReferences collects records from the battle, the formations, the player's squads, the
 * opponents and the daily dungeon's buffs, and turns them into asset keys; the download and the
 * preload each call it anew. It reads _pvpOpponentdata and the buffs in the battle result, so
 * these must be filled first. An error while gathering merely narrows the download to the scene,
 * but it fails the preload.
 */
#include "assets/AssetManager.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/AudioManager.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/ContentCacheUtility.h"
#include "battle/session/BattleLoadSubState.h"
#include "battle/session/BattleState.h"
#include "model/account/CloneTowerInfo.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/characters/SkinData.h"
#include "model/data/ListUtility.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/squads/FormationData.h"
#include "model/units/UnitData.h"
#include "services/DebugMember.h"
#include "ui/boxes/MessageBoxPanel.h"

DEBUG_MEMBER(BattleLoadSubState::Debug_ForceBattleSceneLoadFailure, DebugToggleAttribute("Debug/Force Battle scene load failure"))

using PreloadableUtility::PopulateChild, PreloadableUtility::PopulateChildren;

// An empty slot adds nothing. The skin is the one the character has equipped, not the unit's
// default.
static void GatherCharacter(const Character* character, std::vector<const IPreloadable*>& records) {
    if (!character)
        return;
    PopulateChild(CharacterUtils::GetCurrentEquippedSkin(character), records);
    PopulateChild(CharacterUtils::GetUnitData(character), records);
}

// Its exceptions go two ways: GatherPreloadables logs them and carries on, while PreloadAssets
// lets them out to its caller.
void BattleLoadSubState::GatherOpponents(std::vector<const IPreloadable*>& records) const {
    if (_battleState->BattleType() == BattleType::CloneTower) {
        if (!_battleParams->CloneTowerBattleInfo)
            throw std::invalid_argument("a battle of the clone tower needs its floor");
        for (const UnitDataList& squad : _battleParams->CloneTowerBattleInfo->EnemySquads)
            for (const UnitWrapperData& clone : squad._unitList) {
                // A clone with no skin of its own gets the unit's default one, which can be read
                // only if the unit is there.
                if (const UnitData* unit = clone._unit)
                    PopulateChild(clone._skin.Data() ? clone._skin : unit->_defaultSkin, records);
                PopulateChild(clone._unit, records);
            }
        const auto* tower = _staticDataManager->Get<EvilCloneTowerGlobalsData>();
        PopulateChildren(tower->_baseBuffs, records);
        PopulateChildren(tower->_baseEnemyBuffs, records);
        // Takes in the buffs of every floor, whereas LoadCloneTowerEnemySquads applies those of
        // the current floor.
        for (const CloneTowerFloorDataReference& floor : tower->_floorData)
            PopulateChildren(floor->_additionalEnemyBuffs, records);
    }
    if (_battleState->BattleType() == BattleType::PvPArena) {
        if (!_battleParams->PvPMatchInfo)
            throw std::invalid_argument("a battle of the arena needs its opponent");
        // Reads the prepared opponents and not the recorded results, because the debug switches
        // may have put other characters in their place, and then those need their assets.
        for (const PvpOpponentCharacter& opponent : _pvpOpponentdata)
            GatherCharacter(opponent.Character.get(), records);
        if (const BattleResult* recorded = _battleParams->PvPMatchInfo->BattleResult.get())
            PopulateChildren(recorded->Formations, records);
    }
}

AssetSet BattleLoadSubState::GatherAssetReferences() const {
    std::vector<const IPreloadable*> records{_battleParams->BattleData, &*_staticDataManager->Globals()->_combatGlobals};
    for (const FormationData* formation : _battleParams->SquadFormations)
        PopulateChild(formation, records);
    for (const auto& squad : _battleParams->PlayerComp)
        for (const Shared<Character>& character : squad)
            GatherCharacter(character.get(), records);
    GatherOpponents(records);
    // A buff chosen in the daily dungeon counts once it is in the battle result; one picked after
    // this call isn't among the assets.
    for (const BattleBuffWrapper* buff : RestrictedBuffs())
        PopulateChild(buff->BattleBuff._buffDataReference, records);

    AssetSet assets;
    for (const LootRarityData& rarity : _staticDataManager->Get<EquipmentGlobalsData>()->_lootRarityData)
        assets.insert(rarity.BattleDoober);
    for (const IPreloadable* record : AssetReferenceUtility::GatherPreloadables(std::move(records)))
        record->PopulateAssets(assets);
    std::erase_if(assets, std::not_fn(AssetReferenceUtility::IsValidKey));
    return assets;
}

std::vector<std::string> BattleLoadSubState::GatherPreloadables() const {
    // The scene's key goes in before the try, so that it is still downloaded when gathering the
    // rest fails.
    std::vector<std::string> keys{_battleState->BattleScene.Path};
    try {
        for (const AssetReference& asset : GatherAssetReferences())
            keys.push_back(asset.Path);
    } catch (const std::exception&) {
        Log::Error("failed to gather preloadables: " + Log::CurrentException());
    }
    return keys;
}

/// Beside another download it is left to the loads, each of which fetches what it needs.
Task<> BattleLoadSubState::DownloadDependencies() {
    const std::vector<std::string> keys = GatherPreloadables();
    // The size is asked again before each try. With 0 pending the box never shows; after a failure
    // it comes back until a download succeeds, nothing is left to fetch or another download is
    // running.
    while (co_await Content::GetDownloadSize(keys) > 0 && !_assetManager->IsDownloading()) {
        Later<bool> downloaded, answered;
        _assetManager->DownloadBundles(
            DownloadPreloadSet::Custom, [downloaded](bool success) { downloaded.Resolve(success); }, true, keys);
        if (co_await downloaded)
            co_return;
        // Whatever the box says by the time it closes, this must go on.
        MessageBoxPanel::ShowMessageBox("Error", "Failed to download assets. Press OK to retry.")
            ->OnPanelClose.AddListenerOneShot([answered] { answered.Resolve(true); });
        co_await answered;
    }
}

Task<Scene*> BattleLoadSubState::LoadSceneAsync(const BattleData* data) {
    std::exception_ptr failure;
    try {
        Scene* scene = co_await (_sceneLoad = _sceneManager->LoadScene(_battleState->BattleScene));
        // Checked after the real load, so that a forced failure goes through the same log, cache
        // clearing and rethrow as a genuine one.
        if (Debug_ForceBattleSceneLoadFailure)
            throw std::runtime_error("the scene was made to fail");
        _finishedSceneLoad = true;
        co_return scene;
    } catch (const std::exception&) {
        // A handler can't contain co_await, so the exception is kept here and thrown again once
        // the cache has been cleared.
        failure = std::current_exception();
    }
    Log::Error("Failed to load combat scene: " + data->_name);
    co_await ContentCacheUtility::ClearDependencyCacheForKey(_battleState->BattleScene.Path);
    std::rethrow_exception(failure);
}

Task<> BattleLoadSubState::LoadMusicAsync(const BattleData* data) {
    // Tries the battle's own track, then in a campaign the world's dungeon or raid track, then a
    // generic one. An invalid key at one step leads to the next.
    AssetReference track = data->_battleOverrideMusic;
    if (!AssetReferenceUtility::IsValidKey(track) && _battleState->BattleType() == BattleType::Campaign)
        if (const WorldData* world = CampaignUtility::GetWorldForBattle(data))
            track = _expectLoadDungeon ? world->_dungeonMusic : world->_raidMusic;
    // The draw uses the cosmetic source and not _random, so that the choice of a track doesn't
    // shift the battle's own draws.
    if (!AssetReferenceUtility::IsValidKey(track))
        track = ListUtility::TakeRandom(_staticDataManager->Globals()->_genericBattleMusic, Random::Cosmetic());
    co_await _audioManager->PlayMusic(track);
    co_await _audioManager->LoadEffectSounds();
}

Task<> BattleLoadSubState::PreloadAssets() {
    // Not a coroutine: the operations are stored before the call returns, and a gathering error is
    // thrown by the call itself, not on awaiting the task.
    _loadOperations = _assetManager->Preload(GatherAssetReferences(), AssetManager::TAG_BATTLE);
    return All(_loadOperations);
}
