#pragma once
#include "model/data/Dictionaries.h"
#include "ui/Panel.h"

/// Changes the shards of heroes who have every star into the currency that buys those of others.
class OverflowShardsPanel : public Panel {
    OBJECT(OverflowShardsPanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    void DetermineOverflowToSell();
    void UpdateVisuals();
    void OnClaimButton() { Start(SellOverflowShardsAsync(_overflowShards)); }
    Task<> SellOverflowShardsAsync(StringIntDictionary shardsToSell);

    Ref<Button> _claimButton, _closeButton;
    Ref<Object> _overflowShardsContentRect;
    Ref<Text> _duplicateText, _sellAmountPreviewText;
    Ref<Image> _sellAmountPreviewIcon;

    StringIntDictionary _overflowShards;  // by unit id
};
