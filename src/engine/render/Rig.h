#pragma once
#include "engine/animation/Timing.h"
#include "engine/base/Math.h"
#include <algorithm>
#include <array>
#include <string>
#include <vector>

/// What a face shows, besides what a motion does to the eyes.
struct Face {
    float Eyes = 1;   // 0 is shut, above 1 is wide
    float Arcs = 0;   // in place of eyes: 1 laughs, -1 sleeps
    float Brows = 0;  // -1 is angry, 1 is worried
    float Smile = 1;  // as made; below 0 the corners hang
    float Mouth = 0;  // 1 is open; -1 is drawn to one side, and a brow goes up
};
Face Mix(const Face& from, const Face& to, float share);

/// What moves a body: its trunk, hands and feet. Hands count from the waist, feet from the ground under the figure; the limbs
/// follow by themselves.
struct Pose {
    enum Handle { Hips, Chest, Head, RightHand, LeftHand, RightFoot, LeftFoot, Cape, Handles };

    std::array<Vec3, Handles> At{}, Turn{};
    float Grip = 0;  // at 1 the left hand holds the right hand's weapon at its locator "grip"
    float Eyes = 1;  // 0 is shut, whatever the face shows
};
Pose Mix(const Pose& from, const Pose& to, float share);

/// A body's proportions.
struct Build {
    float Width = 1, Height = 1, Head = 1;
    std::array<Vec3, 6> Features{};  // the middles of what hangs on the bones from RightBrow on
};

/// A movement with a beginning and an end: a blow, a fall. Its poses are made for one stance.
struct Motion : Timing {
    enum class Ease { Smooth, In, Out };
    struct Key {
        float At = 0;
        Ease How = Ease::Smooth;
        Pose Wanted;
    };
    std::string Name;
    bool Hold = false;  // stays in its last pose
    std::vector<Key> Keys;

    /// From `rest` and back to it; a loop from its last pose to its last.
    Pose At(float seconds, const Pose& rest) const;
};

/// How somebody stands who carries such a weapon, and all motions that he knows.
struct Stance {
    std::string Name;
    Pose Rest;
    std::vector<Motion> Motions;

    const Motion* Find(std::string_view motion) const;
    /// Breathing.
    Pose Idle(float seconds) const;
};

struct Gait {
    std::string Name;
    float Step = 0, Ground = 0, Lift = 0, Bob = 0, Lean = 0, Twist = 0, Sway = 0, Swing = 0, Cape = 0;

    /// Metres a cycle, for a body of width 1.
    float StrideLength() const { return 2 * Step; }
    /// `cycles`: metres walked, divided by StrideLength times the build's width. A standing foot then moves back as fast as the
    /// body goes forward.
    Pose Walk(const Pose& rest, float cycles) const;
};

/// What a figure does, and when: see FigureAnimator.
struct FigureState {
    std::string Name, Motion, When;
    std::string Speed;                    // the parameter that says how fast
    std::string Steps;                    // of the rest: the parameter at whose 0 a figure that is moved slides
    bool IsGentle = false;                // interrupts no earlier state
    std::vector<std::string> Parameters;  // those that `When` mentions

    bool Mentions(std::string_view parameter) const { return std::ranges::count(Parameters, parameter) > 0; }
};

/// One skeleton for all who walk upright, with their stances, gaits and motions.
class Rig {
public:
    enum Bone {
        Root,
        Hips,
        Chest,
        Head,
        Cape,
        Skirt,
        RightArm,
        RightForearm,
        RightHand,
        LeftArm,
        LeftForearm,
        LeftHand,
        RightLeg,
        RightShin,
        RightFoot,
        LeftLeg,
        LeftShin,
        LeftFoot,
        CapeEnd,
        RightBrow,  // from here on the face
        LeftBrow,
        Eyes,
        Arcs,
        Lips,
        Gape,  // the open mouth
        BoneCount
    };
    using BoneArray = std::array<Mat4, BoneCount>;

    /// The content of rig.xml.
    void Read(const Element& rig);

    /// -1 for none of that name.
    static int FindBone(std::string_view name);
    static std::string_view BoneName(int bone);
    /// A shape on a limb is as long as the limb when its height is 1.
    float LimbLength(int bone) const;

    const Stance* FindStance(std::string_view name) const;
    const Gait* FindGait(std::string_view name) const;
    const FigureState* FindState(std::string_view name) const;
    /// The weightiest first, and rest last.
    const std::vector<FigureState>& States() const { return _states; }
    /// Standing and walking.
    const FigureState& Rest() const { return _states.back(); }

    /// A matrix for every bone, from the bone's own space to the figure's.
    void PlaceBones(const Pose& pose, const Build& build, Vec3 grip, BoneArray& bones, const Face& face = {}) const;

private:
    struct Skeleton {
        Vec3 Hips{}, Chest{}, Head{}, Cape{}, Arm{}, ArmLengths{}, Leg{}, LegLengths{};
    };
    Skeleton _skeleton;
    std::vector<Stance> _stances;
    std::vector<Gait> _gaits;
    std::vector<FigureState> _states = {FigureState()};
};

/// Pitch, yaw, roll: forwards, to the right, to the left.
Mat4 TurnMatrix(Vec3 degrees);
