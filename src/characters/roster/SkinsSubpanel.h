#pragma once
#include "engine/canvas/Controls.h"

class HomeStateUICharacterRenderer;
class SkinsSubpanelListItem;
struct Character;
struct SkinData;

/// A hero's skins: the player tries them on him, buys or claims them, and has him wear one.
class SkinsSubpanel : public Component {
    OBJECT(SkinsSubpanel, Component)
public:
    /// On a hero who hasn't joined they can only be tried.
    void Init(Ref<HomeStateUICharacterRenderer> characterRenderer, Shared<Character> character, Action onClose, bool notOwnedChr);
    /// He may have other skins by now. What he is trying on stays on.
    void Refresh(Shared<Character> character, bool notOwnedChr);
    void Close();

protected:
    void OnCreated() override;

private:
    enum class Acquiring { Nothing, ByHearts, ByCurrency };

    void OnSelected(SkinsSubpanelListItem* row);
    void OnEquip(SkinsSubpanelListItem* row);
    void OnUnlock(SkinsSubpanelListItem* row);
    void OnPurchase(SkinsSubpanelListItem* row);
    Task<> Wear(const SkinData* skin, Acquiring acquiring);

    Ref<Button> _closeButton;
    std::vector<Ref<SkinsSubpanelListItem>> _listItems;

    Shared<Character> _character;
    const SkinData* _triedOn = nullptr;  // nothing while he shows the one that he wears
    Ref<HomeStateUICharacterRenderer> _characterRenderer;
    Action _onClose;
    bool _notOwnedChr = false;
};
