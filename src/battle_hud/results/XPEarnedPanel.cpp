/*
 * Fills a roster with one card per character and writes the XP and shards earned on it. The
 * amounts are either given, the same for everyone, or worked out from each character's earlier
 * state. The roster is emptied on opening, so the Init that fills it must come afterwards.
 */
#include "battle_hud/results/XPEarnedPanel.h"
#include "battle_hud/results/ResultRoster.h"
#include "model/characters/Character.h"

FIELDS(XPEarnedPanel, _chicletRowTemplate, _chicletPrefab, _rosterContent, _continueButton)

void XPEarnedPanel::Init() {
    Panel::Init();
    _continueButton->OnClick.AddListener(this, [this] { Close(true); });
}

void XPEarnedPanel::Init(const std::vector<Shared<Character>>& characters, int individualXPEarned, int shardsEarned) {
    // Adds to what _rosterContent holds, as nothing is cleared here.
    const auto chiclets = ResultRoster::MakeChiclets(characters.size(), _chicletRowTemplate, _chicletPrefab, *_rosterContent);
    for (size_t i = 0; i < chiclets.size(); i++) {
        chiclets[i]->Init(characters[i], {}, {}, false, 0, true);
        chiclets[i]->ShowXPEarned(individualXPEarned);
        chiclets[i]->ShowShardsEarned(shardsEarned);
    }
}

void XPEarnedPanel::Init(const std::vector<Shared<Character>>& before) {
    const auto chiclets = ResultRoster::MakeChiclets(before.size(), _chicletRowTemplate, _chicletPrefab, *_rosterContent);
    for (size_t i = 0; i < chiclets.size(); i++) {
        chiclets[i]->Init(before[i], {}, {}, false, 0, true);
        // Must follow the card's Init, since the current state is read back from the card. Shard
        // progress of 12 before and 17 now shows 5.
        const Shared<Character> now = chiclets[i]->Character();
        chiclets[i]->ShowXPEarned(CharacterChiclet::DetermineXPEarnedFromPreviousState(*now, *before[i]));
        chiclets[i]->ShowShardsEarned(now->ShardProgress - before[i]->ShardProgress);
    }
}

void XPEarnedPanel::OnOpen() {
    Panel::OnOpen();
    _rosterContent->DestroyChildren();
}

void XPEarnedPanel::OnClose() {
    Panel::OnClose();
    _rosterContent->DestroyChildren();
}
