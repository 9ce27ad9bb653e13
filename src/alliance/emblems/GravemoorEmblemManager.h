#pragma once
#include "alliance/emblems/Emblem.h"
#include "alliance/emblems/ShapePalette.h"

class AccountManager;

/// Knows the shapes that emblems are made of, turns records into emblems and back, and keeps those that the player has saved.
class GravemoorEmblemManager : public Component {
    OBJECT(GravemoorEmblemManager, Component)
public:
    /// After each login.
    void Initialize();

    const ShapePalette& Palette() const { return _palette; }

    /// Shows a record: whatever was there before goes, and so do layers of unknown shapes and those that are too many.
    void LoadFromStorage(const EmblemStorage& emblemStorage, Emblem& emblem);
    /// The same with one that the player has saved.
    void LoadEmblem(const std::string& name, Emblem& emblem);
    /// In the middle, on top, and not yet one of the emblem's layers. Nothing for an unknown shape, or in a full emblem.
    ShapeLayer* CreateNewShapeLayer(const std::string& shapeId, Emblem& emblem);
    void LoadShapeLayer(const Shape& shape, Emblem& emblem);

    /// With its layers as they lie, the lowest first.
    static Shared<EmblemStorage> ConvertToEmblemStorage(std::string name, const Emblem& emblem);
    void SaveEmblem(std::string name, const Emblem& emblem);
    void DeleteEmblem(const std::string& name);

private:
    AccountManager* _accountManager = nullptr;
    ShapePalette _palette;
};
