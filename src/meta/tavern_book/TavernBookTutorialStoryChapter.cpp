/*
 * Fills the two halves of the chapter, help texts and stories, and shows one at a time.
 * InitTutorialStoryChapter builds both sets of rows from the global data; after that the toggles
 * only decide which half is active. Each toggle ends in Tell, which puts a random tip into that
 * half's bubble and asks the book to scroll to the top. InitListeners comes before any toggling,
 * because Tell needs the book that it stores.
 */
#include "meta/tavern_book/TavernBookTutorialStoryChapter.h"
#include "battle_hud/speech/FancySpeechBubble.h"
#include "meta/tavern_book/TavernBookPanel.h"
#include "meta/tavern_book/TavernBookTutorialStoryListItem.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/data/ListUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/story/TutorialData.h"
#include "model/story/TutorialGlobalsData.h"
#include "ui/FillRows.h"

FIELDS(TavernBookTutorialStoryChapter, _storyButton, _helpBoxesButton, _helpBoxObject, _helpBoxData, _helpBoxHostSpeechBubble,
       _listofHostTips, _storyObject, _storyData, _helpBoxElderSpeechBubble, _listofElderTips)

void TavernBookTutorialStoryChapter::InitListeners(TavernBookPanel* tavernB) {
    _tavernbook = tavernB;
    _storyButton->OnValueChanged.AddListener(this, &TavernBookTutorialStoryChapter::OnStoryToggle);
    _helpBoxesButton->OnValueChanged.AddListener(this, &TavernBookTutorialStoryChapter::OnHelpBoxToggle);
}

/// Of the battle after which it stands in the book. Those that are always there come first.
static int PlaceOnTheRoad(const TutorialData* story) {
    // Counts the battles through all worlds from 1, so that 0 is left for stories without a battle
    // in the main campaign. With three battles in the first world, the second battle of the second
    // world gives 5.
    int place = 1;
    for (const WorldData* world : Records().Globals()->_mainCampaign->_worlds)
        for (const BattleData* battle : world->_battles) {
            if (battle == story->_unlockInTavernBookAfterBattleComplete)
                return place;
            place++;
        }
    return 0;
}

void TavernBookTutorialStoryChapter::InitTutorialStoryChapter() {
    const auto& texts = *Records().Get<TutorialGlobalsData>();
    FillRows(_helpBoxData, texts._panelHelpBoxes,
             [](auto& row, auto& help) { row.InitTutorialStoryListItem(nullptr, help.first); });
    std::vector<const TutorialData*> stories;
    for (const TutorialData* tutorial : texts._tutorials)
        if (tutorial && !tutorial->_storyDialogMessage.empty() && !tutorial->_hideInTavernBook)
            stories.push_back(tutorial);
    // Stable, so that stories with the same place, such as those at 0, keep the order of the data.
    std::ranges::stable_sort(stories, {}, PlaceOnTheRoad);
    FillRows(_storyData, stories, [](auto& row, auto* story) { row.InitTutorialStoryListItem(story, {}); });
}

void TavernBookTutorialStoryChapter::SetHelpToggleSelected() {
    // If the toggle is already on, setting it changes nothing, so its handler is called directly
    // to show the half and draw a tip.
    _helpBoxesButton->IsOn() ? OnHelpBoxToggle(true) : _helpBoxesButton->SetIsOn(true);
}

void TavernBookTutorialStoryChapter::ShowStories(bool stories) {
    _storyObject->SetActive(stories);
    _helpBoxObject->SetActive(!stories);
}

void TavernBookTutorialStoryChapter::OnHelpBoxToggle(bool isOn) {
    // The toggle that goes off has nothing to do, as the one that goes on switches both halves.
    if (!isOn)
        return;
    ShowStories(false);
    Tell(*_helpBoxHostSpeechBubble, _listofHostTips);
}

void TavernBookTutorialStoryChapter::OnStoryToggle(bool isOn) {
    if (!isOn)
        return;
    ShowStories(true);
    Tell(*_helpBoxElderSpeechBubble, _listofElderTips);
}

void TavernBookTutorialStoryChapter::Tell(FancySpeechBubble& bubble, const Tips& tips) {
    bubble.Set(ListUtility::GetRandom(tips)->Value());
    _tavernbook->SetScrollActive();
}
