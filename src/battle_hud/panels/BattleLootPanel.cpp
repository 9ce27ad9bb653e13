#include "battle_hud/panels/BattleLootPanel.h"
#include "battle/session/BattleState.h"
#include "battle_hud/overlays/TreasureDoober.h"
#include "engine/base/Time.h"
#include "engine/canvas/Canvas.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/loot/LootRarityData.h"
#include "model/loot/LootUtility.h"
#include "services/GameStateManager.h"
#include "ui/FillRows.h"
#include "ui/UIManager.h"

FIELDS(BattleLootPanel, _currencyText, _currencyImage, _treasureChests, _coinTextLerpSpeed, _defaultSprite)

void BattleLootPanel::OnOpen() {
    Panel::OnOpen();
    const std::shared_ptr<BattleResult>& battle = _gameStateManager->GetState<BattleState>()->BattleResult;
    if (battle && battle == _battle.lock())
        return;
    _battle = battle;
    _trackingCurrency = nullptr;
    _lootBoxes.clear();
    _workingCoinSum = 0;
    _currencyText->SetText("0");
    RedrawChests();
}

void BattleLootPanel::ShowLootDrop(const LootBoxData* loot, Vec3 worldPos) {
    try {
        if (const LootRarityData* rarity = LootUtility::GetLootRarityData(loot, Records()))
            TreasureDoober::Spawn(loot, *rarity, worldPos, false);
        else
            ServiceLocator::Get<UIManager>()->Open<BattleLootPanel>()->OnLootDropped(loot);
    } catch (const std::exception& error) {
        Log::Error(std::string("failed create loot drop: ") + error.what());
    }
}

void BattleLootPanel::OnLootDropped(const LootBoxData* loot) {
    _lootBoxes.push_back(loot);
    RedrawChests();
}

void BattleLootPanel::RedrawChests() {
    _coinSumTotal = 0;
    FillRows(_treasureChests, _lootBoxes, [this](Image& chest, const LootBoxData* box) {
        auto coins = [&] { return *LootUtility::GetBestLootOfType(box, LootType::Currency, _trackingCurrency, false); };
        if (!_trackingCurrency)  // that answer's amount is of all currencies together
            _trackingCurrency = coins()._data.Data();
        AddSaturating(_coinSumTotal, coins()._amount);
        const LootRarityData* rarity = LootUtility::GetLootRarityData(box, Records());
        chest.SetActive(rarity && rarity->ShowChestInCombat);
        if (rarity)
            chest.SetColor(rarity->UIColor);
    });
    const auto* currency = dynamic_cast<const CurrencyData*>(_trackingCurrency);
    _currencyImage->SetSprite(currency ? currency->_iconAsset : _defaultSprite);
}

Vec2 BattleLootPanel::DooberFlyToPosition() const {
    Canvas::Screen().LayoutNow();
    return Canvas::Screen().PixelOf(*_currencyImage);
}

void BattleLootPanel::OnFrame() {
    if (_workingCoinSum == _coinSumTotal)
        return;
    const double step = double(_coinSumTotal - _workingCoinSum) * std::clamp(Time::Delta() * _coinTextLerpSpeed, 0.f, 1.f);
    _workingCoinSum += ToInt(step > 0 ? std::ceil(step) : std::floor(step));
    _currencyText->SetText(NumberText(_workingCoinSum, "N0"));
}
