#include "account/AccountManager.h"
#include "battle_setup/squads/RaidConfigPanel.h"
#include "characters/cards/AbilityDetailsInfo.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/cards/CraftItemIcon.h"
#include "characters/cards/EquipmentIcon.h"
#include "characters/cards/ManageCharacterStatRow.h"
#include "characters/cards/ModSlot.h"
#include "characters/cards/UnitInfoComponent.h"
#include "characters/cards/WeaponIcon.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Robot.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModInventory.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootBoxData.h"
#include "rewards/RewardDetailsPanel.h"
#include "rewards/RewardPanel.h"
#include "rewards/RewardUtility.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/content/GameRecords.h"
#include "tests/content/ScratchDataFolder.h"
#include "ui/UIManager.h"
#include <cstdio>

static const char* const USAGE = R"(card-sheet heroes|things|details|rewards|box|squad|presets|formations OUT.png [WIDTHxHEIGHT]
Draws the cards in all their states, filled by their classes from the account that the tests use.
)";

static AccountManager* Account;

static Shared<Character> Hero(const std::string& id) { return Account->GetCharacterByUnitID(id, false); }
static LootData Loot(LootType type, int amount, const std::string& id = {}) {
    return {type, amount, id.empty() ? nullptr : Records().Get<StaticData>(id)};
}

static Object* Add(Object* parent, const std::string& xml) {
    Templates::Add("Added.xml", xml);
    return Templates::Build(Templates::Expand("Added")).Instantiate(parent);
}
template <class T> static T& Add(Object* parent) { return *Templates::Instantiate(ClassName<T>(), parent)->template Get<T>(); }

static Object* Sheet() {
    return Add(Add(&Canvas::Screen().Owner(), R"(<Box frame="cover" fill="plum night"/>)"), R"(<Column gap="18"/>)");
}

static void Heroes() {
    using Slot = CharacterSlotButton&;
    const std::tuple<const char*, const char*, void (*)(Slot)> STATES[] = {
        {"selected", "ravenna", [](Slot slot) { slot.SetSelected(true); }},
        {"has news", "brannoc", [](Slot slot) { slot.SetBadge(true); }},
        {"in the squad", "isolde", [](Slot slot) { slot.SetCharacterAvailable(false); }},
        {"locked", "kestra", [](Slot slot) { slot.ShowLocked(true); }},
        {"away", "corvin", [](Slot slot) { slot.ShowExpedition(true); }},
        {"wounded", "tamsin", [](Slot slot) { slot.ShowPersistentHealthDeath(true, 0.4f, true); }},
        {"dead", "durgan", [](Slot slot) { slot.ShowPersistentHealthDeath(true, 0, false); }},
        {"next star", "odo", [](Slot) {}},
        {"at the limit", "aurelia", [](Slot) {}},
        {"not owned", "morwen", [](Slot) {}},
        {"hearts", "brannoc", [](Slot slot) { slot.ShowHearts(true); }},
        {"stones", "ravenna", [](Slot slot) { slot.ShowMods(true); }},
        {"sockets", "odo", [](Slot slot) { slot.ShowMods(true); }},
        {"damage", "brannoc", [](Slot slot) { slot.ShowDamageTypeIcons(true); }},
        {"faction", "tamsin", [](Slot slot) { slot.ShowFaction(true); }},
        {"weapon quest", "kestra", [](Slot slot) { slot.ShowWeaponQuestAvailable(true); }},
        {"weak gear", "corvin", [](Slot slot) { slot.ShowGearTooLow(true); }},
        {"not fit", "durgan", [](Slot slot) { slot.ShowNotMet(true, "Level 15"); }},
        {"shut out", "aurelia", [](Slot slot) { slot.ShowEpicCharacterLockOut(true); }},
        {"loyalty", "isolde", [](Slot slot) { slot.SlotUnit(slot.CurrentCharacter(), false, {}, {}, false, true); }}};
    Object* sheet = Sheet();
    Object* grid = Add(sheet, R"(<Grid columns="10" gap="20" size="1820 fit"/>)");
    for (auto [caption, id, set] : STATES) {
        Object* place = Add(grid, R"(<Column gap="10"/>)");
        auto& slot = Add<CharacterSlotButton>(place);
        slot.SlotUnit(Hero(id), false, {}, {}, true, false, !Hero(id)->IsUnlocked);
        set(slot);
        Add(place, Format(R"(<Text style="note" text="{0}"/>)", caption));
    }
    Object* row = Add(sheet, R"(<Row gap="24" pad="14 0 0"/>)");
    for (std::string_view id : Words("brannoc odo tamsin kestra"))
        Add(row, "<SquadSlot/>")->Get<CharacterSlotButton>()->SlotUnit(Hero(std::string(id)));
    row->GetInChildren<CharacterSlotButton>()->ShowMTGroup(true);
    Add(row, "<SquadSlot/>");
    for (const char* id : {"ravenna", "aurelia"})
        Add(row, "<ResultChiclet/>")->Get<CharacterChiclet>()->Init(Hero(id));
}

static void LootCards(Object* grid) {
    using enum LootType;
    LootData bonus = Loot(Currency, 3, "field-notes"), gear = Loot(GuaranteedGear, 1), iron = Loot(CraftItem, 2, "bog-iron");
    bonus._isBonusLoot = true;
    gear._gearTierMin = 2, gear._gearTierMax = 3;
    for (const LootData& loot :
         {Loot(Currency, 1500, "gold"), bonus, Loot(Energy, 20, "vigour"), Loot(CharacterXP, 60), Loot(AccountLevelXP, 25),
          Loot(TrainingXP, 300), Loot(AllianceXP, 40), Loot(LootBox, 1, "founders-chest"), Loot(CraftItem, 1, "crown-splinter"),
          Loot(CharacterShards, 3, "brannoc"), Loot(CharacterShards, 10, "kestra"), Loot(CharacterShards, 10, "morwen"),
          Loot(Skin, 1, "ravenna-blue-flame"), Loot(ProfilePortrait, 1, "portrait-king"), Loot(LootType::Pet, 1, "sprig"),
          Loot(ProfileTitle, 1, "title-kingsbane"), Loot(LootType::Mod, 1, "moon-pearl"), Loot(Equipment, 2, "eelskin-coat"),
          gear})
        RewardUtility::GetRewardCard(loot, grid);
    RewardUtility::GetRewardCard(Loot(Currency, 60, "gems"), grid)->IsOneTimeLoot(true);
    RewardUtility::GetRewardCard(iron, grid)->ShowFarmProgress({iron, Records().Get<EquipmentData>("bog-iron-helm")});
    RewardUtility::GetRewardCard(Loot(CraftItem, 4, "stone-dust"), grid)->ShowXPMaxOverlay(true);
    for (int needed : {4, 8})
        Add<CraftItemIcon>(grid).Init(Records().Get<CraftItemData>("barrow-amber"), needed, nullptr, nullptr, true);
}

static void GearIcons(Object* grid) {
    for (const char* id : {"ravenna", "aurelia"})
        for (auto& [slot, piece] : Hero(id)->Equipment)
            Add<EquipmentIcon>(grid).Init(Records().Get<EquipmentData>(piece), slot, Hero(id), true, true, false);
    grid->GetAllInChildren<EquipmentIcon>().back()->Highlight(true);
    Add<EquipmentIcon>(grid).Init(Records().Get<EquipmentData>("felt-cap"), EquipmentSlotType::Head, Hero("morwen"), false, false,
                                  true);
    Add<WeaponIcon>(grid).Init(Records().Get<EquipmentData>("hearth-poker"), Hero("ravenna"));
}

static void StoneIcons(Object* grid) {
    Account->SetModsAsNew(true, {3});
    for (const Shared<Mod>& stone : Account->UserAccount()->Mods->AllMods)
        Add<ModIcon>(grid).Init(stone, true, true, false);
    auto socket = [grid](ModShape shape, bool plus = false) -> ModSlot& {
        auto& slot = Add<ModSlot>(grid);
        slot.Setup(shape, false, plus);
        return slot;
    };
    socket(ModShape::Diamond).SetSlotted(Account->GetMod(6));
    socket(ModShape::Triangle);
    socket(ModShape::Square).ShowUpgradeNotice(true);
    socket(ModShape::Circle).SetSelected(true);
    socket(ModShape::Diamond).SetLocked(true, {});
    socket(ModShape::Diamond, true);
}

static void Things() {
    Object* grid = Add(Sheet(), R"(<Grid columns="13" gap="18" size="1880 fit"/>)");
    LootCards(grid);
    GearIcons(grid);
    StoneIcons(grid);
    for (const char* id : {"ravenna", "odo", "kestra", "aurelia", "isolde", "brannoc", "morwen"})
        for (const IUnlockableAbility* ability :
             CharacterUtils::GetAllAbilities(CharacterUtils::GetCharacterClass(Hero(id).get())))
            Add<AbilityIcon>(grid).Init(ability, nullptr, Hero(id), !Hero(id)->IsUnlocked);
    grid->GetInChildren<AbilityIcon>()->SelectionActive(true);
}

static void Details() {
    const Shared<Character> hero = Hero("ravenna");
    Object* sheet = Sheet();
    Object* row = Add(sheet, R"(<Row gap="30"/>)");
    Add(row, R"(<UnitInfoComponent size="470 fit"/>)")->Get<UnitInfoComponent>()->Init("ravenna");
    Add(row, R"(<AbilityDetailsInfo size="1100 fit"/>)")
        ->Get<AbilityDetailsInfo>()
        ->Init(CharacterUtils::GetAllAbilities(CharacterUtils::GetCharacterClass(hero.get())).front(), nullptr, hero);
    Object* grid = Add(sheet, R"(<Grid columns="4" gap="10" size="1800 fit" align="stretch"/>)");
    for (const auto& stats : std::span(ManageCharacterStatRow::StatsByRow()).first(16))
        Add<ManageCharacterStatRow>(grid).Init(Records(), *Account->UserAccount()->Mods, hero.get(), stats);
}

static void Rewards() {
    using enum LootType;
    const auto* battle = Records().Get<BattleData>();
    ServiceLocator::Get<UIManager>()->Open<RewardPanel>()->Initialize(
        {Loot(LootType::Character, 10, "tamsin"), Loot(Currency, 60, "gems"), Loot(Equipment, 1, "eelskin-coat"),
         Loot(CraftItem, 1, "barrow-amber"), Loot(CraftItem, 2, "eel-leather"), Loot(Currency, 150, "gold"),
         Loot(AccountLevelXP, 26)},
        {}, {}, battle, battle);
    Robot::Run(2);
    Robot::Tap("AccountXPRewardCard");
}

static void LootBox() {
    ServiceLocator::Get<UIManager>()->Open<RewardDetailsPanel>()->Initialize(Records().Get<LootBoxData>("who-answers"), "Odds",
                                                                             true, false, true, "Who answers");
}

static void Squad() {
    auto* panel = ServiceLocator::Get<UIManager>()->Open<RaidConfigPanel>();
    panel->Setup({.BattleData = Records().Get<BattleData>("mother-mires-kitchen")});
    for (const char* id : {"ravenna", "brannoc", "isolde", "corvin"})
        panel->SelectCharacter(Hero(id).get());
    Robot::Run(1);
}

static void Presets() {
    Squad();
    for (const char* button : {"_toggleSavePresetSquadButton", "_saveTempSquadButton"}) {
        Robot::Tap(button);
        Robot::Run(0.5f);
    }
    ServiceLocator::Get<UIManager>()->Get<RaidConfigPanel>()->SelectCharacter(Hero("isolde").get());
}

static void Formations() {
    Squad();
    Robot::Tap("_selectFormationButton");
}

int main(int argc, char** argv) {
    const std::pair<std::string_view, void (*)()> SHEETS[] = {
        {"heroes", Heroes}, {"things", Things}, {"details", Details}, {"rewards", Rewards},
        {"box", LootBox},   {"squad", Squad},   {"presets", Presets}, {"formations", Formations}};
    auto sheet = std::ranges::find(SHEETS, argc > 2 ? argv[1] : "", [](auto& known) { return known.first; });
    int width = 1280, height = 720;
    if (sheet == std::end(SHEETS) || (argc > 3 && std::sscanf(argv[3], "%dx%d", &width, &height) != 2)) {
        std::fputs(USAGE, stderr);
        return 2;
    }
    if (!Gl::Start())
        return 1;
    ServiceLocator::AllowUnbound(true);
    LoadLookFiles(Content::FolderBesideProgram());
    ScratchDataFolder device;
    GameRecords catalogue;
    Account = SignInAdvancedPlayer();
    ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
    Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = {"RewardPanel", "RewardDetailsPanel", "RaidConfigPanel",
                                                                      "FormationPopUpPanel"};
    ServiceLocator::Get<UIManager>()->InstantiatePanels();
    Canvas::Screen().SetPixels(width, height);
    sheet->second();
    Robot::Run(1);
    Robot::Look(width, height).Save(argv[2]);
}
