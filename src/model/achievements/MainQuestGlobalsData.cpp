/*
 * Gathers the pictures of the main quest's chapters for preloading and picks the sprite sheet for
 * each, with backgrounds kept apart from icons.
 */
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(QuestLineData, _achievements, _marqueeAchievement, _questLineIcon, _bossDefeatedIcon, _questLineBackground, _bossLines,
       _bossDefeatedLines)
FIELDS(MainQuestGlobalsData, _mainQuestLines)

void MainQuestGlobalsData::PopulateSpriteAssets(AssetSet& set) const {
    for (const QuestLineData& line : _mainQuestLines)
        for (const AssetReference* picture : {&line._questLineIcon, &line._bossDefeatedIcon, &line._questLineBackground})
            PreloadableUtility::PopulateAsset(*picture, set);
}

std::string_view MainQuestGlobalsData::GetPreferedSpriteSheet(const AssetReference& assetReference) const {
    // Compares addresses, not contents: only the very `_questLineBackground` inside
    // `_mainQuestLines` matches, so a copy of it would get the default sheet.
    for (const QuestLineData& line : _mainQuestLines)
        if (&assetReference == &line._questLineBackground)
            return PreloadableUtility::KEY_SPRITE_SHEET_BACKGROUNDS;
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
