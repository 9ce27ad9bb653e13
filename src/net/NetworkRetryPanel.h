#pragma once
#include "net/ServerCall.h"
#include "ui/Panel.h"

/// Lets the player send a question again until it gets through, or give up. It serves one call at a time.
class NetworkRetryPanel : public Panel {
    OBJECT(NetworkRetryPanel, Panel)
public:
    void Init() override;
    /// Answers with the reply that ended the wait; with none when the player gave up.
    Task<std::optional<AnyResponse>> Init(ServerCall request);
    void CancelRequest();
    /// Until it has served the calls that came before.
    Task<> WaitForTurn();
    /// The player is asked, or will be as soon as it is closed.
    bool IsNeeded() const { return State() == PanelState::Open || _queue.use_count() > 1; }

private:
    void AttemptRetry(const ServerCall& request);
    Task<> WaitForResponseOrCancel();
    void RetryRequest(const ServerCall& request);
    Task<> RetryRequestAsync(ServerCall request);
    void ShowAttempt(bool underWay);

    Ref<Button> _okButton, _closeButton;
    Ref<Widget> _attemptingRequestParent;
    bool _awaitingUserInput = false;
    std::optional<AnyResponse> _response;
    std::shared_ptr<void> _queue = std::make_shared<int>();  // kept by each call that waits
    int _arming = 0;  // tells the reply to a call that was given up from one to the call that is served now
};
