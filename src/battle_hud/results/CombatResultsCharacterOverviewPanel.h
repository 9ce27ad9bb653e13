/*
 * Declares the statistics panel, which switches between a list of heroes and a page about one of
 * them. Initialize must provide the characters and the result before a page can be shown, and
 * closing the panel drops both.
 */
#pragma once
#include "ui/Panel.h"

class CombatResultsCharacterListItem;
class QLVDropdown;
class Text;
struct BattleResult;
struct Character;
struct CharacterBattleResult;

/// A battle's statistics: a row for each hero, and behind it a page about what each of his abilities did.
class CombatResultsCharacterOverviewPanel : public Panel {
    OBJECT(CombatResultsCharacterOverviewPanel, Panel)
public:
    // The values are the indices of the dropdown's options, so both must change together.
    enum class Sort { Default, Damage, Healing, Recieved };

    void Init() override;
    void Initialize(std::vector<Shared<Character>> units, Shared<BattleResult> battleResult);

    void ShowSummary();
    void ShowDetails(const CombatResultsCharacterListItem& listItem);
    void ShowPage(int index);
    // ShowPage clamps the index, so a step past either end stays on that page.
    void OnPageLeft() { ShowPage(_currentIndex - 1); }
    void OnPageRight() { ShowPage(_currentIndex + 1); }
    void OrderList(int sort);

    /// Nothing for one who didn't fight.
    static const CharacterBattleResult* ResultOf(const Character& character, const BattleResult& battleResult);

protected:
    void OnClose() override;

private:
    void ScaleBars();
    void ShowBreakdown(const Character& character);

    Ref<QLVDropdown> _sort;
    // OrderList reorders these, so a position here says nothing about the character.
    std::vector<Ref<CombatResultsCharacterListItem>> _characterItems;
    Ref<Button> _pageLeftButton, _pageRightButton, _closeDetails;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Object> _listGroup, _detailsGroup;
    Ref<Text> _detailsTitle, _detailsContent;

    // Keeps the order given to Initialize; _currentIndex and each row's DefaultIndex refer to it.
    std::vector<Shared<Character>> _characters;
    Shared<BattleResult> _battleReult;
    int _currentIndex = 0;
};
