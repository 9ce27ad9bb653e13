#pragma once
#include "engine/scene/Pattern.h"
#include "model/costs/CostData.h"
#include "model/loot/LootData.h"
#include "model/modes/ExpeditionGlobalsData.h"
#include "ui/Panel.h"

class AccountManager;
class CharacterSlotButton;
class ExpeditionListItem;
class QLVButton;
struct Character;
struct Expedition;

/// Sends heroes away for some hours, and takes in what they bring back. A row for each slot; whoever goes is chosen from the
/// roster beside them. It remembers who went last.
class ExpeditionPanel : public Panel {
    OBJECT(ExpeditionPanel, Panel)
public:
    void Init() override;
    void MakeCardsAhead();

    /// Who is away on this slot's expedition, or else who went last. Nobody if he is on another.
    Shared<Character> GetSlottedCharacter(int index) const;
    static CostData SpeedUpPrice(const Expedition& expedition);
    /// While the server is asked about it, nothing else can be done with it.
    bool IsAsking(const Expedition& expedition) const;

    /// Lets the player choose who goes there, or no longer.
    void OnExpeditionChicletPressed(ExpeditionListItem* item);

    // What the server is asked for. Each is over when the rows are about to show the result.

    Task<> StartExpedition(Shared<Expedition> expedition, Shared<Character> character);
    Task<> CollectExpedition(Shared<Expedition> expedition);
    Task<> CancelExpedition(Shared<Expedition> expedition);
    Task<> SpeedUpExpedition(Shared<Expedition> expedition);
    /// One more slot has no id.
    Task<> ExpeditionUpgrade(std::string guid, ExpeditionUpgradeType type);

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    class Errand;
    using Sent = std::vector<std::pair<int, Shared<Character>>>;  // by slot, as he was when he left

    void RedrawSoon() { _isStale = true; }
    void Redraw();
    void PopulateRoster();
    void ShowInRoster(CharacterSlotButton& button, Shared<Character> character, bool showCraftable);
    void UpdateRoster();
    void PopulateExpeditionList();
    void UpdateCurrencies();
    void UpdateButtonState();

    void DismissCharacterSelection();
    void HighlightSlotted();
    void OnRosterChicletPressed(CharacterSlotButton* button);
    void SetSlottedCharacter(int index, const Character* character);

    /// Only while somebody is on it.
    Task<> AskWhileAway(Shared<Expedition> expedition, Task<> (AccountManager::*call)(std::string));
    void OnStartAllButton();
    Task<> StartAllAsync();
    Task<> CollectAll();
    void ShowLoot(const std::vector<LootData>& loot, const Sent& sent);

    Ref<Button> _backButton, _collectAllButton;
    Ref<QLVButton> _startAllButton;
    Ref<Text> _statusText, _expeditionCurrencyAmount;
    Ref<Image> _expeditionCurrencyImage;
    Color _statusTextNormalColor, _statusTextWarningColor;
    Ref<Object> _rosterGroup, _characterRosterContent, _expeditionListContent;
    TemplateOf<ExpeditionListItem> _expeditionListItemPrefab;
    TemplateOf<CharacterSlotButton> _rosterCharacterPrefab;

    std::vector<Ref<ExpeditionListItem>> _expeditionListItems;  // by slot
    std::vector<Ref<CharacterSlotButton>> _rosterChiclets;      // the spare ones last
    Ref<ExpeditionListItem> _selectedItem;
    std::vector<std::string> _asked;  // expeditions that the server is asked about
    bool _isSending = false, _isStale = false;
};
