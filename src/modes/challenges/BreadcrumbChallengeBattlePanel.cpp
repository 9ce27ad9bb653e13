#include "modes/challenges/BreadcrumbChallengeBattlePanel.h"
#include "modes/challenges/ChallengeBattlePanel.h"

void BreadcrumbChallengeBattlePanel::Load() {
    BreadcrumbPanel::Load();
    static_cast<ChallengeBattlePanel&>(*Panel).Init(Challenge);
}
