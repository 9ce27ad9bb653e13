#include "meta/home/PopupManager.h"
#include "account/AccountManager.h"
#include "account/LoginKeys.h"
#include "account/PrefsWrapper.h"
#include "battle/session/KeptFight.h"
#include "characters/roster/DuplicateSkinPanel.h"
#include "engine/device/Preferences.h"
#include "meta/home/HomeState.h"
#include "meta/news/NewsPanel.h"
#include "meta/profile/AuthReminderPanel.h"
#include "meta/settings/RateUsPanel.h"
#include "model/account/News.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/story/TutorialData.h"
#include "model/time/UnixTimeUtility.h"
#include "rewards/NeedOrGreedPanel.h"
#include "rewards/RewardState.h"
#include "services/DebugMember.h"
#include "services/GameStateManager.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialUtility.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Reopen.h"

FIELDS(PopupManager)
DEBUG_MEMBER(PopupManager::ForceRateUsPopup, DebugButtonAttribute("Debug/Open Rate Us"))

static constexpr const char* AUTH_REMINDER = "AuthReminder";  // 1 once it was shown

void PopupManager::Initialize() {
    ServiceLocator::Populate(_accountManager, _uiManager, _gameStateManager);
    _rewardState = _gameStateManager->GetState<RewardState>();
    _uiManager->OnHudVisible.AddListener(this, &PopupManager::CheckPopUps);
    _rewardState->RewardsCompleted.AddListener(this, &PopupManager::CheckPopUps);
    _gameStateManager->GetState<HomeState>()->OnEnterComplete.AddListener(this, &PopupManager::CheckPopUps);
    _preOrcBoss = IsPreOrcBoss();
    CheckPopUps();
}

void PopupManager::ForceRateUsPopup() { RateUsPanel::ShowPanel(); }

bool PopupManager::IsPreOrcBoss() const {
    return !CampaignUtility::IsBattleComplete(*_accountManager->UserAccount(), Records().Globals()->_orcBossBattle);
}

/// One that is read once, and that hasn't been.
static bool IsStoryDue() {
    const TutorialData* lesson = TutorialUtility::Available();
    return lesson && lesson->_onlyShowOnce && !TutorialUtility::Has(lesson, TutorialSpecialCase::NoWindow);
}

bool PopupManager::MayPopUp() const {
    const HomeState* home = HomeState::Current();
    return _uiManager->IsHudVisible() && home && !home->Loading() && home->CurrentState() == HomeSubState::GuildHall &&
           !_rewardState->RewardsInProgress() && _uiManager->Get<StoryDialogWindow>()->State() != PanelState::Open &&
           !IsStoryDue();
}

/// Finds may come from a fight that isn't counted yet. Then they are handed out with the rest of what it brings.
void PopupManager::CheckPopUps() {
    _orcBossDefeatedThisSession |= _preOrcBoss && !IsPreOrcBoss();
    if (MayPopUp() && !(MakesOffers && CheckEvents()) && !_orcBossDefeatedThisSession)
        (!KeptFight::IsKept() && (CheckEquipment() || CheckSkins())) || (MakesOffers && CheckOffers());
}

bool PopupManager::CheckOffers() { return CheckAuthReminder() || CheckNews() || CheckSales() || CheckRateUsPopup(); }

/// False if there is nothing, or nothing new.
static bool IsNew(StringIntDictionary found, StringIntDictionary& offered) {
    const bool isNew = !found.empty() && !std::ranges::equal(found, offered);
    offered = std::move(found);
    return isNew;
}

/// Whatever the box says by the time it closes, they are handed out: they aren't offered again.
static void TellOfFinds(const char* message, Action handOut) {
    MessageBoxPanel::ShowMessageBox("Lost and Found", message)->OnPanelClose.AddListenerOneShot(std::move(handOut));
}

/// Gear is handed out when the rewards have been shown. Who leaves before that gets it here.
bool PopupManager::CheckEquipment() {
    StringIntDictionary found;
    std::vector<LootData> loot;
    for (auto& [id, count] : _accountManager->UserAccount()->Equipment->Items)
        if (auto* piece = count > 0 ? Records().Get<EquipmentData>(id, true) : nullptr) {
            found[id] = count;
            loot.emplace_back(LootType::Equipment, count, piece);
        }
    if (!IsNew(std::move(found), _offeredEquipment))
        return false;
    TellOfFinds("Looks like you have some equipment loot that didn't get rewarded. Continue to see rewards.",
                [loot = std::move(loot)] { Reopen<NeedOrGreedPanel>()->Init(loot, {}, nullptr, nullptr); });
    return true;
}

bool PopupManager::CheckSkins() {
    if (!IsNew(_accountManager->FindDuplicateSkins(), _offeredSkins))
        return false;
    TellOfFinds("Looks like you have some duplicate skins. Continue to convert them.", [] { Reopen<DuplicateSkinPanel>(); });
    return true;
}

bool PopupManager::ReadsNews() const {
    return _accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_news);
}

/// Once on this device, for guests.
bool PopupManager::CheckAuthReminder() {
    if (!ReadsNews() || Preferences::GetInt(AUTH_REMINDER) != 0 || Preferences::GetInt(LoginKeys::SocialPlatformKey) != 0)
        return false;
    Reopen<AuthReminderPanel>();
    Preferences::SetInt(AUTH_REMINDER, 1);
    return true;
}

bool PopupManager::CheckNews() {
    if (!ReadsNews())
        return false;
    for (const Shared<News>& news : _accountManager->CurrentNews())
        if (!std::ranges::count(_accountManager->UserPrefs()->ViewedNews, news->Id)) {
            Reopen<NewsPanel>()->Init(news.get());
            return true;
        }
    return false;
}

bool PopupManager::CheckRateUsPopup() {
    const DateTime lastAsked = _accountManager->UserPrefs()->LastRateUs;
    if (lastAsked.AddDays(5) > UnixTimeUtility::NowDateTime().Date())
        return false;
    auto isComplete = [this](const BattleData* battle) {
        return CampaignUtility::IsBattleComplete(*_accountManager->UserAccount(), battle);
    };
    if (std::ranges::none_of(Records().Globals()->_globalAssetsData->_rateUsAfterCombat, isComplete))
        return false;
    RateUsPanel::ShowPanel();
    return true;
}
