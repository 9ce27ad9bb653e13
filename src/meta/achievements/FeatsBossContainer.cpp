/*
 * Draws one chapter of the strip with its Roman number, hiding the boss for the current chapter
 * and the lines to the right for the last.
 */
#include "meta/achievements/FeatsBossContainer.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(FeatsBossContainer, _lineRight, _lineRightExtra, _bossImage, _chapterNumber)

void FeatsBossContainer::Setup(int chapterNumber, const AssetReference& bossImage, bool isCurrChapter, bool last) {
    _lineRight->SetActive(!last);
    IfThere::Show(_lineRightExtra, !last);
    _bossImage->SetSprite(bossImage);
    _bossImage->SetActive(!isCurrChapter);
    _chapterNumber->SetText(UIUtility::ToRoman(chapterNumber));
}
