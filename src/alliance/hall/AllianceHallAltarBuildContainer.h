/*
 * Declares an entry for one altar function, which reports its build button through a signal.
 */
#pragma once
#include "engine/base/Signal.h"
#include "engine/canvas/Text.h"

class QLVButton;
struct AllianceStatueData;

/// One of the things that an altar can be.
class AllianceHallAltarBuildContainer : public Component {
    OBJECT(AllianceHallAltarBuildContainer, Component)
public:
    // It carries the container, so that one listener can serve many and ask for the data.
    Signal<AllianceHallAltarBuildContainer*> OnBuildButtonSignal;

    void Init(const AllianceStatueData* data);
    void SetBuildButtonActive(bool active);
    // The leading colons are needed, since inside the class the method's name hides the type.
    const ::AllianceStatueData* AllianceStatueData() const { return _allianceStatueData; }

protected:
    void OnCreated() override;

private:
    void OnInformationButton();

    Ref<Text> _title;
    Ref<QLVButton> _informationButton, _buildButton;
    const ::AllianceStatueData* _allianceStatueData = nullptr;
};
