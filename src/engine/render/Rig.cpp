#include "engine/render/Rig.h"
#include "engine/animation/Condition.h"
#include "engine/animation/Ease.h"
#include "engine/render/Numbers.h"
#include "engine/render/WorldModel.h"
#include <algorithm>

static constexpr std::array<std::string_view, Rig::BoneCount> BONES{
    "root",    "hips",        "chest",    "head",     "cape",      "skirt",     "rightArm", "rightForearm", "rightHand",
    "leftArm", "leftForearm", "leftHand", "rightLeg", "rightShin", "rightFoot", "leftLeg",  "leftShin",     "leftFoot",
    "capeEnd", "rightBrow",   "leftBrow", "eyes",     "arcs",      "lips",      "gape"};
static constexpr std::array<std::string_view, Pose::Handles> HANDLES{"hips",     "chest",     "head",     "rightHand",
                                                                     "leftHand", "rightFoot", "leftFoot", "cape"};

static float Smooth(float t) { return Eased(Ease::InOut, t); }

Mat4 TurnMatrix(Vec3 degrees) {
    Vec3 s = glm::sin(glm::radians(degrees)), c = glm::cos(glm::radians(degrees));
    return {{c.y * c.z + s.y * s.x * s.z, c.x * s.z, -s.y * c.z + c.y * s.x * s.z, 0},
            {-c.y * s.z + s.y * s.x * c.z, c.x * c.z, s.y * s.z + c.y * s.x * c.z, 0},
            {s.y * c.x, -s.x, c.y * c.x, 0},
            {0, 0, 0, 1}};
}
static Mat4 Moved(Vec3 by) { return glm::translate(Mat4(1), by); }
static Mat4 Scaled(Vec3 by) { return glm::scale(Mat4(1), by); }

Face Mix(const Face& from, const Face& to, float share) {
    return {glm::mix(from.Eyes, to.Eyes, share), glm::mix(from.Arcs, to.Arcs, share), glm::mix(from.Brows, to.Brows, share),
            glm::mix(from.Smile, to.Smile, share), glm::mix(from.Mouth, to.Mouth, share)};
}

Pose Mix(const Pose& from, const Pose& to, float share) {
    Pose out;
    for (size_t h = 0; h < Pose::Handles; h++) {
        out.At[h] = glm::mix(from.At[h], to.At[h], share);
        out.Turn[h] = glm::mix(from.Turn[h], to.Turn[h], share);
    }
    out.Grip = glm::mix(from.Grip, to.Grip, share);
    out.Eyes = glm::mix(from.Eyes, to.Eyes, share);
    return out;
}

Pose Motion::At(float seconds, const Pose& rest) const {
    const Pose* before = Loops && !Keys.empty() ? &Keys.back().Wanted : &rest;
    float since = 0;
    for (const Key& key : Keys) {
        if (seconds <= key.At) {
            float t = (seconds - since) / std::max(key.At - since, 1e-4f), left = 1 - t;
            return Mix(*before, key.Wanted,
                       key.How == Ease::In    ? t * t * t
                       : key.How == Ease::Out ? 1 - left * left * left
                                              : Smooth(t));
        }
        before = &key.Wanted;
        since = key.At;
    }
    if (Hold || Loops)
        return *before;
    return Mix(*before, rest, Smooth(std::clamp((seconds - since) / std::max(Length - since, 1e-4f), 0.f, 1.f)));
}

const Motion* Stance::Find(std::string_view motion) const {
    auto found = std::find_if(Motions.begin(), Motions.end(), [&](const Motion& m) { return m.Name == motion; });
    return found == Motions.end() ? nullptr : &*found;
}

Pose Stance::Idle(float seconds) const {
    Pose pose = Rest;
    float breath = std::sin(seconds * 2.2f);
    pose.At[Pose::Hips].y -= 0.008f * (1 + breath);
    pose.Turn[Pose::Chest].x += 1.5f * breath;
    pose.At[Pose::RightHand].y += 0.006f * breath;
    pose.At[Pose::LeftHand].y += 0.006f * breath;
    return pose;
}

Pose Gait::Walk(const Pose& rest, float cycles) const {
    const float HEEL = -22, TOES = 38;  // the foot's pitch when it comes down and when it leaves
    Pose pose = rest;
    for (size_t foot : {0, 1}) {
        Vec3 &at = pose.At[Pose::RightFoot + foot], &turn = pose.Turn[Pose::RightFoot + foot];
        float t = cycles + float(foot) * 0.5f, reach = Step * Ground;
        t -= std::floor(t);
        at.x *= 0.62f;
        turn.y *= 0.4f;
        if (t < Ground) {
            float u = t / Ground;
            at.z = reach * (1 - 2 * u);
            turn.x = u < 0.2f ? glm::mix(HEEL, 0.f, u / 0.2f) : u > 0.7f ? glm::mix(0.f, TOES, (u - 0.7f) / 0.3f) : 0;
        } else {
            float u = (t - Ground) / (1 - Ground);
            at.z = reach * (2 * Smooth(u) - 1);
            at.y = Lift * std::sin(u * glm::radians(180.f));
            turn.x = glm::mix(TOES, HEEL, Smooth(u));
        }
    }
    float a = cycles * glm::radians(360.f), c = std::cos(a), s = std::sin(a);
    pose.At[Pose::Hips].y -= Bob * (std::cos(2 * a - 0.5f) + 1) / 2;
    pose.Turn[Pose::Hips] += Vec3(Lean, -0.6f * c * Twist, s * Sway);
    pose.Turn[Pose::Chest] += Vec3(0, 1.5f * c * Twist, -0.7f * s * Sway);
    pose.Turn[Pose::Head] += Vec3(-0.7f * Lean, -0.8f * c * Twist, 0);
    pose.At[Pose::RightHand].z -= 0.6f * c * Swing;  // the armed hand swings less
    pose.At[Pose::LeftHand] += Vec3(0, 0.03f * std::abs(c), c * Swing);
    pose.Turn[Pose::Cape].x += Cape + 5 * std::sin(2 * a);
    return pose;
}

/// An element names only what differs from the pose; "+" adds to it.
static void Apply(const Element& element, std::initializer_list<std::string_view> others, Pose& pose) {
    for (auto& [name, value] : element.Attributes) {
        if (name == "eyes") {
            pose.Eyes = ReadNumber(element, name, 1);
            continue;
        }
        auto found = std::find(HANDLES.begin(), HANDLES.end(), name);
        if (found == HANDLES.end()) {
            if (std::find(others.begin(), others.end(), name) == others.end())
                element.Fail("a pose has no \"" + name + "\"");
            continue;
        }
        size_t handle = size_t(found - HANDLES.begin());
        if (handle == Pose::LeftHand)
            pose.Grip = value == "grip" ? 1 : 0;
        if (handle == Pose::LeftHand && value == "grip")
            continue;
        bool add = value.starts_with('+'), turnsOnly = handle == Pose::Chest || handle == Pose::Head || handle == Pose::Cape;
        Numbers numbers;
        if (!Numbers::Parse(std::string_view(value).substr(add), numbers) || numbers.Count > (turnsOnly ? 3 : 6))
            element.Fail(name + "=\"" + value + "\" should be " + (turnsOnly ? "pitch yaw roll" : "x y z pitch yaw roll"));
        for (int i = 0; i < numbers.Count; i++) {
            int place = i + (turnsOnly ? 3 : 0);
            float& part = place < 3 ? pose.At[handle][place] : pose.Turn[handle][place - 3];
            part = add ? part + numbers[i] : numbers[i];
        }
    }
}

static Motion ReadMotion(const Element& element, const Pose& rest) {
    Motion motion;
    motion.Name = element.Get("name");
    motion.ReadTiming(element);
    motion.Hold = ReadYes(element, "hold");
    for (const Element& child : element.Children) {
        if (child.Tag != "Pose")
            child.Fail("a motion consists of poses, not of <" + child.Tag + ">");
        std::string_view ease = child.Get("ease");
        if (!ease.empty() && ease != "in" && ease != "out")
            child.Fail("ease is in or out");
        Motion::Key& key = motion.Keys.emplace_back();
        key.At = ReadNumber(child, "at", 0);
        key.How = ease == "in" ? Motion::Ease::In : ease == "out" ? Motion::Ease::Out : Motion::Ease::Smooth;
        key.Wanted = rest;
        Apply(child, {"at", "ease"}, key.Wanted);
    }
    return motion;
}

static std::vector<FigureState> ReadStates(const Element& element) {
    std::vector<FigureState> states;
    for (const Element& child : element.Children) {
        if (child.Tag != "State" || child.Get("name").empty())
            child.Fail("there are only states with a name here");
        CheckAttributes(child, {"name", "motion", "when", "speed", "gentle"});
        std::string name(child.Get("name"));
        states.push_back({.Name = name,
                          .Motion = std::string(child.Get("motion", name)),
                          .When = Condition::Read(child),
                          .Speed = std::string(child.Get("speed")),
                          .IsGentle = ReadYes(child, "gentle"),
                          .Parameters = Condition::Names(child.Get("when"))});
    }
    states.push_back({.Name = std::string(element.Get("rest")),
                      .Speed = std::string(element.Get("speed")),
                      .Steps = std::string(element.Get("steps"))});
    return states;
}

void Rig::Read(const Element& rig) {
    *this = Rig();
    std::vector<const Element*> shared, stances;
    for (const Element& child : rig.Children) {
        if (child.Tag == "Skeleton") {
            auto read = [&](std::string_view name, int count) { return ReadNumbers(child, name, count, count).ToVec3(); };
            _skeleton = {read("hips", 3), read("chest", 3),      read("head", 3), read("cape", 3),
                         read("arm", 3),  read("armLengths", 2), read("leg", 3),  read("legLengths", 2)};
            if (_skeleton.ArmLengths.x <= 0 || _skeleton.ArmLengths.y <= 0 || _skeleton.LegLengths.x <= 0 ||
                _skeleton.LegLengths.y <= 0)
                child.Fail("limbs need a length");
        } else if (child.Tag == "Gait") {
            auto read = [&](std::string_view name) { return ReadNumber(child, name, 0); };
            _gaits.push_back({std::string(child.Get("name")), read("step"), read("ground"), read("lift"), read("bob"),
                              read("lean"), read("twist"), read("sway"), read("swing"), read("cape")});
            if (_gaits.back().Step <= 0 || _gaits.back().Ground <= 0 || _gaits.back().Ground >= 1)
                child.Fail("a gait needs a step, and a share of the ground between 0 and 1");
        } else if (child.Tag == "Stance")
            stances.push_back(&child);
        else if (child.Tag == "Motion")
            shared.push_back(&child);
        else if (child.Tag == "States")
            _states = ReadStates(child);
        else
            child.Fail("a rig has no <" + child.Tag + ">");
    }
    for (const Element* element : stances) {
        Stance stance;
        std::vector<const Element*> motions;  // its own come first, then those of the stances that it is like
        for (const Element* from = element; from;) {
            for (const Element& motion : from->Children)
                motions.push_back(&motion);
            std::string_view like = from->Get("like");
            auto parent = std::find_if(stances.begin(), stances.end(), [&](const Element* s) { return s->Get("name") == like; });
            if (!like.empty() && (parent == stances.end() || (*parent)->Line >= from->Line))
                from->Fail("there is no stance \"" + std::string(like) + "\" above");
            from = like.empty() ? nullptr : *parent;
        }
        motions.insert(motions.end(), shared.begin(), shared.end());
        if (const Stance* like = FindStance(element->Get("like")))
            stance.Rest = like->Rest;
        stance.Name = element->Get("name");
        Apply(*element, {"name", "like"}, stance.Rest);
        for (const Element* motion : motions)
            if (!stance.Find(motion->Get("name")))
                stance.Motions.push_back(ReadMotion(*motion, stance.Rest));
        _stances.push_back(std::move(stance));
    }
}

int Rig::FindBone(std::string_view name) {
    auto found = std::find(BONES.begin(), BONES.end(), name);
    return found == BONES.end() ? -1 : int(found - BONES.begin());
}

std::string_view Rig::BoneName(int bone) { return BONES[size_t(bone)]; }

float Rig::LimbLength(int bone) const {
    if (bone < RightArm || bone >= CapeEnd)
        return 1;
    const Vec3& lengths = bone < RightLeg ? _skeleton.ArmLengths : _skeleton.LegLengths;
    int joint = (bone - (bone < RightLeg ? RightArm : RightLeg)) % 3;
    return joint < 2 ? lengths[joint] : 1;
}

const Stance* Rig::FindStance(std::string_view name) const {
    auto found = std::find_if(_stances.begin(), _stances.end(), [&](const Stance& s) { return s.Name == name; });
    return found == _stances.end() ? nullptr : &*found;
}

const Gait* Rig::FindGait(std::string_view name) const {
    auto found = std::find_if(_gaits.begin(), _gaits.end(), [&](const Gait& g) { return g.Name == name; });
    return found == _gaits.end() ? nullptr : &*found;
}

const FigureState* Rig::FindState(std::string_view name) const {
    auto found = std::ranges::find(_states, name, &FigureState::Name);
    return found == _states.end() ? nullptr : &*found;
}

/// A frame that stands at `from` with y towards `to`.
static Mat4 Along(Vec3 from, Vec3 to, Vec3 front) {
    Vec3 y = Normalized(to - from), x = Normalized(glm::cross(y, front)), z = glm::cross(x, y);
    return {Vec4(x, 0), Vec4(y, 0), Vec4(z, 0), Vec4(from, 1)};
}

/// Two bones from `from` to `to`, bent towards `bend`. Answers where the end came to lie: a limb doesn't grow.
static Vec3 BendLimb(Mat4* bones, Vec3 from, Vec3 to, Vec3 lengths, float width, float height, Vec3 bend, Vec3 front) {
    float upper = lengths.x * height, lower = lengths.y * height;
    Vec3 way = to - from;
    float far = glm::length(way), most = (upper + lower) * 0.999f, least = std::abs(upper - lower) + 0.001f;
    if (far < 1e-4f)
        way = Vec3(0, -1, 0) * (far = least);
    if (far > most || far < least) {
        float fits = std::clamp(far, least, most);
        way *= fits / far;
        far = fits;
        to = from + way;
    }
    Vec3 along = way / far;
    float half = (upper * upper - lower * lower + far * far) / (2 * far);
    Vec3 joint = from + along * half +
                 Normalized(bend - along * glm::dot(bend, along)) * std::sqrt(std::max(upper * upper - half * half, 0.f));
    auto place = [&](Vec3 begin, Vec3 end, float length) {
        Mat4 bone = Along(begin, end, front);
        bone[0] *= width;
        bone[1] *= glm::length(end - begin) / length;
        bone[2] *= width;
        return bone;
    };
    bones[0] = place(from, joint, lengths.x);
    bones[1] = place(joint, to, lengths.y);
    return to;
}

/// Of two places that are only moved and turned.
static Mat4 Between(const Mat4& from, const Mat4& to, float share) {
    Mat4 place = glm::mat4_cast(glm::slerp(glm::quat_cast(from), glm::quat_cast(to), share));
    place[3] = glm::mix(from[3], to[3], share);
    return place;
}

/// The foot with its sole on the ground, rolled over the toes or the heel.
static Mat4 PlaceFoot(const Pose& pose, size_t i, Vec3 size, float ends) {
    Vec3 turn = pose.Turn[Pose::RightFoot + i], pivot = Vec3(0, 0, turn.x > 0 ? 0.13f : -0.06f) * ends;
    return Moved(pose.At[Pose::RightFoot + i] * size) * TurnMatrix({0, turn.y, 0}) * Moved(pivot) *
           TurnMatrix({turn.x, 0, turn.z}) * Moved(-pivot);
}

/// Each feature moves about its own middle. Of eyes and arcs one sees either, and of lips and the open mouth.
static void PlaceFace(const Face& face, float openEyes, const Build& build, Rig::BoneArray& bones) {
    auto middle = [&](Rig::Bone bone) { return build.Features[size_t(bone - Rig::RightBrow)]; };
    auto has = [&](Rig::Bone bone) { return middle(bone) != Vec3(0); };
    auto place = [&](Rig::Bone bone, Vec2 size, float roll = 0, Vec3 by = {}) {
        if (size.y < 0)  // upside down: a mirrored form would be inside out
            roll += 180;
        bones[bone] = bones[Rig::Head] * Moved(middle(bone) + by) * TurnMatrix({0, 0, roll}) *
                      Scaled({size.x, std::abs(size.y), 1}) * Moved(-middle(bone));
    };
    auto hide = [&](Rig::Bone bone) { place(bone, {0, 0}); };
    const float wide = std::max(face.Eyes - 1, 0.f), aside = std::max(-face.Mouth, 0.f), strong = std::abs(face.Smile);

    for (float side : {1.f, -1.f}) {  // right, left
        const float rise = 0.08f * wide + 0.02f * aside * side + std::min(0.028f * face.Brows, 0.f);
        place(side > 0 ? Rig::RightBrow : Rig::LeftBrow, {1, 1}, side * (10 * aside - 22 * face.Brows),
              {0, rise, std::max(-0.6f * rise, 0.f)});  // a low one comes forward, before the eye
    }

    if (std::abs(face.Arcs) > 0.3f && has(Rig::Arcs)) {
        hide(Rig::Eyes);
        place(Rig::Arcs, {1, face.Arcs});
    } else {
        hide(Rig::Arcs);
        place(Rig::Eyes, {1 + 0.4f * wide, std::max(openEyes * face.Eyes, 0.1f)});
    }

    if (face.Mouth > 0.1f && has(Rig::Gape)) {
        hide(Rig::Lips);
        place(Rig::Gape, {0.6f + 0.4f * std::min(strong, 1.f), std::copysign(face.Mouth, face.Smile)});
    } else {
        hide(Rig::Gape);
        place(Rig::Lips, {0.6f + 0.4f * strong, face.Smile}, 16 * aside, {0.02f * aside, 0, 0});
    }
}

void Rig::PlaceBones(const Pose& pose, const Build& build, Vec3 grip, BoneArray& bones, const Face& face) const {
    const Vec3 size(build.Width, build.Height, build.Width);
    const float ends = (build.Width + build.Height) / 2;  // hands and feet grow evenly

    Mat4 hips = Moved((_skeleton.Hips + pose.At[Pose::Hips]) * size) * TurnMatrix(pose.Turn[Pose::Hips]), feet[2];
    Vec3 ankles[2];
    float drop = 0, leg = (_skeleton.LegLengths.x + _skeleton.LegLengths.y) * build.Height * 0.998f;
    for (size_t i : {0, 1}) {  // a wide stance lowers the hips, or the feet would be dragged along
        feet[i] = PlaceFoot(pose, i, size, ends);
        ankles[i] = Vec3(feet[i] * Vec4(0, 0.09f * ends, 0, 1));
        Vec3 way = Vec3(hips * Vec4(_skeleton.Leg * Vec3(i ? -1 : 1, 1, 1) * size, 1)) - ankles[i];
        drop = std::max(drop, way.y - std::sqrt(std::max(leg * leg - way.x * way.x - way.z * way.z, 0.f)));
    }
    hips[3].y -= std::min(drop, 0.2f * build.Height);
    Mat4 chest = hips * Moved(_skeleton.Chest * size) * TurnMatrix(pose.Turn[Pose::Chest]);
    Mat4 head = chest * Moved(_skeleton.Head * size) * TurnMatrix(pose.Turn[Pose::Head]);
    bones[Root] = Mat4(1);
    bones[Hips] = hips * Scaled(size);
    bones[Chest] = chest * Scaled(size);
    bones[Head] = head * Scaled(Vec3(build.Head));
    PlaceFace(face, pose.Eyes, build, bones);
    Vec3 neck = _skeleton.Cape * size;
    for (auto [bone, share] : {std::pair(Cape, 1.f), std::pair(CapeEnd, 1.9f)})
        bones[bone] = chest * Moved(neck) * TurnMatrix(pose.Turn[Pose::Cape] * share) * Moved(-neck) * Scaled(size);

    Vec3 forward(chest[2]);
    Mat4 waist = glm::inverse(hips);
    for (size_t i : {0, 1}) {  // right, left
        Vec3 side(i ? -1 : 1, 1, 1);
        Mat4 hand = chest * Moved(pose.At[Pose::RightHand + i] * size) * TurnMatrix(pose.Turn[Pose::RightHand + i]);
        if (i == 1 && pose.Grip > 0)
            hand = Between(hand, bones[RightHand] * Moved(grip) * Scaled(Vec3(1 / ends)), pose.Grip);
        Vec3 shoulder(chest * Vec4(_skeleton.Arm * side * size, 1)), elbow = glm::mat3(chest) * Vec3(0.7f * side.x, -0.6f, -0.5f);
        hand[3] = Vec4(BendLimb(&bones[RightArm + i * 3], shoulder, Vec3(hand[3]), _skeleton.ArmLengths, build.Width,
                                build.Height * 1.02f, elbow, forward),
                       1);
        bones[RightHand + i * 3] = hand * Scaled(Vec3(ends));

        float yaw = glm::radians(pose.Turn[Pose::RightFoot + i].y);
        Vec3 hip(hips * Vec4(_skeleton.Leg * side * size, 1)), knee(std::sin(yaw), 0, std::cos(yaw));
        Vec3 reached = BendLimb(&bones[RightLeg + i * 3], hip, ankles[i], _skeleton.LegLengths, build.Width, build.Height, knee,
                                Vec3(hips[2]));
        feet[i][3] += Vec4(reached - ankles[i], 0);
        bones[RightFoot + i * 3] = feet[i] * Scaled(Vec3(ends));
        ankles[i] = Vec3(waist * Vec4(reached, 1));
    }
    Mat4 shear(1);  // a skirt hangs between the legs and opens with the step
    shear[1][2] = -0.8f * (ankles[0].z + ankles[1].z);
    bones[Skirt] = hips * shear *
                   Scaled({build.Width * 1.06f, build.Height, build.Width * (1 + 1.7f * std::abs(ankles[0].z - ankles[1].z))});
}
