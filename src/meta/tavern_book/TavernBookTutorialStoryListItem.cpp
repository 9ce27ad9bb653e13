/*
 * One row of the chapter, holding either a story or the id of a help text.
 * InitTutorialStoryListItem stores which it is and draws the row by what IsUnlocked says. A click
 * goes by what was stored last, so a row can be filled again without a new listener. The button of
 * a locked row is switched off there, which is why OpenStory doesn't ask again.
 */
#include "meta/tavern_book/TavernBookTutorialStoryListItem.h"
#include "account/PlayerAccount.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/story/TutorialData.h"
#include "model/story/TutorialGlobalsData.h"
#include "tutorials/StoryDialogWindow.h"
#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/Reopen.h"

FIELDS(TavernBookTutorialStoryListItem, _button, _title, _known, _unknown)

static constexpr const char* UNTOLD = "???";

static const HelpBoxData* HelpText(const std::string& id) {
    return Records().Get<TutorialGlobalsData>()->_panelHelpBoxes.Find(id);
}

void TavernBookTutorialStoryListItem::OnCreated() {
    _button->OnClick.AddListener(this, &TavernBookTutorialStoryListItem::OpenStory);
}

void TavernBookTutorialStoryListItem::InitTutorialStoryListItem(const TutorialData* tutorial, const std::string& helpBoxID) {
    // Stored before IsUnlocked is asked, since that reads _story and not the argument.
    _story = tutorial;
    _helpBoxID = helpBoxID;
    const bool isKnown = IsUnlocked();
    _button->SetInteractable(isKnown);
    _known->SetActive(isKnown);
    _unknown->SetActive(!isKnown);
    if (tutorial)
        _title->SetText(isKnown ? tutorial->_header : UNTOLD);
    else if (!helpBoxID.empty()) {
        const HelpBoxData* help = HelpText(helpBoxID);
        _title->SetText(help ? help->Title : UNTOLD);
    }
}

bool TavernBookTutorialStoryListItem::IsUnlocked() const {
    if (!_story || !_story->_unlockInTavernBookAfterBattleComplete)
        return true;
    const auto* battle = PlayerAccount().AccountBattleProgress->Find(_story->_unlockInTavernBookAfterBattleComplete._guid);
    // Having no record of the battle counts the same as one that is NotCompleted.
    return battle && battle->Progress != BattleProgressState::NotCompleted;
}

void TavernBookTutorialStoryListItem::OpenStory() {
    if (_story)
        Reopen<StoryDialogWindow>()->InitStoryWithoutTutorialFunctionality(_story);
    else if (const HelpBoxData* help = HelpText(_helpBoxID))
        DetailsHelpPanel::ShowHelpBox(help->Title, help->Content);
}
