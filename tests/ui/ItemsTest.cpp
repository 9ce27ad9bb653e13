/*
 * Checks the texts, icons, colours and prices that items show, against a small catalogue written
 * as JSON. The fixture reads the records into its own static data manager and binds that as a
 * service. A test then either asks UIUtility for texts or puts one control on the screen and reads
 * back what it displays. The account and the store products are set up by the tests that need
 * them, before the control is given its cost.
 */
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/base/Json.h"
#include "engine/canvas/Canvas.h"
#include "engine/device/Purchases.h"
#include "engine/scene/Pattern.h"
#include "model/account/UserAccount.h"
#include "model/costs/CurrencyData.h"
#include "model/data/StaticDataCatalog.h"
#include "model/loot/LootData.h"
#include "tests/ui/ScreenTest.h"
#include "ui/controls/AddSlotButton.h"
#include "ui/controls/HelpPageButton.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/UIUtility.h"

// The first key of a record names its type, and the value beside it is the id by which others
// refer to it. The tests count on some gaps: ore has neither category nor family, and no unit
// lists the skin lost.
static const char* const RECORDS = R"([
    {"GlobalsData": "globals", "_softCurrency": "gold", "_hardCurrency": "gems", "_skinCurrency": "silk", "_globalAssetsData": "assets"},
    {"GlobalsAssetsData": "assets", "_characterShardsGenericDescription": "Shards.", "_characterXPDescription": "Practice.",
     "_craftItemRarityDescriptions": {"Rare": "A rare"}, "_craftItemDescriptions": {"Oils": "oil."}},
    {"TutorialGlobalsData": "tutorials", "_panelHelpBoxes": {"stones": {"Title": "Powerstones", "Content": "They glow."}}},
    {"CurrencyData": "gold", "_name": "Gold", "_description": "Buys things.", "_iconAsset": "icons/two-coins"},
    {"CurrencyData": "gems", "_iconAsset": "icons/cut-diamond"},
    {"CurrencyData": "silk", "_iconAsset": "icons/cog", "_hideIconInCostDisplay": true},
    {"CurrencyData": "keys", "_iconAsset": "icons/padlock", "_overrideDisplayCost": "{0}/{1}"},
    {"CraftItemData": "oil", "_name": "Oil", "_category": "Rare", "_itemFamily": "Oils"}, {"CraftItemData": "ore", "_name": "Ore"},
    {"EquipmentData": "greaves", "_equipmentTier": 4, "_equipmentSlotType": "Legs"},
    {"ModData": "stone", "_tier": 4, "_modShape": "Star"},
    {"SkinData": "frost", "_name": "Frost", "_rarity": "Epic"}, {"SkinData": "lost", "_name": "Lost", "_rarity": "Rare"},
    {"UnitData": "odo", "_name": "Odo", "_skins": {"list": ["frost"]}}])";

/// What screens show of items: names, descriptions and prices.
struct ItemsTest : ScreenTest {
    // The provider is given the address of _records, a member of this fixture, so the services
    // must end before the members do. ScreenTest::TearDown sees to that.
    ItemsTest() {
        ServiceLocator::Bind<ClientStaticDataManager, StaticDataManager>(
            std::make_shared<InstanceProvider<ClientStaticDataManager>>(&_records));
        ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
        CommonServiceProvider::Provider = &ServiceLocator::Provider();
        CatalogReader reader;
        reader.ReadFile("test.json", RECORDS);
        // Comparing with an empty list prints the faults, if there are any, so a mistake in
        // RECORDS shows up here and not just as a wrong text later.
        EXPECT_EQ(reader.Faults(), std::vector<std::string>());
        _records.Populate(reader.Records());
    }
    // Provider is static and would otherwise stay set for the tests that come after this fixture.
    ~ItemsTest() override { CommonServiceProvider::Provider = nullptr; }

    // Puts one control of type T in a box on the screen, with its class name as the tag. The
    // template is called Sheet whatever T is, so patterns are forgotten before it is instantiated,
    // lest one made from an earlier Sheet be used.
    template <class T> T& Show() {
        Templates::Add("Sheet.xml", Format("<Box><{0}/></Box>", ClassName<T>()));
        Templates::ForgetPatterns();
        return *Templates::Instantiate("Sheet", &Canvas::Screen().Owner())->template GetInChildren<T>();
    }
    /// The icon, if there is one, and the text.
    static std::string Price() {
        return (Robot::Find("_costIcon") ? Robot::At<Image>("_costIcon").Icon() + " " : "") + Robot::At<Text>("_text").Value();
    }
    // The colour at the top of the price button's face, as a text such as #5E9C4E.
    static std::string Plate() { return Robot::At("QLVPurchaseButton").CurrentInk().Top.ToText(); }

    ClientStaticDataManager _records;
};

TEST_F(ItemsTest, NamesAndDescriptions) {
    struct {
        LootType type;
        const char *id, *name, *description;
    } const cases[] = {{LootType::Currency, "gold", "Gold", "Buys things."},
                       {LootType::CharacterShards, "odo", "Odo Shards", "Shards."},
                       {LootType::Character, "", "Character Shards", "Shards."},
                       {LootType::TrainingXP, "", "Training XP", "Practice."},
                       {LootType::CraftItem, "oil", "Oil", "A rare oil."},
                       {LootType::CraftItem, "ore", "Ore", "Unknown ???"},
                       {LootType::Equipment, "greaves", "Tier IV Legs", "A tier IV Legs equipment."},
                       {LootType::Mod, "stone", "Tier 4 Star", "A tier 4 Star Powerstone."},
                       {LootType::Skin, "frost", "Frost", "[Epic] Character Skin for Odo."},
                       {LootType::Skin, "lost", "Lost", "[Rare] Character Skin."},
                       {LootType::GuaranteedGear, "", "???", ""}};
    for (auto& [type, id, name, description] : cases) {
        LootData loot(type, 1);
        loot._data._guid = id;
        EXPECT_EQ(UIUtility::GetItemName(loot), name);
        EXPECT_EQ(UIUtility::GetItemDescription(&loot, _records), description);
    }
}

TEST_F(ItemsTest, PriceButtonShowsWhatIsPaidWith) {
    // The account holds 1500 gold, 3 keys and nothing else. A price equal to the whole balance can
    // still be paid, and a price of zero loses both its icon and the colour of its currency. Silk
    // hides its icon by its own record. The pattern {0}/{1} of keys takes the price and then the
    // balance, so 5 with 3 in hand reads 5/3.
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(
        std::make_shared<UserAccount>(FromJson<UserAccount>(R"({"Currencies": {"Items": {"gold": 1500, "keys": 3}}})")));
    const char *SOFT = "#5E9C4E", *HARD = "#9A63DC", *GENERIC = "#5B6F82";
    struct {
        const char* id;
        int amount;
        const char *price, *plate;
        bool affordable;
    } const cases[] = {{"gold", 1500, "two-coins 1,500", SOFT, true},
                       {"gold", 0, "FREE", GENERIC, true},
                       {"gems", 20, "cut-diamond 20", HARD, false},
                       {"silk", 7, "7", HARD, false},
                       {"keys", 5, "padlock 5/3", GENERIC, false}};
    auto& button = Show<QLVPurchaseButton>();
    for (auto& [id, amount, price, plate, affordable] : cases) {
        button.SetCost(_records.Get<CurrencyData>(id), amount);
        EXPECT_EQ(Price(), price);
        EXPECT_EQ(Plate(), plate) << price;
        EXPECT_EQ(button.CanAfford(), affordable) << price;
    }
    // The button still shows the padlock of the last case, so a plain text must remove the icon as
    // well as the price.
    button.SetCostText("Sold out");
    EXPECT_EQ(Price(), "Sold out");
}

TEST_F(ItemsTest, PriceSetWhileDisabledGetsItsColoursWhenEnabled) {
    auto& button = Show<QLVPurchaseButton>();
    button.SetInteractable(false);
    button.SetCost(_records.Get<CurrencyData>("gold"), 5);
    EXPECT_EQ(Robot::At("_text").CurrentInk().Low.ToText(), "#A9A3AE");
    // The cost was set while the button was greyed out. Enabling it must bring the colours of that
    // cost, without SetCost being called again.
    button.SetInteractable(true);
    EXPECT_EQ(Robot::At("_text").CurrentInk().Low.ToText(), "#FFE08A");
}

TEST_F(ItemsTest, StorePriceOrUnavailable) {
    struct : StoreListener {
        void OnInitializeFailed(InitializationFailureReason) override {}
        PurchaseProcessingResult ProcessPurchase(const StoreProduct&) override { return PurchaseProcessingResult::Complete; }
        void OnPurchaseFailed(const StoreProduct&, PurchaseFailureReason) override {}
        void OnInitialized() override {}
    } listener;
    // The price in EUR is filled up to two decimals, 4.5 to €4.50. Those in XXX get a dollar sign
    // and keep their digits: 120 has no decimals and 1.495 keeps all three.
    Purchases::Initialize({{"pouch", 4.5, "EUR"}, {"chest", 120, "XXX"}, {"bag", 1.495, "XXX"}}, &listener);
    Robot::Run(1);
    auto& button = Show<QLVPurchaseButton>();
    // The vault isn't among the products and has to come last: it disables the button, while each
    // round expects to find it enabled.
    for (auto [id, price] : {std::pair("pouch", "€4.50"), {"chest", "$120"}, {"bag", "$1.495"}, {"vault", "Unavailable"}}) {
        EXPECT_TRUE(button.Interactable());
        button.SetCostIAP(id);
        EXPECT_EQ(Price(), price);
    }
    EXPECT_FALSE(button.Interactable());
    EXPECT_TRUE(TookError("Product vault not available. Disabling button"));
}

TEST_F(ItemsTest, SlotShowsItsCostInPlainDigits) {
    auto& slot = Show<AddSlotButton>();
    int taps = 0;
    slot.OnAddSlotTapped.AddListener([&] { taps++; });
    slot.Init(*_records.Get<CurrencyData>("gold"), 2000);
    Robot::Tap("_button");
    // The price button writes 1,500 with a comma; the slot writes 2000 without one.
    EXPECT_EQ(Robot::At<Image>("_costIcon").Icon() + " " + Robot::At<Text>("_costAmount").Value(), "two-coins 2000");
    EXPECT_EQ(taps, 1);
}

TEST_F(ItemsTest, HelpOpensOnlyForAKnownId) {
    Make({"DetailsHelpPanel"});
    auto& help = Show<HelpPageButton>();
    // The known id comes last, because a panel that it has opened would still be found in the
    // rounds after it.
    for (auto [id, opens] : {std::pair("", false), {"bones", false}, {"stones", true}}) {
        help.SetHelpId(id);
        Robot::Tap("HelpPageButton");
        EXPECT_EQ(Robot::Find("DetailsHelpPanel") != nullptr, opens) << id;
    }
    EXPECT_EQ(Robot::At<Text>("_header").Value(), "Powerstones");
}
