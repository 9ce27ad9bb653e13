#pragma once
#include "ui/Panel.h"

class Text;
struct TutorialData;

/// A plain box for a tutorial, in place of its story. It marks nothing as viewed.
class TutorialMessagePanel : public Panel {
    OBJECT(TutorialMessagePanel, Panel)
public:
    void Init() override;
    /// Nothing for the one that it holds.
    void Init(const TutorialData* tutorial);

    const TutorialData* ActiveTutorial() const { return _tutorial; }
    bool AlreadyViewed() const { return _alreadyViewed; }

protected:
    virtual void OnOkButton();

private:
    void TurnTo(int page);

    Ref<Text> _header;
    Ref<Button> _nextButton, _backButton, _okButton;
    Ref<Object> _mainObject, _centerAlignment, _leftAlignment, _rightAlignment;

    const TutorialData* _tutorial = nullptr;
    int _messageIndex = 0;
    bool _alreadyViewed = false;
};
