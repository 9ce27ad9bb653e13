#pragma once
#include "model/data/Dictionaries.h"
#include "ui/Panel.h"

/// Turns the skins that the player has more than once into skin currency.
class DuplicateSkinPanel : public Panel {
    OBJECT(DuplicateSkinPanel, Panel)
public:
    void Init() override;

protected:
    /// Without duplicates it closes at once.
    void OnOpen() override;
    void OnClose() override;

private:
    Task<> Sell();

    Ref<Button> _claimButton;
    Ref<Object> _duplicateSkinContentRect;
    Ref<Text> _duplicateText, _sellAmountPreviewText;
    Ref<Image> _sellAmountPreviewIcon;

    StringIntDictionary _duplicateSkins;
};
