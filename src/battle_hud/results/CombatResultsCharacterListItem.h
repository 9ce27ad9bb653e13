#pragma once
#include "engine/base/Common.h"
#include "engine/canvas/Controls.h"

class Image;
class RaidTrackerUnitInfoComponent;
class Text;
struct Character;
struct CharacterBattleResult;

/// One hero's row of a battle's statistics: what he dealt, healed and took.
class CombatResultsCharacterListItem : public Component {
    OBJECT(CombatResultsCharacterListItem, Component)
public:
    using DetailsAction = std::function<void(const CombatResultsCharacterListItem&)>;

    /// Without a result he has done nothing. The bars wait for SetMax.
    void Init(const CharacterBattleResult* battleResult, const Character& character, DetailsAction onDetails, int index);
    /// What fills a bar.
    void SetMax(float damageMaxVal, float healMaxVal, float recievedMaxVal);
    void Clear();
    void OnDetailsButton();

    int Damage() const { return _damage.Total; }
    int Heal() const { return _heal.Total; }
    int Receive() const { return _receive.Total; }
    int DefaultIndex() const { return _defaultIndex; }

protected:
    void OnCreated() override;

private:
    struct Amount {
        int Base = 0, Total = 0;  // without and with his active ability and his summons
    };

    void ShowCharacter(const Character& character);

    Ref<Image> _portrait;
    Ref<Text> _tierText, _levelText, _gearText, _nameText, _squadText;
    Ref<RaidTrackerUnitInfoComponent> _dpsTrack, _healTrack, _recievedTrack;
    Ref<Button> _detailsButton;

    DetailsAction _buttonAction;
    Amount _damage, _heal, _receive;
    int _defaultIndex = 0;
};
