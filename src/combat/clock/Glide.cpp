/*
 * Smooths the motion of objects that move in fixed steps. BeginSteps puts each object back where
 * the last step left it, BeginStep notes where it stands before a step, and Show then places it
 * between those two points. They have to be called in that order, or the steps would reckon from a
 * blended position.
 */
#include "combat/clock/Glide.h"
#include "engine/scene/Object.h"

namespace Glide {

static constexpr float JUMP = 3;  // metres in a step: nobody walks that far

struct Place {
    Vec3 Position{0};
    Quat Rotation{1, 0, 0, 0};

    bool operator==(const Place&) const = default;
};

struct Glider {
    Ref<::Object> Object;
    Place Before, Now, Shown;
};
static std::vector<Glider> Gliders;

static Place PlaceOf(const Object& object) { return {object.Local().Position, object.Local().Rotation}; }

static void Put(Object& object, const Place& place) { object.SetLocal({place.Position, place.Rotation, object.Local().Scale}); }

void Add(Object& object) {
    Remove(object);
    const Place place = PlaceOf(object);
    Gliders.push_back({&object, place, place, place});
}

void Remove(Object& object) {
    // Also clears out entries whose object is gone.
    std::erase_if(Gliders, [&](const Glider& glider) { return !glider.Object || glider.Object.Get() == &object; });
}

void BeginSteps() {
    for (Glider& glider : Gliders)
        if (!glider.Object)
            continue;
        else if (const Place place = PlaceOf(*glider.Object); place != glider.Shown)  // somebody has put it elsewhere
            glider.Before = glider.Now = place;
        else if (glider.Shown != glider.Now)
            Put(*glider.Object, glider.Now);
}

void BeginStep() {
    for (Glider& glider : Gliders)
        if (glider.Object)
            glider.Before = PlaceOf(*glider.Object);
}

void Show(float share) {
    for (Glider& glider : Gliders) {
        if (!glider.Object)
            continue;
        // The true position is kept in Now before blending, for BeginSteps to restore.
        const Place &before = glider.Before, now = glider.Now = glider.Shown = PlaceOf(*glider.Object);
        // Jumps are shown at once. Otherwise, a share of 0.5 between 2 and 4 shows 3.
        if (share >= 1 || before == now || glm::distance(before.Position, now.Position) > JUMP)
            continue;
        glider.Shown = {before.Position + (now.Position - before.Position) * share,
                        glm::slerp(before.Rotation, now.Rotation, share)};
        Put(*glider.Object, glider.Shown);
    }
}

}  // namespace Glide
