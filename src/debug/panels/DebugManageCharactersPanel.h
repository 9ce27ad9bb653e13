#pragma once
#include "debug/panels/DebugUnitDataListItem.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class Camera;
struct Character;

/// A developer's roster of all heroes: has the server add shards, levels, hearts and gear. A drag turns the chosen one's figure.
class DebugManageCharactersPanel : public Panel, public PointerTarget {
    OBJECT(DebugManageCharactersPanel, Panel)
public:
    static void ShowPanel();
    void Init() override;

    void OnPointerDown(const PointerEvent& event) override { _originalMousePos = event.Pixel; }
    void OnPointerUp(const PointerEvent&) override { _originalMousePos.reset(); }

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

private:
    /// What one request adds.
    struct Gift {
        int Shards = 0, XP = 0, LoyaltyHearts = 0;
        std::array<int, 5> GearTiers{};  // by slot
    };

    void OnRosterSlotPressed(DebugUnitDataListItem* row);
    Task<> LoadPreview(Ref<DebugUnitDataListItem> row);
    void OnCharacterPreviewLoaded(Object* model);

    /// Nothing for one who isn't owned.
    Shared<Character> HeroOf(const DebugUnitDataListItem& row) const;
    /// The button sends what `gift` makes of the chosen hero, if anything.
    void SendBy(Button& button, std::function<std::optional<Gift>(const Character* hero)> gift);
    Task<> DebugCharacter(Gift gift);
    Task<> UnlockAllCharacters();

    Ref<Object> _rosterContentRect;
    Ref<Button> _backButton;
    TemplateOf<DebugUnitDataListItem> _characterSlotPrefab;
    Ref<Button> _add1ShardButton, _add25ShardButton, _add1LevelButton, _add5LevelButton, _unlockAllButton,
        _add1LoyaltyHeartButton;
    Ref<Button> _gearHeadButton, _gearBodyButton, _gearLegsButton, _gearWeaponButton, _gearAccessoryButton;
    Ref<Camera> _characterPreviewCamera;
    Ref<Image> _characterPreviewImage;
    Ref<Object> _characterPreviewParent;
    float _rotationFactor = 0.25f;  // degrees a pixel

    Ref<Object> _characterPreview;
    Ref<DebugUnitDataListItem> _selectedCharacterSlot;
    std::vector<Ref<DebugUnitDataListItem>> _characterSlots;
    std::optional<Vec2> _originalMousePos;  // while a finger is down
};
