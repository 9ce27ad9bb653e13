/*
 * Lists the fields of a campaign and of the campaign list, and hands the campaign's two images to
 * the preloader.
 */
#include "model/campaign/CampaignData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(CampaignData, _name, _parallelWorldUnlock, _worlds, _featureUnlock, _helpTextId, _campaignCardSelectTitle,
       _campaignCardSelectImage, _campaignPanelWorldSelectBG)
NOT_IN_JSON(CampaignData, _campaignCardSelectTitle)
FIELDS(CampaignDataList, list)

void CampaignData::PopulateSpriteAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_campaignCardSelectImage, set);
    PreloadableUtility::PopulateAsset(_campaignPanelWorldSelectBG, set);
}

// Goes by the address of the reference, not by its content, so callers must pass the member
// itself; a copy of `_campaignPanelWorldSelectBG` would get the backgrounds sheet.
std::string_view CampaignData::GetPreferedSpriteSheet(const AssetReference& assetReference) const {
    return &assetReference == &_campaignPanelWorldSelectBG ? PreloadableUtility::KEY_SPRITE_SHEET_HOME
                                                           : PreloadableUtility::KEY_SPRITE_SHEET_BACKGROUNDS;
}
