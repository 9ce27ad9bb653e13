#include "battle_setup/squads/FormationNeeds.h"
#include "engine/base/MemberName.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/squads/FormationUtility.h"
#include "model/units/FactionData.h"

FIELDS(FormationNeeds, _formationRequirements, _formationRequirementsTexts, _disabledColor, _fomationSlotEnabledFactionColor,
       _formationSlotEnabledColor, _showsFactionColors)

bool FormationNeeds::Show(const FormationData* formation, SquadMembers squad) {
    const size_t needs = formation ? formation->_formationRestrictions.size() : 0;
    for (size_t i = 0; i < _formationRequirements.size(); i++)
        _formationRequirements[i]->Owner().Parent()->SetActive(i < needs);
    bool allMet = formation != nullptr;
    for (size_t i = 0; i < needs; i++) {
        const FormationRestriction& restriction = formation->_formationRestrictions[i];
        auto fits = std::ranges::find_if(squad, [&](const Shared<Character>& hero) {
            return hero && FormationUtility::IsFormationRestrictionMatch(hero.get(), restriction);
        });
        const bool isMet = fits != squad.end();
        if (isMet)
            squad.erase(fits);
        allMet &= isMet;
        if (i < _formationRequirements.size())
            ShowCell(i, restriction, isMet);
    }
    return allMet;
}

void FormationNeeds::ShowCell(size_t index, const FormationRestriction& restriction, bool isMet) {
    const Color color = isMet ? MetColor(restriction) : _disabledColor;
    const AssetReference icon = ClientCharacterUtility::GetIconForClassCategory(restriction._category);
    Image& image = *_formationRequirements[index];
    image.SetActive(icon.HasPath());
    image.SetSprite(icon);
    image.SetColor(color);
    if (index >= _formationRequirementsTexts.size())
        return;
    const FactionData* faction = restriction._faction;
    _formationRequirementsTexts[index]->SetText(faction && !icon.HasPath() ? faction->_displayCode : "");
    _formationRequirementsTexts[index]->SetColor(color);
}

Color FormationNeeds::MetColor(const FormationRestriction& restriction) const {
    if (const FactionData* faction = restriction._faction; faction && _showsFactionColors)
        return faction->_displayCodeColor;
    return _formationSlotEnabledColor.Get(MemberName(restriction._category), _fomationSlotEnabledFactionColor);
}
