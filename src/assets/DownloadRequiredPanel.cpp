/*
 * Writes the size in millions of bytes, so 2500000 reads 2.50MB, and on OK closes itself before it
 * raises OnDownloadOk.
 */
#include "assets/DownloadRequiredPanel.h"

FIELDS(DownloadRequiredPanel, _okButton, _updateText)

void DownloadRequiredPanel::Init() {
    Panel::Init();
    _okButton->OnClick.AddListener(this, &DownloadRequiredPanel::OnOkPressed);
}

void DownloadRequiredPanel::Init(int64_t updateSize) {
    _updateText->SetText(Format("Download size: {0:F2}MB", float(updateSize) / 1'000'000));
}

void DownloadRequiredPanel::OnOkPressed() {
    Close(true);
    OnDownloadOk.Invoke();
}
