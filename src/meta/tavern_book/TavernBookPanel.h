#pragma once
#include "engine/canvas/Controls.h"
#include "ui/Panel.h"

class CharacterPreviewButton;
class HomeStateUICharacterRenderer;
class TavernBookBestiaryChapter;
class TavernBookGuildMembersChapter;
class TavernBookProgressionChapter;
class TavernBookTutorialStoryChapter;
struct UnitData;

/// The book on the tavern's bar: who belongs to the guild, what was done, what was met, what was told. Some pages have a figure
/// beside them, which stands in the heroes' hall.
class TavernBookPanel : public Panel {
    OBJECT(TavernBookPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// The page of this member.
    void ShowCharacterPage(const UnitData* unit);
    /// Puts a figure beside the page, or nobody. Of a locked enemy one sees the outline.
    void Set3dCharacter(const UnitData* unit, bool lockedEnemy);
    /// Either a chapter's first page, or one that tells more, with or without a figure.
    void SetPageLook(bool isPageOne, bool has3DCutOut);
    /// The next lists that are seen begin at their top.
    void SetScrollActive() { _centerScrollNextFrame = true; }
    void UpdateTopProgressionToggleBadge();
    /// Leaves at once, and for good: what had led here isn't the way back from anywhere else.
    void OnHomeButton();

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

private:
    void CloseAllChapters();
    void SetGuildMemberToggleSelected();
    void OnGuildMemberToggle(bool on);
    void OnProgressionToggle(bool on);
    void OnBestiaryToggle(bool on);
    void OnStoryToggle(bool on);
    void OnBackButton();

    Ref<Button> _backButton, _homeButton;
    Ref<CharacterPreviewButton> _characterTapZone;
    Ref<Toggle> _guildMembersToggle, _progressionToggle, _bestiaryToggle, _storyToggle;
    Ref<Object> _guildMembersToggleBadge, _progressionToggleBadge, _bestiaryTogglebadge;
    Ref<TavernBookGuildMembersChapter> _guildMemberChapter;
    Ref<TavernBookProgressionChapter> _progressionChapter;
    Ref<TavernBookBestiaryChapter> _bestiaryChapter;
    Ref<TavernBookTutorialStoryChapter> _storyChapter;

    std::vector<Ref<Scroll>> _scrollRectsToScrollToTop;
    bool _centerScrollNextFrame = false;
    Ref<HomeStateUICharacterRenderer> _characterRenderer;
};
