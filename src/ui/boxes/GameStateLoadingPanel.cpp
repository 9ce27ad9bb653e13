#include "ui/boxes/GameStateLoadingPanel.h"

FIELDS(GameStateLoadingPanel, _loadingText, _percentLoaded, _progressBar)

void GameStateLoadingPanel::SetProgress(float fraction) {
    _percentLoaded->SetText(Format("{0:P}", fraction));
    _progressBar->SetValue(fraction);
}
