#pragma once
#include "model/achievements/AchievementData.h"

/// A chapter of the main quest, with its boss.
struct QuestLineData {
    RECORD(QuestLineData)
    AchievementDataList _achievements;
    AchievementDataReference _marqueeAchievement;  // the boss falls with this one
    AssetReference _questLineIcon;
    AssetReference _bossDefeatedIcon;
    AssetReference _questLineBackground;
    std::vector<std::string> _bossLines;  // what he says; one is drawn
    std::vector<std::string> _bossDefeatedLines;
};

/// The main quest. There is one.
struct MainQuestGlobalsData : StaticData, ISpritePreloadable {
    RECORD(MainQuestGlobalsData, StaticData)
    std::vector<QuestLineData> _mainQuestLines;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
