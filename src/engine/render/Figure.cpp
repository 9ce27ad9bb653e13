#include "engine/render/Figure.h"
#include "engine/animation/Ease.h"
#include "engine/scene/Object.h"
#include <algorithm>

FIELDS(Figure, _carried)

static constexpr float FADE_TIME = 0.1f, FACE_TIME = 0.06f;

void Figure::OnCloned(const Component& from) {
    Renderer::OnCloned(from);
    auto& other = static_cast<const Figure&>(from);
    _model = other._model;
    _holds = other._holds;
    _isStill = other._isStill;
    _pose = other._pose;
}

void Figure::OnEnabled() {
    Renderer::OnEnabled();
    _placed = false;
    _face = _wantedFace;
    ApplyPose(0);
}

bool Figure::Knows(std::string_view motion) const { return _model && _model->How->Find(motion); }

bool Figure::Play(std::string_view motion, float from) {
    const Motion* found = _model ? _model->How->Find(motion) : nullptr;
    if (!found)
        return false;
    StartFade();
    _motion = found;
    _played = found->Length * std::clamp(from, 0.f, 1.f);
    _begun = false;
    return true;
}

void Figure::StopMotion() {
    if (!_motion)
        return;
    StartFade();
    _motion = nullptr;
}

void Figure::StartFade() {
    _fadeFrom = _pose;
    _fade = ActiveAndEnabled() ? 0 : 1;  // nobody saw how he stood before
}

void Figure::SetStill(std::string_view motion, float share) {
    const Stance& stance = *_model->How;
    const Gait* gait = _model->Skeleton->FindGait(motion);
    const Motion* played = stance.Find(motion);
    _pose = gait ? gait->Walk(stance.Rest, share) : played ? played->At(share * played->Length, stance.Rest) : stance.Idle(share);
    _isStill = true;
    ApplyPose(0);
}

void Figure::OnLateFrame() {
    float seconds = Time::Delta();
    if (!_model || _isStill || seconds <= 0)
        return;
    _idle += seconds * IdleSpeed;
    _fade = std::min(_fade + seconds / FADE_TIME, 1.f);
    const bool steps = Walk(seconds);
    _face = Mix(_face, _wantedFace, std::min(seconds / FACE_TIME, 1.f));
    Timing::Step step = AdvanceMotion(seconds * MotionSpeed);
    ApplyPose(seconds);
    if (step.Ended)  // before the cues, whose listeners may begin the next
        OnMotionEnded.Invoke();
    for (const std::string& cue : step.Cues)
        OnCue.Invoke(cue);
    if (steps)
        OnCue.Invoke("step");
}

Timing::Step Figure::AdvanceMotion(float seconds) {
    if (!_motion || seconds == 0)
        return {};
    Timing::Step step = _motion->Advance(_played, seconds, !std::exchange(_begun, true));
    _played = step.Time;
    step.Ended &= !_motion->Hold || seconds < 0;
    if (step.Ended)
        _motion = nullptr;
    return step;
}

/// By the metres that his object moved, so that standing feet stand.
bool Figure::Walk(float seconds) {
    const float STANDS = 0.05f, RUNS = 2.2f, WALKS = 1.9f, CHANGE_TIME = 0.15f, JUMP = 3;
    const Mat4& world = Owner().World();
    Vec3 at(world[3]), way = at - _last;
    _last = at;
    way.y = 0;
    float metres = glm::length(way);
    if (!_placed || metres > JUMP) {
        _footing.Reset();
        _walking = 0;
        _placed = true;
        return false;
    }
    if (!TakesSteps && metres > 0) {
        _footing.Reset();
        metres = 0;
    }
    float size = std::max(glm::length(Vec3(world[2])) * _model->Proportions.Width, 0.01f), speed = metres / seconds / size;
    float change = seconds / CHANGE_TIME;
    _walking = std::clamp(_walking + (speed > STANDS ? change : -change), 0.f, 1.f);
    if (speed <= STANDS)
        return false;
    const Rig& rig = *_model->Skeleton;
    const Gait* wanted = rig.FindGait(speed > (_gait && _gait->Name == "Run" ? WALKS : RUNS) ? "Run" : "Walk");
    if (_gait != wanted && _gait && _walking > 0.5f)
        StartFade();
    _gait = wanted;
    const float before = _cycles;
    if (_gait)
        _cycles += (glm::dot(way, Vec3(world[2])) < 0 ? -metres : metres) / (_gait->StrideLength() * size);
    const bool steps = std::floor(2 * _cycles) != std::floor(2 * before);  // twice a cycle
    _cycles -= std::floor(_cycles);
    return steps;
}

Pose Figure::Choose() const {
    const Stance& stance = *_model->How;
    Pose pose = stance.Idle(_idle);
    if (_gait && _walking > 0)
        pose = Mix(pose, _gait->Walk(stance.Rest, _cycles), Eased(Ease::InOut, _walking));
    if (_motion) {
        Pose motion = _motion->At(_played, stance.Rest);
        if (_walking > 0)  // he goes on walking below the waist
            for (size_t handle : {Pose::RightFoot, Pose::LeftFoot}) {
                motion.At[handle] = glm::mix(motion.At[handle], pose.At[handle], _walking);
                motion.Turn[handle] = glm::mix(motion.Turn[handle], pose.Turn[handle], _walking);
            }
        pose = motion;
    }
    return _fade < 1 ? Mix(_fadeFrom, pose, Eased(Ease::InOut, _fade)) : pose;
}

void Figure::ApplyPose(float seconds) {
    if (!_model)
        return;
    if (!_isStill)
        _pose = Choose();
    Pose standing = _pose;  // where the feet stand is no part of the pose that the next one begins from
    if (!_isStill)
        _footing.Update(standing, _model->Proportions, Owner().World(), seconds);
    _model->Skeleton->PlaceBones(standing, _model->Proportions, _model->Grip, _bones, _face);
    for (size_t i = 0; i < _carried.size(); i++)
        if (Object* object = _carried[i].Get()) {
            Transform place = Transform::From(_bones[size_t(_holds[i].Bone)] * _holds[i].Place);
            place.Scale = object->Local().Scale;
            object->SetLocal(place);
        }
}

void Figure::Carry(Object& object, int bone, const Mat4& place) {
    _carried.emplace_back(&object);
    _holds.push_back({bone, place});
    object.SetLocalScale(Vec3(1));
}

Vec3 Figure::RestingPlaceOf(const Object& thing) const {
    Mat4 within(1);  // what he holds
    const Object* held = &thing;
    for (; held && held->Parent() != &Owner(); held = held->Parent())
        within = held->Local().Matrix() * within;
    const auto carried = std::ranges::find(_carried, held, &Ref<Object>::Get);
    if (!held || carried == _carried.end())
        return thing.Position();
    const Hold& hold = _holds[size_t(carried - _carried.begin())];
    Rig::BoneArray bones;
    _model->Skeleton->PlaceBones(_model->How->Rest, _model->Proportions, _model->Grip, bones);
    Transform place = Transform::From(bones[size_t(hold.Bone)] * hold.Place);
    place.Scale = held->Local().Scale;
    return Owner().ToWorld(Vec3((place.Matrix() * within)[3]));
}

Bounds Figure::WorldBounds() const {
    if (!_model)
        return {Owner().Position(), Owner().Position()};
    return Bounds::Of(_model->Mesh()->Low, _model->Mesh()->High, Owner().World());
}

void Figure::Draw(WorldPicture& picture) {
    if (!_model)
        return;
    WorldItem& item = picture.Items.emplace_back();
    item.Mesh = _model->Mesh().get();
    item.Place = Owner().World();
    item.Bones = &_bones;
    FillLook(item);
    if (item.Blowout == Vec4(0, 0, 0, 1))  // a silhouette sheds no light
        return;
    for (LightSource light : _model->Lights) {
        light.At = Vec3(item.Place * _bones[size_t(light.Bone)] * Vec4(light.At, 1));
        picture.Lights.push_back(light);
    }
}
