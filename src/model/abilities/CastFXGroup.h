#pragma once
#include "engine/base/Fields.h"

ENUM_IN("QLV.Units", FxPositionOffset, None, Hitbox, Head, CenterOfMass)
ENUM_IN("QLV.Units", FXRotationType, InheritTarget, InheritSource, None)

/// A visual effect, and where on a unit it is put.
struct CastFXLocatorPair {
    RECORD(CastFXLocatorPair)
    AssetReference _fx;
    bool _attachToCaster = true;                                // moves with the unit
    bool _inheritScale = true;                                  // grows with its figure; off for what marks an area
    bool _radiusAsScale = false;                                // with _inheritScale: by its radius instead
    float _multiplyScale = 1;                                   // 0 and less count as 1
    std::string _locatorTag;                                    // a Locator of its figure; empty: where it stands
    FxPositionOffset _positionOffset = FxPositionOffset::None;  // None leaves it there
    FXRotationType _rotationType = FXRotationType::InheritTarget;

    /// Brings the locator's tag into the form of the scenes' tags.
    void Validate();
};

/// What a cast shows: once when it starts, while it runs, and once when it takes effect.
struct CastFXGroup {
    RECORD(CastFXGroup)
    std::unique_ptr<CastFXLocatorPair> _onCastStart;
    std::unique_ptr<CastFXLocatorPair> _onCastLoop;
    std::unique_ptr<CastFXLocatorPair> _onCastExecute;

    void Validate();
};
