#pragma once
#include "ui/Panel.h"

class StoreCard;
struct StoreEntryData;

/// One bundle that comes to the player by itself.
class SalePanel : public Panel {
    OBJECT(SalePanel, Panel)
public:
    void Init() override;
    void Init(StoreEntryData* storeEntry);

private:
    void ClosePanel() { Close(true); }

    Ref<StoreCard> _storeCard;
    Ref<Button> _close, _backClose;
};
