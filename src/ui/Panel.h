#pragma once
#include "engine/animation/Animator.h"
#include "engine/base/Common.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Widget.h"

class AccountManager;
class AudioManager;
class Breadcrumb;
class BreadcrumbManager;
class ClientStaticDataManager;
class GameStateManager;
class HttpManager;
class SessionManager;
class UIManager;

/// `Other` neither hides the HUD nor belongs to it.
ENUM(PanelType, Other, FullScreen, Modal, HudOverlay)
ENUM(PanelState, Open, Closing, Closed)

/// A screen, box or overlay. There is one of each; the UIManager opens and closes it. An override calls the base first.
class Panel : public Component {
    OBJECT(Panel, Component)
public:
    Signal<> OnPanelClose;  // it starts closing
    Signal<> OnBusyChanged;

    // What a panel is by its template.
    virtual ::PanelType PanelType() const { return _panelType; }
    virtual bool CloseAllExempt() const { return _closeAllExempt; }

    PanelState State() const { return _state; }
    bool HasInit() const { return _hasInit; }
    bool IsBusy() const { return _isBusy; }
    void SetIsBusy(bool busy);

    /// How to come back here. Asked while the panel still shows its selection.
    virtual std::shared_ptr<Breadcrumb> BreadCrumb();
    /// Once, before the first opening: services, listeners, buttons. The panel's components aren't awake yet.
    virtual void Init();
    void Open();
    void Close(bool canBreadcrumb);
    /// Leaves along the history, or for the home state when there is none.
    virtual void Back();
    void EnableCanvas(bool enable);

protected:
    /// One without Init is only drawn, for a picture. It gets no frames.
    void OnCreated() override { SetEnabled(_hasInit); }
    virtual void OnOpen();
    virtual void OnClose();

    /// Has cards made for a screen that is still closed, a few a frame, until `makeOne` answers that there are enough. They are
    /// most of what its first opening would take.
    void MakeAhead(int perFrame, std::function<bool()> makeOne);

    /// Leaves an entry in the history when it is closed with history.
    bool AllowBreadcrumb = false;
    /// With one, hiding the panel leaves its object switched on: it is shown again at once.
    Ref<Widget> PanelCanvas;

    UIManager* _uiManager = nullptr;
    ClientStaticDataManager* _staticDataManager = nullptr;
    GameStateManager* _gameStateManager = nullptr;
    AccountManager* _accountManager = nullptr;
    HttpManager* _networkManager = nullptr;
    BreadcrumbManager* _breadcrumbManager = nullptr;
    AudioManager* _audioManager = nullptr;
    SessionManager* _sessionManager = nullptr;

    Optional<Animator> _animator;

private:
    void StartClosing();

    AssetReference _onOpenAudio;
    bool _closeAllExempt = false;
    ::PanelType _panelType = ::PanelType::Other;

    std::vector<Ref<Component>> ChildComponents;
    PanelState _state = PanelState::Closed;
    bool _hasInit = false, _isBusy = false;
};
