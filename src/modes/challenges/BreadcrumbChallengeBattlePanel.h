#pragma once
#include "ui/Breadcrumb.h"

struct ChallengeData;

/// The way back to the battles of a challenge.
class BreadcrumbChallengeBattlePanel : public BreadcrumbPanel {
public:
    using BreadcrumbPanel::BreadcrumbPanel;
    void Load() override;

    const ChallengeData* Challenge = nullptr;
};
