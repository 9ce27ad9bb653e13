#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "rewards/RewardCard.h"
#include "tests/start/ClientTest.h"
#include "ui/UIManager.h"

static constexpr double MONDAY = 1'770'026'400;  // 2 February 2026, in the morning
static constexpr int ALL_FEASTS = 10;            // the level from which no feast waits any more
static constexpr std::string_view EVENT_PANELS[] = {"EventLoginRewardsPanel", "DailyLoginRewardPanel",
                                                    "DailyAchievementEventPanel", "AchievementEventPanel"};

/// A player who looks in each day, and takes what pops up.
struct FirstWeekTest : ClientTest {
    void SetUp() override {
        Clock::Set(MONDAY);
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) { account.AccountProgress.Edit().AccountLevel = ALL_FEASTS; });
        GetsOffers = true;
    }

    /// From the start of the game until nothing comes any more. Answers which events opened, in their order.
    Texts Visit(int day) {
        Clock::Set(MONDAY + day * 86'400);
        Launch();
        Popups.clear();
        Shown.clear();
        EXPECT_TRUE(WaitUntil([] { return ServiceLocator::IsBound<UIManager>() && Ui().PanelsInstantiated(); }));
        Ui().OnPanelOpened.AddListener([this](Panel* panel) { OnOpened(*panel); });
        for (int quiet = 0; quiet < 2; quiet++) {
            EXPECT_TRUE(PlayUntil([this] { return CountShown(), Player::IsAtHome(); })) << Player::Sees();
            Robot::Run(2);
        }
        return Popups;
    }
    static UIManager& Ui() { return *ServiceLocator::Get<UIManager>(); }

    void OnOpened(const Panel& panel) {
        const std::string name = panel.ClassOf().name;
        if (name == "RewardPanel")
            _isNew = true;
        if (!std::ranges::count(EVENT_PANELS, name))
            return;
        Popups.push_back(name);
        EXPECT_FALSE(Player::IsBeingTold()) << name;
        for (std::string_view other : EVENT_PANELS)
            EXPECT_TRUE(other == name || Ui().Get(*Class::Find(other))->State() != PanelState::Open) << name << " over " << other;
    }
    void CountShown() {
        if (!Robot::CanTap("RewardPanel/_closeButton/Box") || !std::exchange(_isNew, false))
            return;
        for (const RewardCard* card : Robot::At("RewardPanel").Owner().GetAllInChildren<RewardCard>())
            Shown[card->Loot()._data._guid] += card->Loot()._amount;
    }

    static std::map<std::string, int> Owned();

    Texts Popups;
    std::map<std::string, int> Shown;

private:
    bool _isNew = false;
};

/// Of what is neither energy nor experience.
std::map<std::string, int> FirstWeekTest::Owned() {
    std::map<std::string, int> owned;
    for (const auto* inventory : {&Account().Currencies, &Account().CraftItems})
        for (const auto& [id, amount] : (*inventory)->Items)
            owned[id] = amount;
    return owned;
}

TEST_F(FirstWeekTest, EachFeastPopsUpOnceADayAndGivesWhatItShows) {
    const Texts weekday = {"EventLoginRewardsPanel", "DailyAchievementEventPanel", "DailyLoginRewardPanel"};
    const Texts weekend = {"EventLoginRewardsPanel", "DailyAchievementEventPanel", "AchievementEventPanel",
                           "DailyLoginRewardPanel"};
    std::map<std::string, int> before;
    for (int day = 0; day < 7; day++) {
        EXPECT_EQ(Visit(day), day < 5 ? weekday : weekend) << "day " << day;
        EXPECT_FALSE(Shown.empty());
        for (const auto& [id, amount] : Shown)
            if (day > 0 && Owned().contains(id))
                EXPECT_EQ(Owned()[id] - before[id], amount) << id << " on day " << day;
        before = Owned();
    }
    EXPECT_EQ(Visit(6), Texts());
}
