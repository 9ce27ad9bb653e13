#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"

/// One chapter on the strip of the main quest.
class FeatsBossContainer : public Component {
    OBJECT(FeatsBossContainer, Component)
public:
    /// The current chapter's boss stands elsewhere, larger.
    void Setup(int chapterNumber, const AssetReference& bossImage, bool isCurrChapter, bool last);

private:
    Ref<Object> _lineRight;
    Optional<Object> _lineRightExtra;
    Ref<Image> _bossImage;
    Ref<Text> _chapterNumber;
};
