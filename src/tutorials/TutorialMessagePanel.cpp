/*
 * Shows a tutorial's header in a box at one of three anchors and passes showing and dismissal on
 * to TutorialUtility. Init keeps the tutorial, and the OK button sets the viewed flag before it
 * closes the box.
 */
#include "tutorials/TutorialMessagePanel.h"
#include "engine/canvas/Text.h"
#include "model/story/TutorialData.h"
#include "tutorials/TutorialUtility.h"

FIELDS(TutorialMessagePanel, _header, _nextButton, _backButton, _okButton, _mainObject, _centerAlignment, _leftAlignment,
       _rightAlignment)

void TutorialMessagePanel::Init() {
    Panel::Init();
    _okButton->OnClick.AddListener(this, &TutorialMessagePanel::OnOkButton);
    _nextButton->OnClick.AddListener(this, [this] { TurnTo(_messageIndex + 1); });
    _backButton->OnClick.AddListener(this, [this] { TurnTo(_messageIndex - 1); });
}

void TutorialMessagePanel::Init(const TutorialData* tutorial) {
    // The box keeps its page and its viewed flag when the same tutorial comes again.
    if (!tutorial || tutorial == _tutorial)
        return;
    _alreadyViewed = false;
    _tutorial = tutorial;
    const Ref<Object> anchors[] = {_centerAlignment, _leftAlignment, _rightAlignment};
    // The value is an index into the anchors: 0 centre, 1 left, 2 right. Others leave the box
    // where it is; a negative one becomes huge as size_t and fails the test too.
    if (size_t(tutorial->_alignment) < std::size(anchors))
        _mainObject->SetParent(anchors[size_t(tutorial->_alignment)].Get());
    _header->SetText(tutorial->_header);
    TurnTo(0);
    TutorialUtility::OnShown(*tutorial);
}

void TutorialMessagePanel::TurnTo(int page) {
    _messageIndex = page;
    // Hidden on page 0, so going back can't make the index negative.
    _backButton->SetActive(page > 0);
}

void TutorialMessagePanel::OnOkButton() {
    _alreadyViewed = true;
    if (_tutorial)
        TutorialUtility::OnDismissed(*_tutorial);
    Close(true);
}
