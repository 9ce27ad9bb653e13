#include "server/PlayerNews.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"

static constexpr int GREAT_HERO_STARS = 3, ROUND_LEVEL = 5;

static bool HasJoined(const UserAccount& account, const std::string& unitId) {
    return std::ranges::any_of(account.UnlockedCharacters(), [&](auto& hero) { return hero->UnitDataID == unitId; });
}

std::vector<ChatMessage> NewsOf(const UserAccount& before, const UserAccount& after) {
    std::vector<ChatMessage> news;
    const std::string& name = after.UserInfo->GuildName;
    if (name == after.Id)  // who has no name yet isn't talked of
        return news;
    auto tell = [&](ChatMessageType type, std::string text) {
        ChatMessage& message = news.emplace_back();
        message.SenderDisplayName = name;
        message.PortraitId = after.UserInfo->UserIcon;
        message.TitleId = after.UserInfo->UserTitle;
        message.MessageType = type;
        message.Message = std::move(text);
    };
    for (const auto& hero : after.UnlockedCharacters())
        if (hero->CurrentTier >= GREAT_HERO_STARS && !HasJoined(before, hero->UnitDataID))
            tell(ChatMessageType::Gacha, Format("{0} has recruited {1}!", name, CharacterUtils::GetUnitData(hero.get())->_name));
    for (const WorldData* world : AllRecords<WorldData>())
        if (CampaignUtility::IsWorldComplete(after, world) && !CampaignUtility::IsWorldComplete(before, world))
            tell(ChatMessageType::Progression, Format("{0} has finished {1}!", name, world->_name));
    const int level = after.AccountProgress->AccountLevel;
    if (level / ROUND_LEVEL > before.AccountProgress->AccountLevel / ROUND_LEVEL)
        tell(ChatMessageType::Progression, Format("{0} has reached level {1}!", name, level / ROUND_LEVEL * ROUND_LEVEL));
    // Not built yet: events, alliance raids and gifts.
    return news;
}
