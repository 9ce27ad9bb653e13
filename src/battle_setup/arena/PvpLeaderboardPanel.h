#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class ArenaMatchItem;
struct LeaderboardResult;

/// The ladder's first fifty. It loads when it has come in, and leaves when it has gone out.
class PvpLeaderboardPanel : public Panel {
    OBJECT(PvpLeaderboardPanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;

private:
    void OnFrame() override;
    void OnBackButton();
    void DoBack();
    void DestroyRows();
    Task<> UpdateLeaderboard();
    void ShowLadder(const LeaderboardResult& ladder);

    Ref<Button> _backButton;
    Ref<Text> _timeUntilReset;
    Ref<Object> _emptyLeaderboard, _leaderboardContainer, _loadingGroup;
    TemplateOf<ArenaMatchItem> _arenaMatchItem;

    std::vector<Ref<ArenaMatchItem>> _toDestroy;
    bool _waitingForIntoAnim = false, _waitingForExitAnim = false;
    int _requests = 0;
};
