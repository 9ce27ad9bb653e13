/*
 * Declares a chapter of three nested pages, of which one is shown at a time. The book calls
 * InitListeners first, fills the faction grid at each opening, and resets the chapter to that grid
 * whenever it closes all chapters. Going down a page stores the choice in a field, and the arrows
 * and WayToPage work from those fields.
 */
#pragma once
#include "engine/canvas/Controls.h"

class AchievementItem;
class TavernBookFactionCard;
class TavernBookGuildieListItem;
class TavernBookPanel;
struct AchievementData;
struct FactionData;
struct UnitData;

/// The book's first chapter: the factions, the members of each, and a page for every member.
class TavernBookGuildMembersChapter : public Component {
    OBJECT(TavernBookGuildMembersChapter, Component)
public:
    void InitListeners(TavernBookPanel* book);
    /// At each opening of the book.
    void InitGuildMemberChapter() { SetUpGuildFactionCards(); }
    /// Back leads from here to his faction.
    void ShowCharacter(const UnitData* unit);
    /// From the chapter's first page to the one that is open.
    Action WayToPage();
    void OnBackButton();
    void ResetGuildMemebersChapter();

private:
    // Ordered from the outermost page to the innermost; Back moves one towards Factions.
    enum class Page { Factions, Faction, Member };

    void Show(Page page);
    void SetUpGuildFactionCards();
    void SetUpAchievements();
    // Static, as it depends on nothing but the faction and the player's account.
    static std::vector<AchievementData*> GetListOfAchievmentsForFaction(const FactionData* faction);
    void OnGuildFactionCardPressed(const FactionData* faction);
    void OnGuildyinDetailsPressed(const UnitData* unit);
    void OnFactionPagingArrow(int direction);
    void OnGuildyDetailsPagingArrow(int direction);
    void OnGuildyRosterPressed();
    void OnGuildyRecruitButtonPressed();
    void OnAchievementUpdated();

    Ref<Object> _guildFactionGridObject;
    std::vector<Ref<TavernBookFactionCard>> _guildFactionCardPrefabList;

    Ref<Object> _guildFactionDetailsObject, _guildDetailsAchievementObject;
    Ref<Button> _guildFactionDetailsRightButton, _guildFactionDetailsLeftButton;
    Ref<Text> _guildFactionDetailsTitle;
    std::vector<Ref<TavernBookGuildieListItem>> _guildFactionCharacterCardList;
    std::vector<Ref<AchievementItem>> _factionAchievements;

    Ref<Object> _guildMemberDetailsObject, _guildyContextualSaleObject;
    Ref<Button> _guildyRightButton, _guildyLeftButton, _guildyRosterViewButton, _guildySaleLinkButton;
    Ref<Text> _guildyTitleName, _guildyClassDescription, _guildyBioTitle, _guildyBioText, _guildyBirthdayDate;

    // Null until a faction is first opened. Going back or resetting does not clear it, so it does
    // not tell whether the faction's page is open.
    const FactionData* _currentFaction = nullptr;
    // Kept in the same way, so after another faction is chosen it may still be a member of the
    // former one. It belongs to _currentFaction while the member page is open.
    const UnitData* _currentGuildyDetailed = nullptr;
    Ref<TavernBookPanel> _tavernBookPanelRef;
};
