/*
 * Declares the panel for a battle's outcome, which goes from a locked intro to an unlocked state
 * with squads or XP. Open it first and then call Init with the battle's data, because opening
 * clears what an earlier Init has stored. Buttons, animation cues and the frame update all meet in
 * _canClose, the flag that tells the two states apart.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class AudioSequence;
class CharacterChiclet;
class Image;
class SquadConfigElement;
class Text;
struct BattleData;
struct BattleResult;
struct Character;
struct CharacterBattleResult;

/// Tells how a battle has ended: its stars one by one, and then what the heroes have learned in it.
class WinLosePanel : public Panel {
    OBJECT(WinLosePanel, Panel)
public:
    void Init() override;
    /// `characters`: as they went into the battle.
    void Init(const BattleData* data, Shared<BattleResult> battleResult, std::vector<Shared<Character>> characters,
              int individualXPEarned);

    /// While the stars are on their way, it only hurries them.
    void OnContinueButton();
    // Does nothing unless the panel is fully open.
    void OnCombatDetailsButton();
    // Ends the intro and unlocks closing. Repeated calls have no effect until the next Init.
    void AnimationEvent_OnCanSkip();

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

private:
    bool IsWin() const;
    bool IsDead(const Character& character) const;
    void ShowOutcome();
    void ShowVerdict(const std::string& title, int stars, const std::string& tip);
    void ShowCompletion(const std::string& title, const std::string& result);
    void OnCue(const std::string& cue);
    void SetupXP();
    void ShowUnlockedWeapon();
    void SetupSquads();
    void AddSquads(const std::vector<CharacterBattleResult>& results, Object& group, bool areEnemies);
    float HealthLeft(const CharacterBattleResult& result) const;
    void LimitMusicVolume(float most);
    void Clear();

    Ref<Text> _completeResultText, _tipText, _levelTitle, _weaponQuestText;
    Ref<Object> _continueButtonGraphic, _weaponQuestGroup, _rosterContent, _xpGroup;
    Ref<Object> _squadsGroup, _allySquadGroup, _enemySquadGroup;
    Ref<Button> _combatDetailsButton, _continueButton;
    Ref<AudioSequence> _completeSequence, _winSequence, _defeatSequence, _star1Sequence, _star2Sequence, _star3Sequence;
    Ref<Image> _weaponQuestIcon;
    TemplateOf<Widget> _chicletRowTemplate;
    TemplateOf<CharacterChiclet> _chicletPrefab;
    TemplateOf<SquadConfigElement> _squadPrefab;

    // A plain pointer that Clear leaves in place. The data must outlive the panel's use of it.
    const BattleData* _battleData = nullptr;
    // Null between Clear and the next Init, which marks the panel as having no battle to show.
    Shared<BattleResult> _battleResult;
    std::vector<Shared<Character>> _characters;
    int _xpEarned = 0;
    // The moment, in Time::Now() terms, after which OnFrame may unlock the panel.
    float _lockoutTime = 0;
    // _showSquads is true for the clone tower and the arena, and puts squads in the place of XP.
    bool _canClose = false, _showSquads = false;
};
