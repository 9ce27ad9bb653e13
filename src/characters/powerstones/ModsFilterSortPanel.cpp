/*
 * Builds filtered and sorted lists of the account's stones, and runs the panel where the player
 * sets the filters. The toggles are the panel's only record of the choice: SetUpPanel writes a
 * state into them, and Send reads them all back and passes a new state to UpdateInventory. A
 * listener can hand that state to SortAllMods, which does the filtering and works without an open
 * panel. The rows for substats come from the data records and are matched to _baseStatList by
 * position.
 */
#include "characters/powerstones/ModsFilterSortPanel.h"
#include "characters/powerstones/ModSale.h"
#include "model/account/UserAccount.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/ModsUtility.h"
#include "model/data/Records.h"
#include "model/stats/StatTypeUtility.h"
#include "ui/CloseBy.h"
#include "ui/FillRows.h"

FIELDS(ModsFilterSortPanel, _closeButton, _resetButton, _tierButton, _shapeButton, _newestButton, _includeEquippedButton,
       _includeLockedButton, _circleButton, _triangleButton, _starButton, _squareButton, _diamondButton, _pentagonButton,
       _statButtonList)

using SortState = ModsFilterSortPanel::SortState;
using SortModMethod = SortState::SortModMethod;

namespace {

// A stone together with the data that its sort keys need, looked up once per stone instead of at
// each comparison.
struct Listed {
    Shared<Mod> Stone;
    int Tier;
    ModShape Shape;
};

}  // namespace

// All four conditions must hold, but within the substats one match is enough. The shapes work the
// other way round: a listed shape shuts the stone out.
static bool Passes(const Listed& listed, const SortState& filters) {
    const Mod& mod = *listed.Stone;
    auto hasSubstat = [&](StatType stat) { return mod.SubStats.Contains(stat); };
    return (filters.FilterByStatsList.empty() || std::ranges::any_of(filters.FilterByStatsList, hasSubstat)) &&
           (filters.IncludeEquipped || mod.CharacterEquipped.empty()) && (filters.IncludeLocked || !mod.Locked) &&
           std::ranges::count(filters.FilterModShapesList, listed.Shape) == 0;
}

std::vector<Shared<Mod>> ModsFilterSortPanel::SortAllMods(const std::optional<SortState>& sortFilters,
                                                          const UserAccount& account) {
    std::vector<Listed> list;
    for (const Shared<Mod>& mod : account.Mods->AllMods) {
        if (ModSale::Holds(*mod))
            continue;
        const ModData* data = ModsUtility::ModData(mod.get());
        // A stone without data counts as tier 0 and a triangle, so it sorts behind higher tiers
        // and disappears when triangles are left out.
        Listed listed{mod, data ? data->_tier : 0, data ? data->_modShape : ModShape::Triangle};
        if (!sortFilters || Passes(listed, *sortFilters))
            list.push_back(std::move(listed));
    }
    // Tiers are negated to put the highest first, and the later parts of a key only settle ties:
    // by tier, a tier 3 stone with id 7 comes before a tier 2 stone with id 1. The last branch
    // doesn't sort but reverses the account's order, so the stone at the end of AllMods comes
    // first.
    auto sortBy = [&](auto key) { std::ranges::stable_sort(list, {}, key); };
    if (!sortFilters)
        sortBy([](const Listed& a) { return std::tuple(-a.Tier, std::string_view(a.Stone->ModDataId)); });
    else if (sortFilters->SortMethod == SortModMethod::Tier)
        sortBy([](const Listed& a) { return std::tuple(-a.Tier, a.Shape, a.Stone->ModId); });
    else if (sortFilters->SortMethod == SortModMethod::Shape)
        sortBy([](const Listed& a) { return std::tuple(a.Shape, -a.Tier, a.Stone->ModId); });
    else
        std::ranges::reverse(list);

    std::vector<Shared<Mod>> mods;
    std::ranges::transform(list, std::back_inserter(mods), &Listed::Stone);
    return mods;
}

// Init, SetUpPanel and Send all go through this table, so a new sort method needs its toggle
// entered just here.
std::vector<std::pair<Toggle*, SortModMethod>> ModsFilterSortPanel::SortToggles() const {
    return {{_tierButton.Get(), SortModMethod::Tier},
            {_shapeButton.Get(), SortModMethod::Shape},
            {_newestButton.Get(), SortModMethod::Newest}};
}

std::vector<std::pair<Toggle*, ModShape>> ModsFilterSortPanel::ShapeToggles() const {
    return {{_triangleButton.Get(), ModShape::Triangle}, {_squareButton.Get(), ModShape::Square},
            {_pentagonButton.Get(), ModShape::Pentagon}, {_starButton.Get(), ModShape::Star},
            {_circleButton.Get(), ModShape::Circle},     {_diamondButton.Get(), ModShape::Diamond}};
}

void ModsFilterSortPanel::Init() {
    Panel::Init();
    CloseBy({_closeButton}, this);
    // The braces make an empty optional and not a default SortState, so this takes the Reset
    // branch in SetUpPanel.
    _resetButton->OnClick.AddListener(this, [this] { SetUpPanel({}); });
    for (auto [toggle, method] : SortToggles())
        toggle->OnValueChanged.AddListener(this, [this](bool isOn) {
            // Changing the method may switch one toggle off and another on. Only the one that goes
            // on reports, which avoids a second message for the same change.
            if (isOn)
                Send();
        });
    for (auto [toggle, shape] : ShapeToggles())
        toggle->OnValueChanged.AddListener(this, &ModsFilterSortPanel::Send);
    _includeEquippedButton->OnValueChanged.AddListener(this, &ModsFilterSortPanel::Send);
    _includeLockedButton->OnValueChanged.AddListener(this, &ModsFilterSortPanel::Send);
}

void ModsFilterSortPanel::SetUpPanel(const std::optional<SortState>& currentSavedState) {
    // A plain SortState leaves out equipped and locked stones. Reset is what makes the default
    // show them.
    SortState state = currentSavedState.value_or(SortState());
    if (!currentSavedState)
        state.Reset();
    // The toggles are set silently, since each OnValueChanged would send a state that is only half
    // set up. The single Send at the end reports the finished one. When OpenOrClose opens the
    // panel, it adds the list's listener only after this, so the list first hears of a later
    // change or reset.
    for (auto [toggle, method] : SortToggles())
        toggle->SetIsOnSilently(method == state.SortMethod);
    for (auto [toggle, shape] : ShapeToggles())
        toggle->SetIsOnSilently(std::ranges::count(state.FilterModShapesList, shape) > 0);
    _includeEquippedButton->SetIsOnSilently(state.IncludeEquipped);
    _includeLockedButton->SetIsOnSilently(state.IncludeLocked);
    ShowSubstats(state.FilterByStatsList);
    Send();
}

void ModsFilterSortPanel::ShowSubstats(const std::vector<StatType>& chosen) {
    // The order made here decides which button belongs to which stat. Send relies on it, so the
    // list and the rows have to be filled together.
    _baseStatList.clear();
    for (auto& [stat, rolls] : Records().Get<ModGlobalsData>()->_substatList)
        _baseStatList.push_back(stat);
    std::ranges::stable_sort(_baseStatList, {}, &StatTypeUtility::GetDisplayName);
    FillRows(_statButtonList, _baseStatList, [&](Toggle& toggle, StatType stat) {
        toggle.Owner().GetInChildren<Text>(true)->SetText(StatTypeUtility::GetDisplayName(stat));
        toggle.SetIsOnSilently(std::ranges::count(chosen, stat) > 0);
        // Rows can be filled again on a reset or reopening, and a second listener would send every
        // change twice.
        if (!toggle.OnValueChanged.HasListeners())
            toggle.OnValueChanged.AddListener(this, &ModsFilterSortPanel::Send);
    });
}

void ModsFilterSortPanel::Send() {
    // SortMethod isn't set here, so it stays at Tier if no sort toggle is on.
    SortState state{.IncludeEquipped = _includeEquippedButton->IsOn(), .IncludeLocked = _includeLockedButton->IsOn()};
    for (auto [toggle, method] : SortToggles())
        if (toggle->IsOn())
            state.SortMethod = method;
    for (auto [toggle, shape] : ShapeToggles())
        if (toggle->IsOn())
            state.FilterModShapesList.push_back(shape);
    // Runs over the stats and not the buttons, so buttons beyond the last stat are ignored.
    for (size_t i = 0; i < _baseStatList.size(); i++)
        if (_statButtonList[i]->IsOn())
            state.FilterByStatsList.push_back(_baseStatList[i]);
    UpdateInventory.Invoke(state);
}
