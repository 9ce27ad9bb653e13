/*
 * Runs the book: four tabs with a chapter each, the look of the page and the 3D figure beside it.
 * A tab that comes on first closes and resets all chapters, then activates its own, so whoever
 * wants a certain page must select the tab before turning to it. The figure's renderer is taken
 * from the home hall on opening and given up on closing. Chapters get a pointer to the book in
 * Init and call back to change the page look or the figure.
 */
#include "meta/tavern_book/TavernBookPanel.h"
#include "account/PlayerAccount.h"
#include "characters/roster/CharacterPreviewButton.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "meta/home/HomeState.h"
#include "meta/tavern_book/TavernBookBestiaryChapter.h"
#include "meta/tavern_book/TavernBookGuildMembersChapter.h"
#include "meta/tavern_book/TavernBookProgressionChapter.h"
#include "meta/tavern_book/TavernBookTutorialStoryChapter.h"
#include "model/achievements/TavernBookUtility.h"
#include "services/GameStateManager.h"
#include "ui/BreadcrumbManager.h"

FIELDS(TavernBookPanel, _backButton, _homeButton, _characterTapZone, _guildMembersToggle, _progressionToggle, _bestiaryToggle,
       _storyToggle, _guildMembersToggleBadge, _progressionToggleBadge, _bestiaryTogglebadge, _guildMemberChapter,
       _progressionChapter, _bestiaryChapter, _storyChapter)

void TavernBookPanel::Init() {
    Panel::Init();
    _guildMembersToggle->OnValueChanged.AddListener(this, &TavernBookPanel::OnGuildMemberToggle);
    _progressionToggle->OnValueChanged.AddListener(this, &TavernBookPanel::OnProgressionToggle);
    _bestiaryToggle->OnValueChanged.AddListener(this, &TavernBookPanel::OnBestiaryToggle);
    _storyToggle->OnValueChanged.AddListener(this, &TavernBookPanel::OnStoryToggle);
    _homeButton->OnClick.AddListener(this, &TavernBookPanel::OnHomeButton);
    _backButton->OnClick.AddListener(this, &TavernBookPanel::OnBackButton);
    _characterTapZone->Turn(_characterRenderer);
    _accountManager->OnAchievementsUpdated.AddListener(this, &TavernBookPanel::UpdateTopProgressionToggleBadge);
    // OnFrame moves the scrolls collected here.
    for (Scroll* scroll : Owner().GetAllInChildren<Scroll>(true))
        _scrollRectsToScrollToTop.emplace_back(scroll);

    _guildMemberChapter->InitListeners(this);
    _progressionChapter->InitListeners(this);
    _bestiaryChapter->InitListeners(this);
    _storyChapter->InitListeners(this);
}

/// It opens at its first page.
std::shared_ptr<Breadcrumb> TavernBookPanel::BreadCrumb() {
    // The ways are worked out now, while the pages are still open, because closing the book resets
    // the chapters. The story tab has no page to return to, so its action is empty.
    const std::pair<Ref<Toggle>, Action> chapters[] = {{_guildMembersToggle, _guildMemberChapter->WayToPage()},
                                                       {_progressionToggle, _progressionChapter->WayToPage()},
                                                       {_bestiaryToggle, _bestiaryChapter->WayToPage()},
                                                       {_storyToggle, [] {}}};
    // One of the four tabs has to be on, since the result is used without a test for the end.
    const auto open = std::ranges::find_if(chapters, [](const auto& chapter) { return chapter.first->IsOn(); });
    return std::make_shared<BreadcrumbPanel>(this, [tab = open->first, turnToPage = open->second] {
        // The tab comes first: selecting it resets the chapters, which would undo a page turned
        // before.
        tab->SetIsOn(true);
        turnToPage();
    });
}

void TavernBookPanel::OnOpen() {
    Panel::OnOpen();
    // Outside the home state there is no hall to take the renderer from; the book still opens, but
    // without a figure.
    if (HomeState* home = HomeState::Current()) {
        _characterRenderer = home->TakeHall(this);
        if (_characterRenderer)
            _characterRenderer->EnableTavernBookCamera(true);
    } else
        Log::Error("can't display 3d model outside of home state: {0}",
                   _gameStateManager ? _gameStateManager->CurrentStateName() : "");
    // The bestiary is absent here because it is set up each time its tab comes on.
    _guildMemberChapter->InitGuildMemberChapter();
    _progressionChapter->InitializeProgressionChapter();
    _storyChapter->InitTutorialStoryChapter();
    SetGuildMemberToggleSelected();
    UpdateTopProgressionToggleBadge();
}

void TavernBookPanel::OnHomeButton() {
    // The trail is cleared before closing, so that it holds no way back into the book.
    _breadcrumbManager->Clear();
    OnClose();
}

void TavernBookPanel::OnClose() {
    // A second call must not reset the chapters and leave the hall once more.
    if (State() == PanelState::Closed)
        return;
    CloseAllChapters();
    Panel::OnClose();
    // Dropped before the hall is left, so that the book no longer draws with a renderer it has
    // given up.
    _characterRenderer = nullptr;
    if (HomeState* home = HomeState::Current())
        home->LeaveHall(this);
}

void TavernBookPanel::OnFrame() {
    if (!_centerScrollNextFrame)
        return;
    // Every active scroll is moved, as the flag is not tested inside the loop. If none is active
    // yet the flag stays set, and the next frame tries again.
    for (const Ref<Scroll>& scroll : _scrollRectsToScrollToTop)
        if (scroll->ActiveAndEnabled()) {
            scroll->SetPosition(0);
            _centerScrollNextFrame = false;
        }
}

void TavernBookPanel::ShowCharacterPage(const UnitData* unit) {
    // Selecting the tab puts the chapter back on its grid, so it must happen before the character
    // is shown.
    SetGuildMemberToggleSelected();
    _guildMemberChapter->ShowCharacter(unit);
}

void TavernBookPanel::SetGuildMemberToggleSelected() {
    // Setting a tab that is already on changes nothing and so would not notify the listener; in
    // that case the handler is called directly.
    _guildMembersToggle->IsOn() ? OnGuildMemberToggle(true) : _guildMembersToggle->SetIsOn(true);
}

void TavernBookPanel::CloseAllChapters() {
    _guildMemberChapter->SetActive(false);
    _progressionChapter->SetActive(false);
    _bestiaryChapter->SetActive(false);
    _storyChapter->SetActive(false);
    _guildMemberChapter->ResetGuildMemebersChapter();
    _bestiaryChapter->ResetBestiaryChapter();
    _storyChapter->ResetTutorialStoryChapter();
    // Comes after the resets, which may set a look of their own, so the book ends on the
    // first-page look.
    SetPageLook(true, false);
    SetScrollActive();
}

void TavernBookPanel::OnGuildMemberToggle(bool on) {
    if (!on)
        return;
    CloseAllChapters();
    _guildMemberChapter->SetActive(true);
}

void TavernBookPanel::OnProgressionToggle(bool on) {
    if (!on)
        return;
    CloseAllChapters();
    _progressionChapter->SetActive(true);
    _progressionChapter->SetTopToggleSelected();
}

void TavernBookPanel::OnBestiaryToggle(bool on) {
    if (!on)
        return;
    // Must precede the setup below, since it also resets this chapter.
    CloseAllChapters();
    _bestiaryChapter->SetActive(true);
    _bestiaryChapter->InitBestiaryChapter();
}

void TavernBookPanel::OnStoryToggle(bool on) {
    if (!on)
        return;
    CloseAllChapters();
    _storyChapter->SetActive(true);
    _storyChapter->SetHelpToggleSelected();
}

void TavernBookPanel::SetPageLook(bool isPageOne, bool has3DCutOut) {
    // On page one the cut-out flag has no effect: true with either value plays "main". False and
    // true gives "subpanel_cutout", false and false "subpanel_no_cutout".
    if (_animator)
        _animator->Play(isPageOne ? "main" : has3DCutOut ? "subpanel_cutout" : "subpanel_no_cutout");
}

void TavernBookPanel::Set3dCharacter(const UnitData* unit, bool lockedEnemy) {
    // The book stays open while the home scene is loaded anew.
    if (HomeState* home = HomeState::Current(); !_characterRenderer && State() == PanelState::Open && home) {
        _characterRenderer = home->TakeHall(this);
        if (_characterRenderer)
            _characterRenderer->EnableTavernBookCamera(true);
    }
    // Without a renderer the text page still works; just the figure is left out.
    if (!_characterRenderer)
        return;
    _characterRenderer->ClearCharacter();
    // A locked enemy is covered in opaque black and appears as a silhouette; for others the colour
    // is fully transparent.
    _characterRenderer->SetCharacter(unit, nullptr, lockedEnemy ? Color{0, 0, 0, 1} : Color{0, 0, 0, 0});
}

void TavernBookPanel::UpdateTopProgressionToggleBadge() {
    using enum AchievementCategory;
    const UserAccount& account = PlayerAccount();
    auto isReady = [&](auto category) { return TavernBookUtility::AchievementCategoryReadytoCollect(category, account); };
    _guildMembersToggleBadge->SetActive(TavernBookUtility::GuildMemberAchievementReadytoCollect(account));
    // One ready category out of the five lights the badge. Collection is not among them, as the
    // guild chapter lists those achievements.
    _progressionToggleBadge->SetActive(
        std::ranges::any_of(std::array{Alliance, Campaign, Economy, Gameplay, Progression}, isReady));
    _bestiaryTogglebadge->SetActive(TavernBookUtility::PetAchivementReadytoCollect(account));
}

void TavernBookPanel::OnBackButton() {
    // Just these two chapters have inner pages that Back can leave; in the others the button does
    // nothing here.
    if (_guildMemberChapter->Active())
        _guildMemberChapter->OnBackButton();
    else if (_bestiaryChapter->Active())
        _bestiaryChapter->OnBackButton();
}
