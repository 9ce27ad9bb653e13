#pragma once
#include "engine/base/Common.h"
#include "engine/scene/Pattern.h"
#include "meta/yard/MacroUnitAI.h"
#include <map>
#include <set>

class AccountManager;
class ClientStaticDataManager;
class NametagPanel;
struct Character;
struct SkinData;

/// Drives a scene in which characters come, stay for a while and go. Who comes and where they stand, a derived class says.
class MacroUnitManagerBaseScript : public Component {
    OBJECT(MacroUnitManagerBaseScript, Component)
public:
    // The tags of the scene's locators.
    static constexpr const char *ENTRANCE = "entrance", *EXIT = "exit", *EDGE_UPPER = "pointa_upper", *POINT_LOWER = "pointb",
                                *POINT_UPPER = "pointb_upper";
    /// Seconds between two looks for a visitor.
    static constexpr float SPAWN_TIME = 10;

    /// How somebody is to come. Left as it is, as a visitor.
    struct Arrival {
        bool SpawnOnScreen = false;  // is there at once
        Ref<Locator> SpawnOnLocator;
        std::optional<float> OverrideLifetime;
        float Scale = 1;
        std::optional<std::string> OverrideLabel;
    };

    virtual void Init();
    /// While the scene is shown. Otherwise everybody stays as he is, without a name tag.
    virtual void EnableScript();
    virtual void DisableScript();
    /// Takes everybody away.
    virtual void OnExit();

    /// The tag of what people say to one another here.
    virtual std::string_view TalkTag() const { return "HomeScreen"; }
    /// In the order in which they came.
    const std::vector<Ref<MacroUnitAI>>& Characters() const { return _characters; }
    MacroUnitAI* GetMacroUnit(std::string_view unitDataId) const;

    // False when nobody came of it. Nobody comes twice.
    Task<bool> SpawnCharacter(Shared<Character> character, Arrival arrival);
    Task<bool> SpawnUnit(const UnitData* unitDef, const SkinData* skinData, Arrival arrival);
    void DespawnCharacter(MacroUnitAI* character);
    /// In its new skin, if it is there.
    Task<> RespawnCharacter(Shared<Character> character);

protected:
    void OnFrame() override;

    /// The next visitor, or nobody.
    virtual Shared<Character> GetRandomUnspawnedCharacter() = 0;
    virtual std::vector<std::string> GetValidLocatorIds() const = 0;
    /// What it was spawned for may have changed while it was loaded.
    virtual void OnSpawned(MacroUnitAI&) {}

    /// Also those who are still being loaded.
    void DespawnAll();
    /// With those who are being loaded.
    int CountPresent() const { return int(_characters.size() + _loadingUnitDataIds.size()); }
    /// Gives or takes them, as the player prefers.
    void UpdateNameTags();

    std::set<std::string> _spawningUnitDataIds;  // there, being loaded, or failed to load
    AccountManager* _accountManager = nullptr;
    ClientStaticDataManager* _staticDataManager = nullptr;
    bool _hasInit = false;

private:
    void SpawnNameTag(Unit* unit);
    MacroUnitAI* Place(Object& figure, const UnitData* unitDef, const Arrival& arrival);
    bool ShowsNameTags() const;

    Ref<LocatorSet> _unitLocatorSet;

    float _spawnTimer = 0;
    int _despawnings = 0;  // of all
    std::vector<Ref<MacroUnitAI>> _characters;
    std::map<std::string, std::optional<std::string>> _labels;  // by unit id; without one, it is the unit's name
    std::set<std::string> _loadingUnitDataIds;
    Ref<NametagPanel> _nameTagPanel;
};
