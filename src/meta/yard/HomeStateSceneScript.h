#pragma once
#include "meta/yard/MacroUnitManagerBaseScript.h"

class Camera;
struct PetData;

/// The yard before the guild hall. The characters and pets that the player has chosen are always there, his others drop by.
class HomeStateSceneScript : public MacroUnitManagerBaseScript {
    OBJECT(HomeStateSceneScript, MacroUnitManagerBaseScript)
public:
    void Init() override;
    void EnableScript() override;
    void DisableScript() override;
    /// Those who are there from the start are still being loaded.
    bool IsFilling() const { return _isFilling; }

protected:
    Shared<Character> GetRandomUnspawnedCharacter() override;
    std::vector<std::string> GetValidLocatorIds() const override { return {EDGE_UPPER, POINT_UPPER, POINT_LOWER}; }
    void OnSpawned(MacroUnitAI& character) override { KeepOrDespawn(character); }

private:
    Task<> LoadInitialCharacters();
    Task<bool> SpawnPet(const PetData* pet);
    void OnHomeStatePreferencesUpdate();
    void KeepOrDespawn(MacroUnitAI& character);
    std::vector<const PetData*> OwnedPets() const;
    bool IsChosen(const std::string& id) const;

    Ref<Camera> _mainCamera;
    bool _isFilling = false;
};
