#include "net/NetworkRetryPanel.h"
#include "account/AccountManager.h"
#include "net/HttpManager.h"

FIELDS(NetworkRetryPanel, _okButton, _closeButton, _attemptingRequestParent)

void NetworkRetryPanel::Init() {
    Panel::Init();
    _closeButton->OnClick.AddListener(this, &NetworkRetryPanel::CancelRequest);
    OnPanelClose.AddListener(this, &NetworkRetryPanel::CancelRequest);  // whoever closes it, the call must end
}

Task<std::optional<AnyResponse>> NetworkRetryPanel::Init(ServerCall request) {
    AttemptRetry(request);
    co_await WaitForResponseOrCancel();
    co_return std::exchange(_response, {});
}

Task<> NetworkRetryPanel::WaitForTurn() {
    const std::shared_ptr<void> place = _queue;
    co_await NextFrame();                  // whoever waits already goes on before one who comes again
    while (State() != PanelState::Closed)  // again: another that waited may have been quicker
        co_await Until([this] { return State() == PanelState::Closed; });
}

void NetworkRetryPanel::CancelRequest() { _awaitingUserInput = false; }

void NetworkRetryPanel::AttemptRetry(const ServerCall& request) {
    _arming++;
    _awaitingUserInput = true;
    _response.reset();
    ShowAttempt(false);
    _okButton->OnClick.RemoveAllListeners();
    _okButton->OnClick.AddListener(this, [this, request] { RetryRequest(request); });
}

Task<> NetworkRetryPanel::WaitForResponseOrCancel() {
    do
        co_await EndOfFrame();
    while (_awaitingUserInput);
    Close(true);
}

void NetworkRetryPanel::RetryRequest(const ServerCall& request) {
    if (_awaitingUserInput)  // not while it fades out: nobody would take the reply
        Start(RetryRequestAsync(request));
}

Task<> NetworkRetryPanel::RetryRequestAsync(ServerCall request) {
    const int arming = _arming;
    const bool changesThings = !request.Body.empty();
    ShowAttempt(true);
    std::optional<AnyResponse> response;
    try {
        response = co_await _networkManager->SendOnce(std::move(request));
    } catch (const std::exception& error) {  // the player has been told
        Log::Error(error);
    }
    if (arming != _arming || !_awaitingUserInput) {  // given up
        if (changesThings)
            _accountManager->CatchUp();
        co_return;
    }
    if (!response || response->IsCut() || response->ResponseCode == ASK_AGAIN) {
        ShowAttempt(false);
        co_return;
    }
    _attemptingRequestParent->SetActive(false);
    _response = std::move(response);
    _awaitingUserInput = false;
}

void NetworkRetryPanel::ShowAttempt(bool underWay) {
    _okButton->SetActive(!underWay);
    _attemptingRequestParent->SetActive(underWay);
}
