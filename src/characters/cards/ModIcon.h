#pragma once
#include "engine/canvas/Controls.h"

struct CombatGlobalsData;
struct Mod;
struct ModData;

/// A powerstone: its picture and rarity, what it rolled, and whether it is locked, worn or new.
class ModIcon : public Component {
    OBJECT(ModIcon, Component)
public:
    Signal<ModIcon*> OnModIconPressed;

    /// `notOwner`: it is another player's, so the account says nothing about it.
    void Init(Shared<::Mod> mod, bool canClick, bool showIsEquipped, bool notOwner);
    void Clear();
    void Highlight(bool enable);

    const Shared<::Mod>& Mod() const { return _mod; }
    ModData* Data() const { return _data; }
    Color RarityColor() const;

    /// From the least to the most that this kind can roll, and of what.
    static std::string GetPrimaryStatRangesDisplayText(const ModData* data, const CombatGlobalsData* globals);
    /// "+9 ATK", or "N/A" for a kind without rolls.
    static std::string GetPrimaryStatDisplayText(const ::Mod& mod, const ModData& data);

protected:
    void OnCreated() override;

private:
    void ShowWearer(bool show);
    void ShowIsNew();
    void OnModMarkedAsNew(int modId, bool isNew);

    Optional<Widget> _iconBackground, _textBanner;
    Ref<Image> _icon;
    Optional<Button> _button;
    Optional<Text> _mainText;
    Optional<Object> _isLockedGroup, _highlight, _isEquippedGroup, _newBadge;
    Optional<Image> _equippedCharacterIcon;

    Shared<::Mod> _mod;
    ModData* _data = nullptr;
};
