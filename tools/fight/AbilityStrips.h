#pragma once
#include "engine/render/Picture.h"
#include "tests/combat/Arena.h"
#include <filesystem>

class Camera;
struct AbilityData;

/// Has everybody use each of his abilities in the fens, on others who stand still, and keeps five frames of it.
class AbilityStrips : Arena {
public:
    explicit AbilityStrips(std::filesystem::path folder);
    /// Of that unit, or without one of all. Answers a page that shows them, for the folder `docs`.
    std::string Draw(std::string_view unitId);

private:
    std::string DrawKitOf(const UnitData& record);
    Unit* Enter(const UnitData& record, Vec3 at);
    Unit* Extra(std::string_view id, Vec3 at, bool playerControlled);
    Unit* SetStage(Unit& owner, const Ability& ability, float distance);
    void Watch(Unit& owner, const AbilityData& data);
    void Shoot();
    void ClearStage();

    std::filesystem::path _folder;
    Ref<Camera> _camera;
    Picture _strip;
    int _shots = 0;
};
