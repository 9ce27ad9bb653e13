/*
 * Highlights a control while the current tutorial carries one of its tags. CheckTutorial decides
 * whether the element is engaged, and OnFrame turns that into a visible arrow and shine, depending
 * on whether the button can be used. A tap may end the engagement early.
 */
#include "tutorials/UITutorialElement.h"
#include "assets/CanvasUtility.h"
#include "model/story/TutorialData.h"
#include "tutorials/TutorialManager.h"
#include "tutorials/TutorialUtility.h"
#include "ui/UIManager.h"

FIELDS(UITutorialElement, _tags, _shinyComponent, _pointyArrowFeature, _arrowDirection)

static constexpr const char* ARROW_STATES[] = {"upright", "upleft", "downright", "downleft"};

void UITutorialElement::OnCreated() {
    // The button may be on this object or on its parent. Without one, the element points whenever
    // it is engaged.
    _button = Owner().Get<Button>();
    if (!_button && Owner().Parent())
        _button = Owner().Parent()->Get<Button>();
    if (_button)
        _button->OnClick.AddListener(this, &UITutorialElement::OnTapped);
    if (auto* manager = ServiceLocator::Get<TutorialManager>()) {
        manager->OnTutorialUpdated.AddListener(this, &UITutorialElement::CheckTutorial);
        ServiceLocator::Get<UIManager>()->OnPanelOpened.AddListener(this, &UITutorialElement::CheckAvailableTutorial);
    }
    // The arrow can lie over the control and would otherwise catch its taps.
    if (_pointyArrowFeature)
        CanvasUtility::LetTouchesThrough(_pointyArrowFeature->Owner());
    // Called directly because _points is false already, and OnFrame acts just on a change.
    Point(false);
}

void UITutorialElement::CheckAvailableTutorial() {
    if (Owner().ActiveInHierarchy())
        CheckTutorial(TutorialUtility::Available());
}

void UITutorialElement::CheckTutorial(const TutorialData* tutorial) {
    // An inactive element doesn't note the tutorial, so OnEnabled can still catch up with it.
    // Returning for the same one also keeps an arrow that a tap has cleared from coming back at
    // the next evaluation.
    if (!Owner().ActiveInHierarchy() || tutorial == _currentTutorial)
        return;
    _currentTutorial = tutorial;
    Engage(tutorial && std::ranges::find_first_of(_tags, tutorial->_uiElementTags) != _tags.end());
}

void UITutorialElement::Engage(bool engaged) {
    _engaged = engaged;
    OnFrame();
}

void UITutorialElement::OnFrame() {
    // Checked in each frame, so the highlight follows a button that is switched on or off in the
    // meantime.
    if (const bool points = _engaged && (!_button || _button->Interactable()); points != _points)
        Point(points);
}

void UITutorialElement::Point(bool points) {
    _points = points;
    if (_shinyComponent)
        _shinyComponent->SetActive(points);
    if (!_pointyArrowFeature)
        return;
    // The names stand in the order of PointyArrowDirection: LowerLeft is 3 and plays "downleft".
    if (points)
        _pointyArrowFeature->Play(ARROW_STATES[size_t(_arrowDirection)]);
    _pointyArrowFeature->SetActive(points);
}

void UITutorialElement::OnTapped() {
    if (_currentTutorial && _currentTutorial->_clearUIElementsOnClick)
        Engage(false);
}
